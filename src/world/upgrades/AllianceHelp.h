#pragma once

#include <functional>

namespace game {

class EntityController;

// Runs a check whenever allies may have begun or ceased to be able to help with a building. The check belongs to the
// entity, and ends with it at the latest.
struct AllianceHelp {
    static void Listen(EntityController& entity, const std::function<void()>& check);
    static void StopListening(EntityController& entity);
};

}  // namespace game
