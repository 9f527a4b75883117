/*
 * Chooses the picture and the animation that an entity shows. UpdateDisplay has the helpers redraw
 * themselves in a set order, while ChangeDisplayState stores an action that UpdateDisplayState
 * then sends to the display in the form that suits the kind of unit. The methods that return
 * strings build the names of display states from the level, the orientation and the helpers
 * present. An entity can be without a display, so the methods that use it check for one first.
 */
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"
#include "world/market/windows/ConfirmationOverlay.h"

// An entity's display operations.
namespace game {

void EntityController::UpdateDisplay(bool forceSimulation) {
    if (m_buildingRegenerating && display && display->GetState() == GetDestroyedState())
        return;  // until it is repaired
    // Returns whether the helper exists, not whether it changed anything. The loop over the main
    // helpers needs this to know when to stop.
    const auto update = [this, forceSimulation](HelperKind kind) {
        EntityHelper* helper = Find(kind);
        if (helper) helper->UpdateDisplay(forceSimulation);
        return helper != nullptr;
    };
    // Walls, roads and gates are finished here and never reach the general lists below.
    if (Has<WallHelper>() || Has<RoadHelper>() || Has<GateHelper>()) {
        for (HelperKind kind : HelperAnswers::WALLS_AND_ROADS) {
            EntityHelper* helper = Find(kind);
            if (!helper) continue;
            // While a line of roads or walls is placed, immediate updates would redraw the same neighbours many times.
            if (GlobalVars::isPurchasingBuilding && kind != HelperKind::GateHelper)
                helper->DelayedUpdateDisplay();
            else
                helper->UpdateDisplay(forceSimulation);
        }
        return;
    }
    // This trap updates exactly these two helpers, in this order, and skips the general lists.
    if (entityId == TagEnum::trap_ambush_air) {
        for (HelperKind kind : {HelperKind::RotatingShooterHelper, HelperKind::TrapHelper}) update(kind);
        return;
    }
    // Only the first main helper found gets to draw, so the order of that list is a ranking. The
    // helpers of the second list are all updated after it.
    for (HelperKind kind : HelperAnswers::MAIN_DISPLAY)
        if (update(kind)) break;
    for (HelperKind kind : HelperAnswers::DISPLAY) update(kind);
    if (EntityHelper* group = Find(HelperKind::GroupHelper)) {
        if (IsBastion() && GlobalVars::inMapEditorMode)
            group->ForcedUpdateDisplay(false);
        else
            group->UpdateDisplay(forceSimulation);
    }
}

void EntityController::ForcedUpdateDisplay() {
    // Even a forced update leaves a hidden display alone.
    if (!display || display->IsHidden()) return;
    Tell(*this, HelperAnswers::FORCED_DISPLAY, &EntityHelper::ForcedUpdateDisplay, false);
}

void EntityController::UpdateSecondaryDisplay() {
    Tell(*this, HelperAnswers::SECONDARY_DISPLAY, &EntityHelper::UpdateSecondaryDisplay);
}

// False means that nothing was changed, so a caller can go on to try another state.
bool EntityController::ShowDisplayState(std::string_view state) {
    if (!display || !display->HasState(state)) return false;
    display->changeState(std::string(state));
    return true;
}

bool EntityController::UseSixteenDirections() const {
    // The config's flag alone isn't enough: if its level is 5, an entity of level 4 doesn't use
    // sixteen directions yet.
    return c->displayConfig && c->displayConfig->sixteenDirections &&
           GetLevel() >= c->displayConfig->sixteenDirectionsLevel;
}

std::string EntityController::GetDisplayPrefix(bool forceSimulation) const {
    std::string prefix;
    // An entity that is being placed, or shown in the market, looks like its first level.
    if (const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper))
        prefix = InSimulation || forceSimulation ? upgrade->GetDisplayPrefix(forceSimulation) : "level_1";
    // The direction follows the level, as in level_1 plus an underscore and the direction. Without
    // an upgrade helper the level part is empty and the name starts with the underscore.
    if (IsRotatable()) prefix += "_" + Tag::GetStringFromTag(GetOrientation());
    return prefix;
}

