#include "battle/rules/UtilTroopDrop.h"

#include "engine/Pending.h"

namespace game::Util {

PENDING("battles: where troops may be dropped and tactics cast");

TroopDropResult CanCastSpell(engine::Vector3) {
    return TroopDropResult::CanPlace;
}

TroopDropResult CanDropAt(engine::Vector3) {
    return TroopDropResult::CanPlace;
}

TroopDropResult CanPlaceTroops(engine::Vector3) {
    return TroopDropResult::CanPlace;
}

int32_t GetMinValidSupplyHelicopterDeployTroopValueOnTray() {
    return 0;
}

}  // namespace game::Util
