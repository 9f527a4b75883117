/*
 * Admits an attacker's saves to somebody else's city by the stage at which the attack stands. The
 * defender's row in "attacks" names the attacker, the stage and the second since when it counts.
 * Matchmaking reserves a city, a status write moves the row on to the look, the battle and its
 * end, and only then do changes of the model or of objects pass, through AttackLimits. Once the
 * defender is back, EndAttack deletes the row, and with it the right to save.
 */
#include "features/attacks/Attacks.h"

#include <algorithm>

#include "features/Batch.h"
#include "features/GlobalSettings.h"
#include "features/Saves.h"
#include "features/accounts/Accounts.h"
#include "features/attacks/AttackDamage.h"
#include "features/attacks/AttackHistory.h"
#include "features/attacks/BattleRules.h"
#include "features/attacks/Rivals.h"
#include "features/attacks/TradeGoodSearch.h"

namespace gameserver {
namespace {

// Rows hold these as numbers, and the code compares them by order: Fought and Over both pass ">=
// Stage::Fought". A new stage must leave the stored numbers and that order as they are.
enum class Stage : int64_t { None, Offered, Scouted, Fought, Over };

// How long others may have to wait, in seconds. Saves may come later than that, until the defender is back.
constexpr int64_t OFFER_SECONDS = 300, LATE_SECONDS = 900;
constexpr int64_t AWAY_SECONDS = 300;  // without a sync
constexpr int MOST_OFFERED = 6;        // to one attacker, at a time
// Nobody wins battles more quickly than that, so whoever does plays without the game.
constexpr int64_t MOST_BATTLES = 5, BATTLES_SECONDS = 60;
// For harm without loot; with loot it is the shortest treaty of the battle rules.
constexpr int64_t HARM_TREATY_SECONDS = 1800;  // the town hall's "treaty_loot"
constexpr size_t LONGEST_NAME = 256;

// The game ends a look and a battle itself; this is some more than they take there.
int64_t ScoutSeconds() {
    return GlobalSettings::Number("SEARCH_TIME") + 15;
}
int64_t BattleSeconds() {
    return GlobalSettings::Number("BATTLE_DURATION") + 60;
}

struct Attack {
    int64_t attacker = -1, since = 0;
    Stage stage = Stage::None;

