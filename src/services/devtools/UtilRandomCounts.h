#pragma once

#include <cstdint>

// For a developer who looks for a stray draw: counts the draws of each frame where calls are put in by hand.
namespace game::Util {

inline int32_t randomCounterTargetFrame = -1;  // each draw of this frame is logged

void UpdateRandomCount(int32_t frame);
void PrintRandomCountsPerFrame();

}  // namespace game::Util
