#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
struct IInput;

// Finds what stands under a point of the screen. An entity is hit in a square with round corners around its place on
// the ground, so that small and crowded things are easy to touch.
struct InputHandlerHelper {
    struct Intersection {
        bool isMoving = false, isTiny = false;
        float penetrationDist = -3.4028235e38f;  // to the edge of the square, the larger the deeper inside
    };

    static engine::Vector3 GetIsoPos(engine::Vector2 screenPos);
    static bool DoesIntersect(engine::Vector2 queryPos, const EntityController& ec, float pad, float cornerRadius,
                              engine::Vector2 baseScreenUpOffset, Intersection& result);
    // Any other hit takes priority over the current selection, so repeated taps cycle through a crowd.
    static EntityController* GetBestHit(engine::Vector2 screenPos, EntityController* currentSelection);
    static std::vector<engine::Ref<EntityController>> GetCitizens(engine::Vector2 screenPos);
    // Returns the entity to select. For a part of a group it is the group's main entity, and null for entities that
    // handle clicks themselves.
    static EntityController* pickObject(const IInput& finger, EntityController* currentSelection);
    static EntityController* pickObject(engine::Vector2 screenPos, EntityController* currentSelection);
};

}  // namespace game
