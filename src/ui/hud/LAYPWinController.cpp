/*
 * Runs the HUD's side column of buttons and the pings that draw attention to them. UpdateUI
 * decides which buttons are visible and which pings are enabled, and Update then fires each
 * enabled ping whenever its interval has passed. The live event follows its own path: its arrival
 * starts the icon's download and a refresh, and a check on each update notices when it is missing
 * or over. Init must run first, since UpdateUI and Update do nothing before it.
 */
#include "ui/hud/LAYPWinController.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/MainContent.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/VideoSettings.h"
#include "content/bundles/BundleDownloader.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/UtilLocale.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/Callback.h"
#include "engine/Camera.h"
#include "engine/Ref.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/FirstAges.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/windows/EventWinController.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/quests/windows/WinMgrQuests.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/manager/WindowIds.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<LAYPWinController> s_laypWin("LAYPWinController");

bool IsEventOffered() {
    return Main::pm() && Main::pm()->GetAge() >= FIRST_AGE_OF_EVENTS && EventConfig::DoesValidEventExist();
}

// Wraps a button's action so that taps are dropped, and not logged, while the war's data loads.
// The history text is kept as a bare pointer and must outlive the button, as a string literal
// does.
void OnSideButton(engine::SceneObject* button, const char* history, std::function<void()> action) {
    Util::SetOnClick(button, engine::Callback<>([history, action = std::move(action)] {
                         if (GlobalVars::worldWarLoadingUI) return;
                         DBG::AddEventHistory(history);
                         action();
                     }));
}

void ToggleGoalsWin() {
    WinMgr::IsActive(WindowId::achieveGoalsWin) ? WinMgr::HideAchieveGoalsWin() : WinMgr::ShowAchieveGoalsWin(false);
}

int32_t CountEventNews(const PlayerModel& player) {
    if (!EventConfig::HasEventStarted()) return 0;
    const bool isNews =
        EventConfig::HasStartedInSummary() ? player.HasSeenCurrentEvent() : !EventConfig::HasStartedInCountdown();
    // The news itself adds one, and pass rewards count only if their pip should show. With news,
    // two unclaimed rewards and three pass rewards the sum is 1 + 2 + 3 = 6.
    return (isNews && !EventWinController::hasSeenEvent) + player.sm.GetNumUnclaimedEventRewardsAll() +
           (player.ShouldShowEventPassPip() ? player.sm.GetNumUnclaimedEventPassRewards() : 0);
}

}  // namespace

void LAYPWinController::Init() {
    OnSideButton(dailyRewardVidButton, "layp_daily_reward_click", [] {
        WinMgr::ToggleDailyVideoWin();
        Main::TryVideoAdsFTUE();
    });
    OnSideButton(questButton, "layp_quest_click", ToggleGoalsWin);
    OnSideButton(chatButton, "layp_chat_click", [this] {
        HideAndResetUnseenClanChatNotifcation();
        WinMgr::ShowChatWin(true);
        RailsMgr::TryAllianceLeaderFTUE();
    });
    OnSideButton(eventsButton, "layp_events_click", [this] { OnEventsButton(); });
    // Must come before the next call, which ends in UpdateUI; that would return at once with the
    // flag still false.
    m_isInitialized = true;
    InitEventButton();  // the event may have come with the login
}

void LAYPWinController::UpdateUI() {
    if (!m_isInitialized || !Main::pm()) return;
    UpdateQuests();
    chatButton->SetActive(true);

    const bool hasVideos = GlobalVars::EnableVideoRewardsDaily && AdMgr::VideosEnabled();
    dailyRewardVidButton->SetActive(hasVideos);
    // Set directly and not through Enable, so switching it on doesn't fire at once. Update fires
    // it when ten seconds have passed since its last glow.
    if (hasVideos)
        m_achievement.isEnabled =
            AchievementMgr::AchievementReadyToBeClaimed() && !WinMgr::IsActive(WindowId::promoWin);
    UpdateEvent();
}

