#include "liveops/quests/windows/GoalsPage.h"

#include "ui/manager/WinMgrHiding.h"

namespace game {

void GoalsPage::LockDuringAnimation() {
    m_allowClose = false;
    m_lock.Stop();
    m_lock = After(animationLength, [this] { AllowClose(); });
}

void GoalsPage::AllowClose() {
    m_allowClose = true;
    if (std::exchange(m_requestedClose, false)) WinMgr::HideAchieveGoalsWin();
}

// A reset hides the window even while the page is locked. That also stops the task that would unlock it.
void GoalsPage::OnDisable() {
    m_allowClose = true;
    m_requestedClose = false;
}

}  // namespace game
