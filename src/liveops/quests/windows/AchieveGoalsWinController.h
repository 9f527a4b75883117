#pragma once

#include "liveops/quests/windows/AchievementWinController.h"
#include "liveops/quests/windows/QuestWinController.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window of quests and achievements, a page for each.
class AchieveGoalsWinController : public WindowController {
  public:
    QuestWinController& questWin() { return *m_questWin; }
    AchievementWinController& achievementWin() { return *m_achievementWin; }

    void Init() override;
    void Close() override;  // waits while a page plays a claim
    void ShowQuestWin();
    void ShowAchievementWin();
    bool IsQuestWinOpen() const { return m_questWin->Object().IsActive(); }
    bool IsAchievementWinOpen() const { return m_achievementWin->Object().IsActive(); }
    // False while a page is locked; that page then closes the window when its lock ends.
    bool AskToClose();
    void FixedUpdate() override;

  private:
    void ShowPage(bool isQuests);

    engine::Bound<QuestWinController> m_questWin{this, "QuestWin"};
    engine::Bound<AchievementWinController> m_achievementWin{this, "AchievementWin"};
    engine::Bound<engine::Button> m_questTab{this, "questTab"}, m_achievementTab{this, "achievementTab"};
    engine::Bound<engine::SceneObject> m_questBadge{this, "questBadge"}, m_achievementBadge{this, "achievementBadge"};
};

}  // namespace game
