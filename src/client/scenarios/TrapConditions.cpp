/*
 * Lets a script count the traps that are spent or show a bubble, and compare that with a number.
 */
#include "client/scenarios/ScenarioScript.h"
#include "engine/SceneObject.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Conditions about the traps at home.
namespace client {
namespace {

bool IsSprung(game::EntityController& trap) {
    return trap.IsTrapSpent();
}

bool ShowsBubble(game::EntityController& trap) {
    // A trap without an overlay, or with one that has no such part, shows no bubble.
    const game::Overlay* overlay = trap.GetOverlayComponent();
    return overlay && overlay->GetGuitarPick() && overlay->GetGuitarPick()->IsActive();
}

// The test is a template argument, so each version is a plain function that fits Condition::ask.
template <bool (*counts)(game::EntityController&)>
Answer AskTraps(const Scenario&, const Words& words) {
    int count = 0;
    // Null entries don't count. The sign and the number are words 2 and 3, as two words come
    // before them.
    for (const auto& trap : game::TagQuery::All(game::TagEnum::trap)) count += trap && counts(*trap);
    return Compare(count, words[2], words[3]);
}

const Conditions TRAP_CONDITIONS = {
    {"traps sprung =|>=|<= N", AskTraps<IsSprung>},
    {"traps reminding =|>=|<= N", AskTraps<ShowsBubble>},
};

}  // namespace
}  // namespace client
