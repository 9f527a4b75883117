#pragma once

#include <cstdint>

// Helps to find an unexpected draw of a random number. Counts the draws of each frame at the places where calls are
// added by hand.
namespace game::Util {

inline int32_t randomCounterTargetFrame = -1;  // each draw of this frame is logged

void UpdateRandomCount(int32_t frame);
void PrintRandomCountsPerFrame();

}  // namespace game::Util
