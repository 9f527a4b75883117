/*
 * Runs the live event's window: four tabs of which one page shows at a time, a pass banner,
 * clocks, badges and the event's picture. OpenBestPage picks the first tab from the event's phase,
 * and OpenTab switches pages. While the window is up, Update refreshes the visible page twice a
 * second and closes the window once no valid event exists. ReInit drops what belonged to the
 * former event and starts over. Answers that come later, for the picture or a claim, hold a
 * reference to the window and check it before use.
 */
#include "liveops/events/windows/EventWinController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "content/bundles/BundleDownloader.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/UtilLocale.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/windows/EventPassInfoWinController.h"
#include "liveops/events/windows/EventTaps.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerEvents.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/info/EncyclopediaWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

void ShowNotif(engine::SceneObject& mark, engine::Label& label, int32_t count) {
    mark.SetActive(count > 0);
    label.SetText(NumericFormatter::ToDelimitedString(count));
}

}  // namespace

// Init pairs these by index with its NAMES and NEEDS_START, so a change of order here has to be
// made there as well.
std::array<EventWinController::Tab, 4> EventWinController::Tabs() const {
    return {{{infoPage.Get(), infoTab.Get()},
             {goalsPage.Get(), goalsTab.Get()},
             {trackPage.Get(), rewardsTab.Get()},
             {boardPage.Get(), boardTab.Get()}}};
}

void EventWinController::Init() {
    WindowController::Init();
    constexpr const char* NAMES[] = {"splash", "progress", "rewards", "leaderboards"};
    constexpr bool NEEDS_START[] = {false, true, false, true};
    for (size_t i = 0; const Tab& tab : Tabs()) {
        tab.page->Init();
        // This uses the plain tap helper because OnTabTapped asks the guide itself, after the
        // message for an event that hasn't started. The tab is captured by value, since the array
        // from Tabs() is a temporary.
        Util::OnTap(tab.button, "event_" + std::string(NAMES[i]) + "_click",
                    [this, tab, name = NAMES[i], needsStart = NEEDS_START[i]] { OnTabTapped(tab, name, needsStart); });
        ++i;
    }
    leagueRewardWin->Init();
    eventPassBanner->Init();
    EventTaps::OnTap(infoButton, "event_info_click", [this] { ShowArticle({}); });
}

void EventWinController::ReInit() {
    hasSeenEvent = false;
    // ShowEvent loads a picture only while there is none, so the old one must be dropped for the
    // new event's to be fetched.
    SetSplash(nullptr);
    m_hasLoggedSplash = false;
    leagueRewardWin->Object().SetActive(false);
    for (const Tab& tab : Tabs()) tab.page->Close();
    if (LAYPWinController* panel = WinMgr::laypWin(Load::Never)) panel->InitEventButton();
    // An open window goes straight to the new event, which sets hasSeenEvent again.
    if (IsShown()) OpenBestPage();
}

void EventWinController::Close() {
    DBG::AddEventHistory("event_close_click");
    // While a guide is running the window stays open, though the tap is still noted.
    if (!EventTaps::IsGuided()) WinMgr::HideEventWin();
}

void EventWinController::OnEnable() {
    WindowController::OnEnable();
    leagueRewardWin->Object().SetActive(false);
}

void EventWinController::OnDisable() {
    WindowController::OnDisable();
    for (const Tab& tab : Tabs()) tab.page->Close();
    if (LAYPWinController* panel = WinMgr::laypWin(Load::Never)) panel->UpdateUI();
}

// --- tabs

void EventWinController::OpenTab(const EventPage& chosen) {
    for (const Tab& tab : Tabs()) {
        const bool isChosen = tab.page == &chosen;
        // The page is made active before its Open runs. Badges and banner follow the loop, because
        // the banner depends on which page is shown by then.
        tab.page->Object().SetActive(isChosen);
        tab.button->GetComponent<engine::Button>()->SetNormalSprite(isChosen ? "tab_active" : "tab");
        if (isChosen) tab.page->Open();
    }
    UpdateTabNotif();
    UpdatePassBanner();
}

void EventWinController::OnTabTapped(const Tab& tab, const char* name, bool needsStart) {
    // This comes before the guide check, so the player is told why the tab is closed even while
    // being guided.
    if (needsStart && EventConfig::HasStartedInCountdown())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("event_error_not_active"));
    if (!EventTaps::IsAllowed(*tab.button)) return;
    leagueRewardWin->Object().SetActive(false);
    // A tap on the tab that is already open doesn't run Open again; only the leaderboard asks for
    // its data once more. The tap is still reported below.
    if (!tab.page->IsShown())
        OpenTab(*tab.page);
    else if (tab.page == boardPage.Get())
        boardPage->UpdateLeaderboard();  // it may still lack the ranks
    Analytics::GetEvent<DialogEvent>(&Object()).ChangeTab(name);
}

