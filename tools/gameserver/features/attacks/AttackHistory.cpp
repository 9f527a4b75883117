#include "features/attacks/AttackHistory.h"

#include <algorithm>

#include "config/settings/GlobalVarsBuiltIns.h"
#include "features/Batch.h"
#include "features/Leagues.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/alliances/Laws.h"
#include "features/alliances/Stronghold.h"
#include "features/attacks/AttackDamage.h"
#include "features/attacks/AttackRecord.h"
#include "features/attacks/Attacks.h"
#include "features/attacks/BattleRules.h"
#include "features/attacks/TradeGoodSearch.h"
#include "features/attacks/VictoryChest.h"
#include "features/war/War.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

// Ranked: a BattleKind. Settled: a Settlement.
const Schema BATTLES_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS battles (
    id INTEGER PRIMARY KEY AUTOINCREMENT, attacker INTEGER NOT NULL REFERENCES players,
    defender INTEGER NOT NULL REFERENCES players, key TEXT NOT NULL, started INTEGER NOT NULL, ranked INTEGER NOT NULL,
    settled INTEGER NOT NULL DEFAULT 0, seen INTEGER NOT NULL DEFAULT 0, redeemed INTEGER NOT NULL DEFAULT 0,
    revenged INTEGER NOT NULL DEFAULT 0, record TEXT NOT NULL, replay TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS battles_by_attacker ON battles (attacker, key);
CREATE INDEX IF NOT EXISTS battles_by_defender ON battles (defender);
CREATE TABLE IF NOT EXISTS battle_events (
    battle INTEGER NOT NULL REFERENCES battles ON DELETE CASCADE, number INTEGER NOT NULL, bytes INTEGER NOT NULL,
    data TEXT NOT NULL, PRIMARY KEY (battle, number)) WITHOUT ROWID;
)"};

constexpr int64_t SHOWN_BATTLES = 100, KEPT_BATTLES = 200, KEPT_FRIENDLY_BATTLES = 20, KEPT_REPLAY_LOGS = 10;
constexpr int64_t MOST_EVENT_BYTES = 2 << 20;  // of one battle
constexpr size_t LONGEST_PACKED_TEXT = 1u << 20, LONGEST_KEY = 100;
constexpr int32_t SERVER_FORM_VERSION = 3;
constexpr double STEP_SECONDS = 0.13;
constexpr std::string_view FOUND_GOODS = "orvaneBonusNTGs";  // by the general who searches for them

// Friendly battles change nothing. The others were granted by the server.
enum class BattleKind : uint8_t { Friendly, Ranked, War };

// ForNow: the city's owner came home, or another raid began, before the attacker's game had told the end. The battle
// counts as far as the server knows it, and anew once that game is back.
enum class Settlement : uint8_t { None, Final, ForNow };

struct Battle {
    int64_t id = -1, attacker = -1, defender = -1;
    BattleKind kind = BattleKind::Friendly;
    JsonValue record;
    JsonValue owed = JsonValue::MakeList();  // what the attacker's game has to book once the player is home
};

Battle ReadBattle(Database& database, int64_t id) {
    auto rows = database.Query("SELECT attacker, defender, ranked, record FROM battles WHERE id = ?", id);
    return rows.Next() ? Battle{id, rows.Number(0), rows.Number(1), static_cast<BattleKind>(rows.Number(2)),
                                FromJson(rows.Text(3))}
                       : Battle{};
}

// -1 unless it is the caller's, and its end can still be told.
int64_t FindOpenBattle(Call& call, const std::string& key) {
    auto rows = call.database.Query("SELECT id FROM battles WHERE attacker = ? AND key = ? AND settled <> ?",
                                    call.player, key, static_cast<int64_t>(Settlement::Final));
    return rows.Next() ? rows.Number(0) : -1;
}

std::vector<JsonValue> ReadEvents(Database& database, int64_t battle) {
    std::vector<JsonValue> events;
    auto rows = database.Query("SELECT data FROM battle_events WHERE battle = ? ORDER BY number", battle);
    while (rows.Next()) events.push_back(FromJson(rows.Text(0)));
    return events;
}

