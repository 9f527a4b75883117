/*
 * Passes the actions and animation requests that Display receives straight on to its
 * displayStateHelper, without logic of its own. The methods that take just an action are generated
 * from the same list that declares their counterparts in the helper, which keeps the names in
 * step. The helper must be in place before any of them is called.
 */
#include "presentation/display/Display.h"
#include "presentation/display/DisplayStateHelper.h"

// Forwards a unit's actions to its body.
namespace game {

// A name added to the list gets its forwarder here, but its body in the helper must be written by
// hand, or linking fails.
#define UNIT_DISPLAY_STATE(operation)          \
    void Display::operation(TagEnum action) {  \
        displayStateHelper->operation(action); \
    }
#include "presentation/display/UnitDisplayStates.inc"
#undef UNIT_DISPLAY_STATE

// Written out because the helper's method has a different name, which the macro can't express.
void Display::ChangeCrownDockDisplayState(TagEnum action) {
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
