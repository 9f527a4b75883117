#include "world/buildings/DecorationHelper.h"

#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"

namespace game {

void DecorationHelper::OnAddedToSimulation() {
    if (ec.display) ec.display->changeState("default", false, true);
}

}  // namespace game
