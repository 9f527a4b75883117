#pragma once

#include <functional>
#include <vector>

#include "liveops/expeditions/ExpeditionData.h"
#include "world/items/Consumable.h"

// The player's actions on the port's slots. The server decides, and every answer brings all slots anew.
// While a request is under way, others are dropped. See docs/protocol/expeditions.md.
namespace game::Expeditions {

const ExpeditionInfo* Slot(int slot);  // null: there is no such slot
bool IsBusy();

void Refresh();
void Start(int slot);                        // offers to free citizens when there are too few
void SetGeneral(int slot, TagEnum general);  // NULL_TAG: none
TagEnum GetBoardingGeneral();                // while the server hasn't answered yet; NULL_TAG: none
std::vector<TagEnum> GetFreeGenerals();
void Claim(int slot);  // shows what has come
void SpeedUp(int slot, const Consumable::Counts& items, std::function<void()> onAnswer);

// Both cost crowns, by the time that they save.
int32_t GetCrownCost(int slot);
int32_t GetCrownCost(const std::vector<int>& slots);
void FinishNow(const std::vector<int>& slots);  // all of them or none
void OfferAnother(int slot);

}  // namespace game::Expeditions
