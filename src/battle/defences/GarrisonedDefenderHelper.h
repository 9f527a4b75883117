#pragma once

#include <span>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/EntityPosition.h"

namespace game {

struct BXmlNode;

// Where the figures stand. The type `general` stands for the building's next general.
class GarrisonedDefenderHelperConfig {
  public:
    using PlacementsByLevel = SmallerDictionary<int, std::vector<EntityPlacementConfig>>;
    explicit GarrisonedDefenderHelperConfig(const BXmlNode& node);
    static std::vector<EntityPlacementConfig> ReadPlacements(const BXmlNode& level);
    // Returns the placements of the highest defined level that isn't above this one.
    static std::span<const EntityPlacementConfig> ForLevel(const PlacementsByLevel& placements, int level);
    std::span<const EntityPlacementConfig> PlacementsFor(int level, size_t generals) const;

    PlacementsByLevel placements, placements_2_generals, placements_3_generals;
};

// The figures that stand on a building. They hang on its display, aren't in the simulation and don't fight; the
// building's shots begin at them.
class GarrisonedDefenderHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    // --- for other buildings and figures: call HangOn, choose the figure's look, then call Place
    static void HangOn(EntityController& building, EntityController& figure);
    static void Place(EntityController& figure, const EntityPlacementConfig& place);
    static void Dismiss(EntityController& figure);

    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { RemoveAllTroops(); }
    void OnDeath() override { RemoveAllTroops(); }
    void OnStartUpgrade() override { RemoveAllTroops(); }
    void OnCancelUpgrade() override { FillGarrisonWithDefenders(); }
    void OnLevelUp(bool instantUpgrade) override;
    void OnMoveStart(bool) override { HideDefenders(); }
    void OnMoveComplete(const MoveEnd& end) override;
    void SimTick() override;

    void FillGarrisonWithDefenders();
    void CreateGarrisonedDefender();  // adds one figure, if a place and a unit for it are left
    void RemoveAllTroops();
    void RemoveGeneral(TagEnum general);
    void RemoveAllGenerals();
    void UpdateGeneralLevels();
    void HideDefenders();
    void ShowDefenders();
    void RefreshGarrisonedDefenderArt();

    void SetTarget(EntityController* target) { m_target = target; }
    engine::Vector3 FireProjectile();  // returns where the shot begins; zero without a figure

    std::span<const EntityPlacementConfig> GetListForLevel() const;
    int GetDefenderLevel() const { return m_defenderLevel; }
    int MaxDefenders() const { return m_maxDefenders; }

  private:
    template <class Test>
    void RemoveIf(const Test& test);
    void ReadStats();
    std::vector<TagEnum> GetGenerals() const;
    int CountGenerals() const;
    EntityController* CreateFigure(TagEnum type) const;
    void ShowIdle(EntityController& figure) const;
    void FaceTarget();
    void LookAround();

    std::vector<engine::Ref<EntityController>> m_defenders;  // in the order of their placements
    bool m_isManned = false;                                 // the building has entered the simulation
    int m_attackerIndex = 0;                                 // of the figure that fired last
    int m_maxDefenders = 0, m_defenderLevel = 0;
    double m_lastMoveTime = 0;
    engine::Ref<EntityController> m_target;
};

}  // namespace game
