#pragma once

#include <cstdint>

// The phases of a restart and of a battle. docs/architecture.md has a table of all steps from the start to a battle.
namespace game {

// A restart inside the running process, from the first save to the city. Main::SetRestartPhase changes it.
enum class RestartPhase : uint8_t {
    None,
    Leaving,      // the saves and the result of a battle go to the server
    LoginDue,     // in the next frame
    LoggingIn,    // until the configuration is loaded
    LoadingHome,  // until the city shows
};

// A battle or a replay. BattleSession::Enter changes it, and only ever forward, so a battle starts once and is settled
// once. The next battle and the way home set it back to Scouting.
enum class BattlePhase : uint8_t {
    Scouting,  // also while there is no battle
    Raging,
    Ending,     // a rule has ended the fighting in this step
    Finishing,  // the units stand still for a moment
    Finished,   // the result is on its way to the server; a replay has ended
    Settled,    // loot, survivors and campaign are booked
};

}  // namespace game
