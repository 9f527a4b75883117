#pragma once

#include <cstdint>

// What the game goes through, one step after another. docs/architecture.md shows how they meet.
namespace game {

// A restart inside the running process, from the first save to the city. Main::SetRestartPhase changes it.
enum class RestartPhase : uint8_t {
    None,
    Leaving,      // the saves and the result of a battle go to the server
    LoginDue,     // with the next frame
    LoggingIn,    // until the configuration is there
    LoadingHome,  // until the city shows
};

// A battle or a replay. BattleSession::Enter changes it, and only ever forward, so a battle starts once and is settled
// once. The next one, and the way home, begin anew.
enum class BattlePhase : uint8_t {
    Scouting,  // also while there is no battle
    Raging,
    Ending,     // a rule has ended the fighting in this step
    Finishing,  // the units stand still for a moment
    Finished,   // the result is on its way to the server; a replay has ended
    Settled,    // loot, survivors and campaign are booked
};

}  // namespace game
