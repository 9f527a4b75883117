/*
 * Keeps each player's invitation code, the link from a recruited friend to the recruiter, and the
 * rewards the recruiter has claimed for that friend. The sync part sends the player their code and
 * friends. One route lets a new player enter somebody's code, which creates the link, and the
 * other lets the recruiter claim a reward once the friend reaches an age. Both routes check their
 * conditions before they write, and a friend's claims decide whether they still take up one of the
 * recruiter's places.
 */
#include <algorithm>
#include <pugixml.hpp>

#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"

// Who has brought whom into the game, and the rewards for it; docs/protocol/leagues.md.
namespace gameserver {
namespace {

// The keys carry the rules: a player has one code and at most one recruiter, and each age can be
// claimed once per friend. In recruit_claims, player is the recruited friend, not the one who
// claims.
const Schema RECRUITS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS recruit_codes (player INTEGER PRIMARY KEY REFERENCES players, code TEXT NOT NULL UNIQUE);
CREATE TABLE IF NOT EXISTS recruits (
    player INTEGER PRIMARY KEY REFERENCES players, recruiter INTEGER NOT NULL REFERENCES players);
CREATE TABLE IF NOT EXISTS recruit_claims (
    player INTEGER NOT NULL REFERENCES recruits, age INTEGER NOT NULL, PRIMARY KEY (player, age)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS recruits_by_recruiter ON recruits (recruiter);
)"};

constexpr int64_t MILLISECONDS = 1000;

struct RecruitRules {
    int32_t most, firstAge, lastAge, days;
    std::string lootTable;

