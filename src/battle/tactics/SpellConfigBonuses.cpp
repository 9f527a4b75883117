/*
 * Sums a player's stats into the bonuses of a tactic's effect, damage, conversions and duration.
 * Tables pair tactics with the stats that raise them, and the CasterTotal overloads add up a
 * single stat or the matching rows of a table. Results are whole percentages, except the rally
 * multiplier and the decoy health, which already have the percentage worked in.
 */
#include <span>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"

// Research bonuses of tactics.
namespace game {

namespace {

struct TacticStat {
    TagEnum tactic, stat;
};

// A tactic without a row gets a bonus of 0, so a new one needs a row here to profit from research
// of its own.
constexpr TacticStat TACTIC_EFFECT_TECHS[] = {
    {TagEnum::offensive_missile, TagEnum::TECH_OFFENSIVE_MISSILE_SILO_DAMAGE_BONUS},
    {TagEnum::trade_heal, TagEnum::TECH_TACTIC_HEAL_EFFECT_BONUS},
    {TagEnum::trade_sabotage, TagEnum::TECH_TACTIC_DEMOLITION_ATTACK_BONUS},
    {TagEnum::trade_radial_rally, TagEnum::TECH_ASSAULT_RALLY_BONUS},
};

// The pairing goes by this table and not by likeness of names: trade_lockdown draws on the stat
// with SABOTAGE in its name.
constexpr TacticStat TACTIC_DURATION_TECHS[] = {
    {TagEnum::trade_heal, TagEnum::TECH_TACTIC_HEAL_DURATION_BONUS},
    {TagEnum::trade_lockdown, TagEnum::TECH_TACTIC_SABOTAGE_DURATION_BONUS},
    {TagEnum::trade_protection, TagEnum::TECH_TACTIC_PROTECTION_DURATION_BONUS},
};

// Two rows for one tactic are intended to add up, which is why the search through a table doesn't
// stop at the first match.
constexpr TacticStat RALLY_DURATION_STATS[] = {
    {TagEnum::perpetual_rally, TagEnum::TECH_RALLY_DURATION},
    {TagEnum::perpetual_rally, TagEnum::artifactMod_IncreasedDuration_Rally},
};

int32_t CasterTotal(const PlayerModel* pm, TagEnum stat) {
    // Null stands for the home player, so every bonus function can pass its optional argument
    // straight on.
    return (pm ? pm : Main::pm())->GetTotalStat(stat);
}

int32_t CasterTotal(const PlayerModel* pm, std::span<const TacticStat> stats, TagEnum tactic) {
    int32_t total = 0;
    for (const TacticStat& row : stats)
        if (row.tactic == tactic) total += CasterTotal(pm, row.stat);
    return total;
}

// Decoys are as strong as the level of their tactic, whatever the nation.
int64_t DecoyHealth(TagEnum kind, int32_t amount, int32_t level) {
    const auto decoy = TroopConfig::Get(kind);
    // An empty list has to leave here, because the subtraction below would wrap around at size 0.
    if (!decoy || decoy->troopLevelConfigs.empty()) return 0;
    const auto& levels = decoy->troopLevelConfigs;
    // Levels are clamped to the list and then turned into an index. With ten levels, level 0 gives
    // index 0 and level 12 gives index 9. The lower limit comes before the cast, which would turn
    // a negative level into a huge number.
    const size_t place = std::min(static_cast<size_t>(std::max(level, 1)), levels.size()) - 1;
    // The health of one decoy loses its fraction before the multiplication, which is done in 64
    // bits: 4 decoys of 300.7 make 1200.
    return int64_t{amount} * engine::RoundTowardZero(levels[place].maxHealth);
}

}  // namespace

int32_t SpellConfig::GetTechEffectBonus(TagEnum name, const PlayerModel* pm) {
    return CasterTotal(pm, TACTIC_EFFECT_TECHS, name);
}

int32_t SpellConfig::GetDamageBonus(TagEnum name, const PlayerModel* pm) {
    return CasterTotal(pm, TagEnum::TECH_TACTIC_DAMAGE) + GetTechEffectBonus(name, pm);
}

// The tactic doesn't matter here; the bonus is the same for all of them.
int32_t SpellConfig::GetConvertBonus(TagEnum, const PlayerModel* pm) {
    return CasterTotal(pm, TagEnum::CONVERT_BONUS) + CasterTotal(pm, TagEnum::TECH_TACTIC_CONVERTS);
}

int32_t SpellConfig::GetTechDurationBonus(TagEnum name, const PlayerModel* pm) {
    return CasterTotal(pm, TACTIC_DURATION_TECHS, name);
}

int32_t SpellConfig::GetDurationBonus(TagEnum name, bool includeOwnBonus, const PlayerModel* pm) {
    const int32_t common = CasterTotal(pm, TagEnum::TECH_TACTIC_DURATION);
    // Without the tactic's own bonus only the general duration research counts. Spell markers are
    // cast this way.
    if (!includeOwnBonus) return common;
    return common + GetTechDurationBonus(name, pm) + CasterTotal(pm, RALLY_DURATION_STATS, name);
}

int32_t SpellConfig::GetDecoyHitPointBonus(const PlayerModel* pm) {
    return CasterTotal(pm, TagEnum::TECH_DECOY_HITPOINT_BONUS);
}

float SpellConfig::GetAssaultRallyBonusMultiplier(TagEnum name, const PlayerModel* pm) {
    // A bonus of 25 gives 1.25. The conversion to float keeps the fraction that an integer
    // division would drop.
    return (100 + static_cast<float>(GetTechEffectBonus(name, pm))) / 100;
}

int32_t SpellConfig::GetTotalDecoyHealthAmountWithBonus(int32_t level) {
    const SpellConfig* decoy = Get(TagEnum::trade_decoy);
    const SpellLevelConfig* config = decoy ? decoy->GetSpellLevel(level) : nullptr;
    if (!config) return 0;
    const SpellEffectConfig* marker = nullptr;
    // There is no break, so the last marker effect of the level is the one that counts.
    for (const SpellEffectConfig* effect : config->GetSpellEffects())
        if (effect->type == "spell_marker") marker = effect;
    if (!marker) return 0;
    const int64_t health = DecoyHealth(TagEnum::decoy_soldier, marker->amount, level) +
                           DecoyHealth(TagEnum::decoy_tank, marker->decoyTankAmount, level);
    // No player is passed, so this is the home player's bonus. A total of 2000 with 25 percent
    // gives 2500.
    const float factor = (100 + static_cast<float>(GetDecoyHitPointBonus())) / 100;
    return engine::RoundTowardZero(static_cast<float>(health) * factor);
}

}  // namespace game
