#pragma once

#include <cstdint>
#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class TroopCampHelperConfig {
  public:
    explicit TroopCampHelperConfig(const BXmlNode&) {}
};

// The visible units of a building's troops, which stand in rows beside it. They are purely visual: the building's
// TroopContainerHelper counts the army.
class TroopCampHelper final : public EntityHelper {
  public:
    using Units = std::vector<engine::Ref<EntityController>>;
    enum class MethodToFormation : uint8_t { SNAP, MOVE, PATH, NONE };  // PATH is the same as MOVE

    using EntityHelper::EntityHelper;

    void Reset() override;
    void SimTick() override;
    bool CanBeSelected() const override;
    void Select() override;
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoveComplete(const MoveEnd& end) override;

    const Units& GetTroops() const { return m_troops; }  // in the order of their places
    void AddTroopToCamp(EntityController& troop, bool autoMove = true);
    void DonateTroop(TagEnum type);  // one walks off the map
    void RemoveTroop(TagEnum type);
    void RemoveTroopType(TagEnum type);
    void RemoveAllTroops();

    engine::Vector3 GetFormationPosition(const EntityController& troop) const;
    bool IsInPlace(const EntityController& troop) const;
    void MoveTroopToFormation(EntityController& troop, MethodToFormation method);
    void MoveTroopsIntoFormation(MethodToFormation method);
    void RebuildTroopFormation(MethodToFormation method);  // aircraft and slow devices snap

  private:
    struct Formation {
        engine::Vector3 anchor;  // the first column of the last row
        float columnStep = 0, rowStep = 0;
        int32_t columns = 1;
    };

    Formation GetFormation() const;
    EntityController* TakeOut(TagEnum type);
    void ShowAircraft(bool show);

    Units m_troops;
    engine::Vector3 m_startLoc;  // where the building stood when its move began
    bool m_dirty = false;        // the troops close ranks in the next step
};

}  // namespace game
