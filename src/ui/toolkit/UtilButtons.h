#pragma once

#include <cstdint>

namespace engine {
class Button;
}

// How buttons show what they do. Only their look changes: a grey button is still clicked, and its window decides what
// that means. Without a button nothing happens.
namespace game::Util {

enum class ButtonColor : int32_t { Green, Blue, Red, Aqua, Grey };

void GreenOutButton(engine::Button* button);  // the main action
void BlueOutButton(engine::Button* button);   // another one
void RedOutButton(engine::Button* button);
void AquaOutButton(engine::Button* button);
void GrayOutButton(engine::Button* button);  // can't be done now
void BlueOutOtherButton(engine::Button* button);
void GrayOutOtherButton(engine::Button* button);

void EnableButton(engine::Button* button, bool enabled);
void EnableButton(engine::Button* button, bool enabled, ButtonColor color);
void EnableAquaButton(engine::Button* button, bool enabled);
void EnableOtherButton(engine::Button* button, bool enabled);

}  // namespace game::Util
