/*
 * Puts the entity's display, if it has one, into its default state on entering the simulation.
 */
#include "world/DecorationHelper.h"

#include "presentation/Display.h"
#include "world/EntityController.h"

namespace game {

void DecorationHelper::OnAddedToSimulation() {
    if (ec.display) ec.display->changeState("default", false, true);
}

}  // namespace game
