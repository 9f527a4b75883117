#pragma once

#include "server/RequestLock.h"

// Requests of the artifacts' windows that are under way. While one is, all of these windows ask the player to wait.
namespace game::ArtifactRequests {

inline RequestLock change;    // of the window that shows an artifact, or improves its quality
inline RequestLock leveling;  // a modifier's level, or a purchase that ends in one
inline RequestLock rerolling;

bool SayToWait();  // true, with a banner, while one of the first two is under way

}  // namespace game::ArtifactRequests
