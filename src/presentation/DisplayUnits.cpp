/*
 * Passes each request for a change of a unit's picture, or for an animation, on to the display's
 * state helper, which does the work. Nothing is checked or kept here, so displayStateHelper must
 * be set before the first of these calls.
 */
#include "presentation/Display.h"
#include "presentation/DisplayStateHelper.h"

// Leads what a unit does to its body.
namespace game {

// Pastes the given name after "Change" on both sides, so TroopDisplayState yields a
// Display::ChangeTroopDisplayState that calls the helper's method of the same name. It fits only
// methods that take a single action.
#define FORWARD(Operation)                             \
    void Display::Change##Operation(TagEnum action) {  \
        displayStateHelper->Change##Operation(action); \
    }
FORWARD(TroopDisplayState)
FORWARD(DefenderDisplayState)
FORWARD(TowerTroopDisplayState)
FORWARD(FaunaDisplayState)
FORWARD(CitizenDisplayState)
FORWARD(CaravanDisplayState)
FORWARD(EmissaryDisplayState)
FORWARD(EmissaryGuardDisplayState)
FORWARD(LeagueBoatDisplayState)
FORWARD(TurtleShipDisplayState)
FORWARD(ExpeditionBoatDisplayState)
FORWARD(CrownPassBoatDisplayState)
#undef FORWARD

void Display::ChangeCrownDockDisplayState(TagEnum action) {
    // Written out because the helper's name for it lacks "Display", which the macro can't express.
    displayStateHelper->ChangeCrownDockState(action);
}

void Display::ChangeRotatingShooterDisplayState(TagEnum action, TagEnum rotation) {
    displayStateHelper->ChangeRotatingShooterDisplayState(action, rotation);
}

void Display::DoInteruptingAnimation(TagEnum action, float time) {
    displayStateHelper->DoInteruptingAnimation(action, time);
}

void Display::DoInteruptingAnimation_FreezeAtEnd(TagEnum action, float time) {
    displayStateHelper->DoInteruptingAnimation_FreezeAtEnd(action, time);
}

void Display::CancelInterruptingAnimation_EndWithCurrentAction() {
    displayStateHelper->CancelInterruptingAnimation_EndWithCurrentAction();
}

TagEnum Display::GetLastAction() const {
    return displayStateHelper->GetLastAction();
}

void Display::DoFighterFlippedSpriteWorkAround() {
    displayStateHelper->DoFighterFlippedSpriteWorkAround();
}

void Display::ClearCachedAnimation() {
    displayStateHelper->ClearCachedAnimation();
}

}  // namespace game
