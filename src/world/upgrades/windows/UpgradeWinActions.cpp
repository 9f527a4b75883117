/*
 * Carries out what the player presses for a building: upgrade, instant upgrade, manuals or an
 * upgrade item from the inventory. The handlers test the building's state again when pressed, and
 * those that cost something make a fresh offer instead of relying on what was drawn. Missing
 * resources or citizens lead to popups, whose callbacks come back later and therefore check that
 * the window still holds the same building. A successful start, a sent manual or a claim ends by
 * hiding the window.
 */
#include "app/Main.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Math.h"
#include "liveops/expeditions/windows/WinMgrExpeditions.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "progression/research/ResearchHelper.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/EconomyEvents.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/items/ItemUtil.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/roads/RoadMgr.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilItemKinds.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/UpgradeWinHelperBuilding.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// The button handlers of a building's upgrade window.
namespace game {

// If the building is busy with something else, shows a banner and returns true.
bool UpgradeWinHelperBuilding::RefuseBusy() const {
    // Without a group, Levels() is dereferenced below, so callers have to make sure first that it
    // isn't null.
    const auto* group = Group();
    const bool isManualInFlight =
        group ? group->IsUpgradeManualInFlightForSelection() : Levels()->IsUpgradeManualInFlight();
    const auto* research = ResearchHelper::Of(*ec);
    // The first condition that holds picks the message, so the order is a ranking: finished
    // research asks to be claimed before running research is mentioned. The maximum level is
    // tested for a single building, not for a group.
    const char* reason = !group && Levels()->AtMaxUpgrades()             ? "upgrade_advance_age"
                         : research && research->IsFinishedResearching() ? "research_upgrade_ready_to_claim"
                         : ec->IsResearching()                           ? "upgrade_finish_researching"
                         : ec->IsOnExpedition()                          ? "upgrade_finish_expedition"
                         : isManualInFlight                              ? "manual_wait"
                                                                         : nullptr;
    if (reason) GlobalMessage::Add(MiscMessageMgr::GetWithLoc(reason, ec->GetDisplayName()));
    return reason != nullptr;
}

// Starts at once when both the resource and the citizens suffice; otherwise it hands the offer on,
// so that a popup can fill the gap. A building that is already upgrading ignores the press without
// a message.
void UpgradeWinHelperBuilding::UpgradeBuildingCallBack() {
    if (!Levels() || ec->IsUpgrading() || RefuseBusy()) return;
    const UpgradeOffer offer = MakeOffer();
    if (offer.missing <= 0 && offer.HasCitizens())
        StartBuildingUpgrade();
    else
        OfferWhatIsMissing(offer);
}

// Finishing other work here doesn't start the upgrade. The callback refreshes the window, and the
// player presses again.
void UpgradeWinHelperBuilding::OfferCitizens(const UpgradeOffer& offer) const {
    Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", ec->Name(), ec->GetLevel());
    WinMgr::ShowWorkerFinishPopup(offer.available, offer.citizens, &WinMgr::RefreshUpgradeUI);
}

void UpgradeWinHelperBuilding::OfferWhatIsMissing(const UpgradeOffer& offer) {
    // Purchases are reported under the level being bought: at level 4 this says 5.
    const WinMgr::PurchaseSubject subject{"building", ec->Name(), ec->GetLevel() + 1};
    const bool lacksCitizens = !offer.HasCitizens();
    // Three cases: both lacking, citizens lacking, or the resource lacking. The last one can rely
    // on missing being above zero, because the caller comes here only when something is short. It
    // is also the one whose popup gets a callback that goes on to the upgrade.
    if (lacksCitizens && offer.missing > 0)
        return WinMgr::ShowResourceBuyAndWorkerFinishPopup(offer.citizens, offer.missing, offer.resource,
                                                           &WinMgr::RefreshUpgradeUI, subject);
    if (lacksCitizens) return OfferCitizens(offer);
    // Bought for this building, whatever the window shows by then.
    const auto start = [this, bought = ec] {
        // ShowChangedOffer redraws the window and compares its texts. If the price or time has
        // changed meanwhile, the upgrade doesn't start, and the player sees the new offer first.
        if (bought && ec == bought && !upgradeWin.ShowChangedOffer()) UpgradeBuildingCallBack();
    };
    WinMgr::ShowResourceBuyPopup(offer.missing, offer.resource, start, subject);
}

void UpgradeWinHelperBuilding::StartBuildingUpgrade() {
    // A group starts through a different call, and the length of its job isn't recorded in the
    // comparison below.
    if (Group()) {
        ec->StartUpgrade_WithoutPay(m_useAlternateResource);
    } else {
        ec->StartUpgrade(m_useAlternateResource);
        constexpr double SECONDS_PER_HOUR = 3600;
        // Comes after the start because it reads the total time of the job that has just begun, in
        // hours: 7200 seconds count as 2.
        Main::pm()->UpdateComparisonConditional(
            ConditionalID::BuildingUpgradeLength,
            engine::SaturatingCast<int32_t>(ec->GetJobTimeTotal() / SECONDS_PER_HOUR));
    }
    if (WinMgr::IsExpeditionWinActive()) WinMgr::HideExpeditionWin();
    WinMgr::HideUpgradeWin();
    Main::pm()->CheckConditionalSaleStatus(false);
}

// Asks before spending crowns. A window opened for an expanded selection has no instant upgrade,
// so the press is ignored there.
void UpgradeWinHelperBuilding::InstantBuildingCallBack() {
    if (!Levels() || m_expandSelection || ec->IsUpgrading() || RefuseBusy()) return;
    const UpgradeOffer offer = MakeOffer();
    // The missing resource has to fit into storage on top of what the player holds; StorageCheck
    // shows its own message when it doesn't.
    if (!upgradeWin.StorageCheck(offer.missing, offer.resource)) return;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), offer.GetQuestion(),
                           [this, offer, asked = ec, level = ec->GetLevel()] {
                               // The answer may come much later. It is dropped if the window has
                               // moved to another building, the level has changed or an upgrade
                               // has begun, since the question no longer describes what would
                               // happen.
                               const bool isSame = asked && ec == asked && ec->GetLevel() == level;
                               if (isSame && !ec->IsUpgrading()) StartInstantBuildingUpgrade(offer);
                           });
}

