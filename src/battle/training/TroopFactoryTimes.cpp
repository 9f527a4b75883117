#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/training/TroopFactoryHelper.h"
#include "battle/training/UtilTraining.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/events/EventConfig.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"

// How long a unit trains. When a blessing begins or ends, the clock is moved so that the front unit keeps its progress.
namespace game {
namespace {

constexpr TagEnum AIR_TRAINING_BLESSINGS[] = {
    TagEnum::event_power_plant, TagEnum::boost_time_limited_air_training_time, TagEnum::event_cold_war_power_plant,
    TagEnum::global_expiration_event_power_plant, TagEnum::global_expiration_event_cold_war_power_plant};

int32_t VipTrainingBonus(TagEnum stat) {
    return engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(stat));
}

const BoostHelperConfig* TrainingBlessingConfig(TagEnum blessing) {
    const EntityConfig* config = EntityConfig::Get(blessing);
    return config ? config->boostHelperConfig.Get() : nullptr;
}

int32_t TrainingBlessingPercent(TagEnum blessing) {
    if (const BoostHelperConfig* config = TrainingBlessingConfig(blessing))
        for (const BoostEffectConfig& effect : config->GetEffects(1))
            if (effect.type == blessing) return effect.amount;
    return 0;
}

double TrainingBlessingSeconds(TagEnum blessing) {
    const BoostHelperConfig* config = TrainingBlessingConfig(blessing);
    return config ? std::max(config->GetDuration(1), 0.0) * 60 : 0;
}

// The live event's own boost counts until its results are out.
double SecondsOfEventBoost(TagEnum effect, double start) {
    const auto& event = Main::gameConfig().eventConfig;
    if (!event || Util::GetFunkyBoostAmount(effect) <= 0) return 0;
    return std::chrono::duration<double>(event->summaryDate.time_since_epoch()).count() - start;
}

}  // namespace

double TroopFactoryHelper::TimeWithReduction(TagEnum troopType, int64_t percent) const {
    const double base = TroopConfig::GetBuildTime(troopType, ec.GetNation(), ec.pm->GetTroopLevel(troopType));
    const int64_t share = std::max<int64_t>(GlobalVars::MIN_TRAINING_TIME_BONUS_PERCENT, 100 - percent);
    return base * static_cast<double>(share) / 100;
}

int64_t TroopFactoryHelper::GetCommonReduction(TagEnum troopType) const {
    int64_t percent = int64_t{OwnerTotal(TagEnum::TRAINING_TIME_REDUCTION)} + m_generalRequeueBonus;
    if (IsAirstrip())
        percent +=
            OwnerTotal(TagEnum::TECH_AIR_TRAINING_TIME_DISCOUNT) + VipTrainingBonus(TagEnum::AIRSTRIP_TIME_REDUCTION);
    if (ec.HasTag(TagEnum::oil_barracks))
        percent += OwnerTotal(TagEnum::TECH_OIL_BARRACKS_TRAINING_TIME_DISCOUNT) +
                   VipTrainingBonus(TagEnum::FACTORY_TIME_REDUCTION);
    if (Util::KindHasTag(troopType, TagEnum::barracks_troop))
        percent += VipTrainingBonus(TagEnum::BARRACK_TIME_REDUCTION);
    return percent;
}

int32_t TroopFactoryHelper::GetAirStatBoosts() const {
    return OwnerTotal(TagEnum::boost_air_unit_training_time) + OwnerTotal(TagEnum::boost_airstrip_training_time_bonus);
}

double TroopFactoryHelper::GetBuildTime(TagEnum troopType, bool modify) const {
    if (modify && (m_scaleTrainingTime || IsBoostInSimulation())) {
        const auto has = [troopType](TagEnum tag) { return Util::KindHasTag(troopType, tag); };
        if (has(TagEnum::barracks_troop) || has(TagEnum::oil_barracks_troop)) return GetModifiedBuildTime(troopType);
        if (has(TagEnum::air_barracks_troop)) return GetModifiedAirBuildTime(troopType);
    }
    return TimeWithReduction(troopType, GetCommonReduction(troopType) + (IsAirstrip() ? GetAirStatBoosts() : 0));
}

double TroopFactoryHelper::GetModifiedBuildTime(TagEnum troopType) const {
    return TimeWithReduction(troopType, GetCommonReduction(troopType) + GetTrainingTimeBlessingAmount());
}