JsonValue InServerForm(Call& call, int64_t battle) {
    auto rows = call.database.Query("SELECT record, seen, redeemed, revenged FROM battles WHERE id = ?", battle);
    rows.Next();
    const JsonValue record = FromJson(rows.Text(0));
    JsonValue form = JsonValue::MakeMap({{"metadataVersion", SERVER_FORM_VERSION},
                                         {"timestamp", std::to_string(battle)},
                                         {"hasClientSeen", rows.Number(1) != 0},
                                         {"redeemed", rows.Number(2) != 0},
                                         {"revenged", rows.Number(3) != 0},
                                         {"replayDataUrl", ReplayAddress(call, battle)},
                                         {"replayDataVersion", record["replayDataVersion"]},
                                         {"configSwitchStatesBitVector", record["configSwitchStatesBitVector"]},
                                         {"metadata", JsonValue::MakeMap({{"ahd", record}})}});
    if (record.Has(FOUND_GOODS)) form.Set(FOUND_GOODS, record[FOUND_GOODS]);
    return form;
}

int64_t ReadRating(Database& database, int64_t player) {
    auto rows = database.Query("SELECT rating FROM players WHERE id = ?", player);
    return rows.Next() ? rows.Number(0) : 0;
}

// Returns the change that was made: nobody falls below the starting rating.
int64_t ChangeRating(Database& database, int64_t player, int64_t delta) {
    const int64_t room =
        std::max<int64_t>(0, ReadRating(database, player) - game::GlobalVars::PLAYER_STARTING_TROPHIES);
    const int64_t change = std::max(delta, -room);
    database.Run("UPDATE players SET rating = rating + ? WHERE id = ?", change, player);
    return change;
}

bool HasCounted(const JsonValue& record) {
    return record.Has("ratingDelta");
}

// `before` is the record as it was: what it has brought already is taken off.
void CountBattle(Call& call, Battle& battle, const JsonValue& before) {
    const int32_t stars = battle.record["stars"].ToInt(), starsBefore = before["stars"].ToInt();
    if (HasCounted(before) && stars == starsBefore) return;
    const int64_t delta = stars > 0 ? Rules()["ratingDeltas"][stars - 1].ToLong() : -Rules()["lossDelta"].ToLong();
    const auto changeRating = [&](int64_t player, const char* key, int64_t change) {
        ChangeRating(call.database, player, -before[key].ToLong());
        battle.record.Set(key, ChangeRating(call.database, player, change));
    };
    battle.record.Set("ratingDelta", delta);
    changeRating(battle.attacker, "attackerRatingDelta", delta);
    changeRating(battle.defender, "defenderRatingDelta", -delta);
    AddVictoryStars(call, battle.attacker, stars - starsBefore);
    const JsonValue& fragments = battle.record["fragmentRollResults"];
    AddAmount(call.database, battle.attacker, "MYSTERIOUS_FRAGMENT",
              fragments[stars].ToLong() - (HasCounted(before) ? fragments[starsBefore].ToLong() : 0));
}

// A defender who was away for long is told only of the newest battles, as many as the history shows.
void TellDefender(Call& call, int64_t defender, int64_t battle) {
    SetRecord(call.database, defender, "news", std::to_string(battle), InServerForm(call, battle));
    call.database.Run(
        "DELETE FROM records WHERE id IN (SELECT id FROM records WHERE player = ? AND kind = 'news' ORDER BY id DESC "
        "LIMIT -1 OFFSET ?)",
        defender, SHOWN_BATTLES);
}

// The countdown starts a battle although the attacker may only look. The game sends no result then, but others may.
bool WasFought(const JsonValue& record, const JsonValue* result) {
    return record["troopsUsed"].Count() + record["tacticsUsed"].Count() > 0 ||
           (result && ((*result)["stars"].ToInt() > 0 || (*result)["troopsDestroyed"].ToInt() > 0));
}

// Two friends could earn any number of crowns: one attacks, and loses on purpose.
bool HasBroughtReward(Database& database, const Battle& battle) {
    return database
        .Query(
            "SELECT 1 FROM battles WHERE defender = ? AND attacker = ? AND ranked = 1 AND settled AND started > ? "
            "AND record ->> '$.defenseReward' > 0 AND id < ?",
            battle.defender, battle.attacker, battle.record["attackTime"].ToLong() - DAY_SECONDS, battle.id)
        .Next();
}

// Whether the city still loses what this raid's attacker takes.
bool IsCityOpen(Database& database, const Battle& battle) {
    const AttackLimits raid(database, battle.defender);
    return raid.Attacker() == battle.attacker && raid.Since() <= battle.record["attackTime"].ToLong();
}