    // Both ends count: ages 5 to 8 make 4.
    int32_t AgeCount() const { return lastAge - firstAge + 1; }
};

// Parsed at the first call and kept until the process ends. A missing attribute reads as 0 or as
// empty text.
const RecruitRules& Recruiting() {
    static const RecruitRules s_rules = [] {
        pugi::xml_document document;
        document.load_buffer(RecruitFriendXml().data(), RecruitFriendXml().size());
        const pugi::xml_node node = document.child("recruitFriend");
        return RecruitRules{.most = node.attribute("maxFriend").as_int(),
                            .firstAge = node.attribute("rewardStartAge").as_int(),
                            .lastAge = node.attribute("rewardEndAge").as_int(),
                            .days = node.attribute("minDays").as_int(),
                            .lootTable = node.attribute("lootTable").value()};
    }();
    return s_rules;
}

// Without letters that look like digits. A number that is taken is drawn again.
std::string ReadCode(Call& call, int64_t player) {
    constexpr std::string_view LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    constexpr int LENGTH = 8;
    // The insert does nothing if the code is taken, so the next pass finds no row and draws again.
    // After a successful insert, the next pass reads the code back and returns it.
    for (;;) {
        auto rows = call.database.Query("SELECT code FROM recruit_codes WHERE player = ?", player);
        if (rows.Next()) return rows.Text(0);
        std::string code;
        // DrawShare has to stay below 1, or the index would pass the last of the 32 letters. A
        // share of 0.5 gives index 16, an S.
        for (int i = 0; i < LENGTH; ++i)
            code += LETTERS[static_cast<size_t>(DrawShare() * static_cast<double>(LETTERS.size()))];
        call.database.Run("INSERT OR IGNORE INTO recruit_codes (player, code) VALUES (?, ?)", player, code);
    }
}

// 0 stands for no recruiter.
int64_t RecruiterOf(Call& call, int64_t player) {
    auto rows = call.database.Query("SELECT recruiter FROM recruits WHERE player = ?", player);
    return rows.Next() ? rows.Number(0) : 0;
}

// Whole days, rounded down: a day and 23 hours count as 1.
int64_t DaysSinceStart(Call& call, int64_t player) {
    auto rows = call.database.Query("SELECT created FROM players WHERE id = ?", player);
    return rows.Next() ? (call.now - rows.Number(0)) / (DAY_SECONDS * MILLISECONDS) : 0;
}

bool IsClaimed(Call& call, int64_t recruit, int32_t age) {
    return call.database.Query("SELECT 1 FROM recruit_claims WHERE player = ? AND age = ?", recruit, age).Next();
}

// By the recruiter's age, and the one that the friend has to reach.
JsonValue FindReward(Call& call, int64_t recruiter, int32_t age) {
    const JsonValue& rewards = Rules()["lootTables"][Recruiting().lootTable]["guaranteed"];
    // The list is flat, with one block of AgeCount() rewards for each age of the recruiter. With
    // ages 5 to 8, a recruiter of age 7 and a friend's age 6 give 2 * 4 + 6 - 5 = 9. A recruiter
    // below the first age uses the first block.
    const int32_t row = std::max(0, ReadAge(call, recruiter) - Recruiting().firstAge);
    return rewards[row * Recruiting().AgeCount() + age - Recruiting().firstAge];
}

// Friends whose rewards are all claimed make room for others.
std::vector<int64_t> RecruitsOf(Call& call, int64_t player) {
    std::vector<int64_t> recruits;
    // The player column is the table's rowid, so the order is by the friends' ids, not by when
    // they were recruited.
    auto rows = call.database.Query(
        "SELECT player FROM recruits WHERE recruiter = ? AND "
        "(SELECT count(*) FROM recruit_claims WHERE recruit_claims.player = recruits.player) < ? ORDER BY rowid",
        player, Recruiting().AgeCount());
    while (rows.Next()) recruits.push_back(rows.Number(0));
    return recruits;
}

JsonValue DescribeRecruit(Call& call, int64_t recruiter, int64_t recruit) {
    JsonValue rewards = JsonValue::MakeList();
    // Rewards follow the recruiter's present age, so unclaimed ones can change between two syncs.
    for (int32_t age = Recruiting().firstAge; age <= Recruiting().lastAge; ++age) {
        JsonValue item = FindReward(call, recruiter, age);
        if (const std::string box = PayloadOf(item["tag"].ToText()); !box.empty()) item.Set("jsonPayload", box);
        rewards.Append(JsonValue::MakeMap(
            {{"claimed", IsClaimed(call, recruit, age)}, {"unlockedAtAge", age}, {"lootItem", std::move(item)}}));
    }
    auto rows = call.database.Query("SELECT name FROM players WHERE id = ?", recruit);
    return JsonValue::MakeMap({{"userID", recruit},
                               {"name", rows.Next() ? rows.Text(0) : ""},
                               {"age", ReadAge(call, recruit)},
                               {"rewards", std::move(rewards)}});
}

void AddRecruits(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    JsonValue recruits = JsonValue::MakeList();
    for (const int64_t recruit : RecruitsOf(call, player)) recruits.Append(DescribeRecruit(call, player, recruit));
    // The same count of days that AcceptCode holds against the limit.
    data.Set("cohortAge", DaysSinceStart(call, player));
    data.Set("recruitAFriend",
             JsonValue::MakeMap(
                 {{"recruitToken", ReadCode(call, player)},
                  {"recruitAFriendModel", JsonValue::MakeMap({{"recruitedByUserID", RecruiterOf(call, player)},
                                                              {"recruits", std::move(recruits)}})}}));
}

Reply AcceptCode(Call& call) {
    auto rows =
        call.database.Query("SELECT player FROM recruit_codes WHERE code = upper(trim(?))", call.body["code"].ToText());
    // An unknown code is treated like the player's own, so that one check declines both.
    const int64_t recruiter = rows.Next() ? rows.Number(0) : call.player;
    if (recruiter == call.player) return Reply::Decline("nobody else's code");
    if (RecruiterOf(call, call.player) != 0) return Reply::Decline("recruited already");
    // With a limit of 7 days, a player can still enter a code on 6 full days, but not on 7.
    if (DaysSinceStart(call, call.player) >= Recruiting().days) return Reply::Decline("too late");
    // Only friends with rewards left to claim count here, so a recruiter can have more than this
    // number over time.
    if (std::ssize(RecruitsOf(call, recruiter)) >= Recruiting().most) return Reply::Decline("the friend has no room");
    call.database.Run("INSERT INTO recruits (player, recruiter) VALUES (?, ?)", call.player, recruiter);
    return {};
}

Reply ClaimReward(Call& call) {
    const int64_t recruit = call.body["recruitId"].ToLong();
    const int32_t age = call.body["age"].ToInt();
    // The caller is the recruiter. A player without a recruiter yields 0 and is declined here too.
    if (RecruiterOf(call, recruit) != call.player) return Reply::Decline("no friend of the player's");
    // The range check also protects FindReward, where an age outside it would pick a reward from
    // another block or none at all.
    if (age < Recruiting().firstAge || age > Recruiting().lastAge || age > ReadAge(call, recruit))
        return Reply::Decline("not reached");
    if (IsClaimed(call, recruit, age)) return Reply::Decline("claimed already");
    // The row marks this age as used. The one for the last open age also frees the friend's place
    // in RecruitsOf.
    call.database.Run("INSERT INTO recruit_claims (player, age) VALUES (?, ?)", recruit, age);
    JsonValue items = JsonValue::MakeList();
    items.Append(FindReward(call, call.player, age));
    GrantLoot(call, items);
    return {};
}

const SyncParts RECRUIT_SYNC_PARTS = {AddRecruits};
const RouteTable RECRUIT_ROUTES = {
    {"POST", "recruit/accept", AcceptCode, Effect::Deferrable},
    {"POST", "recruit/claim", ClaimReward, Effect::Deferrable},
};

}  // namespace
}  // namespace gameserver
