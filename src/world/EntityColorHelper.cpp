/*
 * Passes an entity's colour through to its display. Without a display, setting it does nothing and
 * reading it gives 0 in all four channels.
 */
#include "world/EntityColorHelper.h"

#include "engine/Pending.h"
#include "presentation/Display.h"
#include "world/EntityController.h"

namespace game {

void EntityColorHelper::SetEntityColor(engine::Color color) {
    if (ec.display) ec.display->EntityColor(color);
    PENDING("the parts of a group take the colour too");
}

engine::Color EntityColorHelper::GetEntityColor() const {
    return ec.display ? ec.display->EntityColor() : engine::Color{0, 0, 0, 0};
}

}  // namespace game
