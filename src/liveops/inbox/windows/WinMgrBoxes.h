#pragma once

#include "liveops/inbox/BoxOpening.h"

// Each fetches the box's loot table and then opens the box window. While one request is under way, others are dropped.
// After a failure a banner shows and nothing opens.
namespace game::WinMgr {

void ShowMysteryBoxWin(BoxOpening opening);
bool IsMysteryBoxRequestInFlight();

inline void ShowMysteryBoxWin(const MysteryBox& box, const std::string& inventoryKey) {
    ShowMysteryBoxWin({.form = BoxOpening::Form::Inventory, .box = box, .source = inventoryKey});
}
// Over a box window that is open, its back button returns to that box.
inline void ShowMysteryBoxWinInfoOnly(const MysteryBox& box) {
    ShowMysteryBoxWin({.box = box});
}

// Shows what has arrived. When it closes, the resources go to the storages and onComplete runs.
void ShowMysteryBoxRewardWin(const MysteryBox& box, std::vector<LootItem> items, BoxOpening::Action onComplete);
// The same without the picture of an opening lid, for a box that has none.
void ShowClaimRewardWin(const MysteryBox& box, std::vector<LootItem> items, BoxOpening::Action onComplete);

}  // namespace game::WinMgr
