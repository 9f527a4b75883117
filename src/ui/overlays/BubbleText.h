#pragma once

#include <string>
#include <vector>

#include "engine/Math.h"
#include "engine/SceneObject.h"

namespace game {

class EntityController;

// Short texts that rise above a place of the world and fade. They may hold markup.
struct BubbleText {
    static constexpr engine::Color DEFAULT_COLOR{1, 1, 1, 1};
    static constexpr float DEFAULT_SIZE = 50, Y_OFFSET = 200, Y_ANIM_DISTANCE = 100;

    // `location` is a place in the scene, not a cell.
    static void Fire(const std::string& text, engine::Vector3 location, engine::Color color = DEFAULT_COLOR,
                     float size = DEFAULT_SIZE);
    static void Fire(const std::string& text, const EntityController& entity, engine::Color color = DEFAULT_COLOR,
                     float size = DEFAULT_SIZE);
    static void DestroyAll();

    static inline std::vector<engine::Ref<engine::SceneObject>> controllers;  // that show now, the oldest first
};

}  // namespace game
