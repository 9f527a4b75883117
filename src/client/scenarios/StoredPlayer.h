#pragma once

#include <optional>
#include <string>

#include "client/scenarios/ScenarioScript.h"

// The command "start" makes a stored player in two launches of the game. Before the first,
// tools/cities/stored_player.py writes the starting map, and the game founds the city as any new player does. Before
// the second, the tool adds what the server holds. The script reader adds the line "start-stored" for that second
// launch.
namespace client {

struct Options;

// Call it before the game starts, with the line that will be played first. Returns what went wrong.
std::optional<std::string> PrepareStoredPlayer(const ScenarioLine& first, const Options& options);
// Call it when the game has ended. Keeps the graphics that this stored player has downloaded and unpacked, for later
// stored players. The files' names contain their versions.
void KeepGraphics(const Options& options);
// A stored player has already put away the windows that offer downloads.
void SkipDownloadPrompts();

}  // namespace client
