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
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

TagCounts CoalitionsOfTerritory(const PlayerModel& player, bool (*isOfSide)(TagEnum)) {
    TagCounts found;
    if (const WorldWarDotData* territory = WorldWarMgr::GetDot(player.id()))
        for (const auto& [coalition, level] : territory->GetActiveCoalitionLevels())
            if (isOfSide(coalition)) found.Set(coalition, level);
    return found;
}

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
    if (embassy && building->GetLevel() > 0 && building->pm && building->pm->id() == player.id())
        embassy->SyncCoalitions(coalitionsAndLevels);
}

void Util::AddProcessAttackerCoalitionWarBattleStats() {
    if (PlayerModel* attacker = BattleMgr::GetAttackerModel())
        AddCoalitionEffects(*attacker, Main::IsInReplay() ? attacker->GetOffensiveCoalitionTypeAndLevels()
                                                          : CoalitionsOfTerritory(*attacker, IsOffensiveCoalition));
}

void Util::AddProcessDefenderCoalitionWarBattleStats() {
    if (PlayerModel* defender = BattleMgr::GetDefenderModel())
        AddCoalitionEffects(*defender, Main::IsInReplay() ? defender->GetDefensiveCoalitionTypeAndLevels()
                                                          : CoalitionsOfTerritory(*defender, IsDefensiveCoalition));
}

}  // namespace game