std::string EntityController::GetUIDisplayState(bool forceSimulation) const {
    // An entity whose look depends on the age reports the state it is in now. If it has no
    // display, it goes through the tests below like any other.
    if (Has<AgeDisplayHelper>() && display) return display->GetState();
    const std::string level = "level_" + std::to_string(GetLevel());
    // At level 3 a wall gives level_3_ne_nw, a gate level_3, and a road level_3_ne_nw_se_sw.
    if (Has<WallHelper>()) return IsGate() ? level : level + "_ne_nw";
    if (Has<RoadHelper>()) return level + "_ne_nw_se_sw";
    if (Has<GatherableHelper>()) return "harvest";
    return GetDisplayPrefix(forceSimulation);
}

// UpdateDisplay compares the current state with this name to recognise a ruin, so the name must
// match the state that the display was really given.
std::string EntityController::GetDestroyedState() const {
    if (!IsBastion()) return "destroyed";
    return "level_" + std::to_string(GetLevel()) + "_destroyed_" + Tag::GetStringFromTag(GetOrientation());
}

void EntityController::ChangeDisplayState(TagEnum action, TagEnum rotation) {
    // Has to be stored first, because UpdateDisplayState reads the action from this field. The
    // rotation goes to the rotating shooters alone, with n when none is given.
    currentDisplayAction = action;
    UpdateDisplayState();
    const TagEnum turnedTo = rotation == TagEnum::NULL_TAG ? TagEnum::n : rotation;
    TellEach<RotatingShooterHelper>(*this, [&](auto& shooter) { shooter.ChangeDisplayState(action, turnedTo); });
}

void EntityController::UpdateDisplayState() {
    if (!display) return;
    struct ActionShower {
        HelperKind kind;
        void (Display::*show)(TagEnum action);
    };
    // An entity with the troop helper but without the troop tag is shown as a defender.
    const ActionShower troop{HelperKind::TroopHelper, HasTag(TagEnum::troop) ? &Display::ChangeTroopDisplayState
                                                                             : &Display::ChangeDefenderDisplayState};
    // The first helper found decides and ends the method, so the order of this table matters for
    // an entity that has more than one of them.
    for (const auto& [kind, show] : {
             ActionShower{HelperKind::FaunaHelper, &Display::ChangeFaunaDisplayState},
             troop,
             {HelperKind::CaravanHelper, &Display::ChangeCaravanDisplayState},
             {HelperKind::CitizenHelper, &Display::ChangeCitizenDisplayState},
             {HelperKind::EmissaryHelper, &Display::ChangeEmissaryDisplayState},
             {HelperKind::LeagueBoatHelper, &Display::ChangeLeagueBoatDisplayState},
             {HelperKind::ExpeditionBoatHelper, &Display::ChangeExpeditionBoatDisplayState},
             {HelperKind::CrownPassBoatHelper, &Display::ChangeCrownPassBoatDisplayState},
             {HelperKind::EmissaryGuardHelper, &Display::ChangeEmissaryGuardDisplayState},
         }) {
        if (HasHelper(kind)) return (display->*show)(currentDisplayAction);
    }
    // Reached only if no helper in the table was found. A tower troop ends here, before the test
    // for the turtle ship.
    if (IsTowerTroop()) return display->ChangeTowerTroopDisplayState(currentDisplayAction);
    if (Has<TurtleShipHelper>()) display->ChangeTurtleShipDisplayState(currentDisplayAction);
}

void EntityController::DoInteruptingAnimation(TagEnum action, float time) {
    if (display) display->DoInteruptingAnimation(action, time);
}

void EntityController::DoInteruptingAnimation_FreezeAtEnd(TagEnum action, float time) {
    if (display) display->DoInteruptingAnimation_FreezeAtEnd(action, time);
}

void EntityController::CancelInterruptingAnimation_EndWithCurrentAction() {
    if (display) display->CancelInterruptingAnimation_EndWithCurrentAction();
}

// NULL_TAG is also the answer when there is no display.
TagEnum EntityController::GetLastDisplayStateAction() const {
    return display ? display->GetLastAction() : TagEnum::NULL_TAG;
}

void EntityController::DestroySimpleConfirmationOverlay() {
    auto* overlay = GetComponent<SimpleConfirmationOverlay>();
    if (!overlay) return;
    // The overlay tidies up while it is still attached. After DestroyComponent the pointer must
    // not be used again.
    overlay->Destroy();
    Object().DestroyComponent(overlay);
}

}  // namespace game
