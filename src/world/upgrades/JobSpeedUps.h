#pragma once

#include <functional>
#include <optional>
#include <string>

#include "world/items/Consumable.h"

namespace game {

class EntityController;

// Speed-up items for a job of the city. The server uses them up, and says when the job then began.
struct JobSpeedUps {
    // Whole seconds, or nothing if the value is out of range.
    static std::optional<int64_t> ToStoredTime(double seconds);
    // Claims and sends them. The reply is nothing, and the player is told, when the server refused them. It always
    // comes once, unless the entity has gone meanwhile.
    static void Send(EntityController& entity, const char* targetType, int32_t targetId, const Consumable::Counts& used,
                     std::function<void(std::optional<int64_t> startTime)> onReply);
    // No time is left: the camera shows where. A finger may end its way, so nothing waits for it.
    static void ShowEnd(EntityController& entity);
};

}  // namespace game