void LAYPWinController::UpdateQuests() {
    // During the first tutorial the button waits for active quests; afterwards it is shown in any
    // case.
    const bool isShown = QuestMgr::AreQuestsActive() || !Main::pm()->IsInFTUE();
    questButton->SetActive(isShown);
    // The goals window must not stay open once the button that toggles it is gone.
    if (!isShown && WinMgr::IsActive(WindowId::achieveGoalsWin)) WinMgr::HideAchieveGoalsWin();
    Enable(m_quest, (QuestMgr::CanClaimReward() || QuestMgr::HasExpiredQuest()) &&
                        !RailsMgr::IsWantingUserAttention() && !WinMgr::IsActive(WindowId::promoWin));
}

void LAYPWinController::Update(float) {
    if (!m_isInitialized) return;
    const double now = Main::getUnwarpedTime();
    // Each ping keeps its own time. If all fire at 50, the event's is due again at 53 and the
    // other two at 60.
    for (Ping* ping : {&m_quest, &m_achievement, &m_events})
        if (ping->isEnabled && now - ping->previousFireTime >= ping->interval) Fire(*ping);
    WatchEvent();
}

// --- pings

void LAYPWinController::Enable(Ping& ping, bool isEnabled) {
    // Fires only on the step from off to on, so UpdateUI may call this as often as it likes.
    // Switching off leaves a glow that is already spreading to finish.
    if (!std::exchange(ping.isEnabled, isEnabled) && isEnabled) Fire(ping);
}

// A glow spreads from behind the button and fades.
void LAYPWinController::Fire(Ping& ping) {
    constexpr float SECONDS = 1.2f;
    // Recorded here, so a ping fired at once by Enable also starts its interval anew.
    ping.previousFireTime = Main::getUnwarpedTime();
    if (ping.sound != TagEnum::NULL_TAG) AudioMgr::Play(ping.sound);
    // The ping names its glow by a pointer to member, which has to be applied to this panel to
    // reach the image.
    engine::Image& glow = *(this->*ping.glow);
    engine::SceneObject* object = &glow.Object();
    object->SetActive(true);
    // The previous run ended large and transparent, so both are reset first. At 1.2 seconds a run
    // is over before the shortest interval of 3 seconds has passed.
    object->SetLocalScale(0.6f);
    glow.SetAlpha(1);
    engine::Tween::Scale(object, {1.6f, 1.6f, 1}, SECONDS);
    engine::Tween::Fade(object, 0, SECONDS).OnComplete([object] { object->SetActive(false); });
}

void LAYPWinController::SetParticlesActive(bool active) {
    if (active) {
        // Comes back silently and waits for Update, while the other two go through Enable and glow
        // at once if they were on.
        m_achievement.isEnabled = m_achievement.wasEnabled;
        Enable(m_quest, m_quest.wasEnabled);
        Enable(m_events, m_events.wasEnabled);
        return;
    }
    for (Ping* ping : {&m_quest, &m_achievement, &m_events}) {
        // Saves the state and clears it in one step, so Update finds nothing to fire during the
        // pause. Glows under way are hidden as well.
        ping->wasEnabled = std::exchange(ping->isEnabled, false);
        (this->*ping->glow)->Object().SetActive(false);
    }
}

// --- chat

void LAYPWinController::IncrementUnseenClanMessageCount() {
    constexpr int32_t MOST_SHOWN = 99;
    chatNotifSprite->SetActive(true);
    // The count goes on past the cap: the hundredth message is counted as 100, but the label still
    // says 99.
    chatNotifLabel->SetText(std::to_string(std::min(++m_unseenClanChatMessageCount, MOST_SHOWN)));
}

void LAYPWinController::HideAndResetUnseenClanChatNotifcation() {
    m_unseenClanChatMessageCount = 0;
    chatNotifSprite->SetActive(false);
}

// --- the live event

