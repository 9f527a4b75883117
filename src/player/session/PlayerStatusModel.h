#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include <optional>
#include "core/collections/SmallerDictionary.h"
#include "server/PlayerID.h"
#include "services/settings/LocalNotifManager.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class JsonValue;
struct AttackCandidate;

// The public part of a player's state, including attack protection. The server keeps it apart from the player's
// state: opponents are picked by it, and the attacker's client changes it while an attack runs. Times are real seconds
// since 1970.
class PlayerStatusModel final : public LocalNotifSource {
  public:
    PlayerStatusModel();

    PlayerID playerId;
    PlayerID attackerId;  // who attacked last, or attacks now
    double lastTimePlayed = 0;
    double shieldEndTime = 0;
    bool shieldHidden = false;
    double rating = 0;  // trophies
    double currentAttackerTime = 0;
    bool isActuallyUnderAttack = false;  // not only scouted
    std::vector<int32_t> rating_delta;   // what an attacker wins for one star, two stars …
    int32_t loss_rating_delta = 0;
    bool isAlly = false;  // of the home player

    // Donations whose answer isn't there yet; never saved.
    TagCounts pendingTroopDonationsByType;
    SmallerDictionary<int32_t, int32_t> pendingTroopDonationsByUser, pendingTroopDonationsByUserAsPop;
    SmallerDictionary<std::string, int32_t> pendingTroopDonationsByTerritory, pendingTroopDonationsByTerritoryAsPop,
        pendingTroopSpellDonationsByTerritory;

    const std::string& currentAttackerName() const { return attackerId.name; }
    bool HasActivePeaceTreaty() const;
    std::vector<LocalNotif> onRetrieveNotif() const override;  // five minutes before the treaty ends

    JsonValue ToSerializable(bool battleStarted, bool battleEnded) const;
    bool FromSerializable(const JsonValue& record);  // returns false and resets the record if main fields are missing
};

// Requests for the records on the server.
struct PlayerStatusQuery {
    using Record = std::shared_ptr<PlayerStatusModel>;
    using RecordAction = std::function<void(Record)>;  // none: the request failed

    static constexpr double START_RATING = 200;
    static constexpr int32_t NUM_MISSED_HEARTBEATS_UNTIL_ATTACKABLE = 10;

    static void FindPeopleToAttack(const std::vector<int32_t>& excluded, int32_t lowerStep, int32_t upperStep,
                                   std::function<void(std::optional<std::vector<Record>>)> OnComplete);  // none: failed
    static void GetPlayerStatusData(const PlayerID& player, RecordAction OnComplete);
    static void Insert(const PlayerStatusModel& record);
    struct Occasion {
        bool battleStarted = false, battleEnded = false;
        bool flushBatch = false;  // sends it at once
        std::function<void()> OnRefused = {};
    };
    static void Update(const PlayerStatusModel& record, const Occasion& occasion);
    static void Reset(const PlayerID& player, const RecordAction& OnComplete = {});  // a fresh record
    static void FreshReset(const PlayerID& player, const RecordAction& OnComplete) { Reset(player, OnComplete); }
};

}  // namespace game
