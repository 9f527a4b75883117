/*
 * Turns a player's summed stats into bonuses for loot, battle time and league rewards, without
 * storing anything. The first three functions take the player from the caller, while the quick
 * victory bonus asks BattleMgr for the attacker and the league reward uses the player of Main. The
 * blessing level rests on no stat, but on the dock that TagQuery finds.
 */
#include "battle/rules/UtilLootBonuses.h"

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/BattleSettings.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

int32_t Util::GetTollBonus(const PlayerModel& player) {
    return player.GetTotalStat(TagEnum::TOLL_BONUS) + player.GetTotalStat(TagEnum::TOWN_HALL_TOLL_BONUS) +
           player.GetTotalStat(TagEnum::alliance_perk_road_bonus);
}

double Util::GetPeaceTreatyBonus(const PlayerModel& player) {
    return player.GetTotalStat(TagEnum::TECH_PEACETREATY_BONUS);
}

int32_t Util::GetKoreanResourceRefund(const PlayerModel& player) {
    return player.GetTotalStat(TagEnum::KOREAN_LOOT_REFUND);
}

double Util::GetQuickVictoryTimeBonus() {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker) return 0;
    // The artifact's stat is a percentage of the standard time, while the other stat is added as
    // it is. With 25 and 10, the result is a quarter of QUICK_VICTORY_TIME plus 10.
    const float share =
        static_cast<float>(attacker->GetTotalStat(TagEnum::artifactMod_IncreaseTime_QuickVictory)) / 100;
    return GlobalVars::QUICK_VICTORY_TIME * static_cast<double>(share) +
           attacker->GetTotalStat(TagEnum::QUICK_VICTORY_BONUS);
}

int32_t Util::GetLeagueBattleRewardWithBonus(TagEnum resource, int32_t amount, bool calculateOil) {
    const PlayerModel& player = *Main::pm();
    const int32_t bonus = resource == TagEnum::OIL && !calculateOil
                              ? player.GetTotalStat(TagEnum::TECH_LEAGUE_OIL_REWARDS_BONUS)
                              : player.GetTotalStat(TagEnum::TECH_LEAGUE_FOOD_GOLD_REWARDS_BONUS) +
                                    player.GetTotalStat(TagEnum::boost_league_rewards);
    // A negative bonus can't lower the reward, as anything below 1 returns the amount unchanged.
    if (bonus < 1) return amount;
    // The fraction is dropped: a bonus of 15 on 110 gives 126.5, so 126 is paid.
    return engine::RoundTowardZero(static_cast<float>(bonus + 100) / 100 * static_cast<float>(amount));
}

// Levels 2 and 3 each take two levels of the dock; a higher dock gives level 1 again.
int32_t Util::GetExpeditionBlessingLevel(TagEnum blessing) {
    const bool isEarly = blessing == TagEnum::boost_farm_harvest_time || blessing == TagEnum::boost_attack_healing;
    const bool isLate = blessing == TagEnum::boost_caravan_harvest_time || blessing == TagEnum::boost_wall_hitpoints;
    const auto dock = TagQuery::First(TagEnum::leagueDock);
    if (!dock || (!isEarly && !isLate)) return 1;
    // With an early blessing, dock levels 5 and 6 give 2, levels 7 and 8 give 3, and level 9 gives
    // 1. Late blessings start one dock level higher.
    const int32_t levelsAbove = dock->GetLevel() - (isEarly ? 5 : 6);
    // The test for 0 comes before the division because -1 / 2 is 0, which would give level 2 one
    // dock level too soon.
    return levelsAbove >= 0 && levelsAbove < 4 ? 2 + levelsAbove / 2 : 1;
}

}  // namespace game