// The attacker's game went on taking loot when the city was no longer open. The record keeps what the server had heard
// of before, with the attacker's bonuses, and the rest goes back. `told`: by the events, without bonuses.
void LeaveLateLoot(Call& call, Battle& battle, const JsonValue& before, const JsonValue& told) {
    const auto leave = [&](JsonValue& amount, std::string_view resource, int64_t known, int64_t all) {
        const int64_t claimed = amount.ToLong();
        const int64_t kept = all > 0 ? std::max(known, claimed * std::min(known, all) / all) : known;
        amount = kept;
        if (claimed <= kept || call.player != battle.attacker) return;
        const JsonValue rest = JsonValue::MakeMap({{"resource", resource}, {"amount", claimed - kept}});
        battle.owed.Append(
            OweRefund(call, "loot", std::to_string(battle.id), 0, JsonValue::MakeMap({{"given", rest}})));
    };
    for (const auto& [key, resource] : {std::pair("goldStolen", "GOLD"), {"foodStolen", "FOOD"}, {"oilStolen", "OIL"}})
        leave(battle.record.Entry(key), resource, before[key].ToLong(), told[key].ToLong());
    for (const auto& [good, count] : told["tradeGoodsStolen"].Entries())
        leave(battle.record.Entry("tradeGoodsStolen").Entry(good), good, before["tradeGoodsStolen"][good].ToLong(),
              count.ToLong());
}

// The city's owner came home between the look and the start, so no raid was granted, but the attacker's game went on.
// Only a raid's result has a change of the rating.
bool WasRefused(const Battle& battle, const JsonValue* result) {
    return result && battle.kind == BattleKind::Friendly && (*result)["ratingDelta"].ToInt() != 0 &&
           !(*result)["isWorldWar"].ToBool();
}

// A battle without a result is settled by its events, and by what the city has lost.
Battle SettleBattle(Call& call, int64_t id, const JsonValue* result) {
    Battle battle = ReadBattle(call.database, id);
    JsonValue& record = battle.record;
    const JsonValue before = record;
    const std::vector<JsonValue> events = ReadEvents(call.database, id);
    AttackRecord::ForgetCourse(record);
    for (const JsonValue& event : events) AttackRecord::AddEvent(record, event);
    const bool isRanked = battle.kind == BattleKind::Ranked, isOpen = isRanked && IsCityOpen(call.database, battle);
    const Settlement settlement = isRanked && call.player != battle.attacker ? Settlement::ForNow : Settlement::Final;
    AttackLimits raid(call.database, isOpen ? battle.defender : -1);
    // The record of a friendly battle names no troops.
    const bool mayBeMock = !HasCounted(before) && (result ? isRanked : battle.kind != BattleKind::War);
    if (mayBeMock && !WasFought(record, result) && !raid.HasDoneHarm()) {
        // Otherwise the attacker's game may have lost the connection at once.
        if (settlement == Settlement::Final) call.database.Run("DELETE FROM battles WHERE id = ?", id);
        return battle;
    }
    const JsonValue told = record;  // the events don't know of bonuses
    if (result)
        AttackRecord::TakeResult(record, *result);
    else if (!events.empty())
        record.Set("attackLength",
                   std::max(0, events.back()["step"].ToInt() - events.front()["step"].ToInt()) * STEP_SECONDS);
    if ((isRanked && !isOpen) || WasRefused(battle, result)) LeaveLateLoot(call, battle, before, told);
    raid.AddLootTo(record);
    AttackRecord::Limit(record, ReadAge(call, battle.defender));
    if (isRanked && HasBroughtReward(call.database, battle)) record.Set("defenseReward", 0);
    if (isRanked) CountBattle(call, battle, before);
    // The treaty protects a beaten city, whatever the attacker's game has sent.
    if (const int64_t treaty = BattleRules::Get().TreatySeconds(record); isRanked && treaty > 0)
        GrantTreaty(call.database, battle.defender, Treaty::Visible, record["attackTime"].ToLong() + treaty);
    if (const int64_t found = CountFoundTradeGoods(call, battle.attacker, id)) record.Set(FOUND_GOODS, found);
    call.database.Run("UPDATE battles SET settled = ?, record = ? WHERE id = ?", static_cast<int64_t>(settlement),
                      ToJson(record), id);
    if (battle.kind == BattleKind::War) EndWarBattle(call, id, record, told);
    const bool isNews =
        !HasCounted(before) || record["damage"] != before["damage"] || record["stars"] != before["stars"];
    if (isRanked && isNews) TellDefender(call, battle.defender, id);
    raid.SetSettled();
    return battle;
}

