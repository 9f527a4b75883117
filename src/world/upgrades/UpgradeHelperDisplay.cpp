/*
 * Brings the entity's look in the city in line with its level and its job. The main display state
 * is named after the level, with variants for age and nation, and a secondary state shows whether
 * work is going on. UpdateDisplay sets the first and then asks the entity to refresh the second.
 * The progress bar and the icon slot are handled apart from these states.
 */
#include <algorithm>

#include "config/settings/GlobalVars.h"
#include "engine/Math.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/UpgradeHelper.h"

// The display of levels and upgrades in the city.
namespace game {

void UpgradeHelper::UpdateProgressBar() {
    Overlay* overlay = ec.GetOverlayComponent();
    const double total = GetUpgradeTime();
    // A job without duration has no progress to show, and the division below needs a total above
    // 0.
    if (!overlay || total <= 0) return;
    const double left = GetJobTimeLeft();
    // The time left falls below 0 once the job is due: with a total of 100 and -5 left, 105 is cut
    // to 100 and the bar stays full.
    const double elapsed = std::min(total - left, total);
    overlay->UpdateProgressBarSlider(static_cast<float>(elapsed / total));
    overlay->UpdateProgressBarText(UIMarkup::GetTimeString(std::nearbyint(left)));
}

// An entity shows one icon at a time.
GuitarPickController* UpgradeHelper::EnsureGuitarPick(GuitarPick::Icon icon) {
    // An icon that no longer belongs to this entity is only let go, not hidden. One of another
    // kind is still ours, so it is hidden before its reference is dropped.
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    if (m_guitarPick && m_guitarPick->icon != icon) {
        Util::DisableGameObject(&m_guitarPick->Object());
        m_guitarPick = nullptr;
    }
    if (!m_guitarPick) m_guitarPick = Util::AttachGuitarpickToGameObject(ec, icon);
    return m_guitarPick.Get();
}

void UpgradeHelper::UpdateDisplay(bool forceSimulation) {
    if (!ec.display) return;
    // The old state goes first, since an unbuilt entity may have no state to replace it.
    if (GetLevel() == 0) ec.display->RemoveCurrentState();
    const std::string state = ec.GetDisplayPrefix(forceSimulation);
    if (ec.display->HasState(state)) ec.display->changeState(state, {.forceRebuild = true});
    ec.UpdateSecondaryDisplay();
}

std::string UpgradeHelper::GetDisplayPrefix(bool forceSimulation) const {
    const bool isEditingWarLayout = GlobalVars::inMapEditorMode && GlobalVars::useWorldWarLayout;
    const int level = GetLevel();
    if (level < 1 && !forceSimulation && !isEditingWarLayout) return {};
    // An unbuilt entity that must be shown anyway borrows the look of level 1.
    const int shown = std::max(level, 1);
    std::string state = "level_" + std::to_string(shown);
    // A state for the age takes precedence, and the nation is then not considered.
    if (ec.c->displayConfig && ec.c->displayConfig->ChangeToStateOfAge(state, ec.GetAge())) return state;
    // With a nationLevel of 4, level 3 keeps the common look and level 4 gets the nation's.
    return nationSpecific && shown >= nationLevel ? NationConfig::GetStateName(ec, state) : state;
}

// Scaffolding.
void UpgradeHelper::UpdateSecondaryDisplay() {
    if (!ec.display) return;
    const bool isEditingWarLayout = GlobalVars::inMapEditorMode && GlobalVars::useWorldWarLayout;
    // The next state counts as well, so the scaffolding can appear before the state machine has
    // made its step.
    const bool isWorking =
        m_stateMachine.currentState == STATE_UPGRADING2 || m_stateMachine.nextState == STATE_UPGRADING2;
    const char* state = !isWorking || isEditingWarLayout ? "built" : GetLevel() != 0 ? "upgrade" : "construction";
    if (ec.display->HasSecondaryState(state))
        ec.display->ChangeSecondaryState(state);
    else
        ec.display->RemoveCurrentState("secondary");
}

}  // namespace game
