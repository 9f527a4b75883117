/*
 * Drives the upgrade window when it is about a wonder, either to build the next stage or to put
 * another wonder in its place. The base panel turns an offer into the display, the checks, the
 * popups for what is missing and the instant purchase, while the two derived panels supply the
 * offer, the test whether it can start and the start itself. SetSubject has to come first, as it
 * sets the entity that the other methods read. Offers aren't stored in the panel but made anew at
 * each step, because a popup is answered later, when the price or the subject may have changed.
 */
#include "progression/wonders/windows/UpgradeWinHelperWonder.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/wonders/UtilWonders.h"
#include "progression/wonders/WonderHelper.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/info/InfoBarData.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilNames.h"
#include "world/upgrades/windows/UpgradeWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

// --- what both panels do

WonderHelper* WonderPanel::Wonder() const {
    return ec ? ec->Get<WonderHelper>() : nullptr;
}

void WonderPanel::ShowText(const std::string& title, TagEnum kind) {
    upgradeWin.SetTitle(title);
    upgradeWin.nameLabel->SetText(Util::GetDisplayName(kind));
    upgradeWin.descriptionLabel->SetText(Util::GetDescription(kind));
    upgradeWin.ShowIcon(kind, 1);
    // Rows of the previous subject go here, so a panel that adds its own rows to this grid must do
    // so after this call.
    Util::DestroyChildren(*upgradeWin.duoInfoBarGrid, true);
}

void WonderPanel::UpdateUI(bool displayOnly) {
    // Both versions of MakeOffer use the wonder and its player without a test, so each path to
    // them needs a check like this one or CanStart first.
    if (!Wonder() || !ec->pm) return;
    MakeOffer().Show(upgradeWin, *ec->pm, displayOnly);
    upgradeWin.upgradesWin->SetActive(false);
    upgradeWin.statTopPanel->SetActive(false);
    upgradeWin.statTopLargePanel->SetActive(true);
    Util::DestroyChildren(*upgradeWin.largeInfoBarGrid, true);
    UpgradeWinController::AddInfoDataList(*upgradeWin.largeInfoBarGrid, *upgradeWin.largeInfoBar, GetRows());
}

// Wraps an action so that it only runs if the window still shows the same wonder.
std::function<void()> WonderPanel::IfSame(std::function<void()> action) const {
    // The entity is copied at the time of asking and compared at the time of the answer. Testing
    // the copy alone matters too: if both references had become empty, they would count as equal.
    return [this, asked = ec, action = std::move(action)] {
        if (asked && ec == asked && CanStart()) action();
    };
}

void WonderPanel::Upgrade() {
    if (!CanStart()) return;
    const UpgradeOffer offer = MakeOffer();
    // Starts only if neither resources nor citizens are short. With 200 of the resource missing,
    // or with none missing but too few citizens, the player gets a popup instead.
    offer.missing <= 0 && offer.HasCitizens() ? Start() : OfferWhatIsMissing(offer);
}

void WonderPanel::OfferWhatIsMissing(const UpgradeOffer& offer) {
    const WinMgr::PurchaseSubject subject{GetEventNames().subject, ec->Name(), 1};
    // The case where both are short comes first; tested later, it would be taken for a lack of
    // resources alone and the citizens would come up only in a second popup.
    if (!offer.HasCitizens() && offer.missing > 0)
        return WinMgr::ShowResourceBuyAndWorkerFinishPopup(offer.citizens, offer.missing, offer.resource,
                                                           IfSame([this] { AfterBuyingWhatIsMissing(); }), subject);
    // Upgrade is virtual and starts over with a fresh offer. If the resource has been spent
    // elsewhere meanwhile, the player is asked again rather than the work started.
    if (offer.missing > 0)
        return WinMgr::ShowResourceBuyPopup(offer.missing, offer.resource, IfSame([this] { Upgrade(); }), subject);
    Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", ec->Name(), ec->GetLevel());
    WinMgr::ShowWorkerFinishPopup(offer.available, offer.citizens, &WinMgr::RefreshUpgradeUI);
}