void SettleAll(Call& call, Database::Rows rows) {
    std::vector<int64_t> ids;
    while (rows.Next()) ids.push_back(rows.Number(0));
    for (const int64_t id : ids) SettleBattle(call, id, nullptr);
}

// The attacker's game will tell no more of them.
void SettleOwnBattles(Call& call) {
    SettleAll(call, call.database.Query("SELECT id FROM battles WHERE attacker = ? AND settled <> ?", call.player,
                                        static_cast<int64_t>(Settlement::Final)));
}

// One draw for each kind, so that more stars never give less. Without an embassy nobody brings trade goods home.
void RollRewards(Call& call, JsonValue& record) {
    const double goodsDraw = ReadLevelOfKind(call, call.player, "embassy") > 0 ? DrawShare() : 1;
    const double fragmentsDraw = DrawShare();
    JsonValue::List goods, fragments;
    for (const JsonValue& chance : Rules()["battleRolls"]["tradeGoodChances"].Items())
        goods.emplace_back(goodsDraw < chance.ToDouble() ? 1 : 0);
    for (const JsonValue& least : Rules()["battleRolls"]["leastFragments"].Items())
        fragments.emplace_back(static_cast<int32_t>(least.ToDouble() * (1 + fragmentsDraw)));
    record.Set("awardTradeGoodRollResults", std::move(goods));
    record.Set("fragmentRollResults", std::move(fragments));
}

// False when there is no such player.
bool NameSide(Call& call, JsonValue& record, const std::string& side, int64_t player) {
    auto rows = call.database.Query("SELECT name FROM players WHERE id = ?", player);
    if (!rows.Next()) return false;
    record.Set(side + "Id", player);
    record.Set(side + "Name", rows.Text(0));
    return true;
}

std::string ReadFromModel(Database& database, int64_t player, std::string_view path) {
    auto rows = database.Query("SELECT data ->> ? FROM blobs WHERE player = ? AND type = 'model' AND json_valid(data)",
                               path, player);
    return rows.Next() ? rows.Text(0) : "";
}

// Each attack that the server has granted is ranked once.
bool IsNewlyGranted(Call& call, int64_t defender) {
    const std::optional<int64_t> since = FightingSince(call, defender);
    return since &&
           !call.database
                .Query("SELECT 1 FROM battles WHERE defender = ? AND attacker = ? AND ranked = 1 AND started >= ?",
                       defender, call.player, *since)
                .Next();
}

int64_t AddBattle(Call& call, BattleKind kind, std::string_view key, const JsonValue& record, std::string_view replay) {
    call.database.Run(
        "INSERT INTO battles (attacker, defender, key, started, ranked, record, replay) VALUES (?, ?, ?, ?, ?, ?, ?)",
        record["attackerId"].ToLong(), record["attackeeId"].ToLong(), key, record["attackTime"].ToLong(),
        static_cast<int64_t>(kind), ToJson(record), replay);
    return call.database.LastId();
}

// The attacker's game has never told of this battle, but the city has lost something.
void AddUnreportedBattle(Call& call, const AttackLimits& raid, int64_t defender) {
    JsonValue record = AttackRecord::Begin({});
    NameSide(call, record, "attackee", defender);
    NameSide(call, record, "attacker", raid.Attacker());
    record.Set("attackerLevel", JsonValue(ReadFromModel(call.database, raid.Attacker(), "$.m_playerLevel")).ToInt(1));
    record.Set("attackTime", raid.Since());
    SettleBattle(call, AddBattle(call, BattleKind::Ranked, "", record, ""), nullptr);
}

// The attacker's game has reported the battle, and taken more afterwards.
void AddLaterLoot(Call& call, const AttackLimits& raid, int64_t battle) {
    Battle told = ReadBattle(call.database, battle);
    if (!raid.AddLootTo(told.record)) return;
    call.database.Run("UPDATE battles SET record = ? WHERE id = ?", ToJson(told.record), battle);
    TellDefender(call, told.defender, battle);
}

