/*
 * Fills the upgrade window for one plot and carries out its two buttons. SetSubject stores the
 * plot and writes the fixed texts; UpdateUI then shows the count and either the unmet requirement
 * or the current offer. The normal button starts a timed clearing or opens a popup for what is
 * lacking, while the instant button asks first and then takes crowns. Offer and requirement are
 * worked out anew at each use, and callbacks from popups go on only if the window still holds the
 * same plot.
 */
#include "world/land/windows/UpgradeWinHelperExpansion.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/info/InfoBarData.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/upgrades/windows/UpgradeWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

// The subject must have an entity, since it is used at once. The later entry points test ec again,
// because the reference can be empty by then.
void UpgradeWinHelperExpansion::SetSubject(const Subject& subject) {
    ec = subject.entity;
    upgradeWin.SetTitle(MiscMessageMgr::GetWithLoc("upgrade_sure_clear", ec->GetDisplayName()));
    upgradeWin.nameLabel->SetText(ec->GetDisplayName());
    upgradeWin.descriptionLabel->SetText(MiscMessageMgr::GetWithLoc("clear_expansion"));
    upgradeWin.ShowIcon(ec->entityId, 1);
    Util::DestroyChildren(*upgradeWin.duoInfoBarGrid, true);
    upgradeWin.AddXPDataList(*upgradeWin.duoInfoBarGrid, *upgradeWin.duoInfoBar);
    upgradeWin.upgradeCaption->SetText(MiscMessageMgr::GetWithLoc("action_clear"));
}

void UpgradeWinHelperExpansion::ShowCount() {
    // UpdateUI can run many times for one plot, so the old row goes before the new one is added.
    Util::DestroyChildren(*upgradeWin.largeInfoBarGrid, true);
    // With 4 plots cleared of 10 allowed the title reads 4/10, and the bar marks 5 as the next
    // value.
    const int cleared = ec->OwnerTotal(TagEnum::EXPANSIONS_PURCHASED), allowed = ec->GetAgeLimit(ec->GetAge());
    const InfoBarData row{.title = fmt::format("{}/{}", cleared, allowed),
                          .subtitle = MiscMessageMgr::GetWithLoc("clear_expansion_count"),
                          .max = static_cast<float>(allowed),
                          .current = static_cast<float>(cleared),
                          .next = static_cast<float>(cleared + 1),
                          .spriteId = "icon_action_range"};
    UpgradeWinController::AddInfoDataList(*upgradeWin.largeInfoBarGrid, *upgradeWin.largeInfoBar, {&row, 1});
}

// A snapshot of the costs at this moment. The instant purchase keeps one and compares it with a
// fresh one before paying.
UpgradeOffer UpgradeWinHelperExpansion::MakeOffer() const {
    UpgradeOffer offer;
    offer.resource = ec->GetRampingCostType();
    offer.amount = ec->GetRampingCostAmount();
    offer.undiscounted = ec->GetOriginalCostAmount();
    offer.percentOff = ec->GetPercentDiscount();
    offer.citizens = ec->NumCitizensConsumed();
    offer.undiscountedCitizens = ec->GetOriginalNumCitizens();
    offer.time = ec->GetNextClearTime();
    // A plot without an owner is reckoned against the current player.
    offer.Count(ec->pm ? *ec->pm : *Main::pm(), ec->FreeUnderFive());
    return offer;
}

// Clearings under way use up the limit as well: with 10 allowed, 8 cleared and 2 running already
// yield a text. Otherwise several could be started at once and pass the limit together.
std::string UpgradeWinHelperExpansion::FindRequirement() const {
    const int age = ec->GetAge(), running = ec->GetNumExpansionsBeingCleared();
    if (ec->OwnerTotal(TagEnum::EXPANSIONS_PURCHASED) + running < ec->GetAgeLimit(age)) return {};
    const EntityController* townHall = Util::GetCurrentWorldTownHall();
    // The last age has no next one to name, and without a town hall there is nothing to upgrade,
    // so the general text is used.
    if (age >= GlobalVars::NUM_AGES || !townHall) return MiscMessageMgr::GetWithLoc("upgrade_cant_expand");
    return MiscMessageMgr::GetWithLoc("upgrade_expand_age", Age::GetAgeName(age + 1), townHall->GetDisplayName());
}

