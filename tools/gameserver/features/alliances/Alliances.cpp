/*
 * Creates and edits alliances, lists them for players who look for one, and moves players in and
 * out. Routes for members start with RefuseStranger, while joining and being accepted share
 * RefuseJoining. The moves themselves go through EnterAlliance and ExitAlliance, which keep the
 * player's row, the standing, open requests to join and the leave hooks in step. DescribeAlliance
 * builds the record that replies, lists and the sync send. EnsureAlliances puts the rivals'
 * alliances in place and runs before anything that lets a player look for one.
 */
#include "features/alliances/Alliances.h"

#include <algorithm>
#include <pugixml.hpp>

#include "core/io/UtilEncoding.h"
#include "core/text/Utf8.h"
#include "engine/ControlCharacters.h"
#include "features/Batch.h"
#include "features/GlobalSettings.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/alliances/AllianceChat.h"
#include "features/attacks/Rivals.h"
#include "player/client/PlayerLevels.h"

// Founding, finding, joining and leaving. Ranks are in AllianceRanks.cpp.
namespace gameserver {
namespace {

// alliance_standing has a row for everybody who has ever been in an alliance. The present alliance is in
// players.alliance, and the donations are counted anew in each.
const Schema ALLIANCES_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS alliances (
    id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL, crest INTEGER NOT NULL, motto TEXT NOT NULL,
    description TEXT NOT NULL, privacy TEXT NOT NULL, rating_requirement INTEGER NOT NULL, language TEXT NOT NULL,
    clean INTEGER NOT NULL DEFAULT 1, xp INTEGER NOT NULL DEFAULT 0, glory INTEGER NOT NULL DEFAULT 0);
CREATE TABLE IF NOT EXISTS alliance_standing (
    player INTEGER PRIMARY KEY REFERENCES players, rank INTEGER NOT NULL, joined INTEGER NOT NULL,
    given INTEGER NOT NULL DEFAULT 0, received INTEGER NOT NULL DEFAULT 0,
    lifetime_given INTEGER NOT NULL DEFAULT 0, lifetime_received INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS players_by_alliance ON players (alliance);
)"};

constexpr int MOST_FOUND = 50;
constexpr const char* INVITED_ON = "allianceInvitation";  // the kind of the record of the last day, counted from 1970

const JsonValue& AllianceRules() {
    return Rules()["alliances"];
}

// The limit is the name of a rule, not a number. Lengths are in UTF-16 units, so most emoji count
// as two.
bool FitsLength(const std::string& text, const char* limit) {
    return game::ToUtf16(text).size() <= static_cast<size_t>(AllianceRules()[limit].ToInt());
}

// --- levels

struct Progress {
    // An alliance without any points is at level 1, not 0.
    int32_t level = 1;
    double percent = 0;  // of the way to the next
};

// Works out the level from the total, as only the points are stored. If the table asked for 0, 100
// and 250, then 180 points would pay 100 for level 2, and the 80 left would be 32 percent of the
// 250 for level 3.
Progress ProgressOf(int64_t xp) {
    // Parsed at the first call and kept for the life of the server.
    static const std::vector<int64_t> s_needed = [] {
        std::vector<int64_t> needed;
        pugi::xml_document document;
        document.load_buffer(AllianceLevelsXml().data(), AllianceLevelsXml().size());
        for (const pugi::xml_node level : document.child("allianceLevels").children("allianceLevel"))
            needed.push_back(level.attribute("xpNeeded").as_llong());
        return needed;
    }();
    Progress progress;
    // Starts at 1 because the first entry belongs to level 1, which costs nothing here. Past the
    // last entry the loop runs out: the level is then the number of entries, and the percentage
    // stays 0.
    for (size_t next = 1; next < s_needed.size(); ++next) {
        if (xp < s_needed[next]) {
            progress.percent = 100.0 * static_cast<double>(xp) / static_cast<double>(s_needed[next]);
            break;
        }
        // Each entry is the price of one level, not a running total, so what was paid is taken off
        // before the next comparison.
        xp -= s_needed[next];
        ++progress.level;
    }
    return progress;
}

// --- what a client sends of an alliance

struct Settings {
    std::string name, motto, description, privacy, language;
    int64_t crest = 0, ratingRequirement = 0;
    // StoreFounded doesn't set this, so the rivals' alliances count as clean.
    bool isClean = true;
};

// All or nothing: one bad field gives none, and nothing is cut to fit. Callers can store the
// result as it is.
std::optional<Settings> ReadSettings(const JsonValue& data) {
    constexpr std::string_view PRIVACIES[] = {"PUBLIC", "PRIVATE", "CLOSED"};
    constexpr size_t LONGEST_LANGUAGE = 64;
    // For texts of a single line: line breaks become spaces too. The description is read
    // separately below because it may keep them.
    const auto readLine = [&data](const char* base64Key, const char* key) {
        return engine::ReplaceControlCharacters(game::Util::RetrieveAllianceText(data, base64Key, key), ' ');
    };
    // A missing crest or requirement becomes -1, which the checks below refuse. A missing "clean"
    // counts as true.
    Settings settings{.name = readLine("clanName64", "clanName"),
                      .motto = readLine("motto64", "motto"),
                      .description = engine::ReplaceControlCharacters(
                          game::Util::RetrieveAllianceText(data, "desc64", "desc"), ' ', "\n"),
                      .privacy = data["privacy"].ToText(),
                      .language = data["language"].ToText(),
                      .crest = data["crest"].ToLong(-1),
                      .ratingRequirement = data["ratingRequirement"].ToLong(-1),
                      .isClean = data["clean"].ToBool(true)};
    // A name of nothing but white space is refused. The crest has to stay below its setting, while
    // the rating requirement may equal its own: with 30 and 5000, crests 0 to 29 and requirements
    // 0 to 5000 pass.
    const bool isGood = settings.name.find_first_not_of(" \t\r\n") != std::string::npos &&
                        FitsLength(settings.name, "nameLength") && FitsLength(settings.motto, "mottoLength") &&
                        FitsLength(settings.description, "descriptionLength") &&
                        settings.language.size() <= LONGEST_LANGUAGE && settings.crest >= 0 &&
                        settings.crest < GlobalSettings::Number("allianceCrestID") && settings.ratingRequirement >= 0 &&
                        settings.ratingRequirement <= GlobalSettings::Number("MaxRatingReq") &&
                        std::ranges::count(PRIVACIES, settings.privacy) > 0;
    return isGood ? std::optional(std::move(settings)) : std::nullopt;
}

// Stores without checking, so the settings must come from ReadSettings or the server's own rules.
// Points and glory start at the table's default of 0.
int64_t Store(Database& database, const Settings& settings) {
    database.Run(
        "INSERT INTO alliances (name, crest, motto, description, privacy, rating_requirement, language, clean) "
        "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
        settings.name, settings.crest, settings.motto, settings.description, settings.privacy,
        settings.ratingRequirement, settings.language, settings.isClean);
    return database.LastId();
}

JsonValue WithAlliance(JsonValue alliance) {
    return JsonValue::MakeMap({{"alliance", std::move(alliance)}});
}

// --- founding: an action of a batch, so that the price goes along in the city's save

Reply FoundAlliance(Call& call, const Action& action) {
    // Checked before anything is stored, so that a refusal leaves no alliance without members
    // behind.
    if (MembershipOf(call.database, call.player).IsIn()) return Reply::Decline("in another one");
    const auto settings = ReadSettings(action.data["allianceFounding"]);
    if (!settings) return Reply::Decline("no such settings");
    const int64_t alliance = Store(call.database, *settings);
    EnterAlliance(call, call.player, alliance, AllianceRank::LEADER);
    // Described after the founder has entered, so that the record already has one member and a
    // leader.
    return {.data = WithAlliance(DescribeAlliance(call, alliance))};
}

Reply ChangeAlliance(Call& call) {
    if (auto refusal = RefuseStranger(call, AllianceRank::LEADER)) return *refusal;
    // All the settings are overwritten, so the client has to send the full set even to change one;
    // without a crest, for example, the change is declined.
    const auto settings = ReadSettings(call.body);
    if (!settings) return Reply::Decline("no such settings");
    call.database.Run(
        "UPDATE alliances SET name = ?, crest = ?, motto = ?, description = ?, privacy = ?, rating_requirement = ?, "
        "language = ?, clean = ? WHERE id = ?",
        settings->name, settings->crest, settings->motto, settings->description, settings->privacy,
        settings->ratingRequirement, settings->language, settings->isClean, call.Part(0));
    return {.data = WithAlliance(DescribeAlliance(call, call.Part(0)))};
}

// --- finding

// The server's own rivals never log in. They look as if they had, some time in the last day.
int64_t LastSeen(const Call& call, int64_t player, int64_t lastSync) {
    // The step spreads neighbouring ids over the day. Player 10 gets 79,190 seconds, just under 22
    // hours ago; player 11 gets 87,109 less a day of 86,400, which is 709 seconds, about 12
    // minutes ago. The distance is taken from the present, so it stays the same at each look.
    constexpr int64_t DAY = 24 * 3600 * 1000, STEP = 7919 * 1000;
    return lastSync > 0 ? lastSync : call.now - player * STEP % DAY;
}

JsonValue DescribeMembers(Call& call, int64_t alliance) {
    JsonValue members = JsonValue::MakeList();
    // The LEFT JOIN keeps members who have no saved model. The json_valid checks put an empty
    // object in place of missing or broken data, as ->> would otherwise fail the whole query on
    // malformed JSON. Columns are read by position below.
    auto rows = call.database.Query(
        "SELECT players.id, players.name, rating, last_sync, rank, given, received, lifetime_given, lifetime_received, "
        "iif(json_valid(data), data, '{}') ->> '$.m_playerLevel', iif(json_valid(data), data, '{}') ->> "
        "'$.attribs.AGE', "
        "iif(json_valid(data), data, '{}') ->> '$.attribs.nation' "
        "FROM players JOIN alliance_standing ON alliance_standing.player = players.id "
        "LEFT JOIN blobs ON blobs.player = players.id AND type = 'model' "
        "WHERE alliance = ? ORDER BY rank DESC, joined, players.id",
        alliance);
    while (rows.Next()) {
        // A stored number that is no rank shows as ALLY instead of failing the list.
        const auto rank = game::ToAllianceRank(static_cast<int32_t>(rows.Number(4))).value_or(AllianceRank::ALLY);
        // The two numbers at the end have different sources: "xp" is worked out from the stored
        // player level, and "level" is the AGE attribute, at least 1 even without a model.
        JsonValue member = JsonValue::MakeMap({{"userId", rows.Text(0)},
                                               {"name", rows.Text(1)},
                                               {"rating", rows.Number(2)},
                                               {"lastSyncTime", LastSeen(call, rows.Number(0), rows.Number(3))},
                                               {"rank", game::ToText(rank)},
                                               {"assistGiven", rows.Number(5)},
                                               {"assistReceived", rows.Number(6)},
                                               {"lifetimeAssistGiven", rows.Number(7)},
                                               {"lifetimeAssistReceived", rows.Number(8)},
                                               {"xp", game::PlayerLevels::GetTotalXPForStoredLevel(rows.Number(9))},
                                               {"level", std::max<int64_t>(1, rows.Number(10))}});
        // Left out when unknown, so that the client doesn't get an empty text.
        if (!rows.IsNull(11)) member.Set("nation", rows.Text(11));
        // Other features add their fields here through MemberParts; the member must have its basic
        // fields by then.
        for (const MemberPart add : MemberParts::Rows()) add(call, rows.Number(0), member);
        members.Append(std::move(member));
    }
    return members;
}

Reply GetAlliance(Call& call) {
    EnsureAlliances(call);
    // There is no check of membership, so players can look at any alliance before they join.
    JsonValue alliance = DescribeAlliance(call, call.Part(0));
    if (alliance.IsNull()) return {Status::UNKNOWN_ALLIANCE, {}, "no such alliance", false};
    alliance.Set("memberData", DescribeMembers(call, call.Part(0)));
    return {.data = WithAlliance(std::move(alliance))};
}

// Somebody who types "%" means that character.
std::string ToLikePattern(std::string_view part) {
    // "50%_a" becomes "%50\%\_a%", which finds that text anywhere in a name. The backslash is
    // escaped too, as the query names it as its escape character. An empty search gives "%%",
    // which matches every name.
    std::string pattern = "%";
    for (const char character : part) {
        if (character == '%' || character == '_' || character == '\\') pattern += '\\';
        pattern += character;
    }
    return pattern + '%';
}

// The first column must be the alliance's id. Each hit costs further queries in DescribeAlliance,
// so callers limit the rows.
Reply ListAlliances(Call& call, Database::Rows rows) {
    JsonValue found = JsonValue::MakeList();
    while (rows.Next()) found.Append(DescribeAlliance(call, rows.Number(0)));
    return {.data = JsonValue::MakeMap({{"alliances", std::move(found)}})};
}

Reply SearchAlliances(Call& call) {
    EnsureAlliances(call);
    const JsonValue& wanted = call.body;
    // In SQLite a plain ? takes the number after the highest so far, so the language is ?3 both
    // times and the two requirements follow as 4 and 5. "clean >= ?" finds only clean alliances
    // when that is wanted, and both kinds otherwise. Alliances that everybody has left keep their
    // row, and EXISTS hides them.
    return ListAlliances(
        call, call.database.Query(
                  R"(SELECT id FROM alliances WHERE name LIKE ? ESCAPE '\' AND clean >= ? AND (?3 = '' OR language = ?3)
                     AND rating_requirement >= ? AND glory >= ?
                     AND EXISTS (SELECT 1 FROM players WHERE alliance = alliances.id)
                     ORDER BY glory DESC, id LIMIT ?)",
                  ToLikePattern(wanted["search_like"].ToText()), wanted["clean"].ToBool(), wanted["language"].ToText(),
                  wanted["min_rating_requirement"].ToLong(), wanted["min_glory_requirement"].ToLong(), MOST_FOUND));
}

// Suggests alliances that the player can join at once.
Reply SuggestAlliances(Call& call) {
    EnsureAlliances(call);
    // One below the cap leaves a place for the player. With a cap of 50, a wish for 20 members
    // stays 20, while 80 or no wish at all gives 49.
    const int64_t most =
        std::min(call.body["member_count"].ToLong(INT32_MAX), GlobalSettings::Number("AllianceMemberCap") - 1);
    // The language only sorts: a comparison is 1 or 0, so alliances that match come first and the
    // others still fill the list.
    return ListAlliances(call, call.database.Query(
                                   R"(SELECT id FROM alliances WHERE privacy = 'PUBLIC'
                     AND rating_requirement <= (SELECT rating FROM players WHERE id = ?)
                     AND (SELECT count(*) FROM players WHERE alliance = alliances.id) BETWEEN 1 AND ?
                     ORDER BY language = ? DESC, glory DESC, id LIMIT ?)",
                                   call.player, most, call.body["language"].ToText(), MOST_FOUND));
}

