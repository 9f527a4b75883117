#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

PENDING("goals: the window of quests and achievements, with its two panels");

class QuestWinController : public engine::Component {
  public:
    bool CanClose() const { return true; }
    void RequestClose() {}  // as soon as it can
    void AllowClose() {}
    void UpdateUI() {}
    static bool VideosEnabled() { return false; }  // it offers rewarded videos
};

class AchievementWinController : public engine::Component {
  public:
    bool CanClose() const { return true; }
    void RequestClose() {}
};

// The window of quests and achievements.
class AchieveGoalsWinController : public WindowController {
  public:
    QuestWinController& questWin() { return *Object().GetOrAddComponent<QuestWinController>(); }
    AchievementWinController& achievementWin() { return *Object().GetOrAddComponent<AchievementWinController>(); }
};

}  // namespace game
