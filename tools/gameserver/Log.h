#pragma once

#include <string>

namespace gameserver {

// Writes a line to the server's log, from any thread. Never throws, also not on a full disk. Long lines are cut,
// control characters are replaced, and a flood of lines is dropped.
void Log(std::string line) noexcept;

}  // namespace gameserver
