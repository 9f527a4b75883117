#pragma once

#include "engine/Callback.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "social/laws/AllianceLaw.h"

namespace game {

// What happens in the home player's alliance, for the city's features that depend on it.
struct AllianceEvents {
    using Law = AllianceLaw;
    enum class RequestType { SPEEDUP_REQUEST = 1 };

    static inline engine::Event<Law, bool /*hasNewLevel*/> LawLevelUpdated;
    static inline engine::Event<AllianceSpeedupRequestUtility::SpeedupType> SpeedUpCooldownFinished;
    static inline engine::Event<RequestType> RequestCreated;
};

}  // namespace game
