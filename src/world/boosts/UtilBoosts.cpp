#include "world/boosts/UtilBoosts.h"

#include "player/PlayerModel.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game::Util {

// Percent by which research, and one event building, strengthen blessings.
int32_t GetBoostBlessingAmount(const PlayerModel& pm) {
    int32_t bonus = pm.GetTotalStat(TagEnum::TECH_BLESSING_AMOUNT);
    const auto building = TagQuery::First(TagEnum::event_boost_mayan);
    if (const BoostHelperConfig* boost = building ? building->c->boostHelperConfig.Get() : nullptr)
        for (const BoostEffectConfig& effect : boost->GetEffects(1))
            if (effect.type == TagEnum::event_boost_mayan_amount) bonus += effect.amount;
    return bonus;
}

}  // namespace game::Util
