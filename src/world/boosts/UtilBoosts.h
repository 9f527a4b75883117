#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;
class PlayerModel;

// Blessings, event passes and wonders, beyond what they add to those in their range.
namespace Util {

PENDING("boosts and wonders: the event pass, the bonus of houses, and the effect of a blessing that is bought");
inline int32_t GetTotalAttackBlessingsAvailable() {
    return 0;
}
inline int32_t GetTotalAttackBlessings() {
    return 0;
}
// The event pass's part of a stat.
inline int32_t GetFunkyBoostAmount(TagEnum) {
    return 0;
}
// Percent: how much sooner upgrades of what is built end.
inline int32_t GetBurjAlArabHouseBonus() {
    return 0;
}
int32_t GetBoostBlessingAmount(const PlayerModel& pm);  // percent by which blessings are stronger
inline void ShowOnPurchaseBuildingBuffEffect(EntityController&, TagEnum) {}

}  // namespace Util
}  // namespace game
