#pragma once

#include <string>

#include "ui/manager/WinMgrShowing.h"

// The window of the next level, and what comes after it.
namespace game::WinMgr {

void RefreshUpgradeUI();  // what it shows has changed

// Warns that the purchase is part of the age-up offer, and that buying it anyway ends the offer.
struct AgeUpDealWarning {
    std::string displayName;
    const char* buyLabel;  // of the button that buys it all the same
    Action buy;
    Action afterDealOpened{};  // by the other button
    bool asksStore = true;     // that button is dead while nothing can be bought in the store
};
void ShowAgeUpDealWarning(AgeUpDealWarning warning);
void EndAgeUpDeal();

// The town hall is ready for the next age: the player agrees.
void ShowResearchCompleteAge(EntityController& townHall);

// What the player can have more of with a building's level, without what has no picture or is there already.
std::vector<std::pair<TagEnum, int>> GetShownQuantityIncreases(const EntityController& building, int level);

}  // namespace game::WinMgr