void WonderPanel::Instant() {
    if (!CanStart()) return;
    const UpgradeOffer offer = MakeOffer();
    // Affordability is settled before the question, so nobody confirms a purchase that is then
    // turned down.
    const bool canPay = offer.resource == TagEnum::GEMS ? offer.CheckCrowns(*ec->pm)
                                                        : upgradeWin.StorageCheck(offer.missing, offer.resource);
    if (!canPay) return;
    // The offer is captured by value, so that BuyAtOnce can compare the price the player agreed to
    // with the one in force at the answer.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), offer.GetQuestion(),
                           IfSame([this, offer] { BuyAtOnce(offer); }));
}

void WonderPanel::BuyAtOnce(const UpgradeOffer& offer) {
    // If the terms have changed since the question, the player is asked again with the new ones.
    // The wonder is started only once PayCrowns reports success.
    if (!offer.StillHolds(MakeOffer())) return Instant();
    const EventNames names = GetEventNames();
    if (offer.PayCrowns(*ec->pm, {"wonder", ToText(ec->entityId), names.level, names.instantAction})) StartAtOnce();
}

// --- a stage

void UpgradeWinHelperWonder::SetSubject(const Subject& subject) {
    // Set even if there is no wonder, so that CanStart then fails and the buttons do nothing
    // instead of acting on the previous subject.
    ec = subject.entity;
    if (!Wonder()) return;
    ShowText(MiscMessageMgr::GetWithLoc("upgrade_sure_wonder", ec->GetDisplayName()), ec->entityId);
    upgradeWin.AddXPDataList(*upgradeWin.duoInfoBarGrid, *upgradeWin.duoInfoBar);
}

UpgradeOffer UpgradeWinHelperWonder::MakeOffer() const {
    const WonderHelper& wonder = *Wonder();
    UpgradeOffer offer;
    offer.resource = wonder.GetContributionType();
    offer.amount = wonder.GetContributionAmount();
    offer.undiscounted = wonder.GetOriginalContributionAmount();
    offer.percentOff = wonder.GetContributionPercentDiscount();
    offer.citizens = wonder.NumCitizensConsumed();
    offer.undiscountedCitizens = wonder.GetOriginalCitizenAmount();
    offer.time = wonder.GetWorkTime();
    // Count gets only the player, so the price it works with has to be in the offer by now.
    offer.Count(*ec->pm, false);
    return offer;
}

bool UpgradeWinHelperWonder::CanStart() const {
    return Wonder() && ec->pm && Wonder()->IsUnderConstruction();
}

// The player looks at the price again before the stage begins.
void UpgradeWinHelperWonder::AfterBuyingWhatIsMissing() {
    WinMgr::RefreshUpgradeUI();
}

WonderPanel::EventNames UpgradeWinHelperWonder::GetEventNames() const {
    // Names the stage about to be built, not the last finished one: with 2 stages complete the
    // level is 3.
    return {"wonder", "instant_upgrade", Wonder()->NumStagesComplete() + 1};
}

std::vector<InfoBarData> UpgradeWinHelperWonder::GetRows() const {
    return ec->GetNextLevelDataList();
}

void UpgradeWinHelperWonder::Start() {
    Wonder()->ContributeResources();
    WinMgr::HideUpgradeWin();
}

// Reached from BuyAtOnce after the crowns are paid.
void UpgradeWinHelperWonder::StartAtOnce() {
    Wonder()->InstantContributeResources();
    WinMgr::HideUpgradeWin();
}

// --- an exchange

void UpgradeWinHelperWonderReplace::SetSubject(const Subject& subject) {
    ec = subject.entity;
    m_type = subject.type;
    if (Wonder())
        ShowText(MiscMessageMgr::GetWithLoc("wonder_replace_win_title", Util::GetDisplayName(m_type)), m_type);
}

