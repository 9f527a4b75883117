#pragma once

#include <functional>
#include <string>

namespace engine {
class SceneObject;
}

// Taps in the live event's windows. While the game guides the player, only what the guide points at answers.
namespace game::EventTaps {

bool IsGuided();
bool IsAllowed(const engine::SceneObject& control);
// Each tap is first noted in the event history.
void OnTap(engine::SceneObject* control, std::string historyEvent, std::function<void()> action);

}  // namespace game::EventTaps
