#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"

namespace game {

class BundleJob;

// The column of buttons at the HUD's side: quests, the daily video, the alliance chat and the live event. A button
// pings while something waits behind it. Call UpdateUI whenever what it shows may have changed.
class LAYPWinController : public engine::Controller {
  public:
    static constexpr double ANIMATION_INTERVAL = 10, EVENTS_PING_INTERVAL = 3;  // seconds between pings

    using Part = engine::Bound<engine::SceneObject>;
    Part dailyRewardVidButton{this, "dailyRewardVidButton"}, chatButton{this, "chatButton"};
    Part questButton{this, "questButton"}, eventsButton{this, "eventsButton"};
    Part chatNotifSprite{this, "chatNotifSprite"}, eventNotifSprite{this, "eventNotifSprite"};
    engine::Bound<engine::Label> chatNotifLabel{this, "chatNotifLabel"}, eventNotifLabel{this, "eventNotifLabel"};
    engine::Bound<engine::TextureView> eventsButtonTexture{this, "eventsButtonTexture"};
    Part eventsButtonSprite{this, "eventsButtonSprite"};  // until the event's own icon is there
    engine::Bound<engine::Image> questPing{this, "questPing"}, achievementPing{this, "achievementPing"};
    engine::Bound<engine::Image> eventsPing{this, "eventsPing"};

    void Init();  // finishes inside the call, so a pause can't interrupt it
    bool IsInitialized() const { return m_isInitialized; }
    void UpdateUI();
    void Update(float seconds) override;

    void IncrementUnseenClanMessageCount();
    void HideAndResetUnseenClanChatNotifcation();
    int32_t UnseenClanMessageCount() const { return m_unseenClanChatMessageCount; }

    void InitEventButton();  // a new or changed event has arrived
    void UpdateEventsButton();

    // Switching a ping on fires it at once.
    bool IsQuestPingEnabled() const { return m_quest.isEnabled; }
    void IsQuestPingEnabled(bool isEnabled) { Enable(m_quest, isEnabled); }
    bool IsEventsPingEnabled() const { return m_events.isEnabled; }
    void IsEventsPingEnabled(bool isEnabled) { Enable(m_events, isEnabled); }
    bool IsAchievementPingEnabled() const { return m_achievement.isEnabled; }
    void SetParticlesActive(bool active);  // pauses all pings, and brings them back

  private:
    struct Ping {
        engine::Bound<engine::Image> LAYPWinController::*glow;
        TagEnum sound;
        double interval;
        bool isEnabled = false, wasEnabled = false;
        double previousFireTime = 0;
    };

    void Enable(Ping& ping, bool isEnabled);
    void Fire(Ping& ping);
    void UpdateQuests();
    void UpdateEvent();
    void WatchEvent();
    void LoadEventIcon();
    void DynamicLoadEventButton(BundleJob& job);
    void OnEventsButton();

    Ping m_quest{&LAYPWinController::questPing, TagEnum::quest_claimable, ANIMATION_INTERVAL};
    Ping m_achievement{&LAYPWinController::achievementPing, TagEnum::achievement_claimable, ANIMATION_INTERVAL};
    Ping m_events{&LAYPWinController::eventsPing, TagEnum::NULL_TAG, EVENTS_PING_INTERVAL};
    int32_t m_unseenClanChatMessageCount = 0;
    bool m_isInitialized = false;
    bool updateEventExpiredFlag = false, updateNoEventFlag = false;  // whether the refresh for this case has run
};

}  // namespace game