void LAYPWinController::UpdateEvent() {
    const bool isOffered = IsEventOffered();
    eventsButton->SetActive(isOffered);
    if (!isOffered) {
        GlobalVars::EventId = "0";
        // Hiding the button isn't enough: the ping must be off too, or its glow would go on with
        // no event behind it.
        return Enable(m_events, false);
    }
    UpdateEventsButton();
    const PlayerModel& player = *Main::pm();
    const bool needsIntroduction =
        EventConfig::HasStartedInActive() && player.GetTotalStat(TagEnum::STAT_FTUE_NEW_EVENT_SYSTEM) <= 0;
    // The ping runs until the player has seen the event and, once it is active, has been through
    // the introduction. An open promo window silences it.
    Enable(m_events, (!player.HasSeenCurrentEvent() || needsIntroduction) && !WinMgr::IsActive(WindowId::promoWin));
}

// Refreshes once when there is no event, and once when it has ended.
void LAYPWinController::WatchEvent() {
    const bool isOffered = IsEventOffered();
    // An event with exactly 0 seconds left still counts as running; the refresh comes when the
    // number turns negative.
    if (isOffered && EventConfig::GetSecondsUntilEnd() >= 0) return;
    // This is checked on each update, so the flag is set along with the test and keeps UpdateUI
    // from running every time. InitEventButton clears both flags for the next event.
    if (!std::exchange(isOffered ? updateEventExpiredFlag : updateNoEventFlag, true)) UpdateUI();
}

void LAYPWinController::UpdateEventsButton() {
    const int32_t count = Main::pm() ? CountEventNews(*Main::pm()) : 0;
    eventNotifSprite->SetActive(count >= 1);
    eventNotifLabel->SetText(NumericFormatter::ToDelimitedString(count));
}

void LAYPWinController::InitEventButton() {
    LoadEventIcon();
    updateEventExpiredFlag = updateNoEventFlag = false;
    UpdateUI();
}

// The event's pictures are one download.
void LAYPWinController::LoadEventIcon() {
    const auto& event = Main::gameConfig().eventConfig;
    const std::string address = event ? Util::GetSpecificSplashUrl(event->splashURL) : std::string();
    // With no event or no address for its pictures, the built-in sprite stays.
    if (address.empty()) return;
    SplashManager& splashes = Main::Context().eventSplashManager;
    SplashManager::Sizes sizes;
    sizes.Set(address, event->bundleSize);
    splashes.Download(sizes);
    splashes.ChangePermission(Main::HasPermission(DownloadGate::event_loc));
    // Called when the job comes in later. The panel may be gone by then, or there may be no job,
    // so both are tested.
    const auto show = [panel = engine::Ref(this)](const std::string&, const std::shared_ptr<BundleJob>& done) {
        if (panel && done) panel->DynamicLoadEventButton(*done);
    };
    // A job that is available right away is used on the spot, without waiting for the callback.
    if (const auto job = splashes.GetJob(address, this, show)) DynamicLoadEventButton(*job);
}

void LAYPWinController::DynamicLoadEventButton(BundleJob& job) {
    engine::TexturePtr icon = job.LoadDetachedAsset<engine::Texture>("hud_icon");
    // The built-in sprite is hidden only after this point, so a bundle without the icon doesn't
    // leave the button blank.
    if (!icon) return;
    eventsButtonTexture->SetTexture(std::move(icon));
    eventsButtonTexture->Object().SetActive(true);
    eventsButtonSprite->SetActive(false);
}

void LAYPWinController::OnEventsButton() {
    GameInputArbitrator::OnOpenWindow();
    WinMgr::ShowEventWin();
    // During the countdown a look at the event is enough to clear the mark. In other phases it
    // stays, since it may stand for unclaimed rewards.
    if (EventConfig::HasStartedInCountdown()) eventNotifSprite->SetActive(false);
}

void WinMgr::UpdateEventsButton() {
    // A panel that doesn't exist isn't loaded for this; UpdateUI counts the news itself when it
    // shows an offered event.
    if (LAYPWinController* window = laypWin(Load::Never)) window->UpdateEventsButton();
}

void WinMgr::IncrementUnseenClanMessageCount() {
    if (LAYPWinController* window = laypWin(Load::Never)) window->IncrementUnseenClanMessageCount();
}

REGISTER_WINDOW(LAYPWinController);

}  // namespace game
