#pragma once

#include <string>

namespace game {

// The calls that led here, innermost first, one a line. The first `skip` callers are left out.
std::string StackTrace(int skip = 0);

}  // namespace game
