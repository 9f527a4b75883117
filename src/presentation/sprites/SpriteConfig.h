#pragma once

#include <optional>
#include <string>

namespace game {

enum class SpriteType { Fixed = 0, Animated = 1 };

// One sprite choice of an entity. The lookups own and share what they return: read it only.
struct SpriteConfig {
    SpriteType Type = SpriteType::Fixed;
    std::optional<std::string> Path;       // of the collection or the animation library; also the pool of its sprites
    std::optional<std::string> Animation;  // the clip, or the frame of a fixed sprite
    bool ShouldFlipHorizontal = false;

    bool HasPath() const { return Path && !Path->empty(); }
};

}  // namespace game