// --- joining and leaving

Reply RefuseJoining(Call& call, int64_t player, int64_t alliance) {
    // A reply with status OK means that the player may enter. Privacy and rating are left to the
    // caller, since an accepted request goes by other rules than joining directly.
    if (MembershipOf(call.database, player).IsIn()) return {Status::NOT_IN_ALLIANCE, {}, "in another one", false};
    const int64_t members = CountMembers(call.database, alliance);
    // An alliance that has lost all its members counts as gone, though its row remains; nobody
    // could lead it.
    if (members == 0) return {Status::UNKNOWN_ALLIANCE, {}, "no such alliance", false};
    if (members >= GlobalSettings::Number("AllianceMemberCap")) return {Status::ALLIANCE_FULL, {}, "full", false};
    return {};
}

Reply JoinAlliance(Call& call) {
    EnsureAlliances(call);
    const int64_t alliance = call.Part(0);
    if (Reply refusal = RefuseJoining(call, call.player, alliance); refusal.status != Status::OK) return refusal;
    // The second column is 1 if the requirement is above the player's rating, so a rating equal to
    // it is enough.
    auto rows = call.database.Query(
        "SELECT privacy, rating_requirement > (SELECT rating FROM players WHERE id = ?) FROM alliances WHERE id = ?",
        call.player, alliance);
    // RefuseJoining has found members, so the alliance has a row.
    rows.Next();
    const std::string privacy = rows.Text(0);
    if (privacy == "CLOSED") return {Status::ALLIANCE_CLOSED, {}, "closed", false};
    if (rows.Number(1)) return {Status::TOO_FEW_MEDALS, {}, "too few medals", false};
    // For a private alliance this ends with a request in its chat, not with membership.
    // AcceptRequest and RejectRequest look for that same entry, which is also what stops a second
    // request.
    if (privacy == "PRIVATE") {
        if (FindInChat(call.database, alliance, call.player, "JOIN_REQUEST")) {
            return {Status::ALREADY_ASKED_TO_JOIN, {}, "has asked already", false};
        }
        const std::string message = engine::ReplaceControlCharacters(call.body["message"].ToText(), ' ');
        if (game::ToUtf16(message).size() > LONGEST_CHAT_TEXT) return Reply::Decline("too long a message");
        PostToChat(call, alliance, call.player, "JOIN_REQUEST", message);
        return {};
    }
    EnterAlliance(call, call.player, alliance, AllianceRank::ALLY);
    PostToChat(call, alliance, call.player, "JOIN_MESSAGE");
    return {};
}

