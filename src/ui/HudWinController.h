/*
 * Gives other code one controller to call for the HUD: a setter for each figure, and a PrepareUI
 * call for each play mode. The bodies are empty, so a call keeps none of its values and changes
 * nothing on screen.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/Pending.h"
#include "engine/ui/Bound.h"

namespace game {

// The counters and buttons around the city.
class HudWinController : public engine::Controller {
  public:
    PENDING("the HUD");
    void Init() {}
    void SetName(std::string_view, std::string_view) {}
    void SetNation(std::string_view) {}
    void SetLeagueSprite(std::string_view) {}
    // Available builders come first, then the total.
    void SetBuilders(int32_t, int32_t) {}
    // The player's points come first, then those for the next level.
    void SetXp(int32_t, int32_t) {}
    void SetLevel(int32_t) {}
    void SetTrophies(int32_t) {}
    void SetGems(int32_t) {}
    void SetShieldEndTime(double) {}
    void SetTargetGold(int32_t) {}
    void SetMaxGold(int32_t) {}
    void SetTargetFood(int32_t) {}
    void SetMaxFood(int32_t) {}
    void SetTargetOil(int32_t) {}
    void SetMaxOil(int32_t) {}

    void PrepareUIForDefaultPlay() {}
    void PrepareUIForVisit() {}
    void PrepareUIForPVPAttack() {}
    void PrepareUIForCTWAttack() {}
    void PrepareUIForReplay() {}
    void CloseInventoryWin() {}
    void SetLowerHUDActive(bool) {}
};

}  // namespace game
