#include "progression/advisor/windows/AdvisorWinController.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "progression/advisor/AdvisorModel.h"
#include "ui/manager/WindowTypes.h"
#include "ui/speedups/ShowMeSlotController.h"

namespace game {

REGISTER_WINDOW(AdvisorWinController);

void AdvisorWinController::Init() {
    WindowController::Init();
    recommendedUpgradesLabel->SetText(MiscMessageMgr::GetWithLoc("advisor_recommended_upgrades"));
}

void AdvisorWinController::OnEnable() {
    WindowController::OnEnable();
    const std::vector<AdvisorElement> advice = AdvisorModel::GetElementsToBeShown();
    for (size_t i = 0; i < std::min(advice.size(), m_slots.size()); ++i) m_slots[i]->InitAdvisor(advice[i]);
}

}  // namespace game
