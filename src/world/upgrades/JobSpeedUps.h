#pragma once

#include <functional>
#include <optional>
#include <string>

#include "world/items/Consumable.h"

namespace game {

class EntityController;

// Speed-up items for a job. The server uses them up, and says when the job then began.
struct JobSpeedUps {
    // Whole seconds, or nothing if the value is out of range.
    static std::optional<int64_t> ToStoredTime(double seconds);
    // Claims and sends them. The reply comes once, with -1 when the server refused them.
    static void Send(int32_t playerId, const std::string& targetType, const std::string& targetId,
                     const Consumable::Counts& used, std::function<void(double startTime)> onReply);
    // For a job of the city; the refusal is nothing. There is no reply if the entity has gone meanwhile.
    static void Send(EntityController& entity, const char* targetType, int32_t targetId, const Consumable::Counts& used,
                     std::function<void(std::optional<int64_t> startTime)> onReply);
    // No time is left: the camera shows where. A finger may end its way, so nothing waits for it.
    static void ShowEnd(EntityController& entity);
};

}  // namespace game
