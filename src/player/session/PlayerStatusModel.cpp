/*
 * Converts a player's status record to and from the server's JSON and wraps the requests that
 * fetch or send such records. The fetching requests create a new PlayerStatusModel inside the
 * server's reply and pass it on as a shared pointer. A record's JSON doesn't contain the player's
 * own id, so whoever creates a record sets playerId first. Insert and Update send what
 * ToSerializable writes, which is less than FromSerializable can read: rating, its deltas and the
 * ally flag only come in.
 */
#include "player/session/PlayerStatusModel.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerBattles.h"
#include "server/requests/ServerMatchmaking.h"
#include "server/requests/ServerPlayerBlobs.h"

namespace game {

// One zero for each possible star; this size also limits how many deltas FromSerializable takes.
// The lower limit of 0 matters because a negative number would become a huge size in the cast.
PlayerStatusModel::PlayerStatusModel()
    : rating_delta(static_cast<size_t>(std::max(0, GlobalVars::MAX_VICTORY_STARS))) {}

bool PlayerStatusModel::HasActivePeaceTreaty() const {
    return shieldEndTime > Main::getTime();
}

std::vector<LocalNotif> PlayerStatusModel::onRetrieveNotif() const {
    constexpr double AHEAD = 300;
    // For a shield that ends in 1000 seconds the delay is 700. With 300 seconds or less to go, it
    // isn't positive and there is no notification.
    const double delay = shieldEndTime - Main::getUnwarpedTime() - AHEAD;
    if (!(delay > 0) || shieldHidden) return {};
    return {{MiscMessageMgr::GetWithLoc("notification_peace_treaty__body"), LocalNotif::Category::Misc, delay,
             "peace_treaty"}};
}

JsonValue PlayerStatusModel::ToSerializable(bool battleStarted, bool battleEnded) const {
    JsonValue record = JsonValue::MakeMap({{"attacker_name64", Util::Base64Encode(attackerId.name)},
                                           {"attacker_id", attackerId.id},
                                           {"last_time_played", lastTimePlayed},
                                           {"shield_end_time", shieldEndTime},
                                           {"shield_hidden", shieldHidden},
                                           {"current_attacker_time", currentAttackerTime},
                                           {"is_actually_under_attack", isActuallyUnderAttack}});
    // The battle flags are written only when set, so an ordinary update doesn't mention them at
    // all.
    if (battleStarted) record.Set("battle_started", true);
    if (battleEnded) record.Set("battle_ended", true);
    return record;
}

// Checks the three required fields before it changes anything. Other fields may be missing, and
// most of them then keep their present value.
bool PlayerStatusModel::FromSerializable(const JsonValue& record) {
    const auto attacker = record["attacker_id"].To<int32_t>();
    const auto lastPlayed = record["last_time_played"].To<double>(), shieldEnd = record["shield_end_time"].To<double>();
    if (!attacker || !lastPlayed || !shieldEnd) {
        DBG::Log("[Player] The status record of player {0} is damaged", DBG::ERROR, DBG::Player, playerId.id);
        *this = [id = playerId] {
            // The id is copied into the lambda before the assignment overwrites the object, and is
            // the only thing that survives. Times, attacker and pending donations go back to their
            // defaults.
            PlayerStatusModel fresh;
            fresh.playerId = id;
            return fresh;
        }();
        return false;
    }
    attackerId = {*attacker, Util::RetrieveUserGeneratedData(record, "attacker_name64", "attacker_name")};
    lastTimePlayed = *lastPlayed;
    shieldEndTime = *shieldEnd;
    shieldHidden = record["shield_hidden"].ToBool(shieldHidden);
    isActuallyUnderAttack = record["is_actually_under_attack"].ToBool(isActuallyUnderAttack);
    currentAttackerTime = record["current_attacker_time"].ToDouble(currentAttackerTime);
    if (const JsonValue& value = record["rating"]; !value.IsNull()) {
        // Only a number changes the rating. Any other value is just logged, together with the
        // rating that stays.
        if (value.IsNumber()) rating = value.ToDouble();
        DBG::Log("[Player] Found rating object: {0}\n[Player] Rating is now {1}", DBG::INFO, DBG::Player,
                 value.ToText(), rating);
    }
    if (record.Has("ELO")) DBG::Log("[Player] ELO FOUND", DBG::INFO, DBG::Player);
    const auto& deltas = record["ELO"].Items();
    // Reads no further than the shorter of the two lists: with 3 slots and 5 saved deltas the last
    // 2 are ignored, and with 2 saved deltas the third slot keeps its value.
    for (size_t i = 0; i < std::min(deltas.size(), rating_delta.size()); ++i) rating_delta[i] = deltas[i].ToInt();
    loss_rating_delta = record["LossELO"].ToInt(loss_rating_delta);
    // Unlike the fields above, this one doesn't fall back to its earlier value.
    isAlly = record["is_ally"].ToBool();
    return true;
}

void PlayerStatusQuery::FindPeopleToAttack(const std::vector<int32_t>& excluded, int32_t lowerStep, int32_t upperStep,
                                           std::function<void(std::optional<std::vector<Record>>)> OnComplete) {
    ServerHVMREST::FindPeopleToAttack(
        excluded, lowerStep, upperStep,
        [OnComplete = std::move(OnComplete)](const std::optional<std::vector<AttackCandidate>>& candidates) {
            // A failed request is passed on as none, so the caller can tell it from a search that
            // found nobody, which gives an empty list.
            if (!candidates) return OnComplete(std::nullopt);
            std::vector<Record> records;
            for (const AttackCandidate& candidate : *candidates) {
                const Record& record = records.emplace_back(std::make_shared<PlayerStatusModel>());
                record->playerId = {candidate.id, candidate.name};
                record->rating = candidate.rating;
                // Replaces the whole list, so its size is now that of the candidate's deltas.
                record->rating_delta = candidate.ratingDeltas;
                record->loss_rating_delta = candidate.lossDelta;
            }
            OnComplete(std::move(records));
        });
}

void PlayerStatusQuery::GetPlayerStatusData(const PlayerID& player, RecordAction OnComplete) {
    // The player is captured by copy, because the caller's reference may be gone when the reply
    // arrives.
    ServerHVMREST::GetPlayerStatusData(player.id, [player, OnComplete = std::move(OnComplete)](const JsonValue& data) {
        if (data.IsNull()) return OnComplete(nullptr);
        const auto record = std::make_shared<PlayerStatusModel>();
        // Must be set before reading, since a damaged record is logged with this id and keeps it
        // through the reset.
        record->playerId = player;
        // The result isn't passed on: for a damaged record the caller gets one with default
        // values, and nullptr stands for missing data only.
        record->FromSerializable(data);
        OnComplete(record);
    });
}

void PlayerStatusQuery::Insert(const PlayerStatusModel& record) {
    ServerHVMREST::InsertPlayerStatusModel(record.playerId.id, record.ToSerializable(false, false));
}

void PlayerStatusQuery::Update(const PlayerStatusModel& record, const Occasion& occasion) {
    ServerHVMREST::UpdatePlayerStatusQuery(record.playerId.id,
                                           record.ToSerializable(occasion.battleStarted, occasion.battleEnded),
                                           occasion.flushBatch, occasion.OnRefused);
}

// Doesn't wait for the server: OnComplete runs at once with the local record. The shield ends now,
// so the player starts without protection. The starting rating is set only in this local record,
// as Insert doesn't send it.
void PlayerStatusQuery::Reset(const PlayerID& player, const RecordAction& OnComplete) {
    const auto record = std::make_shared<PlayerStatusModel>();
    record->playerId = player;
    record->lastTimePlayed = record->shieldEndTime = Main::getUnwarpedTime();
    record->rating = START_RATING;
    Insert(*record);
    if (OnComplete) OnComplete(record);
}

}  // namespace game
