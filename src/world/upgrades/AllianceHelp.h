#pragma once

#include <functional>

#include "social/assistance/AllianceSpeedupType.h"

namespace game {

class EntityController;

// Runs a check whenever allies may have begun or ceased to be able to help with a kind of job. The check belongs to the
// entity, and ends with it at the latest. A library has one for its building and one for its research.
struct AllianceHelp {
    static void Listen(EntityController& entity, AllianceSpeedupType kind, const std::function<void()>& check);
    static void StopListening(EntityController& entity);  // ends all of its checks
};

}  // namespace game
