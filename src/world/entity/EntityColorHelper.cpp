#include "world/entity/EntityColorHelper.h"

#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"

namespace game {

void EntityColorHelper::SetEntityColor(engine::Color color) {
    if (ec.display) ec.display->EntityColor(color);
    for (const EntityController::Ref& part : ec.GetGroupObjects())
        if (part) part->SetEntityColor(color);
}

engine::Color EntityColorHelper::GetEntityColor() const {
    return ec.display ? ec.display->EntityColor() : engine::Color{0, 0, 0, 0};
}

}  // namespace game
