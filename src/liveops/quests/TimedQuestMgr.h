#pragma once

#include "engine/Pending.h"

namespace game {

// Quests that end at a given time.
struct TimedQuestMgr {
    PENDING("quests with an end");
    static void Init() {}
};

}  // namespace game