Reply StartBattle(Call& call, const Action& action) {
    const JsonValue& given = action.data["record"];
    const std::string replay = action.data["replayData"].ToText();
    const int64_t defender = given["attackeeId"].ToLong(-1);
    if (replay.size() > LONGEST_PACKED_TEXT || action.key.size() > LONGEST_KEY) return Reply::Decline("too large");
    JsonValue record = AttackRecord::Begin(given);
    if (!NameSide(call, record, "attackee", defender)) return {};  // a practice leaves no record
    NameSide(call, record, "attacker", call.player);
    // It decides which trade good a victory may bring.
    record.Set("defenderNation", ReadFromModel(call.database, defender, "$.attribs.nation"));

    // The same player's home and war base may both be open to this attacker. Only a raid on the home is granted.
    const bool isRanked = IsNewlyGranted(call, defender);
    const int64_t warAttack = isRanked ? -1 : FindLockedAttack(call, defender);
    SettleOwnBattles(call);
    record.Set("attackTime", call.Seconds());
    record.Set("isFriendlyBattle", !isRanked && warAttack == -1);
    if (isRanked) RollRewards(call, record);
    const BattleKind kind = warAttack != -1 ? BattleKind::War : isRanked ? BattleKind::Ranked : BattleKind::Friendly;
    const int64_t battle = AddBattle(call, kind, action.key, record, replay);
    if (warAttack != -1) LinkBattle(call, warAttack, battle);
    for (const auto& [isRankedKind, kept] : {std::pair(0, KEPT_FRIENDLY_BATTLES), std::pair(1, KEPT_BATTLES)})
        call.database.Run(
            "DELETE FROM battles WHERE id IN (SELECT id FROM battles WHERE attacker = ? AND settled AND (ranked <> 0) "
            "= ? ORDER BY id DESC LIMIT -1 OFFSET ?)",
            call.player, isRankedKind, kept);
    return {.data = JsonValue::MakeMap({{"award_trade_good_roll_results", record["awardTradeGoodRollResults"]},
                                        {"fragment_roll_results", record["fragmentRollResults"]}})};
}

// The attacker's game may never tell how the battle ended.
void ProtectBeatenCity(Database& database, int64_t id) {
    const Battle battle = ReadBattle(database, id);
    if (battle.kind == BattleKind::Ranked)
        GrantTreaty(database, battle.defender, Treaty::Visible,
                    battle.record["attackTime"].ToLong() + BattleRules::Get().ShortestTreaty());
}

// Each event carries the size of all so far.
Reply AddBattleEvent(Call& call, const Action& action) {
    const int64_t battle = FindOpenBattle(call, action.key);
    if (battle == -1) return Reply::Decline("no such battle");
    auto last = call.database.Query(
        "SELECT number, bytes FROM battle_events WHERE battle = ? ORDER BY number DESC LIMIT 1", battle);
    const bool hasEvents = last.Next();
    const std::string text = ToJson(action.data);
    const int64_t bytes = (hasEvents ? last.Number(1) : 0) + std::ssize(text);
    if (bytes > MOST_EVENT_BYTES) return Reply::Decline("too many events");
    call.database.Run("INSERT INTO battle_events VALUES (?, ?, ?, ?)", battle, hasEvents ? last.Number(0) + 1 : 0,
                      bytes, text);
    if (action.data["tactic"].IsText() &&
        call.database.Query("SELECT 1 FROM battles WHERE id = ? AND ranked", battle).Next())
        UseTroopTactic(call, action.data);
    if (action.data["stars"].ToInt() > 0) ProtectBeatenCity(call.database, battle);
    return {};
}

Reply CompleteCampaignBattle(Call& call, const Action& action) {
    for (const JsonValue& used : action.data["troopTactics"].Items()) UseTroopTactic(call, used);
    return {};
}

Reply HandleBattleAction(Call& call, const Action& action) {
    if (action.verb == "insert") return StartBattle(call, action);
    if (action.verb == "completeCampaign") return CompleteCampaignBattle(call, action);
    return AddBattleEvent(call, action);
}

