#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class BastionConfig {};  // a marker

// A fortified part of the wall, whose rubble slows attackers. It may come with wall pieces of its own, as a group.
class BastionHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    int GetSlow() const override;  // percent
    bool ShouldSlow() const override;
    float GetRange() const override;
    int GetWallLevel() const;  // the level that its own wall pieces show

    bool PlacementAllowed() const;
    // A gate must stay in a straight run of wall, and must not touch a bastion.
    bool CanPlaceNearGate(const EntityController& gate) const;
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoveComplete(const MoveEnd& end) override;
    void UpdateSurroundingWalls(engine::Vector3 position) const;
    void ForcedUpdateDisplay(bool alsoAdjacent) override;

    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    const EntityController* FindNeighbourOfGate(const EntityController& gate, int x, int y) const;

    engine::Vector3 m_moveStartLocation;
};

}  // namespace game