Reply AcceptRequest(Call& call) {
    if (auto refusal = RefuseStranger(call, AllianceRank::COUNCIL)) return *refusal;
    const int64_t player = call.body["member_id"].ToLong(-1), alliance = call.Part(0);
    if (!FindInChat(call.database, alliance, player, "JOIN_REQUEST")) return Reply::Decline("no such request");
    // Checked again because time has passed since the request: the player may have joined another
    // alliance, or this one may have filled up.
    if (Reply refusal = RefuseJoining(call, player, alliance); refusal.status != Status::OK) return refusal;
    // This also removes the request from the chat, so that no second acceptance can follow.
    EnterAlliance(call, player, alliance, AllianceRank::ALLY);
    PostToChat(call, alliance, call.player, "JOIN_ACCEPTED", NameOf(call.database, player));
    return {};
}

Reply RejectRequest(Call& call) {
    if (auto refusal = RefuseStranger(call, AllianceRank::COUNCIL)) return *refusal;
    const int64_t player = call.body["member_id"].ToLong(-1);
    if (!FindInChat(call.database, call.Part(0), player, "JOIN_REQUEST")) return Reply::Decline("no such request");
    // Limited to this alliance, so that the player's requests to others stay open.
    DeleteFromChat(call.database, player, "JOIN_REQUEST", call.Part(0));
    SendMail(call, player, MakeAllianceMail(call, call.Part(0), "ALLIANCE_REJECTED"));
    return {};
}

