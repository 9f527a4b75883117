/*
 * Passes a colour to an entity's display and on to the parts of its group.
 */
#include "world/entity/EntityColorHelper.h"

#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

// The parts are coloured even if this entity has no display itself.
void EntityColorHelper::SetEntityColor(engine::Color color) {
    if (ec.display) ec.display->EntityColor(color);
    for (const EntityController::Ref& part : ec.GetGroupObjects())
        if (part) part->SetEntityColor(color);
}

// Without a display the answer is all zeros; the parts aren't asked.
engine::Color EntityColorHelper::GetEntityColor() const {
    return ec.display ? ec.display->EntityColor() : engine::Color{0, 0, 0, 0};
}

REGISTER_HELPER(EntityColorHelper, EntityColorHelperConfig);

}  // namespace game
