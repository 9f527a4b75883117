/*
 * Computes how many seconds a unit trains in one factory and keeps the running clock fair when the
 * temporary bonus changes. GetBuildTime adds the lasting percentages from GetCommonReduction to
 * the one in m_blessing, and TimeWithReduction turns the sum into seconds. ScaleTrainingTime
 * replaces m_blessing with the result of GetStandingBlessing and moves the clock in the same step,
 * so the two must not be changed apart.
 */
#include <algorithm>
#include <limits>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/training/TroopFactoryHelper.h"
#include "config/settings/ArmySettings.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"

// How long a unit trains. When blessings begin or end, the clock is moved so that the front unit keeps its progress.
namespace game {
namespace {

// Drops the fraction, so a level bonus of 7.9 counts as 7 percent.
int32_t VipTrainingBonus(TagEnum stat) {
    return engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(stat));
}

}  // namespace

double TroopFactoryHelper::TimeWithReduction(TagEnum troopType, int64_t percent) const {
    const double base = TroopConfig::GetBuildTime(troopType, ec.GetNation(), ec.pm->GetTroopLevel(troopType));
    // Reductions add up before they are applied once: 30 percent on 200 seconds leaves a share of
    // 70, so 140 seconds. The minimum share keeps large sums from bringing the time to zero or
    // below.
    const int64_t share = std::max<int64_t>(GlobalVars::MIN_TRAINING_TIME_BONUS_PERCENT, 100 - percent);
    return base * static_cast<double>(share) / 100;
}

// The first two tests look at the building and the last at the troop, so several can apply to one
// unit. Sums are widened to 64 bits before they are compared with the minimum share.
int64_t TroopFactoryHelper::GetCommonReduction(TagEnum troopType) const {
    int64_t percent = int64_t{OwnerTotal(TagEnum::TRAINING_TIME_REDUCTION)} + m_generalRequeueBonus;
    if (IsAirstrip())
        percent += int64_t{OwnerTotal(TagEnum::TECH_AIR_TRAINING_TIME_DISCOUNT)} +
                   OwnerTotal(TagEnum::boost_air_unit_training_time) +
                   OwnerTotal(TagEnum::boost_airstrip_training_time_bonus) +
                   VipTrainingBonus(TagEnum::AIRSTRIP_TIME_REDUCTION);
    if (ec.HasTag(TagEnum::oil_barracks))
        percent += OwnerTotal(TagEnum::TECH_OIL_BARRACKS_TRAINING_TIME_DISCOUNT) +
                   VipTrainingBonus(TagEnum::FACTORY_TIME_REDUCTION);
    if (Util::KindHasTag(troopType, TagEnum::barracks_troop))
        percent += VipTrainingBonus(TagEnum::BARRACK_TIME_REDUCTION);
    return percent;
}

// With `modify` false the result leaves out m_blessing, but not the owner's lasting stats.
double TroopFactoryHelper::GetBuildTime(TagEnum troopType, bool modify) const {
    const auto has = [troopType](TagEnum tag) { return Util::KindHasTag(troopType, tag); };
    const bool isBlessed = modify && (has(TagEnum::barracks_troop) || has(TagEnum::oil_barracks_troop) ||
                                      has(TagEnum::air_barracks_troop));
    return TimeWithReduction(troopType, GetCommonReduction(troopType) + (isBlessed ? m_blessing.percent : 0));
}

// --- blessings

int32_t TroopFactoryHelper::GetBlessingBy(const EntityController& boost) const {
    if (!IsAirstrip()) return boost.GetBoostAmount(TagEnum::boost_unit_training_time);
    // The event pass raises the player's stat instead.
    const bool isEventPass = boost.entityId == TagEnum::event_boost_funky;
    // GetCommonReduction already counts that stat, so adding the amount here too would apply it
    // twice.
    return boost.GetBoostAmount(TagEnum::boost_time_limited_air_training_time) +
           (isEventPass ? 0 : boost.GetBoostAmount(TagEnum::boost_air_unit_training_time));
}

// Adds the percentages of all running boosts but keeps the earliest end, because the sum holds
// only until then. With 20 percent for 600 seconds and 30 percent for 60, the result is 50 percent
// ending in 60 seconds. Without boosts it is 0 percent with an end that is never reached.
TroopFactoryHelper::Blessing TroopFactoryHelper::GetStandingBlessing() const {
    Blessing sum{0, std::numeric_limits<double>::max()};
    for (const EntityController::Ref& boost : TagQuery::All(TagEnum::boost)) {
        const int32_t percent = GetBlessingBy(*boost);
        const double secondsLeft = percent > 0 ? boost->GetBoostTimeRemaining() : 0;
        if (secondsLeft <= 0) continue;
        sum.percent += percent;
        sum.end = std::min(sum.end, Main::getTime() + secondsLeft);
    }
    return sum;
}

void TroopFactoryHelper::ScaleTrainingTime() {
    if (m_blessing.isUnknown) m_blessing = GetStandingBlessing();  // the queue's clock already includes it
    // The moment when the old percentage stopped being valid, which can lie before this call.
    const double now = Main::getTime(), change = m_blessing.percent > 0 ? std::min(now, m_blessing.end) : now;
    // A unit that was done before the end, while the player was away, still gets the blessed time.
    if (change < now && !m_entries.empty() && Clock() + QueueTime() <= change) return;
    // Must be read before the exchange below, which changes the percentage that build times use.
    const double timeBefore = QueueTime();
    const int32_t percentBefore = std::exchange(m_blessing, GetStandingBlessing()).percent;
    if (m_blessing.percent == percentBefore || timeBefore <= 0) return;
    // Say the clock stands at 0, the old time is 100, the blessing ended at 40 and it is now 60.
    // The share done is 0.4, and if the new time is 200, the clock moves to 60 - 80 - 20 = -40.
    // The unit then has 100 of 200 seconds behind it: 80 for the share, and 20 at the new pace.
    const double shareDone = std::max(change - Clock(), 0.0) / timeBefore;
    SetClock(now - shareDone * QueueTime() - (now - std::max(change, Clock())));
    SaveWithPlayer();
}

}  // namespace game
