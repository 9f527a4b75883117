/*
 * Turns coalitions into battle stats and keeps the embassy informed of them. For attacker and
 * defender alike, a replay takes the coalitions from the player model, while a live battle takes
 * them from the player's dot on the war map. Both paths end in AddCoalitionEffects, which adds
 * non-persistent stats to the model.
 */
#include "battle/rules/UtilBattleBonuses.h"

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "progression/collections/EmbassyHelper.h"
#include "social/war/WorldWarMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// The bonus is a percentage summed from two stats: 10 and 5 give a factor of 1.15, which makes 34
// of an amount of 30, as 34.5 is cut. Below 1 the amounts stay as configured. It is read once
// before the loop, so effects added here can't scale the ones after them.
void AddCoalitionEffects(PlayerModel& player, const TagCounts& coalitions) {
    const int32_t bonus = player.GetTotalStat(TagEnum::TECH_COALITION_POWER_BONUS) +
                          player.GetTotalStat(TagEnum::coalition_training_boost);
    const float factor = static_cast<float>(bonus + 100) / 100.0f;
    for (const auto& [coalition, level] : coalitions) {
        const CoalitionHelperConfig* config = CoalitionHelperConfig::Get(coalition);
        if (!config) continue;
        for (const BoostEffectConfig& effect : config->GetEffects(level))
            player.AddNonPersistent(
                effect.type,
                bonus < 1 ? effect.amount : engine::RoundTowardZero(factor * static_cast<float>(effect.amount)));
    }
}

}  // namespace

void Util::SyncEmbassy(const PlayerModel& player, const TagCounts& coalitionsAndLevels) {
    const auto building = TagQuery::First(TagEnum::embassy);
    auto* embassy = building ? building->Get<EmbassyHelper>() : nullptr;
    // The embassy found may be unbuilt or belong to someone else, as on another player's base, so
    // level and owner are checked before it is changed.
    if (embassy && building->GetLevel() > 0 && building->pm && building->pm->id() == player.id())
        embassy->SyncCoalitions(coalitionsAndLevels);
}

void Util::AddProcessAttackerCoalitionWarBattleStats() {
    PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker) return;
    if (Main::IsInReplay()) return AddCoalitionEffects(*attacker, attacker->GetOffensiveCoalitionTypeAndLevels());
    // A player without a dot gets no coalition effects.
    if (const WorldWarDotData* base = WorldWarMgr::GetDot(attacker->id()))
        AddCoalitionEffects(*attacker, base->GetOffensiveCoalitionsAndLevels());
}

void Util::AddProcessDefenderCoalitionWarBattleStats() {
    PlayerModel* defender = BattleMgr::GetDefenderModel();
    if (!defender) return;
    if (Main::IsInReplay()) return AddCoalitionEffects(*defender, defender->GetDefensiveCoalitionTypeAndLevels());
    if (const WorldWarDotData* base = WorldWarMgr::GetDot(defender->id()))
        AddCoalitionEffects(*defender, base->GetDefensiveCoalitionsAndLevels());
}

// Gives just the first troop entry of that level, or null when the tag has no coalition config or
// the level brings no troops.
const CoalitionTroopConfig* Util::GetCoalitionArmyDescription(TagEnum coalition, int32_t level) {
    const CoalitionHelperConfig* config = CoalitionHelperConfig::Get(coalition);
    return config && !config->GetCoalitionTroops(level).empty() ? &config->GetCoalitionTroops(level).front() : nullptr;
}

}  // namespace game
