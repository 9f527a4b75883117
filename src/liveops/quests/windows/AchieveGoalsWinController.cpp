/*
 * Runs the goals window, which shows either the quest page or the achievement page. Tabs and
 * outside callers switch pages through ShowQuestWin and ShowAchievementWin, which both end in
 * ShowPage. A page that is locked blocks switching away from it and also closing. Both ways of
 * closing, Close and HideAchieveGoalsWin, therefore go through AskToClose first.
 */
#include "liveops/quests/windows/AchieveGoalsWinController.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Button.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/quests/windows/WinMgrQuests.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void WinMgr::ShowAchieveGoalsWin(bool showAchievements) {
    Open(achieveGoalsWin(), DROP_INPUT,
         [&](auto& win) { showAchievements ? win.ShowAchievementWin() : win.ShowQuestWin(); });
}

REGISTER_WINDOW(AchieveGoalsWinController);

void AchieveGoalsWinController::Init() {
    // The pages are initialized before ShowPage, because the achievements page ignores OnEnable
    // until its Init has run.
    WindowController::Init();
    m_achievementWin->Init();
    m_questWin->Init();
    m_questTab->SetOnClick({this, [this](engine::SceneObject*) {
                                DBG::AddEventHistory("achieve_goals_quest_click");
                                ShowQuestWin();
                            }});
    m_achievementTab->SetOnClick({this, [this](engine::SceneObject*) {
                                      DBG::AddEventHistory("achieve_goals_achievement_click");
                                      ShowAchievementWin();
                                  }});
    ShowPage(true);
}

void AchieveGoalsWinController::Close() {
    if (AskToClose()) WindowController::Close();
}

bool AchieveGoalsWinController::AskToClose() {
    // Picks the page that may object: the quest page if it is locked, otherwise the achievements
    // page. If neither is locked, the achievements page simply answers true. The cast gives both
    // branches one type.
    GoalsPage& page = questWin().CanClose() ? static_cast<GoalsPage&>(achievementWin()) : questWin();
    if (!page.CanClose()) page.RequestClose();
    return page.CanClose();
}

void AchieveGoalsWinController::ShowQuestWin() {
    // While the achievements page is locked the click has no effect, and the tab stays as it is.
    if (!achievementWin().CanClose()) return;
    ShowPage(true);
    // Comes before UpdateUI, so that quests added here are drawn at once.
    QuestMgr::TryGettingMoreQuests();
    questWin().UpdateUI();
}

void AchieveGoalsWinController::ShowAchievementWin() {
    // No update is needed here, since the achievements page refreshes itself in OnEnable.
    if (questWin().CanClose()) ShowPage(false);
}

void AchieveGoalsWinController::ShowPage(bool isQuests) {
    m_questWin->Object().SetActive(isQuests);
    m_achievementWin->Object().SetActive(!isQuests);
    m_questTab->SetNormalSprite(isQuests ? "tab_active" : "tab");
    m_achievementTab->SetNormalSprite(isQuests ? "tab" : "tab_active");
    SetTitle(MiscMessageMgr::GetWithLoc(isQuests ? "quest_goals" : "achievement_title_label"));
}

void AchieveGoalsWinController::FixedUpdate() {
    // Read on each step, so the badges also follow changes made while the window is open.
    m_questBadge->SetActive(QuestMgr::CanClaimReward());
    m_achievementBadge->SetActive(AchievementMgr::AchievementReadyToBeClaimed());
}

void WinMgr::HideAchieveGoalsWin() {
    // Load::Never keeps a request to hide from loading the window; null means there is nothing to
    // hide.
    AchieveGoalsWinController* goals = achieveGoalsWin(Load::Never);
    if (goals && goals->AskToClose()) Hide(WindowId::achieveGoalsWin);
}

}  // namespace game