void UpgradeWinHelperExpansion::UpdateUI(bool displayOnly) {
    if (!ec) return;
    upgradeWin.upgradesWin->SetActive(false);
    upgradeWin.statTopPanel->SetActive(false);
    upgradeWin.statTopLargePanel->SetActive(true);
    upgradeWin.claimButton->SetActive(false);
    ShowCount();
    // An unmet requirement takes the place of the offer, so no price is shown for a plot that
    // cannot be had yet.
    if (const std::string requirement = FindRequirement(); !requirement.empty()) {
        upgradeWin.ShowRequirementLabelWithText(requirement);
        return upgradeWin.UpdateButtonLabels(false, false, true);
    }
    MakeOffer().Show(upgradeWin, ec->pm ? *ec->pm : *Main::pm(), displayOnly);
}

// --- the buttons

bool UpgradeWinHelperExpansion::RefuseBlocked() const {
    // An empty reference is refused without a message. Both buttons call this first, so the code
    // after it can use ec.
    if (!ec) return true;
    const bool isBlocked = ec->IsBlocked();
    if (isBlocked) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("upgrade_expansion_blocked"));
    return isBlocked;
}

// CanClear alone decides whether the clearing starts. What follows finds the reason why not, in
// the order requirement, citizens, resources, and offers the matching remedy.
void UpgradeWinHelperExpansion::UpgradeExpansionCallBack() {
    if (RefuseBlocked()) return;
    if (ec->CanClear()) return StartExpansion();
    if (const std::string requirement = FindRequirement(); !requirement.empty())
        return GlobalMessage::Add(Extensions::Colorized(requirement, UIMarkup::errorColor));
    const UpgradeOffer offer = MakeOffer();
    const bool lacksCitizens = !offer.HasCitizens();
    // When both are short, one popup settles both.
    if (lacksCitizens && offer.missing > 0)
        return WinMgr::ShowResourceBuyAndWorkerFinishPopup(offer.citizens, offer.missing, offer.resource,
                                                           &WinMgr::RefreshUpgradeUI, {{}, ec->Name(), ec->GetLevel()});
    if (lacksCitizens) {
        Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", ec->Name(), ec->GetLevel());
        return WinMgr::ShowWorkerFinishPopup(offer.available, offer.citizens, &WinMgr::RefreshUpgradeUI);
    }
    // Bought for this plot, whatever the window shows by then.
    const auto start = [this, bought = ec] {
        // Goes through the whole check again after the purchase instead of starting directly, so
        // anything that changed meanwhile is noticed.
        if (bought && ec == bought) UpgradeExpansionCallBack();
    };
    WinMgr::ShowResourceBuyPopup(offer.missing, offer.resource, start, {"expansion_item", ec->Name(), 1});
}

void UpgradeWinHelperExpansion::StartExpansion() {
    ec->StartClear();
    WinMgr::HideUpgradeWin();
}

void UpgradeWinHelperExpansion::InstantExpansionCallBack() {
    // Unlike the normal button, this one says nothing about an unmet requirement.
    if (RefuseBlocked() || !FindRequirement().empty()) return;
    const UpgradeOffer offer = MakeOffer();
    if (!upgradeWin.StorageCheck(offer.missing, offer.resource)) return;
    // The callback holds its own copy of the offer, which is the one the player said yes to.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), offer.GetQuestion(),
                           [this, offer, asked = ec] {
                               if (asked && ec == asked) StartInstantExpansionClear(offer);
                           });
}

void UpgradeWinHelperExpansion::StartInstantExpansionClear(const UpgradeOffer& offer) {
    PlayerModel* pm = ec->pm;
    // The plot may have begun clearing while the question was open, and crowns must not be taken
    // for it then.
    if (!pm || ec->IsBeingCleared()) return;
    // If the terms have changed since the question was asked, the player is asked again with the
    // new ones and nothing is charged.
    if (!offer.StillHolds(MakeOffer())) return InstantExpansionCallBack();
    // The ordinal of this plot: after 4 cleared ones it is 5.
    const int level = ec->OwnerTotal(TagEnum::EXPANSIONS_PURCHASED) + 1;
    // Payment comes before the clearing, so a failed one leaves the plot untouched.
    if (!offer.PayCrowns(*pm, {"wonder", ToText(ec->entityId), level})) return;
    ec->StartInstantClear();
    WinMgr::HideUpgradeWin();
}

}  // namespace game