Reply LeaveAlliance(Call& call) {
    if (auto refusal = RefuseStranger(call)) return *refusal;
    // The body has to name the caller. Removing others is Kick's part, with its check of ranks.
    if (call.body["target_id"].ToLong(-1) != call.player) return Reply::Decline("only for oneself");
    PostToChat(call, call.Part(0), call.player, "LEFT_MESSAGE");
    ExitAlliance(call, call.player);
    return {};
}

// Rivals never play, so the server answers for them: an alliance that only they lead takes in whoever asks, after a
// while.
void AcceptForRivals(Call& call, int64_t player) {
    constexpr int64_t SECONDS_TO_THINK = 60;
    // The chat keeps its times as text in seconds, hence the cast: compared as text, "9" would
    // come after "10".
    auto asked = call.database.Query(
        "SELECT alliance FROM chat WHERE sender = ? AND type = 'JOIN_REQUEST' AND CAST(time AS REAL) < ?", player,
        call.Seconds() - SECONDS_TO_THINK);
    if (!asked.Next()) return;
    const int64_t alliance = asked.Number(0);
    auto leaders = call.database.Query(
        "SELECT id, EXISTS (SELECT 1 FROM rivals WHERE rivals.player = id) FROM players JOIN alliance_standing ON "
        "alliance_standing.player = id WHERE alliance = ? AND rank >= ? ORDER BY rank DESC",
        alliance, static_cast<int32_t>(AllianceRank::COUNCIL));
    int64_t leader = -1;
    while (leaders.Next()) {
        // A single leader who is a real player is enough to leave the decision to them.
        if (!leaders.Number(1)) return;
        // The rows come with the highest rank first, so the first id is the one in whose name the
        // request is accepted.
        if (leader == -1) leader = leaders.Number(0);
    }
    // Nobody leads, or things have changed since the request. It then stays in the chat and is
    // tried again at a later sync.
    if (leader == -1 || RefuseJoining(call, player, alliance).status != Status::OK) return;
    EnterAlliance(call, player, alliance, AllianceRank::ALLY);
    PostToChat(call, alliance, leader, "JOIN_ACCEPTED", NameOf(call.database, player));
}

