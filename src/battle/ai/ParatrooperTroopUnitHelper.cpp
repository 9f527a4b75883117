#include "battle/ai/ParatrooperTroopUnitHelper.h"

#include "engine/Pending.h"

namespace game {

void ParatrooperTroopUnitHelper::DeployFromTransport() {
    PENDING("battles: paratroopers fall");
}

}  // namespace game