    // Only a look and a battle have a length. For the other stages it is 0, so they don't run.
    // With a SEARCH_TIME of 30, a look since second 1000 runs through second 1044.
    bool Runs(int64_t now) const {
        return now < since + (stage == Stage::Scouted ? ScoutSeconds() : stage == Stage::Fought ? BattleSeconds() : 0);
    }
    // Goes by the stage and not by the clock, so a battle whose end was never reported still
    // counts as fought.
    bool IsFoughtBy(int64_t player) const { return attacker == player && stage == Stage::Fought; }
    // An offer doesn't run, but it keeps others away for OFFER_SECONDS.
    bool IsReserved(int64_t now) const { return Runs(now) || (stage == Stage::Offered && now < since + OFFER_SECONDS); }
};

// Without a row the attacker is -1 and the stage None, which callers can treat like a free city.
Attack ReadAttack(Call& call, int64_t defender) {
    auto rows = call.database.Query("SELECT attacker, since, stage FROM attacks WHERE defender = ?", defender);
    return rows.Next() ? Attack{rows.Number(0), rows.Number(1), static_cast<Stage>(rows.Number(2))} : Attack{};
}

// Replaces the row and makes the caller its attacker, so check first whose row it is. Unless
// `since` is given, the time starts anew: after Over, the pause and the late saves count from the
// reported end.
void SetStage(Call& call, int64_t defender, Stage stage, std::optional<int64_t> since = {}) {
    call.database.Run("INSERT OR REPLACE INTO attacks VALUES (?, ?, ?, ?)", defender, call.player,
                      since.value_or(call.Seconds()), static_cast<int64_t>(stage));
}

// A missing row gives a null value, which callers refuse by testing IsMap().
JsonValue ReadBlob(Call& call, int64_t player, const char* type) {
    auto rows = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = ?", player, type);
    return rows.Next() ? FromJson(rows.Text(0)) : JsonValue();
}

// An UPDATE alone: it creates no blob for a player who has none.
void WriteBlob(Call& call, int64_t player, const char* type, const JsonValue& blob) {
    call.database.Run("UPDATE blobs SET data = ? WHERE player = ? AND type = ?", ToJson(blob), player, type);
}

// An attacker is at one city at a time. Late saves of the last battle still count.
void LeaveOtherCities(Call& call, int64_t defender) {
    // A battle becomes Over and a look becomes None, while mere offers stay. `since` isn't
    // touched, so the time for late saves doesn't start again.
    call.database.Run(
        "UPDATE attacks SET stage = iif(stage = ?1, ?2, ?3) WHERE attacker = ?4 AND defender <> ?5 AND stage IN (?1, "
        "?6)",
        static_cast<int64_t>(Stage::Fought), static_cast<int64_t>(Stage::Over), static_cast<int64_t>(Stage::None),
        call.player, defender, static_cast<int64_t>(Stage::Scouted));
}

// Counts the caller's rows, one for a city, whose battle began or ended within the last minute.
// With four of them the next look passes, with five it is refused.
bool FightsTooOften(Call& call) {
    auto rows = call.database.Query("SELECT count(*) FROM attacks WHERE attacker = ? AND stage >= ? AND since > ?",
                                    call.player, static_cast<int64_t>(Stage::Fought), call.Seconds() - BATTLES_SECONDS);
    return rows.Next() && rows.Number(0) >= MOST_BATTLES;
}

// Whoever looks again and again holds the city no longer than by the first look, so others have their chance.
int64_t LooksSince(Call& call, const Attack& attack) {
    // With a BATTLE_DURATION of 180, a look at second 1000 and another at 1100 both count from
    // 1000. From 1240 on, a look starts its own time.
    const bool looksAgain = attack.attacker == call.player &&
                            (attack.stage == Stage::None || attack.stage == Stage::Scouted) &&
                            call.Seconds() < attack.since + BattleSeconds();
    return looksAgain ? attack.since : call.Seconds();
}

// `attack` is a copy of the row from before this action, so it doesn't follow a later SetStage.
struct Target {
    int64_t defender;
    Attack attack;
    const JsonValue given;
};

// The attacker's own steps: a look at the city, the battle, its end.
Reply MoveOn(Call& call, const Target& target, const JsonValue& status) {
    const Attack& attack = target.attack;
    const bool isFought = attack.IsFoughtBy(call.player);
    // The order of these tests matters: a start or an end is taken as such, whatever
    // is_actually_under_attack says. Without either, false means a look, and true is a mere update
    // during the battle.
    if (target.given["battle_started"].ToBool()) {
        // A second start finds the stage Fought and is refused, so nobody can prolong a battle by
        // starting it again.
        if (attack.attacker != call.player || attack.stage != Stage::Scouted) return Reply::Decline("not scouted");
        // The last raid is settled before the row and the limits change to those of the new
        // battle.
        SettleRaid(call, target.defender);
        SetStage(call, target.defender, Stage::Fought);
        AttackLimits::Begin(call, target.defender);
        OvertakeSaves(call.database, target.defender);
    } else if (target.given["battle_ended"].ToBool()) {
        if (!isFought) return Reply::Decline("no such battle");
        SetStage(call, target.defender, Stage::Over);
    } else if (!target.given["is_actually_under_attack"].ToBool()) {
        if (!CanBeAttacked(call, target.defender, status)) return Reply::Decline("can't be attacked now");
        // Rivals are exempt from the common limit of new accounts, but not from the caller's own
        // limit.
        if (FightsTooOften(call) || (!IsRival(call.database, target.defender) && !MayFightPlayers(call)))
            return Reply::Decline("too many battles");
        // Comes after the checks, so a refused look leaves the caller's other attacks as they
        // were.
        LeaveOtherCities(call, target.defender);
        SetStage(call, target.defender, Stage::Scouted, LooksSince(call, attack));
    } else if (!isFought) {
        return Reply::Decline("no such battle");
    }
    return {};
}

// Copies only a few named fields into the stored status. The rest, such as shield_end_time, stays
// as the server has it, whatever the attacker sends.
Reply WriteStatus(Call& call, const Target& target) {
    const JsonValue& given = target.given;
    if (given["attacker_id"].ToLong(-1) != call.player) return Reply::Decline("somebody else's attack");
    if (target.defender == call.player) return Reply::Decline("one's own city");
    JsonValue status = ReadBlob(call, target.defender, "playerStatusModel");
    if (!status.IsMap()) return Reply::Decline("no such player");
    // The stage moves first: if that is refused, the defender's status isn't written.
    Reply reply = MoveOn(call, target, status);
    if (reply.status != Status::OK) return reply;
    status = ReadBlob(call, target.defender, "playerStatusModel");  // the last raid may have earned a treaty just now
    const std::string name = given["attacker_name64"].ToText();
    // Too long a name is left empty and not cut.
    status.Set("attacker_name64", name.size() <= LONGEST_NAME ? name : "");
    status.Set("attacker_id", call.player);
    status.Set("is_actually_under_attack", given["is_actually_under_attack"].ToBool());
    const auto now = static_cast<double>(call.Seconds());
    // The attacker's clock may be ahead, so the time is at most the server's.
    status.Set("current_attacker_time", std::min(given["current_attacker_time"].ToDouble(), now));
    WriteBlob(call, target.defender, "playerStatusModel", status);
    return reply;
}

// Whoever is harmed gets a treaty, whether or not the attacker reports the battle.
void SaveLimits(Call& call, const Target& target, const AttackLimits& limits) {
    limits.Save();
    if (!limits.HasDoneHarm()) return;
    // The end counts from limits.Since() and not from this save, so saving late doesn't by itself
    // lengthen the treaty.
    GrantTreaty(call.database, target.defender, Treaty::Hidden,
                limits.Since() + (limits.HasLoot() ? BattleRules::Get().ShortestTreaty() : HARM_TREATY_SECONDS));
}

Reply WriteModel(Call& call, const Target& target) {
    JsonValue model = ReadBlob(call, target.defender, "model");
    if (!model.IsMap()) return Reply::Decline("no such player");
    AttackLimits limits(call.database, target.defender);
    // What is written back is the stored model after TakeModel, never the given one itself.
    limits.TakeModel(model, target.given, call.Seconds());
    SaveLimits(call, target, limits);
    WriteBlob(call, target.defender, "model", model);
    return {};
}

Reply ChangeObject(Call& call, const Target& target, const Action& action) {
    // The defender is part of the key, so an id from another city finds nothing.
    auto rows =
        call.database.Query("SELECT data FROM objects WHERE player = ? AND id = ?", target.defender, action.Id());
    if (!rows.Next()) return Reply::Decline("no such object");
    JsonValue object = FromJson(rows.Text(0));
    AttackLimits limits(call.database, target.defender);
    if (action.verb == "delete" && limits.IsUsedUp(object)) {
        // Must come before SaveLimits, which chooses the treaty's length by HasLoot().
        limits.SetHasLoot();
        SaveLimits(call, target, limits);
        call.database.Run("DELETE FROM objects WHERE player = ? AND id = ?", target.defender, action.Id());
    } else if (action.verb == "update" && limits.TakeObject(object, target.given, call.Seconds())) {
        SaveLimits(call, target, limits);
        call.database.Run("UPDATE objects SET data = ? WHERE player = ? AND id = ?", ToJson(object), target.defender,
                          action.Id());
        if (FindsTradeGood(call, target.defender, action.Id()))
            return {.data = JsonValue::MakeMap({{"orvaneMessages", JsonValue::MakeList({action.Id()})}})};
    } else {
        return Reply::Decline("an attack can't do that");
    }
    return {};
}

Reply ApplyAttackersAction(Call& call, const Action& action) {
    const int64_t defender = call.Part(0);
    // Reads the row anew for each action, so a battle started by one action of a batch already
    // counts for the next.
    const Target target{defender, ReadAttack(call, defender), FromJson(action.data["blobData"].ToText())};
    const bool isUpdate = action.verb == "update" && target.given.IsMap();
    // Comes before the test for a battle, because it is the status that begins one.
    if (action.type == "playerStatusModel" && isUpdate) return WriteStatus(call, target);

    const Attack& attack = target.attack;
    // Over passes too, for saves that arrive late. A battle from second 1000 without an end takes
    // them through 1900; if its end was reported at 1200, through 2100.
    if (attack.attacker != call.player || attack.stage < Stage::Fought ||
        call.Seconds() > attack.since + LATE_SECONDS) {
        return Reply::Decline("no such battle");
    }
    if (action.type == "model" && isUpdate) return WriteModel(call, target);
    // Doesn't ask for isUpdate, since a delete needs no blobData. ChangeObject tests the verb
    // itself.
    if (action.type == "genericObject") return ChangeObject(call, target, action);
    return Reply::Decline("an attack can't do that");
}

// The body itself is the status here, and it passes the same checks as one from a batch.
Reply LookAtCity(Call& call) {
    const int64_t defender = call.Part(0);
    return WriteStatus(call, {defender, ReadAttack(call, defender), call.body});
}

}  // namespace

bool CanBeAttacked(Call& call, int64_t defender, const JsonValue& status) {
    if (status["shield_end_time"].ToDouble() > static_cast<double>(call.Seconds())) return false;
    const Attack attack = ReadAttack(call, defender);
    // The caller's own offer or look is no obstacle, or nobody could go on from one to the next.
    if (attack.attacker != call.player && attack.IsReserved(call.Seconds())) return false;
    // The next attack can't begin before the length of a battle has passed, however quickly this one was reported, and
    // whoever attacks. Otherwise friends could take turns. Without an end the attacker may have lost the connection:
    // then it waits as long as saves may still come.
    const int64_t pause = attack.stage == Stage::Fought ? LATE_SECONDS : BattleSeconds();
    if (attack.stage >= Stage::Fought && call.Seconds() < attack.since + pause) return false;
    // An alliance of -1 means none, so two players without one aren't allies.
    auto rows = call.database.Query(
        "SELECT last_sync, alliance <> -1 AND alliance = (SELECT alliance FROM players WHERE id = ?) FROM players "
        "WHERE id = ?",
        call.player, defender);
    if (!rows.Next()) return false;
    const bool isAlly = rows.Number(1) != 0;
    // last_sync is in milliseconds, the other times here are in seconds.
    if (isAlly || rows.Number(0) / 1000 + AWAY_SECONDS > call.Seconds()) return false;
    // Accounts cost nothing, so any number of new ones could rob everybody who is away, or be beaten for medals.
    return IsRival(call.database, defender) ||
           (!IsNewcomer(call.database, call.player) && !IsNewcomer(call.database, defender));
}

// Players of the last week have one limit together: whoever founds accounts to rob the others gets no further with
// many.
bool MayFightPlayers(Call& call) {
    constexpr int64_t WEEK = 7 * DAY_SECONDS * 1000;
    // For a caller older than a week EXISTS is false, the count is 0 and the limit doesn't apply.
    // `created` is in milliseconds, `since` in seconds.
    auto rows = call.database.Query(
        "SELECT count(*) FROM attacks JOIN players ON id = attacker WHERE created > ?1 AND stage >= ?2 AND since > ?3 "
        "AND "
        "defender NOT IN (SELECT player FROM rivals) AND EXISTS (SELECT 1 FROM players WHERE id = ?4 AND created > ?1)",
        call.now - WEEK, static_cast<int64_t>(Stage::Fought), call.Seconds() - BATTLES_SECONDS, call.player);
    return !rows.Next() || rows.Number(0) < MOST_BATTLES;
}

void Reserve(Call& call, int64_t defender) {
    SetStage(call, defender, Stage::Offered);
    // Keeps the newest six offers, and a seventh frees the oldest. Among offers of the same second
    // the one just made sorts first, so it isn't dropped at once.
    call.database.Run(
        "UPDATE attacks SET stage = ?1 WHERE attacker = ?2 AND stage = ?3 AND defender NOT IN (SELECT defender FROM "
        "attacks WHERE attacker = ?2 AND stage = ?3 ORDER BY since DESC, defender = ?4 DESC LIMIT ?5)",
        static_cast<int64_t>(Stage::None), call.player, static_cast<int64_t>(Stage::Offered), defender, MOST_OFFERED);
}

void Release(Call& call, int64_t defender) {
    const Attack attack = ReadAttack(call, defender);
    // A battle, even one that is over, must keep its row: setting it to None would cancel the
    // pause before the next attack.
    if (attack.attacker == call.player && attack.stage < Stage::Fought) SetStage(call, defender, Stage::None);
}

Reply ApplyAttackersBatch(Call& call) {
    return ApplyActions(call, ApplyAttackersAction);
}

std::optional<int64_t> FightingSince(Call& call, int64_t defender) {
    const Attack attack = ReadAttack(call, defender);
    return attack.IsFoughtBy(call.player) ? std::optional(attack.since) : std::nullopt;
}

bool HasOpened(Call& call, int64_t defender) {
    const Attack attack = ReadAttack(call, defender);
    return attack.attacker == call.player && attack.stage >= Stage::Scouted;
}

void FinishFighting(Call& call, int64_t defender) {
    // Does nothing once the battle is over, so a repeated call doesn't move the pause further on.
    if (FightingSince(call, defender)) SetStage(call, defender, Stage::Over);
}

// Here the caller is the defender. The clock counts as well, so an attacker who vanished doesn't
// keep the city under attack for good.
bool IsUnderAttack(Call& call) {
    const Attack attack = ReadAttack(call, call.player);
    return attack.stage == Stage::Fought && attack.Runs(call.Seconds());
}

void EndAttack(Call& call) {
    // Without the row, later saves of the attacker are declined as "no such battle".
    call.database.Run("DELETE FROM attacks WHERE defender = ?", call.player);
    AttackLimits::End(call.database, call.player);
}

void GrantTreaty(Database& database, int64_t defender, Treaty treaty, int64_t end) {
    const bool isHidden = treaty == Treaty::Hidden;
    // One raid may bring both, and they end in the same second. Then the visible one stays.
    database.Run(
        "UPDATE blobs SET data = json_set(data, '$.shield_end_time', ?1, '$.shield_hidden', json(iif(?2, 'true', "
        "'false'))) WHERE player = ?3 AND type = 'playerStatusModel' AND json_valid(data) AND "
        "coalesce(data ->> '$.shield_end_time', 0) <= ?1 - ?2",
        end, isHidden, defender);
}

// The {} is the defender, which the handlers read with call.Part(0).
static const RouteTable ATTACKS_ROUTES = {
    {"POST", "attacked/{}/batch", ApplyAttackersBatch, Effect::Saves},
    {"POST", "cities/{}/look", LookAtCity, Effect::Changes},
};

}  // namespace gameserver
