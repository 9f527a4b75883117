/*
 * Makes one card for each market item of the resource category in Init and from then on only
 * shows, hides and refreshes these cards. SetBuyRemaining has to come before UpdateUI, as it
 * stores the resource that decides which cards are visible. Both ways of closing go through
 * WinMgr::HidePurchaseResources, which also runs OnComplete.
 */
#include "world/market/windows/ResourcePurchaseWinController.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"

namespace game {

namespace {

TagEnum ResourceOf(const MarketSlotController& slot) {
    // An entity type without a config gives NULL_TAG, so its card stays hidden while a real
    // resource is wanted.
    const EntityConfig* package = EntityConfig::Get(slot.GetEntityType());
    return package ? package->GetResourceKey() : TagEnum::NULL_TAG;
}

}  // namespace

void ResourcePurchaseWinController::Init() {
    WindowController::Init();
    SetTitle(MiscMessageMgr::GetWithLoc("purchase_resources_win_title"));
    marketSlot->Object().SetActive(false);
    for (const auto& item : Main::gameConfig().marketItems) {
        if (item->category != MarketWinController::RESOURCES) continue;
        // The position counts the resource cards made so far, not the market items, because items
        // of other categories are skipped.
        const int order = static_cast<int>(m_slotControllers.size());
        m_slotControllers.emplace_back(&marketSlot->AddCopy(m_itemPurchaser, item, order));
    }
    SetInitialized();
}

void ResourcePurchaseWinController::Close() {
    DBG::AddEventHistory("purchase_resources_win_close_click");
    WinMgr::HidePurchaseResources();
    // The save follows the hiding because hiding runs OnComplete, which may still change
    // something.
    Main::SavePlayerModel();
}

void ResourcePurchaseWinController::OnEnable() {
    WinMgr::AddOpenedWindowWithAction(&Object(), [] {
        DBG::AddEventHistory("resource_purchase_window_close");
        WinMgr::HidePurchaseResources();
    });
    dragWin->ResetPosition();
}

// Cards of other resources keep the amount they were given earlier; UpdateUI hides them.
void ResourcePurchaseWinController::SetBuyRemaining(int amount, TagEnum resource) {
    resourceNeeded = resource;
    for (const auto& slot : m_slotControllers)
        if (slot && ResourceOf(*slot) == resource) slot->SetBuyRemaining(amount);
}

void ResourcePurchaseWinController::UpdateUI() {
    if (!IsInitialized()) return;
    descriptionLabel->SetText(
        MiscMessageMgr::GetWithLoc("purchase_resources_win_out", UIMarkup::GetResourceTextIcon(resourceNeeded)) + "\n" +
        MiscMessageMgr::GetWithLoc("purchase_resources_win_more"));
    for (const auto& slot : m_slotControllers) {
        if (!slot) continue;
        // Visibility is set first, since the next line refreshes just the cards that are active.
        slot->Object().SetActive(ResourceOf(*slot) == resourceNeeded);
        if (slot->Object().IsActive()) slot->UpdateUI();
    }
    // Hidden cards would leave gaps, so the grid has to lay itself out again.
    marketSlotContainer->repositionNow = true;
}

void ResourcePurchaseWinController::RefreshSlots() {
    for (const auto& slot : m_slotControllers)
        if (slot) slot->UpdateUI();
    marketSlotContainer->repositionNow = true;
}

REGISTER_WINDOW(ResourcePurchaseWinController);

}  // namespace game
