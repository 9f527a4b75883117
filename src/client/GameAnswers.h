#pragma once

#include "client/Scenario.h"

namespace client {

struct Options;

// Lets a scenario look into the running game. Counts what is logged from now on.
ScenarioGame AskGame(const Options& options);

}  // namespace client
