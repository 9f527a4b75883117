#pragma once

#include "engine/Pending.h"

namespace game {

// Tells the attribution service which milestones a player has reached.
struct AdjustHandler {
    PENDING("attribution");
    enum class EventType { AssetDownloadComplete, JoinGuild };
    static void TrackEvent(EventType) {}
};

}  // namespace game