// The trade goods of a victory, and those that General Orvane has found, as far as the answers that bring them came
// only after the fighting.
void OweMissingGoods(Call& call, Battle& battle, const JsonValue& received) {
    const std::string good = received["good"].ToText();
    const auto owe = [&](const std::string& kind, int64_t count) {
        if (count > 0 && kind.starts_with("collectible_"))
            battle.owed.Append(OweRefund(call, "goods", std::to_string(battle.id), 0,
                                         JsonValue::MakeMap({{"resource", kind}, {"resourceAmount", count}})));
    };
    if (good.empty() || battle.kind != BattleKind::Ranked) return;
    const JsonValue& record = battle.record;
    const int64_t won =
        received["isRolled"].ToBool() ? 0 : record["awardTradeGoodRollResults"][record["stars"].ToInt() - 1].ToLong();
    owe(good, won + std::max<int64_t>(0, record[FOUND_GOODS].ToLong() - received["found"].ToLong()));
    if (won > 0) owe(record["bonusNatTradeGood"]["collectibleType"].ToText(), 1);
}

Reply AddBattleResult(Call& call) {
    const JsonValue& result = call.body["record"];
    if (result["attackerId"].ToLong(-1) != call.player) return Reply::Decline("somebody else's attack");
    if (!AttackRecord::IsPossible(result)) return Reply::Decline("no battle ends like that");
    JsonValue data = JsonValue::MakeMap();
    if (const int64_t id = FindOpenBattle(call, result["uniqueId"].ToText()); id != -1) {
        Battle battle = SettleBattle(call, id, &result);
        OweMissingGoods(call, battle, result["receivedGoods"]);
        if (battle.kind == BattleKind::Ranked) FinishFighting(call, battle.defender);
        data.Set("ratingDelta", battle.record["attackerRatingDelta"].ToInt());
        data.Set("replayUrl", ReplayAddress(call, id));
        if (battle.record.Has(FOUND_GOODS)) data.Set("orvaneNatTradeGood", battle.record[FOUND_GOODS]);
        if (battle.owed.Count() > 0) data.Set("refusedPayments", battle.owed);
        if (battle.kind == BattleKind::War) data.Set("overflow", OverflowsCommandPost(call));
    }
    AddLeague(call, data, ReadRating(call.database, call.player));
    return {.data = std::move(data)};
}

Reply GetBattleHistory(Call& call) {
    JsonValue attacks = JsonValue::MakeList();
    auto rows = call.database.Query(
        "SELECT id FROM battles WHERE settled AND ranked = 1 AND (attacker = ?1 OR defender = ?1) "
        "ORDER BY id DESC LIMIT ?2",
        call.player, SHOWN_BATTLES);
    while (rows.Next()) attacks.Append(InServerForm(call, rows.Number(0)));
    call.database.Run("UPDATE battles SET seen = 1 WHERE defender = ? AND settled AND NOT seen", call.player);
    return {.data = JsonValue::MakeMap({{"attacks", std::move(attacks)}})};
}

Reply RedeemDefence(Call& call, const Action& action) {
    auto rows = call.database.Query(
        "UPDATE battles SET redeemed = 1 WHERE id = ? AND defender = ? AND ranked = 1 AND settled AND NOT redeemed "
        "RETURNING id",
        action.Id(), call.player);
    return rows.Next() ? Reply{} : Reply::Decline("nothing to claim");
}

// One revenge answers all of that player's attacks so far. Its mark comes just before the battle's start, which the
// server refuses if the city's owner is home again.
Reply MarkRevenge(Call& call, const Action& action) {
    if (!HasOpened(call, action.data["attackerId"].ToLong(-1))) return Reply::Decline("no attack on that player");
    auto rows = call.database.Query(
        "UPDATE battles SET revenged = 1 WHERE attacker = ? AND defender = ? AND ranked = 1 AND NOT revenged RETURNING "
        "id",
        action.data["attackerId"].ToLong(-1), call.player);
    return rows.Next() ? Reply{} : Reply::Decline("nothing to avenge");
}

// A battle that was cut off ends after the last step that the server has heard of.
void AddStreamedCommands(JsonValue& replay, const std::vector<JsonValue>& events) {
    const auto add = [&replay](const JsonValue& command, int32_t time) {
        replay.Entry("commands").Append(command);
        replay.Entry("commandTimes").Append(time);
    };
    int32_t lastStep = replay["m_startingFixedUpdateCount"].ToInt();
    for (const JsonValue& event : events) {
        lastStep = std::max({lastStep, event["step"].ToInt(), event["commandTime"].ToInt()});
        if (event.Has("command")) add(event["command"], event["commandTime"].ToInt());
        if (event["command"]["type"].ToText() == "EndBattleCommand") return;
    }
    add(JsonValue::MakeMap({{"type", "EndBattleCommand"}, {"frameOffset", "1"}}), lastStep);
}

