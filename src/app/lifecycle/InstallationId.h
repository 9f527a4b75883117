#pragma once

#include <string>

namespace game {

// The id that opens this installation's account; the desktop has no device id. It is made once and kept in two places,
// the preferences and a file with a checksum, so that either can restore the other.
std::string InstallationId();

}  // namespace game
