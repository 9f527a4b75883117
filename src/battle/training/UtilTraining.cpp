#include "battle/training/UtilTraining.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/settings/GlobalVars.h"
#include "engine/Math.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game::Util {
namespace {

// Percent by which research, and one event building, strengthen blessings.
int64_t GetBlessingBonus() {
    int64_t bonus = Main::pm()->GetTotalStat(TagEnum::TECH_BLESSING_AMOUNT);
    const auto building = TagQuery::First(TagEnum::event_boost_mayan);
    if (const BoostHelperConfig* boost = building ? building->c->boostHelperConfig.Get() : nullptr)
        for (const BoostEffectConfig& effect : boost->GetEffects(1))
            if (effect.type == TagEnum::event_boost_mayan_amount) bonus += effect.amount;
    return bonus;
}

// Percent, of one blessing.
int64_t GetTrainingBlessing(const EntityController& boost, TagEnum type) {
    if (TroopConfig::IsAir(type))
        return int64_t{boost.GetBoostAmount(TagEnum::boost_air_unit_training_time)} +
               boost.GetBoostAmount(TagEnum::boost_airstrip_training_time_bonus) +
               boost.GetBoostAmount(TagEnum::boost_time_limited_air_training_time);
    if (!KindHasTag(type, TagEnum::barracks_troop) && !KindHasTag(type, TagEnum::oil_barracks_troop)) return 0;
    const int64_t amount = std::max(boost.GetBoostAmount(TagEnum::boost_unit_training_time), 0);
    return amount * (100 + GetBlessingBonus()) / 100;
}

int64_t GetTrainingDiscount(TagEnum type) {
    const auto total = [](TagEnum stat) { return int64_t{Main::pm()->GetTotalStat(stat)}; };
    const auto vip = [](TagEnum stat) { return engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(stat)); };
    int64_t percent = total(TagEnum::TRAINING_TIME_REDUCTION);
    for (const auto& boost : TagQuery::AllAlive(TagEnum::boost)) percent += GetTrainingBlessing(*boost, type);
    if (TroopConfig::IsAir(type))
        percent += total(TagEnum::TECH_AIR_TRAINING_TIME_DISCOUNT) +
                   total(TagEnum::boost_airstrip_training_time_bonus) + vip(TagEnum::AIRSTRIP_TIME_REDUCTION);
    if (TroopConfig::IsFactoryUnit(type))
        percent += total(TagEnum::TECH_OIL_BARRACKS_TRAINING_TIME_DISCOUNT) + vip(TagEnum::FACTORY_TIME_REDUCTION);
    if (KindHasTag(type, TagEnum::barracks_troop)) percent += vip(TagEnum::BARRACK_TIME_REDUCTION);
    return percent;
}

}  // namespace

double GetBuildTime(TagEnum type, int troopLevel) {
    const int64_t percent =
        std::max<int64_t>(GlobalVars::MIN_TRAINING_TIME_BONUS_PERCENT, 100 - GetTrainingDiscount(type));
    return TroopConfig::GetBuildTime(type, troopLevel) * static_cast<double>(percent) / 100;
}

}  // namespace game::Util
