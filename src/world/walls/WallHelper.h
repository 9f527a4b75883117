#pragma once

#include <string_view>

#include "engine/Math.h"
#include "world/buildings/Weakening.h"
#include "world/entity/EntityHelper.h"
#include "world/walls/UtilWalls.h"
#include "world/walls/WallType.h"

namespace game {

class WallHelperConfig {};  // a marker

// One piece of a wall. It draws its post and the stretches to the two neighbours behind it; those in front draw theirs.
class WallHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void OnAddedToSimulation() override;
    void SimTick() override;
    bool IsIdle() const { return !m_dirty && !m_weakening.IsOn(); }
    void OnDeath() override;
    void OnLevelUp(bool instantUpgrade) override;

    WallType GetWallType() const { return m_wallType; }  // as it was last drawn
    bool PlacementAllowed() const;                       // not where it would make a corner at a gate

    // --- display
    void UpdateDisplay(bool) override { DrawSoon(); }
    void DelayedUpdateDisplay() override;
    void ForcedUpdateDisplay(bool updateAdjacentTiles) override;
    void UpdateAllAdjacentTiles() override;
    void UpdateAllAdjacentTiles(engine::Vector3 position, bool forceUpdate = false, TagEnum tag = TagEnum::wall);

    // --- moves
    void StartPurchaseMode() override { OnMoveStart(false); }
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoveComplete(const MoveEnd& end) override;

    void SetWeakened(double duration, float weakAmount) { m_weakening.Start(duration, weakAmount); }
    void StopWeakened() { m_weakening.Stop(); }
    bool IsWeakened() const { return m_weakening.IsOn(); }
    float WeakenedDamageTakenBonus() const { return m_weakening.DamageTakenBonus(); }
    bool HasHealthBarColorOverride() const { return IsWeakened(); }
    engine::Color GetHealthBarColorOverride() const { return Weakening::HEALTH_BAR_COLOR; }

  private:
    int GetShownLevel(const Util::AdjacentWalls& neighbours) const;
    void ShowState(int level, std::string_view sides);
    void DrawSoon();  // with the next step
    void _UpdateDisplayWall();

    bool m_dirty = false;
    engine::Vector3 m_moveStartLocation;
    WallType m_wallType = WallType::NONE;
    Weakening m_weakening{ec};
};

}  // namespace game
