/*
 * Works out what a war pays and writes it down, from a single attack to the final result.
 * FinishWarAttack takes the loot out of the defender's base, stores the attack's record and pays
 * experience for the first success on that base. SettleWar then reads all bases and attacks, finds
 * the winner, pays alliances and participants, and stores the summary that ReadWarHistory lists.
 * Gold, food and oil wait in war_loot until the client confirms that they are stored, while rubies
 * wait as an amount that can be claimed in parts.
 */
#include "features/war/WarRewards.h"

#include <algorithm>
#include <tuple>

#include "core/io/UtilEncoding.h"
#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/alliances/Alliances.h"
#include "features/attacks/Rivals.h"
#include "features/progression/Coalitions.h"
#include "features/progression/PlayerBonuses.h"
#include "features/war/WarRules.h"

namespace gameserver {
namespace {

// Loot stays in the table until the client has stored it in the player's command post.
const Schema WAR_REWARDS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS war_summaries (war INTEGER PRIMARY KEY REFERENCES wars, data TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS war_loot (
    war INTEGER NOT NULL REFERENCES wars, player INTEGER NOT NULL, loot TEXT NOT NULL, PRIMARY KEY (war, player))
    WITHOUT ROWID;
)"};

// Pairs a resource's name in a base's loot with its key in an attack's record. Rubies aren't here
// because their number comes from the rules and not from the battle.
constexpr std::array<std::pair<const char*, const char*>, 3> STOLEN_KEYS{
    {{"GOLD", "goldStolen"}, {"FOOD", "foodStolen"}, {"OIL", "oilStolen"}}};
// Kept among the player's amounts like RUBIES itself, under a name of its own, so that rubies
// still to be claimed can't be spent as owned ones.
constexpr const char* PENDING_RUBIES = "pending RUBIES";
constexpr int64_t SHOWN_WARS = 20;

// Five for each base of the other side: against 10 enemies a side can get 50.
int32_t MostStarsOf(const std::vector<WarBase>& bases, int side) {
    return 5 * static_cast<int32_t>(std::ranges::count(bases, 1 - side, &WarBase::side));
}

// --- one attack

// No attacker takes more than the base still has. Their bonuses come on top of that, and allies lose nothing by them.
// The game shows the same share of its rubies before the attack.
void TakeLoot(Call& call, int64_t attacker, const WarBase& base, const JsonValue& looted, JsonValue& record) {
    JsonValue left = base.loot;
    for (const auto& [resource, key] : STOLEN_KEYS) {
        const int64_t raised = std::max<int64_t>(0, record[key].ToLong());
        // The record's amount includes the attacker's bonus, and looted, where given, is the part
        // without it. Where it isn't given, all that was raised counts as found and there is no
        // bonus.
        const int64_t found = looted[key].ToLong() > 0 ? std::min(looted[key].ToLong(), raised) : raised;
        const int64_t taken = std::min(found, left[resource].ToLong());
        // The bonus is what was raised beyond the find, limited to a percentage of the find by the
        // rules.
        const int64_t bonus = std::min(raised - found, found * Rules()["war"]["mostLootBonus"].ToLong() / 100);
        // The bonus shrinks in step with what the base could still pay. If 1300 were raised, 1000
        // of them found, the base has 600 left and the limit is 50 percent, then 600 are taken and
        // the bonus of 300 becomes 180, so the record says 780. A find of 0 mustn't reach the
        // division.
        record.Set(key, taken + (found > 0 ? bonus * taken / found : 0));
        // Only the part taken leaves the base; the bonus comes from nowhere else.
        left.Set(resource, left[resource].ToLong() - taken);
    }
    // Rubies need at least one star, and the rule gets the loot left and how many ages the
    // attacker is ahead, which is negative for one who is behind.
    const int64_t agesAhead = ReadAge(call, attacker) - base.Age();
    const int64_t rubies =
        record["stars"].ToInt() > 0 ? WarRules::Get().RubiesToTake(left["RUBIES"].ToLong(), agesAhead) : 0;
    record.Set("rubiesStolen", rubies);
    left.Set("RUBIES", left["RUBIES"].ToLong() - rubies);
    // Replaces the whole loot, so the base passed in must have been read after the attack before
    // this one was stored.
    call.database.Run("UPDATE war_bases SET loot = ? WHERE war = ? AND player = ?", ToJson(left), base.war,
                      base.player);
}

// Pays without checking whether the base was beaten before, so the caller must do that, or the
// experience would be paid twice.
void PayForBase(Call& call, const War& war, const WarBase& attacker, const WarBase& base) {
    const int64_t xp = WarRules::Get().BaseXp(base.Age());
    call.database.Run("UPDATE war_bases SET beaten = 1 WHERE war = ? AND player = ?", war.id, base.player);
    // Booked on the attacker's own base as well as paid to the alliance. SettleWar later adds
    // these entries up to know what has been paid already.
    call.database.Run("UPDATE war_bases SET xp = xp + ? WHERE war = ? AND player = ?", xp, war.id, attacker.player);
    AddAllianceXp(call, war.alliances[static_cast<size_t>(attacker.side)], xp);
}

// --- the war's end

WarRules::Result ResultFor(int64_t winner, int64_t alliance) {
    // A winner of -1 means a tie, and both sides then get the tie's terms.
    const WarRules& rules = WarRules::Get();
    return winner == -1 ? rules.tie : winner == alliance ? rules.win : rules.loss;
}

// Without a star there is no chest. With two attacks for each, a player who made only one gets the
// cadet chest even after a win. One who made both gets the conqueror chest after a win, and the
// combatant chest after a loss or a tie.
std::string ChestFor(const std::vector<WarAttack>& attacks, const WarBase& base, int64_t attacksOfEach, bool hasWon) {
    int32_t stars = 0;
    int64_t count = 0;
    for (const WarAttack& attack : attacks) {
        if (attack.attacker != base.player) continue;
        stars += attack.Stars();
        ++count;
    }
    if (stars < 1) return {};
    using Chests = game::WorldWarChestLootConfig;
    const char* chest = count < attacksOfEach ? Chests::WAR_CHEST_ID_CADET
                        : hasWon              ? Chests::WAR_CHEST_ID_CONQUEROR
                                              : Chests::WAR_CHEST_ID_COMBATANT;
    return WarRules::Get().chests.GetWarChestLootTable(chest, static_cast<int32_t>(base.Age()));
}

void PayParticipant(Call& call, const War& war, const WarBase& base, const std::vector<WarAttack>& attacks,
                    int64_t attacksOfEach, int64_t winner) {
    const int64_t alliance = war.alliances[static_cast<size_t>(base.side)];
    const WarRules::Result result = ResultFor(winner, alliance);
    const JsonValue stolen = SumOfLoot(attacks, base.player);
    JsonValue loot = JsonValue::MakeMap();
    for (const auto& [resource, key] : STOLEN_KEYS) {
        // Adding 50 and cutting to whole hundreds rounds to the nearest hundred: 1845 becomes 1800
        // and 1850 becomes 1900. Below 50 nothing is left, and the resource is omitted.
        const double raised = result.loot * static_cast<double>(stolen[resource].ToLong()) + 50;
        if (const int64_t amount = static_cast<int64_t>(raised) / 100 * 100; amount > 0) loot.Set(resource, amount);
    }
    // A second row for the same war and player would break the primary key, so a participant can
    // be paid loot only once.
    if (loot.Count() > 0) call.database.Run("INSERT INTO war_loot VALUES (?, ?, ?)", war.id, base.player, ToJson(loot));
    // Multiplying before dividing loses less to whole numbers; what remains is cut off, so half of
    // 7 rubies is 3.
    AddAmount(call.database, base.player, PENDING_RUBIES,
              stolen["RUBIES"].ToLong() * result.rubiesMultiplier / result.rubiesDivisor);
    Call own = call;  // items go to the player of a call
    own.player = base.player;
    if (const std::string chest = ChestFor(attacks, base, attacksOfEach, winner == alliance); !chest.empty())
        GiveItem(own, chest, 1);
    // Coalitions last for one war.
    RemoveAllCoalitions(call.database, base.player);
}

// --- the loot on its way into the command post

void ListWaitingLoot(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    // The key is left out if nothing waits. Loot is listed again on every sync until ConfirmLoot
    // has deleted its row.
    JsonValue waiting = JsonValue::MakeList();
    auto rows = call.database.Query("SELECT war, loot FROM war_loot WHERE player = ? ORDER BY war", player);
    while (rows.Next()) waiting.Append(JsonValue::MakeMap({{"war", rows.Number(0)}, {"loot", FromJson(rows.Text(1))}}));
    if (waiting.Count() > 0) data.Set("warLoot", std::move(waiting));
}

// The save of the building comes in the same batch.
Reply ConfirmLoot(Call& call, int64_t war) {
    // Deleting with RETURNING makes the confirmation count once: a repeated one finds no row and
    // is declined.
    auto rows =
        call.database.Query("DELETE FROM war_loot WHERE player = ? AND war = ? RETURNING war", call.player, war);
    return rows.Next() ? Reply{} : Reply::Decline("no loot of that war waits");
}

// The client says for how many the player has room.
Reply ClaimRubies(Call& call, const Action& action) {
    const int64_t pending = ReadAmount(call.database, call.player, PENDING_RUBIES);
    // With 30 pending, a claim of 50 gives 30, and a negative one gives 0. What isn't claimed
    // stays pending.
    const int64_t claimed = std::clamp<int64_t>(action.data["RUBIES"].ToLong(), 0, pending);
    AddAmount(call.database, call.player, PENDING_RUBIES, -claimed);
    AddAmount(call.database, call.player, "RUBIES", claimed);
    return {};
}

// The "store" verb carries the war's id and confirms its loot; any other verb is taken as a claim
// of rubies.
Reply ClaimLoot(Call& call, const Action& action) {
    return action.verb == "store" ? ConfirmLoot(call, action.Id()) : ClaimRubies(call, action);
}

const SyncParts WAR_LOOT_PARTS = {ListWaitingLoot};
const ActionTable WAR_LOOT_ACTIONS = {{"warLootClaim", ClaimLoot}};

}  // namespace

// Gives a null value if the side has no row.
JsonValue ReadSideData(Database& database, const War& war, int side) {
    auto rows = database.Query("SELECT data FROM war_sides WHERE war = ? AND side = ?", war.id, side);
    return rows.Next() ? FromJson(rows.Text(0)) : JsonValue();
}

// All four resources start at 0, so callers find each of them even for a player who never
// attacked. The amounts are those of the records, bonuses included.
JsonValue SumOfLoot(const std::vector<WarAttack>& attacks, int64_t attacker) {
    JsonValue sum = JsonValue::MakeMap({{"GOLD", 0}, {"FOOD", 0}, {"OIL", 0}, {"RUBIES", 0}});
    const auto add = [&sum](const char* resource, const JsonValue& amount) {
        sum.Set(resource, sum[resource].ToLong() + amount.ToLong());
    };
    for (const WarAttack& attack : attacks) {
        if (attack.attacker != attacker) continue;
        for (const auto& [resource, key] : STOLEN_KEYS) add(resource, attack.record[key]);
        add("RUBIES", attack.record["rubiesStolen"]);
    }
    return sum;
}

// Adds the loot still waiting to what the saved building holds, so that loot settled but not yet
// stored isn't missing from the sum. Rubies aren't part of it.
JsonValue ReadStockOfPost(Database& database, int64_t player) {
    JsonValue stock = JsonValue::MakeMap();
    const auto add = [&stock](const JsonValue& amounts) {
        for (const auto& [resource, key] : STOLEN_KEYS)
            stock.Set(resource, stock[resource].ToLong() + amounts[resource].ToLong());
    };
    // The json_valid test is there because json_extract raises an error on text that isn't JSON,
    // which would fail the whole query.
    auto posts = database.Query(
        "SELECT data FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') = "
        "'command_post'",
        player);
    while (posts.Next()) {
        const JsonValue post = FromJson(posts.Text(0));
        for (const JsonValue& component : post["components"].Items()) add(component["data"]["statsHelper"]);
    }
    auto waiting = database.Query("SELECT loot FROM war_loot WHERE player = ?", player);
    while (waiting.Next()) add(FromJson(waiting.Text(0)));
    return stock;
}

// Two bonuses apply to all three resources and one more to each alone: 10 percent in general and 5
// for gold give 15 for gold and 10 for the others.
JsonValue ListLootBonuses(Call& call, int64_t player) {
    using enum game::TagEnum;
    const int32_t ofAll =
        BonusOf(call, player, STEALING_BONUS) + BonusOf(call, player, alliance_perk_war_food_gold_oil);
    return JsonValue::MakeMap({{"warLootGoldBonusPercentage", ofAll + BonusOf(call, player, war_profits_gold_bonus)},
                               {"warLootFoodBonusPercentage", ofAll + BonusOf(call, player, war_profits_food_bonus)},
                               {"warLootOilBonusPercentage", ofAll + BonusOf(call, player, war_profits_oil_bonus)}});
}

void FinishWarAttack(Call& call, const War& war, const WarAttack& attack, const JsonValue& looted) {
    // Both bases are read anew, because earlier attacks may have changed the loot and the beaten
    // mark since the caller read its own copies.
    const WarBase attacker = ReadBase(call.database, war, attack.attacker);
    const WarBase base = ReadBase(call.database, war, attack.defender);
    // TakeLoot changes this copy, which is then stored. The caller's attack keeps the amounts it
    // came with.
    JsonValue record = attack.record;
    TakeLoot(call, attack.attacker, base, looted, record);
    call.database.Run("UPDATE war_attacks SET record = ? WHERE id = ?", ToJson(record), attack.id);
    // Only the first attack with a star pays experience for a base; later ones still take loot.
    if (attack.Stars() > 0 && !base.isBeaten) PayForBase(call, war, attacker, base);
}

WarBonuses BonusesOf(const std::vector<WarBase>& bases, const WarScore& score, int side) {
    const WarRules& rules = WarRules::Get();
    const int32_t most = MostStarsOf(bases, side);
    // Compares whole numbers instead of fractions. Against 10 enemies, with 50 stars to get, 20
    // stars reach the first bonus (100 >= 100) and 30 the second (150 >= 150). A side that reaches
    // the second gets both.
    WarBonuses bonuses{score.stars * 5 >= most * 2, score.stars * 5 >= most * 3};
    for (const WarBase& base : bases)
        if (base.side == side) bonuses.xp += base.xp;
    bonuses.xp +=
        (bonuses.hasFortyPercent ? rules.fortyPercentXp : 0) + (bonuses.hasSixtyPercent ? rules.sixtyPercentXp : 0);
    return bonuses;
}

// Stars decide, then damage, then the shorter time, which is negated so that less ranks higher.
// With equal stars, 92 percent beats 90 whatever the times. Sides equal in all three tie, and the
// result is -1.
int64_t WinnerOf(const War& war, const std::array<WarScore, 2>& scores) {
    const auto rank = [](const WarScore& score) { return std::tuple(score.stars, score.damage, -score.seconds); };
    if (rank(scores[0]) == rank(scores[1])) return -1;
    return war.alliances[rank(scores[0]) > rank(scores[1]) ? 0 : 1];
}

void SettleWar(Call& call, const War& war) {
    const std::vector<WarBase> bases = ReadBases(call.database, war);
    const std::vector<WarAttack> attacks = ReadAttacks(call.database, war);
    const std::array scores{ScoreOf(bases, attacks, 0), ScoreOf(bases, attacks, 1)};
    const int64_t winner = WinnerOf(war, scores);
    // The comparisons serve as indexes 0 and 1. If the second alliance wins, the winner's score is
    // scores[1] and the loser's scores[0]. In a tie both sides have the same stars, so it doesn't
    // matter which is read.
    JsonValue summary = JsonValue::MakeMap({{"warEndTimeMS", war.end * 1000},
                                            {"winnerAllianceId", winner},
                                            {"winnerScore", scores[winner == war.alliances[1]].stars},
                                            {"loserScore", scores[winner != war.alliances[1]].stars}});
    for (const int side : {0, 1}) {
        const int64_t alliance = war.alliances[static_cast<size_t>(side)];
        JsonValue data = ReadSideData(call.database, war, side);
        const WarBonuses bonuses = BonusesOf(bases, scores[static_cast<size_t>(side)], side);
        const int64_t won = winner == alliance ? WarRules::Get().winXp : 0;
        int64_t territories = 0;  // paid when each base fell
        for (const WarBase& base : bases) territories += base.side == side ? base.xp : 0;
        // PayForBase has already paid for the bases. If the bonuses come to 900, with 500 of that
        // for bases, and winning gives 200, then 600 are paid now while XPEarned below says 1100.
        AddAllianceXp(call, alliance, bonuses.xp - territories + won);
        // The side's data holds an amount for each outcome, and only the one that came true is
        // applied and replaced.
        const char* key = winner == -1 ? "GloryDeltaDraw" : winner == alliance ? "GloryDeltaWin" : "GloryDeltaLoss";
        const int64_t sign = winner == -1 || winner == alliance ? 1 : -1;
        const int64_t change =
            ChangeGlory(call.database, alliance, sign * data[key].ToLong(), WarRules::Get().leastGlory);
        // Stores the change that ChangeGlory reports, which takes the lower limit as an argument,
        // rather than the amount planned.
        data.Set(key, sign * change);  // a loss travels without its sign
        data.Set("XPEarned", bonuses.xp + won);
        call.database.Run("UPDATE war_sides SET data = ? WHERE war = ? AND side = ?", ToJson(data), war.id, side);
        // Only after the side's row is written, so the row keeps this entry and just the summary
        // goes without it.
        data.Remove("LawData");
        const std::string prefix = "alliance" + std::to_string(side + 1);
        summary.Set(prefix + "Id", alliance);
        for (const auto& [name, value] : data.Entries()) summary.Set(prefix + name, value);
    }
    JsonValue participants = JsonValue::MakeList();
    for (const WarBase& base : bases) {
        // Rivals take part in the scores but are paid nothing.
        if (!IsRival(call.database, base.player))
            PayParticipant(call, war, base, attacks, AttacksOfEach(bases), winner);
        if (base.side == 0) participants.Append(base.player);
    }
    summary.Set("alliance_1_war_data", std::move(participants));
    call.database.Run("INSERT INTO war_summaries VALUES (?, ?)", war.id, ToJson(summary));
    // From here on AdvanceWars no longer picks the war, and GiveTroop no longer accepts promises
    // for it.
    call.database.Run("UPDATE wars SET settled = 1 WHERE id = ?", war.id);
}

// Summaries exist for settled wars only, so a running war doesn't appear. The newest come first.
// Each entry is a text whose "war_data" is a text again, so readers have to parse twice.
JsonValue ReadWarHistory(Database& database, int64_t alliance) {
    JsonValue wars = JsonValue::MakeList();
    auto rows = database.Query(
        "SELECT war_summaries.data FROM war_summaries JOIN war_sides USING (war) WHERE alliance = ? ORDER BY war DESC "
        "LIMIT ?",
        alliance, SHOWN_WARS);
    while (rows.Next()) wars.Append(ToJson(JsonValue::MakeMap({{"war_data", rows.Text(0)}})));
    return wars;
}

}  // namespace gameserver
