/*
 * Names the milestones that can be reported for attribution and gives callers a function to report
 * them. That function has an empty body, so a call has no effect and needs no preparation.
 */
#pragma once

#include "engine/Pending.h"

namespace game {

// Tells the attribution service which milestones a player has reached.
struct AdjustHandler {
    PENDING("attribution");
    enum class EventType {
        AssetDownloadComplete,
        JoinGuild,
        AgeUps,
        BronzeAge,
        IronAge,
        ClassicalAge,
        MedievalAge,
        GunpowderAge,
        EnlightenmentAge,
        AtomicAge,
        ContentFirstComplete10,
        ContentFirstComplete11,
        ContentFirstComplete12,
        ContentFirstComplete13,
        ContentFirstComplete14,
        ContentFirstComplete15,
    };
    static void TrackEvent(EventType) {}
};

}  // namespace game