void UpgradeWinHelperBuilding::StartInstantBuildingUpgrade(const UpgradeOffer& offer) {
    PlayerModel* pm = ec->pm;
    if (!pm) return;
    // The player agreed to the price in offer. If a fresh offer no longer matches it, the question
    // is asked again with the new figures and nothing is taken.
    if (!offer.StillHolds(MakeOffer())) return InstantBuildingCallBack();
    // Stands before the analytics and the payment, so a purchase that fails here is neither
    // reported nor charged.
    if (!offer.CheckCrowns(*pm)) return;
    if (pm->PlayerQualifiesForNewUserAnalytics()) AdjustHandler::TrackEvent(AdjustHandler::EventType::BuildingUpgrade);
    Analytics::GetEvent<SpendEvent>().InstantUpgrade(*ec, offer.Crowns());
    const std::string category = MarketItemConfig::GetCategory(ec->entityId);
    // Crowns are taken before the upgrade starts. The level is read here too, while the building
    // still has its old one, so that adding 1 names the level bought.
    offer.TakeCrowns(*pm, {.category = "building",
                           .name = ToText(ec->entityId),
                           .level = ec->GetLevel() + 1,
                           .classification = category});
    if (ec->HasTag(TagEnum::road)) RoadMgr::SetUpgradingRoad(*ec);
    ec->StartInstantUpgrade(m_useAlternateResource);
    WinMgr::UpdateExpeditionWin();
    WinMgr::HideUpgradeWin();
}

