/*
 * Fills one row of the speed-up window in one of three forms and turns its taps into calls on that
 * window or on the job. Show stores the window and the item that the tap handlers read later, so
 * each form runs it before it binds a tap. The row holds no selection of its own: the picked count
 * lives in the window, and UpdateUI reads it back from there to set the label and the buttons.
 */
#include "ui/speedups/SpeedUpUseSlotController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/SpeedUpUseController.h"
#include "ui/speedups/SpeedableTarget.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/SpeedUpVideo.h"

namespace game {
namespace {

const engine::TemplateComponent<SpeedUpUseSlotController> s_speedUpSlot("SpeedUpUseSlotController");

}  // namespace

void SpeedUpUseSlotController::Show(const Consumable& item, const char* state, SpeedUpUseController& window) {
    m_speedUpUseWin = &window;
    m_consumable = item;
    GetComponent<RVGStateView>()->Apply(state);
    nameLabel->SetText(item.GetDisplayName());
    Extensions::SetUISpriteNameUsingXmlId(itemSprite, item.GetSpriteName());
}

// --- an item

void SpeedUpUseSlotController::Init(const Consumable& item, int32_t ownedCount, SpeedUpUseController& window) {
    Show(item, "AddSubtract", window);
    Object().SetName(item.GetSaveObject());
    m_amount = ownedCount;
    amountLabel->SetText("x" + Util::FormatItemCount(ownedCount));
    Util::OnTap(&plusButton->Object(), "speed_up_use_plus_click", [this] { AddSpeedUp(); });
    Util::OnTap(&minusButton->Object(), "speed_up_use_minus_click",
                [this] { m_speedUpUseWin->RemoveSpeedUp(m_consumable); });
}

// A tap is passed on in two cases: while fewer are picked than owned, or once the time is covered,
// so that the window can refuse it with its banner. With 3 of 3 picked and time still open, the
// tap does nothing.
void SpeedUpUseSlotController::AddSpeedUp() {
    if (m_speedUpUseWin->IsTimeCovered() || m_speedUpUseWin->GetSelected(m_consumable) < m_amount)
        m_speedUpUseWin->AddSpeedUp(m_consumable);
}

void SpeedUpUseSlotController::UpdateUI() {
    // Video and alliance rows keep m_amount at 0 and have no count to refresh, so they stop here.
    if (m_amount < 1) return;
    const int32_t added = m_speedUpUseWin->GetSelected(m_consumable);
    addedLabel->SetText(std::to_string(added) + "/" + Util::FormatItemCount(m_amount));
    // With 2 of 5 picked the label reads 2/5 and minus is on, while plus is on only if the picked
    // items don't yet cover the time. At 5/5 plus goes off in either case.
    Util::EnableButton(plusButton, added < m_amount && !m_speedUpUseWin->IsTimeCovered());
    Util::EnableButton(minusButton, added > 0, Util::ButtonColor::Red);
    activeMarker->SetActive(added > 0);
}

// --- a video

void SpeedUpUseSlotController::InitForVideoRewards(const Consumable& item, SpeedUpUseController& window) {
    Show(item, "Video", window);
    Object().SetName("SpeedUpVideoSlot");
    const int32_t remaining = Main::pm()->GetSpeedupVideosRemaining();
    amountLabel->SetText(MiscMessageMgr::GetWithLoc("video_ad_remaining", remaining));
    // With no videos remaining the row still appears, with its button disabled.
    Util::EnableButton(watchButton, remaining >= 1, Util::ButtonColor::Blue);
    Util::OnTap(&watchButton->Object(), "speed_up_video_button_click", [this] { WatchVideo(); });
}

// The job may have ended, or the window have been closed, before the server has counted the video.
void SpeedUpUseSlotController::WatchVideo() {
    // The callback runs later, so it captures copies of the window reference, the target and the
    // item instead of the row itself, which may be gone by then. The shared pointer keeps the
    // target alive until the callback is done.
    SpeedUpVideo::Watch([window = m_speedUpUseWin, target = m_speedUpUseWin->Target(), item = m_consumable] {
        // GetTimeLeft returns the value of the last SetTime, so without this call the check below
        // would use the time from before the video. Less than one second counts as ended: 0.6 s
        // left brings the message, and no item is sent.
        target->SetTime();
        if (target->GetTimeLeft() < 1)
            return GlobalMessage::Add(
                MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", target->GetDisplayName()));
        // The window may be showing another job by now, so its target is compared as well. The
        // comparison is by pointer: a window reopened for the same job through Make holds a new
        // target and doesn't match. The item then goes straight to the job by the lines below.
        if (window && window->IsShown() && window->Target() == target) return window->ApplyVideo(item);
        Consumable::Counts used;
        // Outside the window there is no selection to combine with, so exactly one item is sent,
        // without a success callback.
        used.Set(item, 1);
        target->ApplySpeedUp(used, {});
    });
}

// --- the alliance

void SpeedUpUseSlotController::InitAllianceRequest(SpeedUpUseController& window) {
    using Requests = AllianceSpeedupRequestUtility;
    const auto type = window.Target()->GetSpeedupType();
    const ConsumableConfig* help = Requests::GetConsumableConfig(type);
    // Without a config there is no item to show. The return comes before Show and before the tap
    // is bound, so AskForHelp can't be reached from a row that was given no window here.
    if (!help)
        return DBG::Log(
            "[SpeedUpUseSlotController] Unable to find ConsumableConfig for speedup type {0}. SpeedUpUseSlot will not "
            "be displayed properly.",
            DBG::ERROR, DBG::Main, static_cast<int>(type));

    const double cooldown = Requests::GetRequestCooldownTimeRemaining(type);
    // Either reason alone blocks a new request. A cooldown of 90 s selects the Cooldown state with
    // the time in its label; a cooldown of 0 with a request still active selects the same state,
    // but the label names the existing request.
    const bool mustWait = cooldown > 0 || Requests::HasActiveRequestForType(type);
    Show({help->id, Requests::GetConsumableLevel(type)},
         mustWait ? "AllianceSpeedUp/Cooldown" : "AllianceSpeedUp/Default", window);
    amountLabel->SetText(
        MiscMessageMgr::GetWithLoc("alliance_speedup_request_assist_count_desc", Requests::GetMaxNumAssists(type)));
    cooldownLabel->SetText(cooldown > 0 ? MiscMessageMgr::GetWithLoc("alliance_speedup_request_cooldown",
                                                                     UIMarkup::GetTimeStringSansSeconds(cooldown))
                                        : MiscMessageMgr::GetWithLoc("alliance_speedup_request_existing_request"));
    Util::OnTap(&requestButton->Object(), "speed_up_alliance_request_click", [this] { AskForHelp(); });
}

void SpeedUpUseSlotController::AskForHelp() {
    // Held by value because the message is sent only after the player confirms the popup. The
    // request thus goes to the job for which it was opened, and needs neither this row nor the
    // window's current target.
    const SpeedableTarget::Ptr target = m_speedUpUseWin->Target();
    const auto send = [target](const std::string& message) {
        AllianceSpeedupRequestUtility::SendRequest(*target, message);
        WinMgr::HideSpeedUpUseWin();
    };
    WinMgr::ShowOkInputPopupForInput(MiscMessageMgr::GetWithLoc("alliance_speedup_request_title"),
                                     MiscMessageMgr::GetWithLoc("alliance_speedup_request_btn_label"), send,
                                     AllianceSpeedupRequestUtility::GetDefaultRequestMessage(*target),
                                     amountLabel->Text());
}

}  // namespace game
