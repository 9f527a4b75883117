#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "world/items/Consumable.h"

namespace game {

class EntityController;

// Speed-up items for a job. The server uses them up, and says when the job then began.
struct JobSpeedUps {
    // --- Jobs that wait for the server's answer to items, manuals or help. Until then nobody pays for them or cancels
    // them. They are listed here, as the city is built anew after each battle. work: the id of a building's research,
    // MANUALS, or empty for the job of the entity itself.
    static constexpr std::string_view MANUALS = "manuals";
    static bool IsInFlight(const EntityController& entity, std::string_view work = {});
    static void SetInFlight(const EntityController& entity, std::string_view work, bool inFlight);
    // Shows a banner and returns true if what the entity does now has to wait for such an answer.
    static bool RefuseWhileInFlight(const EntityController& entity);

    // Whole seconds, or nothing if the value is out of range.
    static std::optional<int64_t> ToStoredTime(double seconds);
    // Claims and sends them. The reply comes once, with -1 when the server refused them.
    static void Send(int32_t playerId, const std::string& targetType, const std::string& targetId,
                     const Consumable::Counts& used, std::function<void(double startTime)> onReply);
    // For a job in the city. The reply is nothing if the server refused. If the city was rebuilt in the meantime, after
    // a battle or a visit, onLateReply gets it with the entity's new instance.
    static void Send(EntityController& entity, const std::string& targetType, const std::string& targetId,
                     const Consumable::Counts& used, std::function<void(std::optional<int64_t> startTime)> onReply,
                     std::function<void(EntityController& successor, std::optional<int64_t> startTime)> onLateReply);
    // Runs once the player is in the city; with an entity only if that stands there.
    static void OnceHome(std::function<void()> act);
    static void OnceHome(int32_t uniqueId, std::function<void(EntityController&)> act);
    static void UseLateReplies();  // when the city has been built
    // Moves the camera to an entity whose job has no time left. Nothing waits for the camera, because a touch may stop
    // it.
    static void ShowEnd(EntityController& entity);
};

}  // namespace game
