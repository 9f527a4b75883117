#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "battle/army/TroopModel.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "server/PlayerID.h"

namespace game {

class JsonValue;

// One battle between two players: a row of the attack and defence logs, and what a replay is checked against.
class AttackHistoryData {
  public:
    using Counts = SmallerDictionary<TagEnum, int32_t>;
    using TagAmount = std::pair<TagEnum, int32_t>;

    PlayerID attackee, attacker;
    std::string attackeeAllianceName, attackerAllianceName;  // empty without an alliance
    int32_t attackeeAllianceCrest = 0, attackerAllianceCrest = 0;
    int32_t attackeeLevel = 0, attackerLevel = 0;
    TagEnum defenderNation = TagEnum::DEFAULT;

    int32_t uniqueId = -1;
    std::string timestamp;  // names the record on the server
    double attackTime = 0, attackLength = 0;

    int32_t replayId = 0;  // 0: no replay
    std::optional<std::string> replayUrl;
    int32_t replayVer = 0, configSwitchStatesBitVector = 0;
    std::string gameDataVersion;

    int32_t goldStolen = 0, foodStolen = 0, oilStolen = 0;
    Counts tradeGoodsStolen;
    TagAmount orvaneNatTradeGood{}, bonusNatTradeGood{}, awardedNatTradeGood{};
    int32_t fragmentsAwarded = 0;
    int32_t defenseReward = 0;         // crowns for the defender
    int32_t boost_storage_refund = 0;  // percent of the loot that the defender gets back

    int32_t starsWon = -1, damage = 0, troopsDestroyed = 0;
    std::vector<TagEnum> starTypesEarned;
    int32_t ratingDelta = 0, attackerRatingDelta = 0, defenderRatingDelta = 0;

    std::vector<TroopModel> troopsUsed;  // one entry per deployment
    std::vector<TagEnum> tacticsUsed;    // one entry per cast
    Counts tacticsUsedLevels;
    std::vector<TagEnum> blessingsUsed;

    bool isRevengeAttack = false, isWorldWar = false, isFriendlyBattle = false;
    bool completedProperly = false;                        // the battle wasn't cut off
    bool seen = false, revenged = false, redeemed = false;  // by the defender

    JsonValue GetSaveObject() const;
    // The readers fill a fresh record. They stop at the first damaged value, log it and return false.
    bool LoadObject2(const JsonValue& record);
    bool LoadObjectWorldWar(const JsonValue& body, std::optional<std::string> url, int32_t version, int32_t orvaneCount);
    // Null for a record that is damaged before its players, loot and stars are known.
    static std::shared_ptr<AttackHistoryData> FromServer(const JsonValue& record);

    bool DoFeatureSwitchesMatch() const;
    bool ReplayValidForCurrentConfig() const;
    bool CanPlayWWReplay(bool includeForceWWReplay) const;
};

namespace Util {
// The line by which the log collector finds an attack's replay.
std::string CreateReplayLog(const AttackHistoryData& attack);
}  // namespace Util

}  // namespace game
