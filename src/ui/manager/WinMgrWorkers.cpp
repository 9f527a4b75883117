/*
 * Asks the player to pay for freeing busy citizens and, if needed, for a missing resource before a
 * job starts. Both entry points first give way to the house offer, then check whether enough
 * citizens can be freed, and pass a JobNeed to AskForJob. Its popup rebuilds texts and price on
 * each update, and AcceptJobNeed checks everything again before it spends anything and runs the
 * caller's action. Both also share a counter of prompts in the window manager's state, which
 * decides when the house offer is due.
 */
#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/market/windows/ResourceNeed.h"
#include "world/market/windows/WinMgrResources.h"

// Offers to free citizens who are busy, alone or together with a missing resource.
namespace game::WinMgr {
namespace {

// What a job still lacks. A default resource part stands for a job that lacks citizens alone.
struct JobNeed {
    WorkerNeed workers;
    ResourceNeed resource;

    int32_t Price() const { return workers.Price() + resource.Price(); }
};

std::string WorkerText(std::string_view id) {
    return MiscMessageMgr::GetWithLoc(id);
}

void ShowMissingWorkers(PopupWinController& popup, const WorkerNeed& workers) {
    const int32_t price = workers.Price();
    const std::string title = WorkerText("popup_citizen_busy"), story = workers.Story() + ' ';
    // Below one gem there is no price to name, so the button says yes instead of showing a cost.
    if (price < 1) return popup.SetTexts(title, story + WorkerText("popup_citizen_can_free"), WorkerText("popup_yes"));
    const std::string cost = MiscMessageMgr::GetWithLoc("popup_citizen_cost",
                                                        NumericFormatter::ToDelimitedString(price), UIMarkup::gemsIcon);
    popup.SetTexts(title, story + cost, CrownCaption(price));
}

// Picks one of four texts, by whether the resource, the citizens, both or neither are missing.
// With 500 of the resource and 1 citizen missing it takes the singular text for both, with 3
// citizens the plural one. Neither is possible too, as the need may be met while the popup is
// open.
void ShowJobNeed(PopupWinController& popup, const JobNeed& need) {
    const int32_t amount = need.resource.Missing(), workers = need.workers.Missing();
    const std::string icon = UIMarkup::GetResourceTextIcon(need.resource.resource);
    const std::string amountText = NumericFormatter::ToDelimitedString(amount);
    if (amount < 1 && workers < 1)
        return popup.SetTexts(WorkerText("popup_citizen_free"), WorkerText("popup_citizen_enough"),
                              WorkerText("popup_ok"));
    if (amount < 1) return ShowMissingWorkers(popup, need.workers);
    const std::string price = CrownCaption(need.Price());
    if (workers < 1)
        return popup.SetTexts(WorkerText("popup_resource_more"),
                              MiscMessageMgr::GetWithLoc("popup_resource_buy", amountText, icon), price);
    const char* body = workers == 1 ? "popup_citizen_resource_buy_singular" : "popup_citizen_resource_buy_plural";
    popup.SetTexts(MiscMessageMgr::GetWithLoc("popup_citizen_resource", icon),
                   MiscMessageMgr::GetWithLoc(body, amountText, icon, workers), price);
}

// Speed-ups may free citizens. They are used up in any case, so nobody pays for the same work before the server
// answers.
bool IsAwaitingSpeedUps() {
    return GlobalVars::SpeedUpInFlight > 0 || GlobalVars::ManualsInFlight > 0;
}

// Must run after ShowJobNeed, whose texts include the button's label: the waiting label replaces
// it. Once the speed-ups are answered, the next update brings the price back.
void WaitForSpeedUps(PopupWinController& popup) {
    const bool isWaiting = IsAwaitingSpeedUps();
    if (isWaiting) popup.SetDoLabel(WorkerText("settings_please_wait"));
    popup.GrayOutDoButton(isWaiting);
    popup.DoButtonEnable(!isWaiting);
}

// A speed-up may have started since the popup's last update, so the wait is checked here too. Each
// check returns before anything is freed or bought, and the callback runs only after both steps.
void AcceptJobNeed(const JobNeed& need, const Action& callback) {
    Analytics::GetEvent<DialogEvent>().Confirm();
    if (IsAwaitingSpeedUps()) return GlobalMessage::Add(WorkerText("settings_please_wait"));
    if (need.workers.WaitsForGeneral()) return GlobalMessage::Add(WorkerText("expedition_instant_wait_with_general"));
    if (!HasCrowns(need.Price())) return;
    need.workers.FreeThem();
    need.resource.Buy();
    if (callback) callback();
}

// The price taken here is just the first caption of the button. Both actions hold their own copy
// of the need, because the popup outlives this call.
void AskForJob(const JobNeed& need, Action callback) {
    const int32_t price = need.Price();
    ShowOkClosePopupWithUpdate(
        {},
        [need](PopupWinController& popup) {
            ShowJobNeed(popup, need);
            WaitForSpeedUps(popup);
        },
        [need, callback = std::move(callback)] { AcceptJobNeed(need, callback); },
        price < 1 ? WorkerText("popup_ok") : CrownCaption(price), [] { Analytics::GetEvent<DialogEvent>().Close(); });
}

void TellThatCitizensLack() {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("citizens_not_enough", UIMarkup::buildersIcon));
}

// True when the offer of a house for more citizens shows instead.
bool OfferHouse() {
    if (!ShouldShowHouseBuyWin()) return false;
    State().m_promptedFinishWorkerPopupCounter = 0;
    return CheckApplicableWorkerSpecialDeal();
}

}  // namespace

