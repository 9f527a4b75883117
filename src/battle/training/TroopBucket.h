#pragma once

#include <cstdint>

#include "battle/army/TroopConfig.h"
#include "engine/Pending.h"

namespace game {

// Units of one kind that wait to be trained.
struct TroopBucket {
    PENDING("training: how a queue is saved");
    TagEnum Type{};
    int32_t Count = 0;

    // The room that one of them takes.
    int32_t Population() const { return TroopConfig::GetQueueCost(Type, TroopConfig::GetUpgradeLevel(Type)); }
};

}  // namespace game
