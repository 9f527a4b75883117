#pragma once

#include "engine/Pending.h"

namespace game {

// What the first guided sequences need comes with the game. Sync puts it where downloads would lie.
PENDING("guided sequences: their packaged texts and bundles");
struct FtueLoc {
    static void Sync() {}
};
struct FtueBundles {
    static void Sync() {}
};

}  // namespace game