UpgradeOffer UpgradeWinHelperWonderReplace::MakeOffer() const {
    const WonderHelper::ReplaceTerms terms = Wonder()->GetReplaceTerms();
    UpgradeOffer offer;
    offer.resource = terms.resource;
    // An exchange has a single price without a discount, so both fields of each pair get the same
    // value.
    offer.amount = offer.undiscounted = terms.amount;
    offer.citizens = offer.undiscountedCitizens = terms.citizens;
    offer.time = terms.time;
    offer.Count(*ec->pm, false);
    return offer;
}

bool UpgradeWinHelperWonderReplace::CanStart() const {
    return Wonder() && ec->pm && Wonder()->CanBeExchanged();
}

std::vector<InfoBarData> UpgradeWinHelperWonderReplace::GetRows() const {
    // The rows describe the wonder to come, not the one that stands.
    return Util::FillWonderInfo(*Main::pm(), m_type, true);
}

// Runs the next step at once if nothing would be lost. Otherwise it lists the losses, separated by
// spaces, and runs the step only if the player agrees and the same wonder can still be exchanged.
void UpgradeWinHelperWonderReplace::AcceptLosses(std::function<void()> next) const {
    if (!CanStart()) return;
    std::string losses;
    for (const auto& [resource, amount] : Wonder()->GetLossesWithoutIt())
        losses += (losses.empty() ? "" : " ") + Util::AmountWithIcon(amount, resource);
    if (losses.empty()) return next();
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("wonder_replace_confirm_title", ec->GetDisplayName()),
                           MiscMessageMgr::GetWithLoc("wonder_replace_losses", losses), IfSame(std::move(next)));
}

void UpgradeWinHelperWonderReplace::Instant() {
    // The call names the base class on purpose: a plain Instant() would be dispatched back to this
    // override and never get any further. PayAndStart does the same for Upgrade.
    AcceptLosses([this] { WonderPanel::Instant(); });
}

void UpgradeWinHelperWonderReplace::Upgrade() {
    AcceptLosses([this] { PayAndStart(); });
}

// Payment in GEMS takes its own way: a shortage ends in a notice, and a price that can be paid
// needs one more confirmation. If only citizens are short, the base Upgrade shows the popup for
// them.
void UpgradeWinHelperWonderReplace::PayAndStart() {
    const UpgradeOffer offer = MakeOffer();
    if (offer.resource != TagEnum::GEMS) return WonderPanel::Upgrade();
    if (offer.missing > 0) return WinMgr::NotEnoughCrowns();
    offer.HasCitizens() ? AskForCrowns(offer) : WonderPanel::Upgrade();
}

void UpgradeWinHelperWonderReplace::AskForCrowns(const UpgradeOffer& offer) {
    const std::string name = ec->GetDisplayName();
    std::string body = MiscMessageMgr::GetWithLoc("wonder_replace_confirm_body", name, Util::GetDisplayName(m_type),
                                                  NumericFormatter::ToDelimitedString(offer.amount),
                                                  UIMarkup::GetResourceTextIcon(TagEnum::GEMS));
    // Depends on the wonder that goes, not on the chosen one.
    if (ec->entityId == TagEnum::wonder_hermitage)
        body = MiscMessageMgr::GetWithLoc("wonder_replace_confirm_body_prefix_hermitage") + " " + body;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("wonder_replace_confirm_title", name), body, [this, asked = ec] {
        if (asked && ec == asked && CanStart()) Start();
    });
}

void UpgradeWinHelperWonderReplace::Start() {
    // An exchange that takes no time leaves no work to wait for: a time of 0 makes it instant, a
    // time of 1 doesn't.
    Replace(Wonder()->GetReplaceTerms().time < 1);
}

void UpgradeWinHelperWonderReplace::StartAtOnce() {
    Replace(true);
}

void UpgradeWinHelperWonderReplace::Replace(bool instant) {
    // Resources are taken only for a finished wonder; the exchange of an unfinished one is free.
    Wonder()->ReplaceWonder(m_type, {.take_resources = ec->IsConstructed(), .instant = instant});
    WinMgr::HideUpgradeWin();
    WinMgr::HideWonderReplaceWin();
}

}  // namespace game
