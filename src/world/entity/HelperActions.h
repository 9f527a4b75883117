#pragma once

#include <functional>

#include "world/entity/EntityController.h"

namespace game {

// An action for later: for an icon, a popup, an answer of the server. Nothing happens if the entity has gone by then.
// A lambda without captures keeps it off the heap.
template <class Helper>
std::function<void()> ActLater(EntityController& entity, void (*act)(Helper&)) {
    return [self = engine::Ref(&entity), act] {
        if (Helper* helper = self ? self->Get<Helper>() : nullptr) act(*helper);
    };
}

}  // namespace game
