#pragma once

#include "engine/Callback.h"
#include "engine/Pending.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"

namespace game {

// Alliance events, for the city's features that depend on them.
struct AllianceEvents {
    PENDING("alliance laws, requests for help: they raise these");
    enum class Law { SPEEDUPS_BUILDING };
    enum class RequestType { SPEEDUP_REQUEST = 1 };

    static inline engine::Event<Law, bool /*hasNewLevel*/> LawLevelUpdated;
    static inline engine::Event<AllianceSpeedupRequestUtility::SpeedupType> SpeedUpCooldownFinished;
    static inline engine::Event<RequestType> RequestCreated;
};

}  // namespace game
