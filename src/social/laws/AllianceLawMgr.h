#pragma once

#include "engine/Pending.h"

namespace game {

// The laws that an alliance researches together.
struct AllianceLawMgr {
    PENDING("alliance laws: what they add goes and comes with the membership");
    static void OnLeaveAllianceHandler() {}
    static void OnLoadNewlyJoinedAllianceHandler() {}
};

}  // namespace game
