#pragma once

namespace game {

// Gives the player the next nation in the list, with all that belongs to it.
void TakeNextNation();

// A tool that changes the real player has been opened: nothing is saved until the program ends.
void StopSavingForTests();

}  // namespace game
