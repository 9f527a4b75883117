#pragma once

// Requests of the artifacts' windows that are under way. While one is, all of these windows ask the player to wait.
namespace game::ArtifactRequests {

inline bool isBusy = false;      // of the window that shows an artifact, or improves its quality
inline bool isLeveling = false;  // a modifier's level, or a purchase that ends in one
inline bool isRerolling = false;

bool SayToWait();  // true, with a banner, while one of the first two is under way

inline void Reset() {  // no answer will come
    isBusy = isLeveling = isRerolling = false;
}

}  // namespace game::ArtifactRequests