// With a trigger count of 3, the offer is due once three prompts were counted, and not before the
// first tutorial is finished.
bool ShouldShowHouseBuyWin() {
    const PlayerModel* model = Main::pm();
    return model && model->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0 && GlobalVars::HouseBuyWinEnabled &&
           State().m_promptedFinishWorkerPopupCounter >= GlobalVars::HouseBuyWinTriggerCount;
}

void ShowWorkerFinishPopup(int32_t available, int32_t consumed, Action callback) {
    // Read before OfferHouse, which resets the counter. Otherwise a prompt that was due but found
    // no deal would count at once as the first of the next round.
    const bool wasDue = ShouldShowHouseBuyWin();
    if (OfferHouse() || IsActive(WindowId::okCloseWin)) return;
    if (!wasDue) ++State().m_promptedFinishWorkerPopupCounter;
    const PlayerModel* model = Main::pm();
    const bool isNew = model && model->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1;
    // During the guided start the missing citizens are freed without a popup: with 5 consumed and
    // 2 available, that is 3.
    if (isNew && RailsMgr::IsEnabled()) return CitizenManager::FreeUpWorkersForFree(consumed - available);
    if (!CitizenManager::CanFreeUpWorkers(consumed - available)) return TellThatCitizensLack();
    AskForJob({{consumed}, {}}, std::move(callback));
}

void ShowResourceBuyAndWorkerFinishPopup(int32_t workersNeeded, int32_t resourceAmount, TagEnum resourceKey,
                                         Action callback, PurchaseSubject subject) {
    const bool wasDue = ShouldShowHouseBuyWin();
    if (OfferHouse()) return;
    // This prompt counts even if one of the checks below ends it without a popup.
    if (!wasDue) ++State().m_promptedFinishWorkerPopupCounter;
    if (IsActive(WindowId::okCloseWin) || resourceKey == TagEnum::GEMS) return;
    if (ExceedResourceCapacity(resourceAmount, resourceKey, subject)) return;
    if (!CitizenManager::CanFreeUpWorkers(workersNeeded - CitizenManager::GetNumCitizensAvailable()))
        return TellThatCitizensLack();
    // Reads the subject before it is moved into the need below.
    Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", subject.objectName, subject.objectLevel);
    subject.categoryName = "resource";
    AskForJob({{workersNeeded}, ResourceNeed::Of(resourceKey, resourceAmount, std::move(subject))},
              std::move(callback));
}

}  // namespace game::WinMgr
