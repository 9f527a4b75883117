#pragma once

#include <string>

namespace game {

enum class SuggestedType : int32_t;

// The player taps on something that a promotion suggests: leads to where it can be done, or says why it can't.
void FollowRecommendation(const std::string& key, SuggestedType type);

}  // namespace game