void EventWinController::OpenBestPage() {
    hasSeenEvent = true;
    Main::pm()->TrySetEventFirstSeenTime();
    ShowEvent();
    const bool isNew = Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_NEW_EVENT_SYSTEM) < 1;
    // The phase outranks the rest: someone new to events who arrives in the countdown or the
    // summary gets that phase's guide, and the general one only while the event runs. After that,
    // an unclaimed track reward decides between the track and the goals.
    if (EventConfig::HasStartedInCountdown()) {
        OpenTab(*infoPage);
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_NEW_EVENT_COUNTDOWN, "new_event_system_countdown");
    } else if (EventConfig::HasStartedInSummary()) {
        OpenTab(*infoPage);
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_NEW_EVENT_SUMMARY, "new_event_system_summary");
    } else if (isNew) {
        OpenTab(*infoPage);
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_NEW_EVENT_SYSTEM, "new_event_system");
    } else if (Main::pm()->sm.GetNumUnclaimedEventRewards(EventRewardSource::REWARD_TRACK) > 0) {
        OpenTab(*trackPage);
    } else {
        OpenTab(*goalsPage);
    }
}

void EventWinController::OnRanksReceived() {
    if (!IsShown() || !EventConfig::HasStartedInSummary()) return;
    // The rewards are updated even if another tab is in front; the page itself is opened anew only
    // if it is visible.
    infoPage->UpdateRewards();
    if (infoPage->IsShown()) infoPage->Open();
}

void EventWinController::OnEventPassBought() {
    // The banner is brought up to date even while the window is hidden; the confetti and the
    // refresh need it shown.
    eventPassBanner->UpdateUI();
    if (!IsShown()) return;
    eventPassBanner->PlayConfetti();
    for (const Tab& tab : Tabs())
        if (tab.page->IsShown()) tab.page->Refresh();
    UpdateTabNotif();
}

void EventWinController::UpdateTabNotif() {
    const PlayerModel& player = *Main::pm();
    const EventData* data = player.sm.GetEventData();
    // Both counts depend on this flag, which also keeps data from being used when it is null.
    // During the countdown they are 0, which hides the badges.
    const bool isRunning = data && !EventConfig::HasStartedInCountdown();
    // Pass rewards add to the badge only while the player is to be reminded of them, so the number
    // can drop without a claim.
    const int32_t passRewards = player.ShouldShowEventPassPip() ? player.sm.GetNumUnclaimedEventPassRewards() : 0;
    ShowNotif(*goalsNotif, *goalsNotifLabel,
              isRunning
                  ? player.sm.GetNumUnclaimedEventRewards(EventRewardSource::STAGE) + data->GetNumUnseenEarnedGoals()
                  : 0);
    ShowNotif(*rewardsNotif, *rewardsNotifLabel,
              isRunning ? player.sm.GetNumUnclaimedEventRewards(EventRewardSource::REWARD_TRACK) + passRewards : 0);
}

// --- what shows on every tab

void EventWinController::ShowEvent() {
    const auto& event = Main::gameConfig().eventConfig;
    if (!event) return DBG::Log("Event config is null for event window init!", DBG::ERROR);
    SetTitle(UIMarkup::Escape(event->GetEventTitle()));
    eventPassBanner->UpdateUI();
    UpdateTimeLabel();
    // ShowEvent runs again when the title changes, so a picture that is already there isn't
    // requested twice.
    if (!m_splash) LoadSplash();
}

void EventWinController::UpdateTimeLabel() {
    // An event config must exist here. ShowEvent gets here past its null check, and Update past
    // its test for a valid event.
    const auto& event = Main::gameConfig().eventConfig;
    countdownLabel->SetText(event->GetTimeFlavorText());
    timeLabel->SetText(event->GetTimeLabel());
    const bool isWaiting = EventConfig::HasStartedInCountdown();
    // The greyed tabs are the ones that NEEDS_START closes in Init; the two choices have to agree.
    for (engine::SceneObject* tab : {goalsTab.Get(), boardTab.Get()})
        tab->GetComponent<engine::Widget>()->SetColor(isWaiting ? engine::Color{0.6f, 0.6f, 0.6f, 1}
                                                                : engine::Color{1, 1, 1, 1});
}

// Hidden while the event's results are shown: they need its space.
void EventWinController::UpdatePassBanner() {
    const auto& event = Main::gameConfig().eventConfig;
    const bool hasResults = infoPage->IsShown() && EventConfig::HasStartedInSummary();
    eventPassBanner->Object().SetActive(event && event->eventPass && !hasResults);
}

