#pragma once

#include <string_view>

namespace engine {
class SceneObject;
}

namespace game {

// A new copy, inactive, of one of the small templates in data/ui/hud/Overlays.ui: what shows over entities. Null,
// logged, for an unknown name.
engine::SceneObject* MakeOverlay(std::string_view templateName);

}  // namespace game
