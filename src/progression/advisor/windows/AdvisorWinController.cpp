/*
 * Fills the panel's slots with the best recommendation of each category. The label is set once in
 * Init, while the slots are computed again each time the panel is enabled.
 */
#include "progression/advisor/windows/AdvisorWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "progression/advisor/AdvisorModel.h"
#include "ui/manager/WindowTypes.h"
#include "ui/speedups/ShowMeSlotController.h"

namespace game {

namespace {

const engine::TemplateComponent<AdvisorWinController> s_advisorWin("AdvisorWinController");

}  // namespace

REGISTER_WINDOW(AdvisorWinController);

// The panel leaves the city within reach: a tap there hides it.
void AdvisorWinController::Init() {
    recommendedUpgradesLabel->SetText(MiscMessageMgr::GetWithLoc("advisor_recommended_upgrades"));
}

void AdvisorWinController::OnEnable() {
    WindowController::OnEnable();
    // AdvisorModel dereferences the player without a test, so it can't be asked before there is
    // one.
    if (!Main::pm()) return;
    constexpr EAdvisorCategory CATEGORIES[] = {EAdvisorCategory::Economy, EAdvisorCategory::Defenses,
                                               EAdvisorCategory::Army, EAdvisorCategory::Techs};
    // Slots are filled in the order of CATEGORIES. With only three slots Techs would be left out,
    // and a fifth slot would stay untouched.
    for (size_t i = 0; i < std::min(std::size(CATEGORIES), m_slots.size()); ++i)
        m_slots[i]->InitAdvisor(AdvisorModel::FindLatestItemAvailable(CATEGORIES[i]));
}

}  // namespace game
