/*
 * Works out what a spawner building sends out: which defenders and of what level, how many, how
 * far off it is alarmed and how long it waits between them. Most figures are read afresh from the
 * building's stats and the owner's totals on each call. The boost of nearby buildings is the
 * exception: CalculateBoostAmount stores it, and the timing methods use the stored amount. For
 * buildings with nation-specific defenders, the type and the stat tags are put together from the
 * name of the nation's unique unit, so the tag names must follow that pattern.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/defences/DefenderFactoryHelper.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/ArmySettings.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "world/boosts/BoostsInRange.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilWorldQueries.h"

// The kind, number and timing of a spawner's defenders.
namespace game {

namespace {

// Seconds. This floor holds for GetSpawnInterval; the initial delay has its own in GlobalVars.
constexpr float MIN_SPAWN_INTERVAL = 10;
constexpr Defence::TagBonus SPAWNER_INITIAL_DELAY_BONUSES[] = {
    {TagEnum::defender_tower_cavalry, TagEnum::TECH_DEFENDER_TOWER_CAV_INITIAL_INTERVAL_BONUS},
    {TagEnum::defender_tower_soldier, TagEnum::TECH_DEFENDER_TOWER_SOLDIER_INITIAL_INTERVAL_BONUS},
};
constexpr Defence::TagBonus SPAWNER_INTERVAL_BONUSES[] = {
    {TagEnum::wonder_colosseum, TagEnum::TECH_WONDER_DEFENDER_INTERVAL_BONUS},
};
// These are numbers of defenders, not percents, and count only for a spawner that is `continous`.
constexpr Defence::TagBonus SPAWNER_MAXIMUM_BONUSES[] = {
    {TagEnum::defender_tower_soldier, TagEnum::TECH_GARRISON_DEFENDER_BONUS},
    {TagEnum::defender_tower_cavalry, TagEnum::TECH_STABLE_DEFENDER_BONUS},
    {TagEnum::defender_tower_elite, TagEnum::TECH_BUNKER_DEFENDER_BONUS},
};

}  // namespace

// The guards' extra range counts only while the parliament has active guards.
float DefenderFactoryHelper::GetRange() const {
    const bool hasGuards = ec.entityId == TagEnum::parliament && !IsClosedParliament();
    return static_cast<float>(Defence::RangeBeyondWalls(ec, Config().aggroRange) +
                              (hasGuards ? OwnerTotal(TagEnum::parliamentary_guards_range) : 0));
}

bool DefenderFactoryHelper::IsClosedParliament() const {
    return ec.entityId == TagEnum::parliament && OwnerTotal(TagEnum::parliamentary_guards_active) <= 0;
}

// --- number

int DefenderFactoryHelper::DefenderWaveSize() const {
    // For a town hall the bonus grows with the age: 2 fixed, 1 per age and age 5 add 2 + 1 * 5 = 7
    // defenders.
    int size = ec.GetStats().Get(GetNumDefendersTag());
    if (ec.HasTag(TagEnum::town_hall))
        size += OwnerTotal(TagEnum::BONUS_DEFENDERS) + OwnerTotal(TagEnum::BONUS_DEFENDERS_PER_AGE) * ec.GetAge();
    if (ec.entityId == TagEnum::command_post) size += OwnerTotal(TagEnum::command_foundations_defender);
    return size;
}

// A spawner that isn't `continous` has no limit of its own, so its maximum is the size of one
// wave.
int DefenderFactoryHelper::MaxDefenders() const {
    if (!Config().continous) return DefenderWaveSize();
    return ec.GetMaxStats().Get(GetMaxDefendersTag()) + Defence::SumOfBonuses(ec, SPAWNER_MAXIMUM_BONUSES) +
           Defence::SumOfPowerPlants(ec, TagEnum::power_plant_max_defenders,
                                     TagEnum::power_plant_max_defenders_boosted);
}

// --- timing

void DefenderFactoryHelper::CalculateBoostAmount() {
    // Must run again whenever the boosts in range change, or Shortened goes on with the old
    // amount.
    m_boostAmount = BoostsInRange::GetAmount(ec, TagEnum::boost_defender_spawn_time);
}

// A positive percent shortens the wait. The attacker's stats are subtracted, so the result can be
// negative and lengthen it.
float DefenderFactoryHelper::GetSpawnIntervalBonus() const {
    int percent = OwnerTotal(TagEnum::artifactMod_ReducedSpawnTime_Defenders);
    if (ec.HasTag(TagEnum::defender_tower_cavalry) || ec.HasTag(TagEnum::defender_tower_soldier))
        percent += OwnerTotal(TagEnum::TECH_DEFENDER_TOWER_SPAWN_TIME_BONUS);
    // At home there is no attacker to ask; in battle a null model is skipped too.
    if (const PlayerModel* attacker = Main::IsAtPeacefulHome() ? nullptr : BattleMgr::GetAttackerModel()) {
        percent -= attacker->GetTotalStat(TagEnum::artifactMod_IncreaseSpawnTime_Defenders);
        if (BattleMgr::IsWorldWar()) percent -= attacker->GetTotalStat(TagEnum::alliance_perk_war_defender_spawn);
    }
    return static_cast<float>(percent);
}

// The percents are added up, not applied one after another. With 30 seconds, a boost of 10, a
// techBonus of 20 and an interval bonus of 5, 65 percent remain, which is 19.5 seconds. Percents
// above 100 in sum give a negative time, which the callers raise to their minimum.
float DefenderFactoryHelper::Shortened(float seconds, int techBonus) const {
    const float percent =
        static_cast<float>(100 - m_boostAmount) - (static_cast<float>(techBonus) + GetSpawnIntervalBonus());
    // These are whole seconds, taken off after the percents, so the percents don't shrink them.
    const int ofGuards = ec.entityId == TagEnum::parliament ? OwnerTotal(TagEnum::parliamentary_guards_time) : 0;
    return seconds * percent / 100 - static_cast<float>(ofGuards);
}

float DefenderFactoryHelper::GetInitialDelay() const {
    return std::max(GlobalVars::minDefenderFactoryInitialDelay,
                    Shortened(Config().initialDelay, Defence::SumOfBonuses(ec, SPAWNER_INITIAL_DELAY_BONUSES)));
}

float DefenderFactoryHelper::GetSpawnInterval() const {
    // The level's reduction is in seconds and comes off before the percents. From 30 seconds, a
    // reduction of 5 leaves 25; 20 percent less is 20, while 70 percent less would be 7.5 and is
    // raised to 10.
    const float interval = Config().spawnInterval - static_cast<float>(ec.GetStats().Get(GetSpawnIntervalTag()));
    return std::max(MIN_SPAWN_INTERVAL, Shortened(interval, Defence::SumOfBonuses(ec, SPAWNER_INTERVAL_BONUSES)));
}

// --- kind

TagEnum DefenderFactoryHelper::GetUniqueUnit() const {
    // An owner without a model or without a known nation gives NULL_TAG, for which the callers
    // have a fallback.
    const NationConfig* nation = ec.pm ? NationConfig::Get(ec.pm->GetNation()) : nullptr;
    return nation ? nation->uniqueUnit : TagEnum::NULL_TAG;
}

// A nation without a unique unit falls back to the unique soldier, so a unique spawner still has a
// type.
TagEnum DefenderFactoryHelper::GetDefenderType() const {
    if (!IsUnique()) return Config().defenderType;
    const TagEnum unit = GetUniqueUnit();
    if (unit != TagEnum::NULL_TAG) return Tag::FindByParts({"defender_unique_", Tag::GetStringFromTag(unit)});
    // The exchange sets the flag while testing it, so each helper logs this once, however often
    // the type is asked for.
    if (!std::exchange(m_errorSent, true))
        DBG::Log("NULL DEFENDER TYPE FOUND REPLACING WITH SOLDIER: Nation is {0}", DBG::SEVERE, DBG::Main,
                 ec.GetNation());
    return TagEnum::defender_unique_soldier;
}

// Town halls, wonders and citizen homes have no defender level of their own and take the highest
// one among the garrisons, at home or in the battle. Other buildings read it from their own stats.
int DefenderFactoryHelper::GetDefenderLevel() const {
    if (!ec.HasTag(TagEnum::town_hall) && !ec.HasTag(TagEnum::wonder) && !ec.HasTag(TagEnum::citizen_home))
        return ec.GetStats().Get(GetDefenderLevelName());
    if (ec.HasTag(TagEnum::wonder_burj_al_arab)) return 1;
    return Main::IsAtPeacefulHome() ? Util::GetHighestGarrisonDefenderLevel()
                                    : BattleMgr::GetHighestGarrisonDefenderLevel();
}

TagEnum DefenderFactoryHelper::GetDefenderLevelName() const {
    return Tag::FindByParts({Tag::GetStringFromTag(GetDefenderType()), "_level"});
}

// Uses the same fallback to the soldier as GetDefenderType, so that type and stats stay in step.
// The unit's name is put in upper case: for the soldier, GetNumDefendersTag asks for
// NUM_UNIQUE_SOLDIER_DEFENDERS.
TagEnum DefenderFactoryHelper::GetUniqueStat(std::string_view prefix, std::string_view suffix) const {
    const TagEnum unit = GetUniqueUnit() == TagEnum::NULL_TAG ? TagEnum::soldier : GetUniqueUnit();
    return Tag::FindByParts({prefix, ToUpperLetters(Tag::GetStringFromTag(unit)), suffix});
}

TagEnum DefenderFactoryHelper::GetNumDefendersTag() const {
    return IsUnique() ? GetUniqueStat("NUM_UNIQUE_", "_DEFENDERS") : TagEnum::NUM_DEFENDERS;
}

// Differs from the tag of the wave size only by the missing NUM_, so the two are easily mixed up.
TagEnum DefenderFactoryHelper::GetMaxDefendersTag() const {
    return IsUnique() ? GetUniqueStat("UNIQUE_", "_DEFENDERS") : TagEnum::DEFENDERS;
}

TagEnum DefenderFactoryHelper::GetSpawnIntervalTag() const {
    return IsUnique() ? GetUniqueStat("UNIQUE_", "_SPAWN_INTERVAL_REDUCTION") : TagEnum::SPAWN_INTERVAL_REDUCTION;
}

}  // namespace game
