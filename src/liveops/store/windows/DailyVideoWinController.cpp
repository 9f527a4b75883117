/*
 * Shows the day's video rewards as a row of slots, plays the next video and reports what it
 * brought. The number of completed videos decides the state of each slot, so UpdateUI can rebuild
 * the whole view from the player and the config at any time. Watching a video raises the count and
 * then refreshes the window through WinMgr, which skips this if it was closed meanwhile. The offer
 * wall opens from here too, after the same tracking check.
 */
#include "liveops/store/windows/DailyVideoWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/VideoSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/VideoRewardConfig.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/events/AdEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<DailyVideoSlotController> s_videoSlot("DailyVideoSlotController");

std::string VideoText(const char* id) {
    return MiscMessageMgr::GetWithLoc(id);
}

}  // namespace

// --- a reward

void DailyVideoSlotController::Fill(const VideoRewardConfig& reward) {
    nameLabel->SetText(WinMgr::GetDisplayNameTextOnly(reward.key, reward.level));
    amountLabel->SetText("x" + NumericFormatter::ToDelimitedString(reward.amount));
    Extensions::SetUISpriteNameUsingXmlId(picture, WinMgr::GetInventoryIcon(reward.key, reward.level));
}

// The three marks exclude one another, so a slot that is filled again for another state keeps
// nothing of the old one.
void DailyVideoSlotController::Show(State state) {
    watchButton->SetActive(state == State::Next);
    lock->SetActive(state == State::Later);
    collectedMark->SetActive(state == State::Collected);
}

// --- the window

void DailyVideoWinController::Init() {
    WindowController::Init();
    videoSlot->Object().SetActive(false);
    rewardLabel->Object().SetActive(false);
}

void DailyVideoWinController::OnEnable() {
    WindowController::OnEnable();
    // Hides the message of a reward from an earlier visit.
    rewardLabel->Object().SetActive(false);
    UpdateUI();
}

void DailyVideoWinController::UpdateUI() {
    if (!Main::pm()) return;
    const auto& rewards = Main::gameConfig().videoRewardConfigs;
    // Slots are added when the list grows and are never removed; the loop below hides the surplus
    // ones. The click handler is therefore attached once to each slot.
    while (m_slots.size() < rewards.size()) {
        engine::SceneObject* slot = engine::AddChild(rewardRow->Object(), videoSlot->Object());
        m_slots.push_back(slot->GetComponent<DailyVideoSlotController>());
        Util::SetOnClick(m_slots.back()->watchButton, engine::Callback<>(this, [this] { Watch(); }));
    }
    // A negative count would turn into a huge index and mark all rewards as collected, so it is
    // held at 0.
    const auto next = static_cast<size_t>(std::max(0, Main::pm()->GetDailyVideosCompleted()));
    for (size_t i = 0; i < m_slots.size(); ++i) {
        m_slots[i]->Object().SetActive(i < rewards.size());
        if (i >= rewards.size()) continue;
        using State = DailyVideoSlotController::State;
        m_slots[i]->Fill(*rewards[i]);
        // With five rewards and two completed videos, slots 0 and 1 are collected, 2 can be
        // watched, and 3 and 4 are locked. Once the count reaches the number of rewards, no slot
        // has a watch button.
        m_slots[i]->Show(i < next ? State::Collected : i == next ? State::Next : State::Later);
    }
    rewardRow->repositionNow = true;
    ShowTimeLeft();
}

void DailyVideoWinController::ShowTimeLeft() {
    const PlayerModel* player = Main::pm();
    if (!player) return;
    const double left = player->GetVideosWatchedResetTime() - Main::getUnwarpedTime();
    // The general text also serves when the reset time has passed but the player's data doesn't
    // yet allow a video, so no negative time is shown.
    infoLabel->SetText(player->CanWatchVideos() || left <= 0
                           ? VideoText("daily_video_body")
                           : MiscMessageMgr::GetWithLoc("daily_video_done", UIMarkup::GetTimeString(left)));
}

void DailyVideoWinController::Watch() {
    // Each slot's button leads here, and the slot isn't passed on: the next video is the same
    // whichever button was pressed.
    if (AdMgr::InVideoAd || !Main::pm()->CanWatchVideos()) return;
    AdMgr::CheckATTStatus(
        [] {
            Analytics::GetEvent<FyberEvent>().VideoClick(FyberEvent::Place::Daily);
            // Runs when the video has earned its reward, and raises the count that moves the next
            // slot on.
            const auto onRewarded = [] { Main::pm()->AddDailyVideosWatched(1); };
            // The error is shown when the video didn't start and none is available either. If one
            // is available although it didn't start, the click ends without a message.
            if (AdMgr::ShowVideo(GlobalVars::DailyRewardedVideoPlacement, onRewarded, &WinMgr::UpdateDailyVideoWin) ||
                AdMgr::IsVideoAvailable())
                return;
            Analytics::GetEvent<FyberEvent>().VideoNotAvailable(FyberEvent::Place::Daily);
            GlobalMessage::Add(VideoText("video_ad_error"));
        },
        "daily_video", false);
}

void DailyVideoWinController::ShowReward(const std::string& item, int32_t amount) {
    rewardLabel->Object().SetActive(true);
    rewardLabel->SetText(MiscMessageMgr::GetWithLoc("video_reward_received",
                                                    NumericFormatter::ToDelimitedString(amount),
                                                    " " + WinMgr::GetDisplayNameTextOnly(item, 1)));
    // Moves the slots on to the new count. The reward's message stays, because UpdateUI doesn't
    // touch it.
    UpdateUI();
}

REGISTER_WINDOW(DailyVideoWinController);

namespace {

const DeepLinkActions VIDEO_LINK = {{"video", [](const DeepLinkParameters&) {
                                         // The link opens the window but must not close it, which
                                         // the toggle would do if it were open already.
                                         if (!WinMgr::IsActive(WindowId::dailyVideoWin)) WinMgr::ToggleDailyVideoWin();
                                     }}};

}  // namespace

// --- how it opens

void WinMgr::ToggleDailyVideoWin() {
    // Read before CloseUIs, which closes this window along with the others; afterwards an open
    // window would look closed and be opened again.
    const bool wasOpen = IsActive(WindowId::dailyVideoWin);
    CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    if (!wasOpen) Show(WindowId::dailyVideoWin);
}

void WinMgr::UpdateDailyVideoWin() {
    if (IsActive(WindowId::dailyVideoWin)) dailyVideoWin()->UpdateUI();
}

bool WinMgr::ShowDailyVideoReward(const std::string& item, int32_t amount) {
    // False tells the caller that the window isn't open and that nothing was shown for this
    // reward.
    if (!IsActive(WindowId::dailyVideoWin)) return false;
    dailyVideoWin()->ShowReward(item, amount);
    return true;
}

void WinMgr::OpenOfferWall() {
    AdMgr::CheckATTStatus(
        [] {
            // The click is counted just when there is a wall to show; otherwise the player gets a
            // message, and its absence is recorded.
            if (AdMgr::CheckForOfferWall()) {
                Analytics::GetEvent<FyberEvent>().OfferWallClick();
                AdMgr::ShowOfferWall();
                return;
            }
            Analytics::GetEvent<FyberEvent>().OfferWallNotAvailable();
            GlobalMessage::Add(VideoText("no_offers_available"));
        },
        "offer_wall", false);
}

}  // namespace game
