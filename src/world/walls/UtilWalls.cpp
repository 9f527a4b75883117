#include "world/walls/UtilWalls.h"

#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

EntityController* FindBastionWall(const EntityController& bastion, engine::Vector3 place) {
    for (const EntityController::Ref& part : bastion.GetGroupObjects())
        if (part && part->HasTag(TagEnum::bastion_wall) &&
            part->isobody->position() + bastion.isobody->position() == place)
            return part.Get();
    return nullptr;
}

}  // namespace

engine::Vector3 Util::GetAdjacentPoint(int posX, int posY, const EntityController& ec) {
    const engine::Vector3 place = ec.isobody->position(), box = ec.isobody->box();
    return {place.x + box.x * static_cast<float>(posX), place.y + box.y * static_cast<float>(posY)};
}

engine::Vector3 Util::GetGroupOrigin(const EntityController& ec) {
    const GroupChild& member = ec.GetGroupChild();
    return member.isChild && member.parent ? member.parent->isobody->position() : engine::Vector3();
}

EntityController* Util::GetAdjacentWall(const EntityController& ec, int posX, int posY, bool checkingGate) {
    const engine::Vector3 place = GetAdjacentPoint(posX, posY, ec) + GetGroupOrigin(ec);
    EntityController* bastion = GetFirstBuildingByTagByLocation(TagEnum::bastion, place);
    EntityController* found = bastion ? bastion : GetFirstBuildingByTagByLocation(TagEnum::wall, place);
    if (!found || found->IsDead()) return nullptr;
    if (!bastion) return found;
    if (EntityController* wall = FindBastionWall(*bastion, place)) return wall;
    return checkingGate ? bastion : nullptr;
}

void Util::UpdateWallAt(engine::Vector3 point, bool forceUpdate, TagEnum tag) {
    const World::EntityList pieces = GetBuildsByTagByLocation(tag, point);
    for (const World::EntityRef& piece : pieces->List) {
        if (!piece) continue;
        if (forceUpdate)
            piece->ForcedUpdateDisplay();
        else
            piece->UpdateDisplay(false);
    }
}

}  // namespace game
