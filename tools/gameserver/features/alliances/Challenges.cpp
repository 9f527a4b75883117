/*
 * Stores a copy of a player's city beside an entry in the alliance's chat, and lets the other
 * members fetch and attack that copy. The attacks stay in the battles table, and are matched to a
 * challenge by its owner and its creation time. CreateChallenge writes the row that the other
 * functions read, and RefuseAttack guards the way to the stored city. The chat calls
 * RefreshChallenges before it reads new messages, so that entries with new results get new
 * numbers, and AddChallengeState fills in the results for one reader.
 */
#include "features/alliances/Challenges.h"

#include <optional>

#include "core/io/UtilEncoding.h"
#include "core/text/Utf8.h"
#include "engine/ControlCharacters.h"
#include "features/Sync.h"
#include "features/alliances/AllianceChat.h"
#include "features/alliances/Alliances.h"
#include "features/alliances/Laws.h"
#include "features/attacks/AttackHistory.h"
#include "features/progression/Museum.h"
#include "features/progression/University.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

// Message: the entry's number in the chat. Told: the number of settled battles that the entry has reported.
const Schema CHALLENGES_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS challenges (
    player INTEGER PRIMARY KEY REFERENCES players, alliance INTEGER NOT NULL, message INTEGER NOT NULL,
    created INTEGER NOT NULL, told INTEGER NOT NULL DEFAULT 0, model TEXT NOT NULL, objects TEXT NOT NULL);
)"};

// In UTF-16 units, so a character beyond the basic plane, such as an emoji, counts as two.
constexpr size_t LONGEST_CHALLENGE = 200;
constexpr int32_t MOST_LAYOUTS = 10;

// One row for each attacker, with the first settled battle. A challenge that replaces another
// starts without attacks, because its creation time is later.
constexpr const char* ATTACKS_ON_CHALLENGE =
    "SELECT min(battles.id), attacker FROM battles JOIN challenges ON defender = player WHERE player = ? AND settled "
    "AND NOT ranked AND started >= created GROUP BY attacker";

// Everything that can be refused is checked before the first change, so a declined request leaves
// the former challenge as it was.
Reply CreateChallenge(Call& call) {
    Database& database = call.database;
    const int64_t alliance = MembershipOf(database, call.player).alliance;
    const std::string text =
        engine::ReplaceControlCharacters(game::Util::Base64Decode(call.body["message"].ToText()), ' ');
    const int32_t layout = call.body["layoutIndex"].ToInt(-1);
    if (alliance == -1) return {Status::NOT_IN_ALLIANCE, {}, "in no alliance", false};
    if (layout < 0 || layout >= MOST_LAYOUTS || game::ToUtf16(text).size() > LONGEST_CHALLENGE)
        return Reply::Decline("no such layout, or too long a text");
    auto city = database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", call.player);
    if (!city.Next()) return Reply::Decline("no city");
    // Must come before PostToChat: it goes by player and type, and would take the new entry away
    // too.
    DeleteFromChat(database, call.player, "CHALLENGE_BASE_ENTRY");
    const int64_t message =
        PostToChat(call, alliance, call.player, "CHALLENGE_BASE_ENTRY", text,
                   JsonValue::MakeMap({{"layoutIndex", layout},
                                       {"isWorldWarLayout", call.body["isWorldWarLayout"].ToBool()},
                                       {"replayVersion", call.body["replayVersion"].ToText().substr(0, 16)},
                                       {"challengeEndTimeSec", call.Seconds() + DAY_SECONDS}}));
    // The player is the primary key, so the former challenge is replaced. Told isn't listed and
    // goes back to 0, as the new challenge has reported nothing yet.
    database.Run(
        "INSERT OR REPLACE INTO challenges (player, alliance, message, created, model, objects) "
        "VALUES (?, ?, ?, ?, ?, ?)",
        call.player, alliance, message, call.Seconds(), game::ContentType::PackAsBase64(city.Text(0)),
        game::ContentType::PackAsBase64(LeaveOutUnits(ReadObjects(database, call.player))));
    return {};
}

// In the caller's own alliance.
std::optional<Reply> RefuseAttack(Call& call, int64_t challenger) {
    // Finds no row for a player's own challenge either, so nobody attacks their own copy.
    auto rows = call.database.Query("SELECT created, alliance FROM challenges WHERE player = ? AND player <> ?",
                                    challenger, call.player);
    // A caller in no alliance has -1 here, which matches no row, since CreateChallenge refuses
    // such players.
    if (!rows.Next() || rows.Number(1) != MembershipOf(call.database, call.player).alliance)
        return Reply::Decline("no such challenge");
    // With a day of 86400 seconds, a challenge created at 1000 can be attacked until 87399, and is
    // over at 87400.
    if (call.Seconds() - rows.Number(0) >= DAY_SECONDS) return Reply::Decline("the challenge is over");
    // The countdown starts a battle although the attacker may only look, which doesn't count.
    const bool hasAttacked =
        call.database
            .Query(
                "SELECT 1 FROM battles WHERE attacker = ? AND defender = ? AND NOT ranked AND started >= ? AND "
                "(settled OR EXISTS (SELECT 1 FROM battle_events WHERE battle = id AND "
                "coalesce(data ->> '$.troop', data ->> '$.tactic') IS NOT NULL))",
                call.player, challenger, rows.Number(0))
            .Next();
    return hasAttacked ? std::optional(Reply::Decline("has attacked already")) : std::nullopt;
}

