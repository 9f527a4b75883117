#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// Tells the attribution service which milestones a player has reached.
struct AdjustHandler {
    PENDING("attribution");
    enum class EventType {
        AssetDownloadComplete,
        TutorialCompleted,
        JoinGuild,
        BuildingUpgrade,
        AgeUps,
        PvPBattlesStarted,
        PvEBattlesStarted,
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
    static bool IsAvailable() { return false; }  // this build has the service's component, with its token and secret
    static void SetUserId() {}
    static void Start(bool /*forceProduction*/) {}
    static std::string GetAdId() { return {}; }
    static void TrackEvent(EventType) {}
};

}  // namespace game