// Invites the player once a day, each time to another alliance that can be joined at once.
void InvitePlayer(Call& call, int64_t player, JsonValue& data) {
    // Players without a saved city get no invitation yet.
    const bool hasCity = call.database.Query("SELECT 1 FROM blobs WHERE player = ? AND type = 'model'", player).Next();
    const int64_t today = call.Seconds() / DAY_SECONDS;
    if (!hasCity || ReadRecord(call.database, player, INVITED_ON, "").ToLong() >= today) return;
    EnsureAlliances(call);
    // The same conditions as in SuggestAlliances, but sorted by id and without a limit, so that
    // the turn below goes through all of them in a steady order.
    std::vector<int64_t> open;
    auto rows = call.database.Query(
        "SELECT id FROM alliances WHERE privacy = 'PUBLIC' AND rating_requirement <= (SELECT rating FROM players WHERE "
        "id = ?) AND (SELECT count(*) FROM players WHERE alliance = alliances.id) BETWEEN 1 AND ? ORDER BY id",
        player, GlobalSettings::Number("AllianceMemberCap") - 1);
    while (rows.Next()) open.push_back(rows.Number(0));
    if (open.empty()) return;
    // Recorded only once there is something to offer, so a day without open alliances isn't used
    // up.
    SetRecord(call.database, player, INVITED_ON, "", today);
    // The day moves the choice on by one, and the id gives different players different starts. On
    // day 20,000, player 7 with 5 open alliances gets 20,007 % 5 = 2, and the next day 3.
    const auto turn = static_cast<size_t>(today + player);
    data.Set("dailyAlliance", DescribeAlliance(call, open[turn % open.size()]));
}

