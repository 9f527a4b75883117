/*
 * Runs the window that shortens one job with items, a video, the help of allies, or crowns.
 * SetTarget clears what the previous job left and builds the rows, each of which gets this window
 * to work with. m_consumablesUsed holds the selection; a change to it goes through
 * UpdateSpeedUpButton to UpdateUI, which derives label, bars and rows from it. ApplySpeedUp sends
 * the selection, while OnFinishClicked buys the rest of the time, after collecting help already
 * given.
 */
#include "ui/speedups/SpeedUpUseController.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "services/analytics/events/DialogEvents.h"
#include "social/assistance/AllianceRequestFulfillmentApplier.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/Consumable.h"
#include "world/items/SpeedUpVideo.h"

namespace game {
namespace {

std::string WithTimeIcon(double seconds) {
    return std::string(UIMarkup::timeIcon) + UIMarkup::GetTimeString(seconds);
}

}  // namespace

void SpeedUpUseController::Init() {
    WindowController::Init();
    Util::OnTap(&finishButton->Object(), "speed_up_use_win_finish_click", [this] { OnFinishClicked(); });
    Util::OnTap(&speedUpButton->Object(), "speed_up_use_win_speedup_click", [this] { ApplySpeedUp(); });
}

void SpeedUpUseController::Close() {
    DBG::AddEventHistory("speed_up_use_win_close_click");
    if (Analytics::IsInProgress<PopupEvent>(this)) Analytics::GetEvent<PopupEvent>(this).Close();
    WinMgr::HideSpeedUpUseWin();
}

void SpeedUpUseController::SetTarget(SpeedableTarget::Ptr target, Action onApplied, Action onSuccess) {
    m_target = std::move(target);
    m_onSpeedUpApplied = std::move(onApplied);
    m_onSpeedUpSuccess = std::move(onSuccess);
    m_consumablesUsed.Clear();
    // The window is reused, and an answer that came for an earlier job is ignored without clearing
    // this flag, so it is reset here.
    m_isApplyingHelp = false;
    // The job's time is brought up to date before texts and rows are made from it.
    m_target->SetTime();

    SetTitle(MiscMessageMgr::GetWithLoc("speed_up_item_title", m_target->GetTitle()));
    descriptionLabel->SetText(m_target->GetDescription());
    m_target->ShowIcon(*icon);
    FillRows();
    // Comes after FillRows, because it ends in UpdateUI, which also updates each row.
    UpdateSpeedUpButton();
}

// --- rows

// A video that can be watched comes first; one that can't comes last, and doesn't count as an offer.
void SpeedUpUseController::FillRows() {
    // The list refers to the rows destroyed here, so both are emptied together.
    table->DestroyChildren(true);
    m_slotControllers.clear();

    const auto archive = TagQuery::First(TagEnum::archive);
    const bool canAskAllies = AllianceSpeedupRequestUtility::MeetsRequestPrereqs(m_target->GetSpeedupType());
    // A video is considered only if there is an archive or allies can be asked. With neither, the
    // window shows just the label for no offers.
    const auto video = archive || canAskAllies ? SpeedUpVideo::GetItem() : std::nullopt;
    const bool isVideoFirst = video && SpeedUpVideo::CanWatch();
    if (isVideoFirst) AddRow().InitForVideoRewards(*video, *this);
    if (canAskAllies) AddRow().InitAllianceRequest(*this);
    if (archive) AddItemRows(*archive);
    // Counted before the video that can't be watched is added. If that video is the only row, the
    // label shows along with it.
    noSlotsLabel->Object().SetActive(m_slotControllers.empty());
    if (video && !isVideoFirst) AddRow().InitForVideoRewards(*video, *this);
    scrollView->ResetPosition();
}

// Offers the speed-up items of the inventory that this archive can use and that suit the job. The
// sort is stable, so items that rank equal keep the order of the inventory.
void SpeedUpUseController::AddItemRows(const EntityController& archive) {
    std::vector<std::pair<Consumable, int32_t>> items;
    for (const auto& [item, count] : Main::player()->GetArchiveInventory())
        if (item.GetCategory() == TagEnum::speed_up && archive.CanUseConsumable(item.id, item.level) &&
            m_target->IsConsumableValid(*item.GetConfig()))
            items.emplace_back(item, count);
    std::ranges::stable_sort(items, Consumable::IsListedBefore, &std::pair<Consumable, int32_t>::first);
    for (const auto& [item, count] : items) AddRow().Init(item, count, *this);
}

// Copies the template row into the table, makes it visible and records it, so that UpdateUI and
// the count for the empty label include it.
SpeedUpUseSlotController& SpeedUpUseController::AddRow() {
    SpeedUpUseSlotController& row = Util::AddCopy(*slot, *table);
    row.Object().SetActive(true);
    m_slotControllers.emplace_back(&row);
    return row;
}

// --- figures

void SpeedUpUseController::UpdateUI() {
    // There is no job until SetTarget has run.
    if (!m_target) return;
    m_target->SetTime();
    const double left = m_target->GetTimeLeft();
    // With less than a second left there is nothing to speed up, so the window closes. It also
    // keeps the divisor below above zero.
    if (left < 1) return WinMgr::HideSpeedUpUseWin();
    // Set before the early return below, because a request can start or end while seconds and
    // crowns stay the same.
    loadingWin->SetActive(m_isApplyingHelp || m_target->IsSpeedUpInFlight());

    const int32_t seconds = engine::SaturatingCast<int32_t>(left), crowns = Main::pm()->GetTotalStat(TagEnum::GEMS);
    // The rest depends only on seconds, crowns and the selection. A changed selection gets past
    // this test because UpdateSpeedUpButton sets m_shownSeconds to -1.
    if (seconds == m_shownSeconds && crowns == m_shownCrowns) return;
    m_shownSeconds = seconds;
    m_shownCrowns = crowns;
    // Must follow the assignment above, since the label is formatted with m_shownCrowns.
    UpdateFinishLabel();

    // The total is at least the time left, so the bars never start below zero. With a total of
    // 100, 60 left and 30 added, the label shows 30, the spent bar 0.4 and the added bar 0.7. With
    // 90 added, the label stops at 0 and the bar at 1.
    const double added = GetTimeAdded(), total = std::max(m_target->GetTotalTime(), left);
    timeLabel->SetText(
        MiscMessageMgr::GetWithLoc("chat_challenge_time_remaining", WithTimeIcon(std::max(0.0, left - added))));
    spentBar->SetValue(static_cast<float>((total - left) / total));
    addedBar->SetValue(static_cast<float>(std::min(1.0, (total - left + added) / total)));
    for (const auto& row : m_slotControllers) row->UpdateUI();
}

// A cost below 1 shows as free; otherwise the price is formatted with the crowns the player has.
void SpeedUpUseController::UpdateFinishLabel() {
    const int32_t cost = m_target->GetGemsCost();
    finishLabel->SetText(cost < 1 ? MiscMessageMgr::GetWithLoc("action_free")
                                  : MiscMessageMgr::GetWithLoc("speed_up_item_finish_label",
                                                               Util::FormatPrice(cost, TagEnum::GEMS, m_shownCrowns)));
}

// Called after each change of the selection. The button is enabled from one added second on and
// then names the time it would take off.
void SpeedUpUseController::UpdateSpeedUpButton() {
    const int32_t added = GetTimeAdded();
    Util::EnableButton(speedUpButton, added >= 1);
    speedUpLabel->SetText(added < 1 ? MiscMessageMgr::GetWithLoc("misc_info_win_speed_up_button")
                                    : MiscMessageMgr::GetWithLoc("speed_up_item_apply_label", WithTimeIcon(added)));
    m_shownSeconds = -1;
    UpdateUI();
}

// --- the selection

int32_t SpeedUpUseController::GetSelected(const Consumable& item) const {
    const int32_t* count = m_consumablesUsed.Find(item);
    return count ? *count : 0;
}

// Adds up as double and converts once at the end, so a very large selection stops at the limit of
// int32_t instead of overflowing. Three items of 3600 seconds give 10800.
int32_t SpeedUpUseController::GetTimeAdded() const {
    double seconds = 0;
    for (const auto& [item, count] : m_consumablesUsed) seconds += static_cast<double>(item.GetAmount()) * count;
    return engine::SaturatingCast<int32_t>(seconds);
}

void SpeedUpUseController::AddSpeedUp(const Consumable& item) {
    // Once the time is covered, a further item would be wasted, so it is refused with a message
    // and the selection stays as it was.
    if (IsTimeCovered()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_add_error"));
    ++m_consumablesUsed.GetOrAdd(item);
    UpdateSpeedUpButton();
}

void SpeedUpUseController::RemoveSpeedUp(const Consumable& item) {
    int32_t* count = m_consumablesUsed.Find(item);
    // An item whose count falls to zero is taken out, so that the selection holds only items
    // really used: 2 becomes 1 and stays, 1 becomes 0 and goes. An item that isn't selected is
    // ignored.
    if (count && --*count < 1) m_consumablesUsed.Remove(item);
    UpdateSpeedUpButton();
}

// The selection is emptied first, so that a second tap can't send it again.
void SpeedUpUseController::ApplySpeedUp() {
    if (m_consumablesUsed.Count() == 0)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_use_error"));
    if (m_target->IsSpeedUpInFlight()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    // The success callback goes to the job along with the selection. The applied callback is
    // called here directly, as soon as the job has taken the request and before the window closes.
    m_target->ApplySpeedUp(std::exchange(m_consumablesUsed, {}), m_onSpeedUpSuccess);
    if (m_onSpeedUpApplied) m_onSpeedUpApplied();
    WinMgr::HideSpeedUpUseWin();
}

void SpeedUpUseController::ApplyVideo(const Consumable& item) {
    // The items chosen so far are then dropped so they aren't spent as well: a video worth 1800
    // seconds covers 1200 left. A shorter video is sent together with the selection.
    if (item.GetAmount() >= m_target->GetTimeLeft()) m_consumablesUsed.Clear();  // it is enough
    AddSpeedUp(item);
    ApplySpeedUp();
}

// --- finishing at once

void SpeedUpUseController::OnFinishClicked() {
    if (m_target->IsSpeedUpInFlight()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    GlobalVars::EnableAllianceRequests ? ApplyFulfillmentsAndBuyThrough() : DoBuyThrough();
}

// Help that allies have already given is collected first, so that the player doesn't pay for that time.
void SpeedUpUseController::ApplyFulfillmentsAndBuyThrough() {
    const std::string id = m_target->GetRequestTargetId();
    // Without an id or an open request for this job there is no help to collect, so the purchase
    // goes ahead directly.
    if (id.empty() || !AllianceSpeedupRequestUtility::GetRequestForTarget(m_target->GetSpeedupType(), id))
        return DoBuyThrough();
    // Makes UpdateUI show the loading sign until the answer comes.
    m_isApplyingHelp = true;
    AllianceRequestFulfillmentApplier::ApplyForCurrentUser(
        [window = engine::Ref(this), target = m_target, id](bool success, const std::vector<std::string>& spedUp) {
            // The answer can come after the window is gone, closed or set to another job. The
            // captured target reveals the last case, and nothing is bought in any of them.
            if (!window || !window->IsShown() || window->m_target != target) return;
            // Cleared before the result is looked at, so that the loading sign also ends after a
            // failure.
            window->m_isApplyingHelp = false;
            if (!success) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
            window->OnFulfillmentsApplied(std::ranges::count(spedUp, id) > 0);
        });
}

// Buys at once only if the help didn't touch this job, so that the price the player tapped still
// holds. If it did, the player sees the new cost and has to tap again.
void SpeedUpUseController::OnFulfillmentsApplied(bool wasSpedUp) {
    if (!wasSpedUp) return DoBuyThrough();
    UpdateUI();  // closes the window if the job is done
    // UpdateUI may just have closed the window, so IsShown tells whether there is still a cost to
    // pay or nothing left to finish.
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(IsShown() ? "speed_up_cost_changed" : "speed_up_not_applicable"));
}

// The paths that end in a purchase meet here, whether or not help was looked for first.
void SpeedUpUseController::DoBuyThrough() {
    WinMgr::HideSpeedUpUseWin();
    m_target->DoBuyThrough();
}

void WinMgr::ShowSpeedUpUseWin(const std::shared_ptr<SpeedableTarget>& target, const Action& onApplied,
                               const Action& onSuccess) {
    Open(speedUpWin(), DROP_INPUT, [&](auto& win) { win.SetTarget(target, onApplied, onSuccess); });
}

REGISTER_WINDOW(SpeedUpUseController);

}  // namespace game