// --- manuals

void UpgradeWinHelperBuilding::UseUpgradeManualsCallback() {
    // Manuals are checked before citizens, so a player short of both hears about the manuals
    // first. The spinner appears after these checks, because it is the server's answer that hides
    // it.
    if (!Levels() || ec->IsUpgrading() || RefuseBusy()) return;
    if (!HasEnoughUpgradeManuals()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_item_use_error"));
    const UpgradeOffer offer = MakeOffer();
    if (!offer.HasCitizens()) return OfferCitizens(offer);
    if (Overlay* overlay = ec->GetOverlayComponent()) overlay->ShowBuildingSpinner();
    const Util::ManualCost cost = GetUpgradeManualCost();
    // In a group, the lowest pieces each get a request with a cost of their own, in the same kind
    // of manual as the whole. Spinner and messages stay with the selected building, which is
    // passed as main.
    if (const auto* group = Group()) {
        for (const auto& piece : group->GetLowestEntitiesInSelection())
            ApplyUpgradeManual(*piece, Util::GetSingleUpgradeManualCost(*piece, cost->first), *ec);
    } else {
        ApplyUpgradeManual(*ec, cost, *ec);
    }
    ServerHVMREST::FlushAllBatches();  // the player waits for the answer
    WinMgr::HideUpgradeWin();
}

// The entity rises by itself when the server has agreed. main shows that something is going on.
void UpgradeWinHelperBuilding::ApplyUpgradeManual(EntityController& entity, const Util::ManualCost& cost,
                                                  EntityController& main) {
    auto* levels = entity.Get<UpgradeHelper>();
    // An entity without levels or without a manual cost is passed over, and no request goes out
    // for it.
    if (!levels || !cost) return;
    Consumable::Counts used;
    used.Set(cost->first, cost->second);
    // Held through a Ref because the answer arrives later: if the building is gone by then, there
    // is no overlay to touch.
    const auto hideSpinner = [main = engine::Ref(&main)] {
        if (Overlay* overlay = main ? main->GetOverlayComponent() : nullptr) overlay->HideBuildingSpinner();
    };
    levels->ApplyUpgradeManual(
        used, [hideSpinner](int) { hideSpinner(); },
        [hideSpinner, name = main.GetDisplayName()] {
            // The name was taken when the request was sent, so the failure message doesn't need
            // the building any more.
            hideSpinner();
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_item_apply_failed", name));
        });
}

// --- an upgrade that lies in the inventory

void UpgradeWinHelperBuilding::ClaimUpgradeCallback() {
    if (!Levels() || Levels()->AtMaxUpgrades() || !Util::NonStoreBuilding(ec->entityId) ||
        !Util::HasUpgradeItem(ec->entityId))
        return;
    // A building tagged town_hall looks for "item_town_hall_upgrade". The text form finds the
    // mail, the tag form is what ItemUtil works with.
    const std::string name = "item_" + Tag::GetStringFromTag(ec->entityId) + "_upgrade";
    const TagEnum item = Tag::GetTagFromString(name);
    int32_t level = 1;
    const JsonValue* mail = Main::player()->GetInventoryMail(name, level);
    // Also refuses while another claim is still running, so that two claims don't overlap.
    if (!mail || AttackHistoryWinController::IsClaimingAnotherToken())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    // Taken only when it has an effect.
    if (!ItemUtil::CanClaimItem(item, level))
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("inventory_upgrade_building_max_level", ec->GetDisplayName()));
    // Both are copied out before the claim, since mail is a plain pointer that nothing here keeps
    // valid while the inventory changes.
    const std::string mailId = (*mail)["id"].ToText();
    const std::string key = PlayerInventory::ItemKeyOf(*mail);
    Main::player()->InventoryClaim(mailId, key, 1);
    ItemUtil::ClaimItem(item, level);
    WinMgr::HideUpgradeWin();
}

}  // namespace game
