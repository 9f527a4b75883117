#pragma once

#include <string>

#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace engine {
class SceneObject;
}

namespace game {

class RoadHelperConfig {};  // a marker

// One tile of road. Its picture joins it to the roads beside it; its actions are those of the whole network, and when
// it reaches a new level, all others follow.
class RoadHelper : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    bool IsIdle() const { return !m_dirty; }

    // --- display
    void UpdateDisplay(bool) override { DrawSoon(); }
    void DelayedUpdateDisplay() override;
    void ForcedUpdateDisplay(bool updateAdjacentTiles) override;
    void UpdateAllAdjacentTiles() override;
    void UpdateAllAdjacentTiles(engine::Vector3 position, bool forceUpdate);
    void StartRoadBuffMode(float time) override;  // the glow of the road bonus
    void EndRoadBuffMode() override;

    // --- selection and moves
    void Select() override;
    void Unselect() override;
    void StartPurchaseMode() override { ShowUnconnected(); }
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoveComplete(const MoveEnd& end) override;

    // --- the network's upgrade
    void OnLevelUp(bool instantUpgrade) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    // These answer for the road through which the network is upgraded, whichever tile is asked. Without one they return
    // defaults.
    int GetJobBuyThroughCost() const;
    double GetJobTimeLeft() const override;
    std::pair<TagEnum, int> GetRefund() const override;

    bool IsOccupied() const { return m_occupied; }  // by the toll collector
    void SetOccupied(bool occupied) { m_occupied = occupied; }

  private:
    void DrawSoon();  // with the next step
    void _UpdateDisplayRoad();
    std::string StateOf(const std::string& directions) const;
    void ShowState(const std::string& directions, bool closesSquare);
    void ShowUnconnected() { ShowState("none", false); }
    engine::Vector3 Beside(engine::Vector3 origin, int dx, int dy) const;
    bool HasAdjacentRoad(int dx, int dy) const;
    void UpdateRoadAt(int dx, int dy, engine::Vector3 origin, bool forceUpdate) const;
    void RaiseOtherRoads();
    ActionIconData _GetActionIconData() const;

    bool m_dirty = false, m_occupied = false, m_levelingUp = false;
    engine::Vector3 m_moveStartLocation;
    engine::Ref<engine::SceneObject> roadBuffSprite;
};

}  // namespace game