// Passes the same check as an attack, so a member who has used their one attack can't load the
// city again.
Reply GetChallengedCity(Call& call) {
    if (auto refusal = RefuseAttack(call, call.Part(0))) return *refusal;
    auto rows = call.database.Query("SELECT model, objects FROM challenges WHERE player = ?", call.Part(0));
    rows.Next();
    // University and museum are read as they are now, unlike the model and the objects, which are
    // as old as the challenge.
    const JsonValue progress = JsonValue::MakeMap(
        {{"university", ReadUniversity(call, call.Part(0))}, {"museum", ToJson(DescribeMuseum(call, call.Part(0)))}});
    return {.data = JsonValue::MakeMap(
                {{"model", rows.Text(0)},
                 {"object", rows.Text(1)},
                 {"server_model", game::ContentType::PackAsBase64(ToJson(progress))},
                 {"alliance_laws", ListLaws(call.database, MembershipOf(call.database, call.player).alliance)}})};
}

Reply ListAttacks(Call& call) {
    const int64_t challenger = call.body["userId"].ToLong(-1);
    const Membership own = MembershipOf(call.database, call.player);
    // IsIn comes first, because two players without an alliance both have -1 and would seem to
    // share one.
    if (!own.IsIn() || MembershipOf(call.database, challenger).alliance != own.alliance)
        return {Status::NOT_IN_ALLIANCE, {}, "not in the same alliance", false};
    JsonValue attacks = JsonValue::MakeList();
    auto rows = call.database.Query(ATTACKS_ON_CHALLENGE, challenger);
    while (rows.Next()) attacks.Append(DescribeBattle(call, rows.Number(0)));
    return {.data = JsonValue::MakeMap({{"attacks", std::move(attacks)}})};
}

// Without the row, RefuseAttack declines further attacks on the player who left, and
// RefreshChallenges no longer considers the entry.
void EndChallengeOfLeaver(Call& call, int64_t player, int64_t) {
    call.database.Run("DELETE FROM challenges WHERE player = ?", player);
}

const LeaveHooks CHALLENGE_LEAVE_HOOKS = {EndChallengeOfLeaver};
const RouteTable CHALLENGE_ROUTES = {
    {"POST", "challengeBase/create", CreateChallenge, Effect::Changes},
    {"POST", "challengeBase/attackResults", ListAttacks},
    {"GET", "cities/{}/challenge/{}", GetChallengedCity},
};

}  // namespace

// Sets nothing when there are no settled attacks. The query has one row for each attacker, so the
// summary is written at most once.
void AddChallengeState(Call& call, int64_t challenger, int64_t reader, JsonValue& message) {
    auto rows = call.database.Query(ATTACKS_ON_CHALLENGE, challenger);
    while (rows.Next()) {
        message.Set("attackOccurred", true);
        // Other members' battles raise the flag above, but their results aren't shown to this
        // reader.
        if (rows.Number(1) != reader) continue;
        const JsonValue record = DescribeBattle(call, rows.Number(0))["metadata"]["ahd"];
        message.Set("attackSummary", ToJson(JsonValue::MakeMap({{"userId", reader},
                                                                {"userName", record["attackerName"]},
                                                                {"damage", record["damage"].ToText()},
                                                                {"stars", record["stars"]},
                                                                {"battleDurationSec", record["attackLength"]}})));
    }
}

// Compares the number of different attackers with told: at told 1 and two attackers the entry
// comes up and told becomes 2, and the next call leaves it alone. A second battle by the same
// attacker changes nothing.
void RefreshChallenges(Call& call, int64_t alliance) {
    std::vector<std::pair<int64_t, int64_t>> changed;  // players, and how many attacks there are
    {
        // The rows are collected and the query is closed before the loop below, which changes the
        // told column that the query reads.
        auto rows = call.database.Query(
            "SELECT player, count(DISTINCT attacker) FROM challenges JOIN battles ON defender = player "
            "WHERE alliance = ? AND settled AND NOT ranked AND started >= created "
            "GROUP BY player HAVING count(DISTINCT attacker) > told",
            alliance);
        while (rows.Next()) changed.emplace_back(rows.Number(0), rows.Number(1));
    }
    for (const auto& [player, count] : changed) {
        const ChatEntry entry = FindInChat(call.database, alliance, player, "CHALLENGE_BASE_ENTRY");
        if (!entry) continue;
        // The new number is higher than what readers have seen, which makes Fetch send the entry
        // again.
        const int64_t number = BringUpInChat(call.database, entry.number);
        call.database.Run("UPDATE challenges SET told = ?, message = ? WHERE player = ?", count, number, player);
    }
}

}  // namespace gameserver
