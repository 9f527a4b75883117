#pragma once

#include "engine/Math.h"
#include "world/entity/EntityHelper.h"
#include "world/walls/WallType.h"

namespace game {

class GateHelperConfig {};  // a marker

// A gate in a wall. It turns with the wall, and shows one of its two groups of parts: "group1" along x, "group2"
// along y. It is open as long as a unit holds it open.
class GateHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void OnAddedToSimulation() override;
    void OnNewWorldWakeup() override;
    void SimTick() override;
    void OnDeath() override;
    void OnLevelUp(bool) override { UpdateGateDisplays(); }

    void OpenGate(bool onOff);
    bool IsGateOpen() const { return m_openCount > 0; }
    WallType GetWallType() const { return m_wallType; }
    // Alone, at the end of a wall, or in a straight run of it.
    bool PlacementAllowed() const;
    void RotateGate();

    void UpdateDisplay(bool) override { m_dirty = true; }  // with the next step
    void ForcedUpdateDisplay(bool) override { _UpdateDisplayWall(); }
    void UpdateAllAdjacentTiles() override;

    void StartPurchaseMode() override { OnMoveStart(false); }
    void CancelPurchase() override;
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoveComplete(const MoveEnd& end) override;

    bool IsChild = false;  // of another piece's run

  private:
    void _UpdateDisplayWall();
    void Turn(WallType type);
    void UpdateGateDisplays();

    bool m_dirty = false;
    engine::Vector3 m_moveStartLocation;
    int m_openCount = 0;
    WallType m_wallType = WallType::NW;
};

}  // namespace game
