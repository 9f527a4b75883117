/*
 * Looks up boosts among the tagged entities and turns stats and boost configs into bonus amounts.
 * The booster queries share CollectBoosters and differ only in the filter they pass. Event
 * buildings feed into the blessing functions: GetBlessedAmount builds on GetBoostBlessingAmount,
 * which adds the Mayan building's part to the player's technology. Nothing is cached, so a result
 * holds only for the moment of the call. The highlight and trap functions are the ones that act on
 * buildings.
 */
#include "world/boosts/UtilBoosts.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/Main.h"
#include "battle/combat/UtilTargets.h"
#include "engine/Math.h"
#include "liveops/events/EventConfig.h"
#include "player/PlayerModel.h"
#include "world/boosts/BoostEffectConfig.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/rules/UtilItemKinds.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"

namespace game {
namespace {

constexpr TagEnum ALL_BOOSTER_TYPES[] = {TagEnum::boost, TagEnum::player_boost};

// Refills the list from scratch: clear drops the old entries but keeps the capacity, which is what
// lets a caller reuse one list cheaply. An empty span of types means both default groups.
template <class Filter>
void CollectBoosters(Util::Boosters& list, std::span<const TagEnum> boosterTypes, const Filter& accepts) {
    list.clear();
    // An entity may carry both group tags, so it is searched for in the list before it is added.
    // That search is linear and suits short lists.
    for (const TagEnum group : boosterTypes.empty() ? ALL_BOOSTER_TYPES : boosterTypes)
        for (const auto& entity : TagQuery::All(group))
            if (entity && accepts(*entity) && std::ranges::count(list, entity) == 0) list.push_back(entity);
}

// Reads the amount from the config at level 1, so no such building has to stand in the city. An
// unknown kind or an effect it lacks gives 0.
int32_t ConfiguredBoostAmount(TagEnum kind, TagEnum effectType) {
    const BoostHelperConfig* boost = BoostHelperConfig::Get(kind);
    const BoostEffectConfig* effect = boost ? boost->GetEffect(effectType, 1) : nullptr;
    return effect ? effect->amount : 0;
}

}  // namespace

Util::Boosters Util::GetBoosters() {
    Boosters list;
    CollectBoosters(list, {}, [](const EntityController&) { return true; });
    return list;
}

Util::Boosters Util::GetBoostersWithEffectType(TagEnum effectType, std::span<const TagEnum> boosterTypes) {
    Boosters list;
    // The span points at this function's own parameter, which is fine because it is used only
    // during the call.
    GetBoostersWithAnyEffectType(list, {&effectType, 1}, boosterTypes);
    return list;
}

void Util::GetBoostersWithAnyEffectType(Boosters& listToFill, std::span<const TagEnum> effectTypes,
                                        std::span<const TagEnum> boosterTypes) {
    CollectBoosters(listToFill, boosterTypes, [effectTypes](const EntityController& entity) {
        const BoostHelperConfig* boost = entity.c->boostHelperConfig.Get();
        return boost && std::ranges::any_of(effectTypes, [boost](TagEnum type) { return boost->HasEffect(type, 1); });
    });
}

// --- event boosts

int32_t Util::GetFunkyBoostAmount(TagEnum boostType, bool getFromConfig) {
    // Without a valid event the result is 0, even when the configured amount is asked for.
    if (!EventConfig::DoesValidEventExist()) return 0;
    // The configured amount depends on neither the building nor the pass, unlike the live amount
    // below, which needs both.
    if (getFromConfig) return ConfiguredBoostAmount(TagEnum::event_boost_funky, boostType);
    const auto boost = TagQuery::First(TagEnum::event_boost_funky);
    return boost && Main::pm() && Main::pm()->HasPurchasedEventPass() ? boost->GetBoostAmount(boostType) : 0;
}

// The building only has to exist; the amount itself comes from its config at level 1.
int32_t Util::GetMayanBoostAmount(TagEnum effect) {
    return TagQuery::First(TagEnum::event_boost_mayan) ? ConfiguredBoostAmount(TagEnum::event_boost_mayan, effect) : 0;
}

// --- blessings

int32_t Util::GetBoostBlessingAmount(const PlayerModel& pm) {
    // The sum is the percentage that GetBlessedAmount puts on top of 100.
    return pm.GetTotalStat(TagEnum::TECH_BLESSING_AMOUNT) + GetMayanBoostAmount(TagEnum::event_boost_mayan_amount);
}

int32_t Util::GetBoostBlessingDuration(const PlayerModel& pm) {
    return pm.GetTotalStat(TagEnum::TECH_BLESSING_DURATION) + GetMayanBoostAmount(TagEnum::event_boost_mayan_duration);
}

// Effects outside the table get 0. The first match is returned, so a second row for the same
// effect would have no result.
int32_t Util::GetBlessingTechBonus(const PlayerModel& pm, TagEnum effectType) {
    static constexpr std::pair<TagEnum, TagEnum> STAT_OF_EFFECT[] = {
        {TagEnum::boost_hitpoints, TagEnum::TECH_BLESSING_FORTIFICATION_HITPOINT_BONUS},
        {TagEnum::boost_attack_damage, TagEnum::TECH_BLESSING_WEAPON_ATTACK_BONUS},
        {TagEnum::boost_defensive, TagEnum::TECH_BLESSING_TOWER_ATTACK_BONUS},
        {TagEnum::boost_attack_resources, TagEnum::TECH_BLESSING_LOOT_STEALING_BONUS},
    };
    for (const auto& [effect, stat] : STAT_OF_EFFECT)
        if (effect == effectType) return pm.GetTotalStat(stat);
    return 0;
}

int32_t Util::GetBlessedAmount(const PlayerModel& pm, const BoostEffectConfig& effect) {
    // Only the effect's own amount is scaled; the technology bonus is added afterwards as it is.
    // With an amount of 15, a blessing bonus of 10 and a technology bonus of 5: 110 * 15 / 100 =
    // 16.5, cut to 16, plus 5 makes 21.
    const auto percent = static_cast<float>(100 + GetBoostBlessingAmount(pm));
    return GetBlessingTechBonus(pm, effect.type) +
           engine::RoundTowardZero(percent * static_cast<float>(effect.GetAmountOfAge(&pm)) / 100.0f);
}

int32_t Util::GetTotalAttackBlessingsAvailable() {
    const auto temple = TagQuery::First(TagEnum::temple);
    const auto* trade = temple ? temple->Get<TradeHelper>() : nullptr;
    if (!trade) return 0;
    // Counts recipes, not pieces: a recipe that passes both tests adds one.
    return static_cast<int32_t>(std::ranges::count_if(trade->GetRecipes(), [&](const RecipeConfig& recipe) {
        return Util::IsAttackBlessing(recipe.Output()) && Util::CanPurchase(*temple, recipe);
    }));
}

int32_t Util::GetTotalAttackBlessings() {
    return GetTotalAttackBlessingsAvailable() + TagQuery::All(TagEnum::attack_blessing).Count();
}

void Util::ApplyTrapBlessing() {
    const auto blessing = TagQuery::First(TagEnum::rearm);
    if (!blessing || Main::IsInFriendlyBattle() || Main::IsVisiting()) return;
    // With no uses left the blessing still gets its update, but no trap is rearmed.
    if (!blessing->HasDefenseUsesRemaining()) return blessing->UpdateDefenseUses();

    bool isCounted = false;
    for (const auto& trap : TagQuery::AllAlive(TagEnum::trap)) {
        // Passes over traps that are still armed and those triggered more than one battle ago.
        if (!trap->IsTrapSpent() || trap->GetNumberBattlesSinceTriggered() > 1) continue;
        // exchange returns the old value, so only the first trap that qualifies costs a use. Three
        // spent traps cost one use together, and none cost nothing.
        if (!std::exchange(isCounted, true)) blessing->UpdateDefenseUses();
        trap->FreeRearmTrap();
    }
}

// --- highlights

void Util::ShowBuffEffectInRange(const EntityController& source, TagEnum buildingTag) {
    for (const auto& building : TagQuery::All(buildingTag))
        if (Util::AttackerRangeCheck(source, *building, source.GetRange())) building->StartRoadBuffMode(0);
}

// Goes by kind and not by range, so it also ends the highlight of buildings that another source
// lit up.
void Util::HideBuffEffectInRange(TagEnum buildingTag) {
    for (const auto& building : TagQuery::All(buildingTag)) building->EndRoadBuffMode();
}

void Util::ShowOnPurchaseBuildingBuffEffect(EntityController& building, TagEnum kind) {
    using T = TagEnum;
    // The first tag of a row is the particle to play, the list holds the kinds that play it. A
    // kind missing here shows no burst. Keep a kind in one row only, because the loop below
    // doesn't stop at the first match and would play both.
    static const std::pair<TagEnum, std::vector<TagEnum>> KINDS_OF_EFFECT[] = {
        {T::blessing_troop_activate,
         {T::boost_hitpoints, T::boost_attack_bonus, T::boost_attack_hitpoints, T::boost_forest_defenders,
          T::boost_air_defense_damage, T::boost_air_unit_hitpoints, T::boost_attack_healing,
          T::boost_time_limited_air_training_time}},
        {T::blessing_defense_activate,
         {T::boost_attack_damage, T::boost_defensive, T::boost_storage_hitpoints, T::boost_defense_hitpoints,
          T::boost_wall_hitpoints, T::boost_trap_rearm, T::boost_wall, T::event_boost_tactics}},
        {T::blessing_econ_activate,
         {T::boost_hunting_gathering, T::boost_storage_guard, T::boost_storage_refund, T::boost_farm_harvest_time,
          T::boost_caravan_harvest_time, T::boost_attack_resources, T::boost_more_animals, T::event_boost_turkey,
          T::event_boost_goldenage, T::event_boost_winter_blessing, T::global_expiration_event_boost_goldenage,
          T::global_expiration_event_boost_winter_blessing}},
        {T::blessing_time_activate,
         {T::freeunderfiveperage, T::boost_harvest_time, T::boost_unit_training_time, T::boost_freeunderfifteen}},
        {T::blessing_oil_activate, {T::boost_oil_harvest_time}},
    };
    for (const auto& [effect, kinds] : KINDS_OF_EFFECT)
        if (std::ranges::count(kinds, kind) > 0) building.PlayParticle(effect);
}

// --- bonuses

int32_t Util::GetTechTacticDurationBonus(const PlayerModel& pm, TagEnum spellName,
                                         bool onlyConsiderAllTacticDurationBonus) {
    // A tactic may have several rows and they add up, as for perpetual_rally. With a general bonus
    // of 10 and rally bonuses of 20 and 5, the result is 35, or 10 if only the general bonus is
    // wanted.
    static constexpr std::pair<TagEnum, TagEnum> STAT_OF_TACTIC[] = {
        {TagEnum::trade_heal, TagEnum::TECH_TACTIC_HEAL_DURATION_BONUS},
        {TagEnum::trade_lockdown, TagEnum::TECH_TACTIC_SABOTAGE_DURATION_BONUS},
        {TagEnum::trade_protection, TagEnum::TECH_TACTIC_PROTECTION_DURATION_BONUS},
        {TagEnum::perpetual_rally, TagEnum::TECH_RALLY_DURATION},
        {TagEnum::perpetual_rally, TagEnum::artifactMod_IncreasedDuration_Rally},
    };
    int32_t bonus = pm.GetTotalStat(TagEnum::TECH_TACTIC_DURATION);
    for (const auto& [tactic, stat] : STAT_OF_TACTIC)
        if (tactic == spellName && !onlyConsiderAllTacticDurationBonus) bonus += pm.GetTotalStat(stat);
    return bonus;
}

int32_t Util::GetCitizenBonus(const PlayerModel& pm) {
    return pm.GetTotalStat(TagEnum::TOWN_HALL_CITIZEN_BONUS);
}

int32_t Util::GetExpansionCostDiscountBonus(const PlayerModel& pm) {
    return pm.GetTotalStat(TagEnum::EXPANSION_COST_DISCOUNT) +
           pm.GetTotalStat(TagEnum::artifactMod_ResourceRefund_ForestClearing);
}

// Runs the other way round from GetExpansionCostDiscountBonus, which returns the discount itself:
// a discount of 30 gives 70 here, and no discount gives 100.
int32_t Util::GetDebrisCostDiscountBonus(const PlayerModel& pm) {
    return 100 - pm.GetTotalStat(TagEnum::DEBRIS_COST_DISCOUNT);
}

int32_t Util::GetBuildingRebateAmount(const PlayerModel& pm) {
    return pm.GetTotalStat(TagEnum::BUILDING_REBATE_AMOUNT);
}

int32_t Util::GetResourceRefund(const PlayerModel& pm) {
    return pm.GetTotalStat(TagEnum::LOOT_REFUND);
}

// The caller names the stat directly; there is no table of permitted ones.
int32_t Util::GetRewardBoost(const PlayerModel& pm, TagEnum bonusType) {
    return pm.GetTotalStat(bonusType);
}

}  // namespace game