// --- the rivals' own alliances

int64_t FindAllianceOfRivals(Database& database, const std::string& name) {
    // Searches only alliances that have a rival in them, so one that players founded under the
    // same name isn't mistaken for it.
    auto rows = database.Query(
        "SELECT alliances.id FROM rivals JOIN players ON players.id = player JOIN alliances ON alliances.id = alliance "
        "WHERE alliances.name = ?",
        name);
    return rows.Next() ? rows.Number(0) : -1;
}

int64_t StoreFounded(Database& database, const JsonValue& founded) {
    const int64_t alliance = Store(database, {.name = founded["name"].ToText(),
                                              .motto = founded["motto"].ToText(),
                                              .description = founded["description"].ToText(),
                                              .privacy = founded["privacy"].ToText(),
                                              .language = "English",
                                              .crest = founded["crest"].ToLong(),
                                              .ratingRequirement = founded["ratingRequirement"].ToLong()});
    // Points and glory aren't among the settings a client may send, so Store doesn't know them and
    // they are set afterwards.
    database.Run("UPDATE alliances SET xp = ?, glory = ? WHERE id = ?", founded["xp"].ToLong(),
                 founded["glory"].ToLong(), alliance);
    return alliance;
}

// --- what a member's client is told with every sync

void AddAllianceToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    // This may take the player into an alliance, so the membership is read afterwards and the same
    // reply already shows the new one.
    if (!MembershipOf(call.database, player).IsIn()) AcceptForRivals(call, player);
    const Membership membership = MembershipOf(call.database, player);
    // The standing outlives the membership, so this stays true after leaving.
    const bool hasJoined = call.database.Query("SELECT 1 FROM alliance_standing WHERE player = ?", player).Next();
    data.Set("allianceId", membership.alliance);
    data.Set("hasJoinedAlliance", hasJoined);
    if (!membership.IsIn()) return InvitePlayer(call, player, data);
    data.Set("alliance", DescribeAlliance(call, membership.alliance));
    data.Set("allianceRank", static_cast<int32_t>(membership.rank));
}

const SyncParts ALLIANCE_SYNC_PARTS = {AddAllianceToSync};
const DataTopicTable ALLIANCE_TOPICS = {{"allianceFounding", FoundAlliance}};
// The {} of a path is what handlers read as call.Part(0). RefuseStranger relies on it, so it suits
// only routes that have the alliance in their path.
const RouteTable ALLIANCE_ROUTES = {
    {"GET", "alliance/{}", GetAlliance},
    {"POST", "alliance/search", SearchAlliances},
    {"POST", "alliance/open", SuggestAlliances},
    {"POST", "alliance/{}/update", ChangeAlliance, Effect::Deferrable},
    {"POST", "alliance/{}/join", JoinAlliance, Effect::Deferrable},
    {"POST", "alliance/{}/accept", AcceptRequest, Effect::Deferrable},
    {"POST", "alliance/{}/reject", RejectRequest, Effect::Deferrable},
    {"POST", "alliance/{}/leave", LeaveAlliance, Effect::Deferrable},
};

}  // namespace

// Without an alliance, which is stored as -1, the result is a default Membership whose IsIn() is
// false. An unknown rank is read as ALLY, the one that newcomers get.
Membership MembershipOf(Database& database, int64_t player) {
    auto rows = database.Query(
        "SELECT alliance, rank FROM players JOIN alliance_standing ON player = id WHERE id = ? AND alliance <> -1",
        player);
    if (!rows.Next()) return {};
    return {rows.Number(0), game::ToAllianceRank(static_cast<int32_t>(rows.Number(1))).value_or(AllianceRank::ALLY)};
}

// ExitAlliance relies on this order: the first member is the highest in rank and, among equals,
// the one who joined first.
std::vector<int64_t> MembersOf(Database& database, int64_t alliance) {
    std::vector<int64_t> members;
    auto rows = database.Query(
        "SELECT id FROM players JOIN alliance_standing ON player = id WHERE alliance = ? ORDER BY rank DESC, joined, "
        "id",
        alliance);
    while (rows.Next()) members.push_back(rows.Number(0));
    return members;
}

