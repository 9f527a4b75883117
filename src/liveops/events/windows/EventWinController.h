#pragma once

#include <array>
#include <string>

#include "engine/graphics/Texture.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/EventRewardSource.h"
#include "liveops/events/windows/EventBoardPage.h"
#include "liveops/events/windows/EventGoalsPage.h"
#include "liveops/events/windows/EventInfoPage.h"
#include "liveops/events/windows/EventLeagueRewardWinController.h"
#include "liveops/events/windows/EventPassBannerController.h"
#include "liveops/events/windows/EventTrackPage.h"
#include "server/RequestLock.h"
#include "ui/manager/WindowController.h"

namespace game {

class BundleJob;

// The window of the live event: what it is about and how it ended, its goals, the rewards along its track, and its
// leaderboards. It closes by itself when the event is over.
class EventWinController final : public WindowController {
  public:
    static inline bool hasSeenEvent = false;  // it was open since the event was announced or has changed

    void Init() override;
    void ReInit();  // another event, or another definition
    void Close() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update(float seconds) override;

    void OpenBestPage();       // for the event's phase and what waits there
    void OnRanksReceived();    // which the results wait for
    void OnEventPassBought();  // more goals and rewards are open
    void UpdateTabNotif();
    void ShowEventPassRPTextBox() { trackPage->ShowEventPassRPTextBox(); }
    void ClaimLeaderboardRewards();
    void ShowArticle(const std::string& entry);  // of the help window, with the event's picture
    void ShowSplashInArticles();
    const engine::TexturePtr& GetSplash() const { return m_splash; }

    engine::Bound<EventInfoPage> infoPage{this, "infoPage"};
    engine::Bound<EventGoalsPage> goalsPage{this, "goalsPage"};
    engine::Bound<EventTrackPage> trackPage{this, "trackPage"};
    engine::Bound<EventBoardPage> boardPage{this, "boardPage"};
    engine::Bound<EventLeagueRewardWinController> leagueRewardWin{this, "leagueRewardWin"};
    engine::Bound<EventPassBannerController> eventPassBanner{this, "eventPassBanner"};

  private:
    struct Tab {
        EventPage* page;
        engine::SceneObject* button;
    };
    std::array<Tab, 4> Tabs() const;
    void OpenTab(const EventPage& chosen);
    void OnTabTapped(const Tab& tab, const char* name, bool needsStart);
    void ShowEvent();
    void UpdateTimeLabel();
    void UpdatePassBanner();
    void LoadSplash();
    void LoadDynamicImage(BundleJob& job);
    void SetSplash(engine::TexturePtr texture);

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Part infoTab{this, "infoTab"}, goalsTab{this, "goalsTab"}, rewardsTab{this, "rewardsTab"},
        boardTab{this, "boardTab"};
    Part goalsNotif{this, "goalsNotif"}, rewardsNotif{this, "rewardsNotif"};
    Text goalsNotifLabel{this, "goalsNotifLabel"}, rewardsNotifLabel{this, "rewardsNotifLabel"};
    Text countdownLabel{this, "countdownLabel"}, timeLabel{this, "timeLabel"};
    Part infoButton{this, "infoButton"};
    engine::TexturePtr m_splash;  // none until it has come
    bool m_hasLoggedSplash = false;
    RequestLock m_claim;
    float m_sinceRefresh = 0;  // seconds
};

}  // namespace game
