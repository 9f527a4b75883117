/*
 * Carries out a press of the upgrade or instant button for a building. Both ways first turn away a
 * building that is upgrading or busy, then take a fresh Offer and compare it with what the player
 * has. The timed way starts the upgrade or opens a popup for what is lacking; after a purchase of
 * resources alone it enters at the top again, so every check is repeated. The instant way asks
 * first, and measures the agreed offer against a new one before crowns are taken.
 */
#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "ui/GlobalMessage.h"
#include "ui/UpgradeWinHelperBuilding.h"
#include "ui/WinMgrHiding.h"
#include "ui/WinMgrPopups.h"
#include "ui/WinMgrResources.h"
#include "ui/WinMgrUpgrade.h"
#include "world/EntityController.h"
#include "world/ExpandSelectionHelper.h"
#include "world/RoadMgr.h"
#include "world/UpgradeHelper.h"
#include "world/UtilCosts.h"

// What the buttons of a building's upgrade window do.
namespace game {

// Something else keeps the building: a banner says what.
bool UpgradeWinHelperBuilding::RefuseBusy() const {
    PENDING("not while the building researches, or while its ships are on an expedition");
    const auto* group = Group();
    // Levels() is used unchecked from here on, so both callers test it before they ask.
    const bool isManualInFlight =
        group ? group->IsUpgradeManualInFlightForSelection() : Levels()->IsUpgradeManualInFlight();
    // The maximum is tested only for a building alone, and its message wins when a manual is under
    // way too.
    const char* reason = !group && Levels()->AtMaxUpgrades() ? "upgrade_advance_age"
                         : isManualInFlight                  ? "manual_wait"
                                                             : nullptr;
    if (reason) GlobalMessage::Add(MiscMessageMgr::GetWithLoc(reason));
    return reason != nullptr;
}

void UpgradeWinHelperBuilding::UpgradeBuildingCallBack() {
    if (!Levels() || ec->IsUpgrading() || RefuseBusy()) return;
    const Offer offer = MakeOffer();
    if (offer.missing <= 0 && offer.available >= offer.citizens)
        StartBuildingUpgrade();
    else
        OfferWhatIsMissing(offer);
}

void UpgradeWinHelperBuilding::OfferWhatIsMissing(const Offer& offer) {
    const WinMgr::PurchaseSubject subject{"building", ec->Name(), ec->GetLevel() + 1};
    const bool lacksCitizens = offer.available < offer.citizens;
    // Three cases: both lacking, citizens alone, resources alone. With 3 citizens needed, 2 free
    // and nothing else missing, the second popup opens.
    if (lacksCitizens && offer.missing > 0)
        return WinMgr::ShowResourceBuyAndWorkerFinishPopup(offer.citizens, offer.missing, offer.resource,
                                                           &WinMgr::RefreshUpgradeUI, subject);
    if (lacksCitizens) return WinMgr::ShowWorkerFinishPopup(offer.available, offer.citizens, {});
    // Bought for this building, whatever the window shows by then.
    const auto start = [this, bought = ec] {
        // Without the test of bought, two empty references would pass for the same building.
        if (bought && ec == bought) UpgradeBuildingCallBack();
    };
    WinMgr::ShowResourceBuyPopup(offer.missing, offer.resource, start, subject);
}

void UpgradeWinHelperBuilding::StartBuildingUpgrade() {
    if (Group()) {
        ec->StartUpgrade_WithoutPay(false, m_useAlternateResource);
        Main::SavePlayerState();
    } else {
        ec->StartUpgrade(true, m_useAlternateResource);
        PENDING("offers that depend on how long the player builds");
    }
    WinMgr::HideUpgradeWin();
}

void UpgradeWinHelperBuilding::InstantBuildingCallBack() {
    if (!Levels() || m_expandSelection || ec->IsUpgrading() || RefuseBusy()) return;
    const Offer offer = MakeOffer();
    // Comes before the question, so that nobody agrees to buy an amount that couldn't be held.
    if (!upgradeWin.StorageCheck(offer.missing, offer.resource)) return;
    // With an amount of 500 of which 120 are missing, the text names 380 of the resource beside
    // the crowns.
    const std::string body = offer.Crowns() < 1 ? MiscMessageMgr::GetWithLoc("popup_finish_instant_body_free")
                                                : Util::GetInstantBuyoutConfirmText(offer.resource, offer.ShownAmount(),
                                                                                    TagEnum::GEMS, offer.Crowns());
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), body,
                           [this, offer, asked = ec, level = ec->GetLevel()] {
                               // The level counts too: an offer made at level 4 must not pay for
                               // the step from 5 to 6.
                               const bool isSame = asked && ec == asked && ec->GetLevel() == level;
                               if (isSame && !ec->IsUpgrading()) StartInstantBuildingUpgrade(offer);
                           });
}

// At the price that was agreed to. What has been spent since can't be bought with it: then the question comes again.
void UpgradeWinHelperBuilding::StartInstantBuildingUpgrade(const Offer& offer) {
    PlayerModel* pm = ec->pm;
    if (!pm) return;
    // If 100 were missing at the question and 150 are now, it is asked anew; if 80 are, the agreed
    // 100 are still bought. A negative figure counts as 0, so a smaller surplus doesn't ask again.
    if (MakeOffer().missing > std::max(offer.missing, 0)) return InstantBuildingCallBack();
    if (pm->GetTotalStat(TagEnum::GEMS) < offer.Crowns()) return WinMgr::NotEnoughCrowns();
    PENDING("analytics: an instant upgrade, and what was bought for it");
    pm->DeductCrowns(offer.resource, std::max(offer.missing, 0), offer.resourceCrowns, offer.timeCrowns);
    if (offer.missing >= 1) pm->SimAdd(offer.resource, offer.missing);
    if (ec->HasTag(TagEnum::road)) RoadMgr::SetUpgradingRoad(*ec);
    ec->StartInstantUpgrade(m_useAlternateResource);
    WinMgr::HideUpgradeWin();
}

}  // namespace game