// Twice a second is enough for all clocks here.
void EventWinController::Update(float seconds) {
    constexpr float INTERVAL = 0.5f;
    if (!Main::pm()) return;
    // Tested on each frame, ahead of the interval, so an event that ends closes the window without
    // waiting for the next refresh.
    if (!EventConfig::DoesValidEventExist()) return WinMgr::HideEventWin();
    m_sinceRefresh += seconds;
    // At 0.02 seconds a frame, the part below runs about every 25th frame.
    if (m_sinceRefresh < INTERVAL) return;
    m_sinceRefresh = 0;
    const auto& event = Main::gameConfig().eventConfig;
    const std::string title = UIMarkup::Escape(event->GetEventTitle());
    if (titleLabel->Text() != title) ShowEvent();  // the event has begun
    UpdateTimeLabel();
    UpdateTabNotif();
    UpdatePassBanner();
    for (const Tab& tab : Tabs())
        if (tab.page->IsShown()) tab.page->Refresh();
}

void EventWinController::LoadSplash() {
    const std::string address = Util::GetSpecificSplashUrl(Main::gameConfig().eventConfig->splashURL);
    if (address.empty()) return;
    // The picture can come in two ways: from a job returned at once, used below, or later through
    // the callback, which does nothing if the window is gone or there is no job.
    const auto job = Main::Context().eventSplashManager.GetJob(
        address, this, [self = engine::Ref(this)](const std::string&, const std::shared_ptr<BundleJob>& done) {
            if (self && done) self->LoadDynamicImage(*done);
        });
    if (job) LoadDynamicImage(*job);
}

void EventWinController::LoadDynamicImage(BundleJob& job) {
    const auto texture = job.LoadDetachedAsset<engine::Texture>("image");
    if (!texture) {
        // The exchange sets the flag and yields its old value, so repeated failures are logged
        // once until ReInit clears it.
        if (!std::exchange(m_hasLoggedSplash, true))
            DBG::Log("Error loading event splash from: {0}", DBG::ERROR, DBG::Main, job.LocalPath);
        return;
    }
    SetSplash(texture);
}

// Each change of the picture goes through here, so that the info page, the pass window and the
// open help articles follow it. Null clears it on the info page, while the articles are given only
// a real picture.
void EventWinController::SetSplash(engine::TexturePtr texture) {
    m_splash = std::move(texture);
    infoPage->SetSplash(m_splash);
    if (auto* pass = WinMgr::eventWinInfo(Load::Never)) pass->UpdateUI();
    if (WinMgr::IsEncyclopediaWinActive(EncyclopediaConfig::NEW_EVENTS)) ShowSplashInArticles();
}

void EventWinController::ShowArticle(const std::string& entry) {
    // The help window has to be opened first, since the picture is handed to the window found
    // afterwards.
    WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::NEW_EVENTS, entry);
    ShowSplashInArticles();
}

void EventWinController::ShowSplashInArticles() {
    if (auto* articles = m_splash ? WinMgr::EncyclopediaWin(Load::Never) : nullptr) articles->SetEventSplash(m_splash);
}

// --- the leaderboards' rewards, which the server pays all at once

void EventWinController::ClaimLeaderboardRewards() {
    // The lock is taken last, so a claim refused by the other two tests doesn't leave it held. It
    // stays held until the answer comes, which keeps a second tap from sending another request.
    if (!EventConfig::HasStartedClaimPeriod() || EventConfig::HasClaimedReward() || !m_claim.TryHold()) return;
    const auto finish = [self = engine::Ref(this)](bool isClaimed) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc(isClaimed ? "reward_wait_message" : "event_claim_rewards_error"));
        // The event data is fetched when the answer arrives rather than captured with the request,
        // as it may have been replaced or be gone by then.
        if (EventData* data = Main::pm()->sm.GetEventData(); data && isClaimed) data->OnBoardRewardsClaimed();
        if (!isClaimed) DBG::Log("Unable to claim rewards, player= {0}", DBG::ERROR, DBG::Main, Main::GetUserId());
        if (isClaimed) EventConfig::OnClaimRewardSuccess();
        WinMgr::UpdateEventsButton();
        // The steps above concern the player and the event and run even if the window is gone;
        // only the lock and the info page need it.
        if (!self) return;
        self->m_claim.Release();
        self->infoPage->Refresh();
    };
    ServerHVMREST::ClaimEventLeaderboardAward([finish] { finish(true); }, [finish] { finish(false); });
}

REGISTER_WINDOW(EventWinController);

}  // namespace game
