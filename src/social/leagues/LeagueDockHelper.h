#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class LeagueDockHelperConfig {};  // a marker

// The dock's part in the leagues: it shows when their next boat comes, and leads to their leaderboard.
class LeagueDockHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void RenderTick() override;
    void Select() override;
    void Unselect() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

  private:
    bool ShowsTime() const;
    void ShowBar(bool isShown) const;
};

}  // namespace game
