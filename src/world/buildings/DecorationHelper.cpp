/*
 * Shows a decoration's default display state, with a forced rebuild, when it enters the
 * simulation.
 */
#include "world/buildings/DecorationHelper.h"

#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void DecorationHelper::OnAddedToSimulation() {
    if (ec.display) ec.display->changeState("default", {.forceRebuild = true});
}

REGISTER_HELPER(DecorationHelper, DecorationHelperConfig);

}  // namespace game