int32_t LevelOfAlliance(Database& database, int64_t alliance) {
    auto rows = database.Query("SELECT xp FROM alliances WHERE id = ?", alliance);
    // An unknown alliance counts as one without points, which is level 1.
    return ProgressOf(rows.Next() ? rows.Number(0) : 0).level;
}

int64_t CountMembers(Database& database, int64_t alliance) {
    // Players outside any alliance all have -1, so without the second condition a question about
    // -1 would count every one of them.
    auto rows = database.Query("SELECT count(*) FROM players WHERE alliance = ?1 AND ?1 <> -1", alliance);
    rows.Next();
    return rows.Number(0);
}

// None means that the caller may go on. The order of the checks matters: a leader of another
// alliance is told of the wrong alliance, not of a rank.
std::optional<Reply> RefuseStranger(Call& call, AllianceRank least) {
    const Membership membership = MembershipOf(call.database, call.player);
    if (!membership.IsIn() || membership.alliance != call.Part(0))
        return Reply{Status::NOT_IN_ALLIANCE, {}, "not in this alliance", false};
    if (membership.rank < least) return Reply{Status::RANK_TOO_LOW, {}, "the rank is too low", false};
    return std::nullopt;
}

// Checks neither room nor an earlier alliance. Callers have to refuse or call ExitAlliance first,
// or the old alliance would lose the player without its hooks and perhaps without a new leader.
void EnterAlliance(Call& call, int64_t player, int64_t alliance, AllianceRank rank) {
    Database& database = call.database;
    // Has to be asked before the insert below, after which there is a row in any case.
    const bool isFirst = !database.Query("SELECT 1 FROM alliance_standing WHERE player = ?", player).Next();
    database.Run("UPDATE players SET alliance = ? WHERE id = ?", alliance, player);
    // Somebody who returns keeps the row: rank, date and the donations in this alliance start
    // anew, while the lifetime sums stay.
    database.Run(
        "INSERT INTO alliance_standing (player, rank, joined) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET "
        "rank = excluded.rank, joined = excluded.joined, given = 0, received = 0",
        player, static_cast<int32_t>(rank), call.now);
    // Without an alliance given, this withdraws the player's requests everywhere, since the player
    // is now taken.
    DeleteFromChat(database, player, "JOIN_REQUEST");
    // The bonus comes once for each player, as the standing is never deleted here; leaving and
    // joining again earns nothing.
    if (isFirst) AddAmount(database, player, "serverCrowns", AllianceRules()["joinBonus"].ToLong());
}

// Does nothing for somebody without an alliance, so the hooks run once for each departure.
void ExitAlliance(Call& call, int64_t player) {
    const Membership membership = MembershipOf(call.database, player);
    if (!membership.IsIn()) return;
    call.database.Run("UPDATE players SET alliance = -1 WHERE id = ?", player);
    // Read after the update, so the leaver isn't among the rest and can't inherit the lead.
    const std::vector<int64_t> rest = MembersOf(call.database, membership.alliance);
    // The highest and longest-serving member takes over. If nobody is left, the alliance keeps its
    // row but is no longer found or joined.
    if (membership.rank == AllianceRank::LEADER && !rest.empty())
        call.database.Run("UPDATE alliance_standing SET rank = ? WHERE player = ?",
                          static_cast<int32_t>(AllianceRank::LEADER), rest.front());
    // The hooks run when the player is already out, so they are given the former alliance, which
    // can't be looked up any more.
    for (const LeaveHook hook : LeaveHooks::Rows()) hook(call, player, membership.alliance);
}

// The sender's name is the caller's, whoever the mail goes to. The alliance's name is taken from
// its record, where it is Base64 already.
JsonValue MakeAllianceMail(Call& call, int64_t alliance, std::string_view type) {
    return JsonValue::MakeMap({{"type", type},
                               {"fromUsername", NameOf(call.database, call.player)},
                               {"allianceId", alliance},
                               {"allianceName64", DescribeAlliance(call, alliance)["name64"]}});
}

