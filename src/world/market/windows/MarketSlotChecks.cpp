/*
 * Decides whether a tap may go on to a purchase. CheckPurchaseRequirements first sends wonders,
 * treaties and the offer wall to their own checks, then tests the rest in a fixed order: room, a
 * running purchase, real money, limit and price. MarketRules supplies the answers, either as a
 * refusal text that is empty when nothing is in the way or as a shortage. For a shortage, a popup
 * opens that can get a callback into the card.
 */
#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/VideoSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"

// Asks MarketRules whether a purchase may begin, tells the player why not, and offers a way out.
namespace game {

void MarketSlotController::ShowStorePopup(const char* title, const char* body) {
    WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc(title), MiscMessageMgr::GetWithLoc(body), {},
                             MiscMessageMgr::GetWithLoc("popup_ok"));
}

void MarketSlotController::Refuse(const std::string& message) {
    GlobalMessage::Add(Extensions::Colorized(message, UIMarkup::errorColor));
}

bool MarketSlotController::Allow(const std::string& refusal) {
    if (!refusal.empty()) Refuse(refusal);
    return refusal.empty();
}

bool MarketSlotController::CheckPurchaseRequirements(bool interactive, int modifier, bool ignoreCostChecks) {
    if (GlobalVars::isPurchasingBuilding || !marketItemConfig || !Main::pm()) return false;
    if (IsWonder()) return Allow(MarketRules::CheckWonder(m_type));
    if (IsTreaty()) return CheckTreatyPurchaseRequirements();
    if (IsOfferWall()) return CheckOfferWallRequirements();
    if (IsResourcePackage() && !CheckRoomForPackage()) return false;
    // Looked at before the currency, so that a second store purchase can't start while one is
    // running.
    if (m_marketItem && m_marketItem->HasTag(TagEnum::cash_purchasable) && PurchaseMgr::IsInPurchase()) {
        ShowStorePopup("popup_purchase_underway_title", "popup_purchase_underway_body");
        return false;
    }
    // Real money ends the checks here: neither the limit nor the player's own stock of resources
    // is looked at.
    if (m_costType == TagEnum::CASH) return CashPurchase::CanBegin(m_name);
    // A building in the inventory is placed rather than bought, so neither limit nor price
    // applies.
    if (Main::GodMode() || Util::IsBuildingInInventory(m_type)) return true;
    if (!IsResourcePackage() && !CheckLimit(interactive, modifier)) return false;
    // The callback is the whole tap and not just the purchase, so every check is made anew.
    return ignoreCostChecks || CheckPrice(interactive, Later(&MarketSlotController::OnClickHandler));
}

bool MarketSlotController::CheckRoomForPackage() const {
    const std::string refusal = MarketRules::CheckRoomForPackage(m_marketItem.get());
    // Not through Allow, which would colour the message as an error.
    if (!refusal.empty()) GlobalMessage::Add(refusal);
    return refusal.empty();
}

bool MarketSlotController::CheckLimit(bool interactive, int modifier) const {
    if (m_enabled && interactive) return true;  // m_enabled already includes the limit
    return Allow(MarketRules::CheckLimit(m_type, m_displayName, modifier));
}

bool MarketSlotController::CheckPrice(bool interactive, const std::function<void()>& again) {
    // Packages are checked with 0 citizens, whatever number the card holds.
    const auto [missing, lacksCitizens] =
        MarketRules::GetShortage({m_costType, m_costAmount}, IsResourcePackage() ? 0 : m_numCitizensRequired);
    if (missing <= 0 && !lacksCitizens) return true;
    // Without a popup, lacking only citizens passes in a guided sequence and fails elsewhere;
    // missing resources, say 50, fail in both.
    if (!interactive) return missing <= 0 && RailsMgr::IsEnabled();
    if (missing <= 0) {
        Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", m_name, 0);
        WinMgr::ShowWorkerFinishPopup(CitizenManager::GetNumCitizensAvailable(), m_numCitizensRequired, {});
        return RailsMgr::IsEnabled();  // guided sequences don't need free citizens
    }
    // When both are short, the callback only refreshes the card and does not repeat the tap.
    if (!lacksCitizens)
        WinMgr::ShowResourceBuyPopup(missing, m_costType, again, {"building", m_name, 1});
    else
        WinMgr::ShowResourceBuyAndWorkerFinishPopup(m_numCitizensRequired, missing, m_costType,
                                                    Later(&MarketSlotController::UpdateUI), {"building", m_name, 0});
    return false;
}

bool MarketSlotController::CheckTreatyPurchaseRequirements() {
    // BeginTreatyPurchase asks again just before it pays, so this has to give the current answer
    // and not a kept one.
    if (!Allow(MarketRules::CheckTreaty(m_type))) return false;
    const int missing = MarketRules::GetShortage({m_costType, m_costAmount}, 0).resources;
    if (missing <= 0) return true;
    WinMgr::ShowResourceBuyPopup(missing, m_costType, Later(&MarketSlotController::OnClickHandler),
                                 {"treaty", m_name, 0});
    return false;
}

bool MarketSlotController::CheckOfferWallRequirements() {
    return MarketWinController::IsOfferWallEnabled() && AdMgr::CheckForOfferWall();
}

bool MarketSlotController::CheckWatchVideoRequirements() {
    // Needs a loaded player once both switches are on.
    return GlobalVars::EnableVideoRewardsMarket && GlobalVars::EnableVideoRewardsDaily && Main::pm()->CanWatchVideos();
}

}  // namespace game
