#pragma once

#include <string>
#include <vector>

#include "engine/Ref.h"
#include "ui/WinMgr.h"

// The window of the next level, and what comes after it.
namespace game {

class EntityController;
enum class TagEnum : uint16_t;

namespace WinMgr {

void ShowUpgradeWin(EntityController& entity, bool useAlternateResource);
// Walls or roads together; the one that the player selected stands for them.
void ShowUpgradeWin(const std::vector<engine::Ref<EntityController>>& entities, EntityController& selected,
                    bool useAlternateResource);
void RefreshUpgradeUI();  // what it shows has changed

// What the player is about to buy is part of the offer for the new age, which ends with buying it all the same. The
// label is that of the button that does so.
void ShowAgeUpDealWarning(const std::string& displayName, const char* buyLabel, Action buy);
void EndAgeUpDeal();

// The town hall is ready for the next age: the player agrees.
void ShowResearchCompleteAge(EntityController& townHall);
void ShowComingSoonAgeWin(int age);

}  // namespace WinMgr
}  // namespace game
