#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "battle/army/TroopModel.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

// Markers at which a whole army enters a battle, one unit after the other.
namespace game {

struct BXmlNode;

#define EMPTY_HELPER_CONFIG(Name)         \
    class Name {                          \
      public:                             \
        explicit Name(const BXmlNode&) {} \
    }
EMPTY_HELPER_CONFIG(DonatedTroopsMarkerHelperConfig);
EMPTY_HELPER_CONFIG(MercenaryArmyMarkerHelperConfig);
EMPTY_HELPER_CONFIG(SummonArmyMarkerHelperConfig);
EMPTY_HELPER_CONFIG(TerraCottaArmyMarkerHelperConfig);
EMPTY_HELPER_CONFIG(TerraCottaCampHelperConfig);
#undef EMPTY_HELPER_CONFIG

// The queue and the cadence that the markers share. A replay has a command for each unit, so its markers release
// nothing; they still draw the same places, which keeps the battle's random stream in step.
class ArmyMarker : public EntityHelper {
  public:
    static constexpr float DEPLOY_RATE = 0.375f;  // seconds; every third fixed step

    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;

    static bool IsAnyArmyEntering();  // a marker still holds troops

  protected:
    struct Unit {
        TroopModel model;
        std::optional<engine::Vector3> location;  // none: at the marker
        bool isDonated = false;
        TagEnum summoningEntity{};
    };

    virtual void GatherOnEntry() {}
    virtual void GatherOnFirstTick() {}  // not in a replay
    virtual void OnReleased(const Unit&) {}
    void AddScattered(const TroopModel& model, int32_t count, TagEnum summoningEntity);

    std::deque<Unit> m_troops;

  private:
    float m_deployCooldown = 0;
    bool m_hasDeployedTroops = false;
};

class DonatedTroopsMarkerHelper final : public ArmyMarker {
  public:
    using ArmyMarker::ArmyMarker;
    bool HasDonatedTroops() const { return !m_troops.empty(); }

  private:
    void GatherOnFirstTick() override;
};

class MercenaryArmyMarkerHelper final : public ArmyMarker {
  public:
    using ArmyMarker::ArmyMarker;

  private:
    void GatherOnFirstTick() override;
    void OnReleased(const Unit& unit) override;
};

class SummonArmyMarkerHelper final : public ArmyMarker {
  public:
    using ArmyMarker::ArmyMarker;
    // Parallel lists. Call it before the marker enters the simulation.
    void SetArmyInfo(const std::vector<TagEnum>& keys, const std::vector<int32_t>& amounts,
                     const std::vector<int32_t>& levels, const std::vector<TagEnum>& nations);

  private:
    void GatherOnEntry() override;

    std::vector<TroopModel> m_army;
};

class TerraCottaArmyMarkerHelper final : public ArmyMarker {
  public:
    using ArmyMarker::ArmyMarker;

  private:
    void GatherOnEntry() override;
};

// The clay army as it stands beside its wonder at home.
class TerraCottaCampModel final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnRemovedFromSimulation() override { Reset(); }
    void AddTerraCottaArmy();  // once until the next reset
    void RemoveTerraCottaArmy();

  private:
    bool m_armyDisplayed = false;
    std::vector<engine::Ref<EntityController>> m_myTroops;
};

}  // namespace game