double TroopFactoryHelper::GetModifiedAirBuildTime(TagEnum troopType) const {
    int64_t percent = OwnerTotal(TagEnum::TRAINING_TIME_REDUCTION);
    if (!IsAirstrip()) return TimeWithReduction(troopType, percent);
    percent += OwnerTotal(TagEnum::TECH_AIR_TRAINING_TIME_DISCOUNT) + GetAirStatBoosts() +
               VipTrainingBonus(TagEnum::AIRSTRIP_TIME_REDUCTION);
    for (const EntityController::Ref& boost : TagQuery::All(TagEnum::boost)) {
        percent += boost->GetBoostAmount(TagEnum::boost_time_limited_air_training_time);
        if (boost->entityId != TagEnum::event_boost_funky)
            percent += boost->GetBoostAmount(TagEnum::boost_air_unit_training_time);
    }
    return TimeWithReduction(troopType, percent);
}

// --- the blessing's strength and length

int32_t TroopFactoryHelper::GetTrainingTimeBlessingAmount() const {
    constexpr TagEnum BLESSING = TagEnum::boost_unit_training_time;
    const int32_t amount = TrainingBlessingPercent(BLESSING) + Util::GetFunkyBoostAmount(BLESSING);
    return amount * (Util::GetBoostBlessingAmount(*ec.pm) + 100) / 100;
}

int32_t TroopFactoryHelper::GetAirTrainingTimeBlessingAmount() const {
    return GetAirStatBoosts() + TrainingBlessingPercent(TagEnum::boost_time_limited_air_training_time);
}

double TroopFactoryHelper::GetTrainingTimeBlessingDuration() const {
    constexpr TagEnum BLESSING = TagEnum::boost_unit_training_time;
    const double seconds =
        TrainingBlessingSeconds(BLESSING) + SecondsOfEventBoost(BLESSING, m_trainingTimeBlessingTimeStamp);
    return (Util::GetBoostBlessingAmount(*ec.pm) + 100) * seconds / 100;
}

double TroopFactoryHelper::GetAirTrainingTimeBlessingDuration() const {
    double seconds = SecondsOfEventBoost(TagEnum::boost_air_unit_training_time, m_trainingTimeBlessingTimeStamp);
    for (const TagEnum blessing : AIR_TRAINING_BLESSINGS) seconds += TrainingBlessingSeconds(blessing);
    return seconds;
}

double TroopFactoryHelper::GetBlessingEnd() const {
    return m_trainingTimeBlessingTimeStamp +
           (IsAirstrip() ? GetAirTrainingTimeBlessingDuration() : GetTrainingTimeBlessingDuration());
}

bool TroopFactoryHelper::IsBlessingTimeExpired() const {
    return Main::getTime() > GetBlessingEnd();
}

bool TroopFactoryHelper::IsBoostInSimulation() const {
    for (const EntityController::Ref& boost : TagQuery::All(TagEnum::boost)) {
        const auto has = [&boost](TagEnum effect) { return boost->GetBoostAmount(effect) > 0; };
        const bool applies = IsAirstrip() ? has(TagEnum::boost_air_unit_training_time) ||
                                                has(TagEnum::boost_time_limited_air_training_time) ||
                                                OwnerTotal(TagEnum::boost_airstrip_training_time_bonus) > 0
                                          : has(TagEnum::boost_unit_training_time);
        if (applies) return true;
    }
    return false;
}

// --- its beginning and its end

void TroopFactoryHelper::ScaleTrainingTime() {
    const double now = Main::getTime();
    m_scaleTrainingTime = true;
    m_trainingTimeBlessingTimeStamp = now;
    const int32_t percent = IsAirstrip() ? GetAirTrainingTimeBlessingAmount() : GetTrainingTimeBlessingAmount();
    const float keptShare = static_cast<float>(std::max(100 - percent, 0)) / 100;
    SetClock(now - (now - Clock()) * keptShare);
    SaveWithPlayer();
}

// Units that were done before the blessing ended still get its time, also when they are caught up much later.
void TroopFactoryHelper::EndExpiredBlessing() {
    if (!m_scaleTrainingTime || !IsBlessingTimeExpired()) return;
    if (m_entries.empty())
        m_scaleTrainingTime = false;
    else if (Clock() + QueueTime() > GetBlessingEnd())
        UnscaleTrainingTime();
}

void TroopFactoryHelper::UnscaleTrainingTime() {
    m_scaleTrainingTime = false;
    const TagEnum kind = m_entries.front().kind;
    const double blessedTime = IsAirstrip() ? GetModifiedAirBuildTime(kind) : GetModifiedBuildTime(kind);
    const double now = Main::getTime(), end = GetBlessingEnd();
    const double blessedShare = blessedTime > 0 ? std::max(end - Clock(), 0.0) / blessedTime : 0;
    const double withBlessing = blessedShare * GetBuildTime(kind, false), afterBlessing = now - std::max(end, Clock());
    SetClock(now - (withBlessing + afterBlessing));
    SaveWithPlayer();
}

}  // namespace game