// For both fighters and their alliances. A war's battles stay open to its alliances when a fighter has left.
Reply GetReplay(Call& call) {
    auto rows = call.database.Query(
        "SELECT replay FROM battles, players AS own, players AS fighter "
        "WHERE battles.id = ? AND settled AND own.id = ? AND fighter.id IN (attacker, defender) AND "
        "(fighter.id = own.id OR (own.alliance <> -1 AND (fighter.alliance = own.alliance OR EXISTS (SELECT 1 FROM "
        "war_attacks JOIN war_sides USING (war) WHERE battle = battles.id AND war_sides.alliance = own.alliance))))",
        call.Part(0), call.player);
    if (!rows.Next()) return Reply::Decline("no such replay");
    JsonValue replay = FromJson(game::ContentType::UnpackBase64(rows.Text(0)).value_or(""));
    if (!replay["commands"].IsList() || !replay["commandTimes"].IsList())
        return Reply::Decline("the replay is damaged");
    AddStreamedCommands(replay, ReadEvents(call.database, call.Part(0)));
    return {.data = JsonValue::MakeMap({{"replayData", game::ContentType::PackAsBase64(ToJson(replay))}})};
}

// The name is only a key; no file is made of it.
Reply KeepReplayLog(Call& call) {
    if (!call.developerTools) return Reply::Decline("only with --developer-tools");
    const std::string name = call.body["name"].ToText(), data = call.body["data"].ToText();
    if (name.size() > LONGEST_KEY || data.size() > LONGEST_PACKED_TEXT) return Reply::Decline("too large");
    SetRecord(call.database, call.player, "replayLog", name, data);
    call.database.Run(
        "DELETE FROM records WHERE id IN (SELECT id FROM records WHERE player = ? AND kind = 'replayLog' ORDER BY id "
        "DESC LIMIT -1 OFFSET ?)",
        call.player, KEPT_REPLAY_LOGS);
    return {};
}

const ActionTable BATTLE_ACTIONS = {
    {"attackHistoryData", HandleBattleAction},
    {"attackHistoryRedeem", RedeemDefence},
    {"attackHistoryRevenge", MarkRevenge},
};
const RouteTable ATTACK_HISTORY_ROUTES = {
    {"GET", "users/{player}/attacks", GetBattleHistory},
    {"POST", "users/{player}/attacks", AddBattleResult, Effect::Saves},
    {"GET", "replays/{}", GetReplay},
    {"POST", "replaylogs", KeepReplayLog},
};

}  // namespace

std::string ReplayAddress(const Call& call, int64_t battle) {
    return call.address + "replays/" + std::to_string(battle);
}

void SettleBattleCutOff(Call& call, int64_t battle) {
    SettleBattle(call, battle, nullptr);
}

JsonValue DescribeBattle(Call& call, int64_t battle) {
    return InServerForm(call, battle);
}

void SettleBattlesCutOff(Call& call) {
    EndWarLocks(call);
    auto fought = call.database.Query("SELECT defender FROM battles WHERE attacker = ? AND ranked = 1 AND NOT settled",
                                      call.player);
    while (fought.Next()) FinishFighting(call, fought.Number(0));
    SettleOwnBattles(call);
    SettleRaid(call, call.player);
}

void SettleRaid(Call& call, int64_t defender) {
    SettleAll(call, call.database.Query("SELECT id FROM battles WHERE NOT settled AND defender = ? AND ranked = 1",
                                        defender));
    const AttackLimits raid(call.database, defender);
    if (!raid.HasDoneHarm() || raid.Attacker() == -1) return;  // earlier versions noted no attacker
    auto reported = call.database.Query(
        "SELECT id FROM battles WHERE defender = ? AND attacker = ? AND ranked = 1 AND started >= ?", defender,
        raid.Attacker(), raid.Since());
    if (reported.Next())
        AddLaterLoot(call, raid, reported.Number(0));
    else if (!raid.IsSettled())
        AddUnreportedBattle(call, raid, defender);
}

}  // namespace gameserver
