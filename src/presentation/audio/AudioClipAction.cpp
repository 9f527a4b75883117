/*
 * Turns the action names in the sound settings into AudioClipAction values by their place in a
 * list.
 */
#include "presentation/audio/AudioClipAction.h"

#include <array>

#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// The index is the value, so the order must match the enum exactly: "Attack2" stands at index 2 as
// it does there. The assertion below compares only the number of names and won't notice two that
// are swapped.
constexpr std::array<std::string_view, 31> AUDIO_ACTION_NAMES = {
    "Tap",        "Attack",     "Attack2",      "Plant",        "Hurt",         "Die",          "Place",
    "Train",      "Move",       "Upgrade",      "Finish",       "Invalid",      "Activate",     "SmallPulse",
    "LargePulse", "ThrowSpear", "ShootGun",     "Work",         "Clear",        "GatherGold",   "GatherFood",
    "GatherOil",  "Celebrate",  "WonderStage1", "WonderStage2", "WonderStage3", "WonderStage4", "WonderStage5",
    "Heal",       "OnFire",     "Null"};
static_assert(AUDIO_ACTION_NAMES.size() == static_cast<size_t>(AudioClipAction::Null) + 1);

}  // namespace

// "attack2" finds Attack2 as well. The name "Null" is in the list and so gives Null without a
// warning.
AudioClipAction AudioClipActionHelper::GetAudioClipActionFromString(std::string_view name) {
    for (size_t i = 0; i < AUDIO_ACTION_NAMES.size(); ++i)
        if (RVGUtil::EqualsIgnoringCase(AUDIO_ACTION_NAMES[i], name)) return static_cast<AudioClipAction>(i);
    DBG::Log("\"{0}\" has no associated AudioClipAction.", DBG::WARN, DBG::Main, name);
    return AudioClipAction::Null;
}

}  // namespace game
