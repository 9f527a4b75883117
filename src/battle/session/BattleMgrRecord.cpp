/*
 * Turns the battle state, its config and both player models into two accounts of a fight: a full
 * record for the attack history and a short summary for the replay. The record is built anew on
 * request: first who fought, then loot, damage and stars, and last the rating changes, which
 * depend on the stars already written.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleState.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"

// The battle's record for the attack history and the replay's summary.
namespace game {
namespace {

// Serves both sides by writing straight into the caller's fields. Without an alliance the last two
// are left as they were, which in a new record means their defaults.
void DescribeSide(const PlayerModel& player, PlayerID& id, int32_t& level, std::string& alliance, int32_t& crest) {
    id = {player.id(), player.GetShownName()};
    level = player.GetLevel();
    if (!player.IsInAlliance()) return;
    alliance = player.GetAllianceName();
    crest = player.GetAllianceCrest();
}

// Nobody falls below the rating that everybody starts with.
int32_t RatingLossAt(double rating, int32_t points) {
    // The inner max keeps the upper bound from dropping below 0, which std::clamp requires. With a
    // rating 7 above the start and 20 points at stake the loss is 7; at or below the start it is
    // 0.
    return std::clamp(engine::RoundTowardZero(rating) - GlobalVars::PLAYER_STARTING_TROPHIES, 0, std::max(0, points));
}

// Needs starsWon to be set. In a world war only ratingDelta is filled in, and the two changes per
// side keep their defaults. ratingDelta is the full stake without the floor: a win worth 20
// against a defender 7 above the start gives 20, and the defender's own change is -7.
void FillInRatings(AttackHistoryData& record, const BattleConfig& config) {
    const bool isVictory = record.starsWon >= 1;
    const int32_t points = isVictory ? BattleMgr::GetRatingPointsWin() : BattleMgr::GetRatingPointsLose();
    record.ratingDelta = isVictory ? points : -points;
    if (config.isWorldWar) return;
    const double defenderRating = config.defenderStatusModel ? config.defenderStatusModel->rating : 0;
    // Counts from the rating at the battle's start, because SettleRating changes the live one when
    // the attack is settled.
    record.attackerRatingDelta = isVictory ? points : -RatingLossAt(BattleMgr::GetStartingRating(), points);
    record.defenderRatingDelta = isVictory ? -RatingLossAt(defenderRating, points) : points;
}

}  // namespace

std::shared_ptr<AttackHistoryData> BattleMgr::GetAttackHistoryData() {
    const BattleState& battle = State();
    const BattleConfig& config = *GetBattleConfig();
    const PlayerModel &attacker = *config.attackerModel, &defender = *config.defenderModel;
    auto data = std::make_shared<AttackHistoryData>();
    AttackHistoryData& record = *data;

    record.uniqueId = GetUniqueId();
    record.attackTime = Main::getUnwarpedTime();
    record.attackLength = std::min<double>(GetBattleDuration(), battle.m_battleTimer);
    DescribeSide(attacker, record.attacker, record.attackerLevel, record.attackerAllianceName,
                 record.attackerAllianceCrest);
    DescribeSide(defender, record.attackee, record.attackeeLevel, record.attackeeAllianceName,
                 record.attackeeAllianceCrest);
    record.defenderNation = defender.GetNation();
    record.blessingsUsed = attacker.GetAttackBlessings();
    record.isRevengeAttack = config.isRevenge;
    record.isWorldWar = config.isWorldWar;
    record.isFriendlyBattle = config.challengeMessage != nullptr;

    record.foodStolen = attacker.GetFoodLooted();
    record.goldStolen = attacker.GetGoldLooted();
    record.oilStolen = attacker.GetOilLooted();
    record.tradeGoodsStolen = battle.m_lootedCollectibles;
    record.bonusNatTradeGood = battle.m_bonusCoalitionCollectible;
    record.boost_storage_refund = battle.m_boostStorageRefund;
    record.troopsDestroyed = battle.m_troopsKilled;
    record.defenseReward = GlobalVars::GetDefenseReward(battle.m_troopsKilled);
    record.damage = battle.m_damagePercent;
    record.starsWon = battle.m_victoryCount;
    record.starTypesEarned = battle.m_victoryMessages;
    // Has to stay after starsWon is copied. A battle that isn't saved keeps the default rating
    // fields.
    if (Main::ShouldSaveInBattle()) FillInRatings(record, config);
    return data;
}

const std::shared_ptr<AttackHistoryData>& BattleMgr::Replay_Attack_History_Data() {
    return State().m_replay_attack_history_data;
}

void BattleMgr::FillInReplaySummary(ReplaySummary& summary) {
    constexpr int32_t UNKNOWN_TROPHIES = 9999;
    const BattleState& battle = State();
    summary.attackerName = GetAttackerModel()->GetPlayerName();
    summary.defenderName = battle.playerAttack ? GetDefenderModel()->GetPlayerName() : "NPC";
    summary.percentDamage = battle.m_damagePercent;
    // What has left the city since the start: 1000 at first and 800 now gives 200.
    summary.resourceDelta.Set(TagEnum::GOLD, battle.m_startingGold - GetResource(TagEnum::GOLD));
    summary.resourceDelta.Set(TagEnum::FOOD, battle.m_startingFood - GetResource(TagEnum::FOOD));
    summary.resourceDelta.Set(TagEnum::OIL, battle.m_startingOil - GetResource(TagEnum::OIL));
    summary.trophyDelta = UNKNOWN_TROPHIES;
}

}  // namespace game
