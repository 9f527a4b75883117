#pragma once

#include "client/Options.h"

namespace client {

// Plays a recorded battle without a renderer and prints the hash of its states. The exit code is 0 when every step is as
// it was live, 1 when one differs, and 2 when the file can't be played.
int PlayRecordedBattle(const Options& options);

}  // namespace client