JsonValue DescribeAlliance(Call& call, int64_t alliance) {
    const auto encode = [](const std::string& text) { return game::Util::Base64Encode(text); };
    // count(players.id) skips the row of nulls that the LEFT JOIN makes for an alliance without
    // members, where count(*) would say 1. total() gives 0 there and not null. GROUP BY makes an
    // unknown id yield no row at all, so the result is null, which GetAlliance checks.
    auto rows = call.database.Query(
        "SELECT alliances.name, crest, motto, description, privacy, rating_requirement, language, clean, xp, glory, "
        "count(players.id), total(rating) FROM alliances LEFT JOIN players ON alliance = alliances.id "
        "WHERE alliances.id = ? GROUP BY alliances.id",
        alliance);
    if (!rows.Next()) return {};
    const Progress progress = ProgressOf(rows.Number(8));
    // The sum of the ratings is cut to the largest 32-bit number.
    JsonValue record = JsonValue::MakeMap({{"id", alliance},
                                           {"name64", encode(rows.Text(0))},
                                           {"crest", rows.Number(1)},
                                           {"motto64", encode(rows.Text(2))},
                                           {"desc64", encode(rows.Text(3))},
                                           {"privacy", rows.Text(4)},
                                           {"ratingRequirement", rows.Number(5)},
                                           {"language", rows.Text(6)},
                                           {"clean", rows.Number(7) != 0},
                                           {"glory", rows.Number(9)},
                                           {"memberCount", rows.Number(10)},
                                           {"rating", std::min<int64_t>(rows.Number(11), INT32_MAX)},
                                           {"level", progress.level},
                                           {"levelCompletionPercentage", progress.percent}});
    auto leader = call.database.Query(
        "SELECT id, name FROM players JOIN alliance_standing ON player = id WHERE alliance = ? AND rank = ?", alliance,
        static_cast<int32_t>(AllianceRank::LEADER));
    // An alliance without a leader has neither of these fields.
    if (leader.Next()) {
        record.Set("ownerId", leader.Number(0));
        record.Set("leaderName", leader.Text(1));
    }
    return record;
}

void AddAllianceXp(Call& call, int64_t alliance, int64_t xp) {
    // The level follows from the points whenever it is read, so nothing else has to be updated.
    call.database.Run("UPDATE alliances SET xp = xp + ? WHERE id = ?", xp, alliance);
}

int64_t ChangeGlory(Database& database, int64_t alliance, int64_t delta, int64_t least) {
    auto rows = database.Query("SELECT glory FROM alliances WHERE id = ?", alliance);
    if (!rows.Next()) return 0;
    // A loss stops at the least value: with 100 glory and a least of 0, -150 becomes -100. If the
    // glory is already lower, say 30 with a least of 50, a loss becomes 0 instead of raising it,
    // and a gain still counts in full.
    const int64_t glory = rows.Number(0), change = std::max(delta, std::min<int64_t>(0, least - glory));
    database.Run("UPDATE alliances SET glory = ? WHERE id = ?", glory + change, alliance);
    // What was really added or taken, which may be less than asked for.
    return change;
}

// Can be called any number of times: rivals who are already in their alliance are passed over. The
// rivals themselves have to exist first.
void EnsureAlliances(Call& call) {
    EnsureRivals(call);
    for (const JsonValue& founded : AllianceRules()["founded"].Items()) {
        // Collected before anything moves, because the loop below changes the very rows that the
        // query reads.
        std::vector<std::pair<int64_t, int64_t>> rivals;  // with their present alliances
        auto rows = call.database.Query(
            "SELECT player, alliance FROM rivals JOIN players ON id = player WHERE age BETWEEN ? AND ? AND "
            "key LIKE '%' || ? ORDER BY age DESC, player",
            founded["firstAge"].ToLong(), founded["lastAge"].ToLong(), founded["strength"].ToText());
        while (rows.Next()) rivals.emplace_back(rows.Number(0), rows.Number(1));
        // Without this, an alliance with no members would be stored, and again at each call, as it
        // is found through its rivals.
        if (rivals.empty()) continue;
        int64_t alliance = FindAllianceOfRivals(call.database, founded["name"].ToText());
        const bool isNew = alliance == -1;
        if (isNew) alliance = StoreFounded(call.database, founded);
        for (const auto& [rival, present] : rivals) {
            if (present == alliance) continue;
            // Leaving comes first, so that the hooks run and a former alliance gets a new leader
            // if need be.
            ExitAlliance(call, rival);
            // The oldest rival leads a new alliance. Those who come later enter as ALLY, as it has
            // its leader by then.
            EnterAlliance(call, rival, alliance,
                          isNew && rival == rivals.front().first ? AllianceRank::LEADER : AllianceRank::ALLY);
        }
    }
}

}  // namespace gameserver
