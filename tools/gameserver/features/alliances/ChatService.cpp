/*
 * Answers the chat's requests in two steps: AdmitToChat finds the player by the session and checks
 * a Digest login, then AnswerInChat runs the operation that the path names. The second step relies
 * on the player that the first has set. A start stores the login hash and the highest message
 * number for the reader; later requests are checked against that hash, and Fetch sends whatever
 * has a higher number. A change that readers shall notice therefore needs a row with a new number,
 * and deletions are rows of their own too.
 */
#include <fmt/format.h>
#include <openssl/evp.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "Wire.h"
#include "core/io/UtilEncoding.h"
#include "core/text/TextNumbers.h"
#include "core/text/Utf8.h"
#include "engine/ControlCharacters.h"
#include "features/GlobalSettings.h"
#include "features/Leagues.h"
#include "features/TypedText.h"
#include "features/accounts/Accounts.h"
#include "features/alliances/AllianceChat.h"
#include "features/alliances/Alliances.h"
#include "features/alliances/Challenges.h"
#include "features/alliances/Donations.h"
#include "social/chat/ChatTime.h"

// The requests of the chat. The session determines the sender and the alliance; the names in a request's own fields are
// ignored.
namespace gameserver {
namespace {

// Login: the Digest hash of the player's password, which is new at every start of the chat. Seen: the number of the
// last message or deletion that the player has been told.
const Schema CHAT_READERS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS chat_readers (
    player INTEGER PRIMARY KEY REFERENCES players, login TEXT NOT NULL, seen INTEGER NOT NULL DEFAULT 0);
)"};

// Part of the stored login hashes as well as of the answer to a failed login. After a change,
// stored hashes don't match until the player starts the chat again.
constexpr std::string_view REALM = "alliance chat";
constexpr int SHOWN_AT_START = 100;  // lines; requests and challenges come besides, until they end

// --- login by HTTP Digest

std::string Md5(const std::string& text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(text.data(), text.size(), digest, &size, EVP_md5(), nullptr);
    std::string hex;
    // Two lower-case digits for each byte, so 10 becomes "0a". Digest hashes this text again, so
    // its form matters as much as its value.
    for (unsigned i = 0; i < size; ++i) hex += fmt::format("{:02x}", digest[i]);
    return hex;
}

using Fields = std::map<std::string, std::string, std::less<>>;

// name="value", name=value, ...
Fields ReadLoginFields(std::string_view header) {
    // From 'Digest uri="/a,b", nc=00000001' come uri with "/a,b" and nc with "00000001": a quoted
    // value ends at the next quote, a bare one at the comma. Another scheme gives no fields, and
    // the login fails.
    Fields fields;
    constexpr std::string_view SCHEME = "Digest ";
    if (!header.starts_with(SCHEME)) return fields;
    header.remove_prefix(SCHEME.size());
    while (!header.empty()) {
        // When just separators are left, the search returns npos, and the minimum keeps
        // remove_prefix within the text. The two below do the same for a value that runs to the
        // end.
        header.remove_prefix(std::min(header.find_first_not_of(", "), header.size()));
        const size_t equals = header.find('=');
        if (equals == header.npos) break;
        const std::string name(header.substr(0, equals));
        header.remove_prefix(equals + 1);
        const bool isQuoted = header.starts_with('"');
        if (isQuoted) header.remove_prefix(1);
        const size_t end = std::min(header.find(isQuoted ? '"' : ','), header.size());
        fields[name] = header.substr(0, end);
        header.remove_prefix(std::min(end + 1, header.size()));
    }
    return fields;
}

// Made at the first use and kept while the process runs. After a restart, clients with the former
// nonce get a 401 with the new one, and log in again.
const std::string& Nonce() {
    static const std::string s_nonce = NewToken();
    return s_nonce;
}

// The first hash of Digest, with the player's number as the user name. The client has to use that
// number too, because the user name it sends isn't read.
std::string LoginHash(int64_t player, const std::string& password) {
    return Md5(fmt::format("{}:{}:{}", player, REALM, password));
}

bool IsLoginGood(const HttpRequest& request, const std::string& loginHash) {
    const Fields fields = ReadLoginFields(request.Header("authorization"));
    const auto field = [&fields](const char* name) {
        const auto found = fields.find(name);
        return found == fields.end() ? std::string() : found->second;
    };
    // An empty hash means that the player hasn't started the chat, or sent no password. The uri
    // must equal the target, which goes into the hash below.
    if (loginHash.empty() || field("nonce") != Nonce() || field("uri") != request.target) return false;
    // The client has hashed the same parts in the same order. It chooses nc, cnonce and qop
    // itself, so they are taken from its header.
    return field("response") == Md5(fmt::format("{}:{}:{}:{}:{}:{}", loginHash, Nonce(), field("nc"), field("cnonce"),
                                                field("qop"), Md5(request.method + ':' + request.target)));
}

// Splits before it unescapes, so an escaped separator stays in its value: "a=1%262&b=3" gives a as
// "1&2" and b as "3". A pair without an equals sign is dropped, and of a repeated name the last
// value stays.
Fields ReadForm(std::string_view body) {
    Fields fields;
    while (!body.empty()) {
        const std::string_view pair = body.substr(0, body.find('&'));
        const size_t equals = pair.find('=');
        if (equals != pair.npos) fields[UnescapeUrl(pair.substr(0, equals))] = UnescapeUrl(pair.substr(equals + 1));
        body.remove_prefix(std::min(pair.size() + 1, body.size()));
    }
    return fields;
}

// --- one request

struct ChatRequest {
    Call& call;
    // A view into the HTTP request's path, so that request must outlive this one.
    std::string_view path;  // below the prefix
    bool isBase64 = false;  // how texts travel
    Fields form;
    int64_t alliance = -1;

    std::string Field(const char* name) const {
        const auto found = form.find(name);
        return found == form.end() ? std::string() : found->second;
    }
    // Brings a number into the range instead of refusing it: a damage of 130 becomes 100.
    int64_t Number(const char* name, int64_t least, int64_t most) const {
        return std::clamp(JsonValue(Field(name)).ToLong(), least, most);
    }
    // In one line. Empty: there is none, or it is too long.
    std::string Typed(const char* name) const {
        // Control characters are replaced after decoding, since the encoded form can hide them.
        const std::string text = engine::ReplaceControlCharacters(
            isBase64 ? game::Util::Base64Decode(Field(name)) : game::Util::TotallyUnEscape(Field(name)), ' ');
        // Text of spaces alone counts as none. The length is in UTF-16 units.
        const bool isGood = text.find_first_not_of(' ') != text.npos && game::ToUtf16(text).size() <= LONGEST_CHAT_TEXT;
        return isGood ? text : std::string();
    }
    // As the client writes it; empty when it isn't a time about now.
    std::string Time(const char* name) const {
        constexpr double MOST_SECONDS_OFF = 3600;
        const auto seconds = game::ParseNumber<double>(Field(name));
        // The clock is in milliseconds, the field in seconds. The comparison is negated so that
        // NaN, which is less than nothing, is refused too. Exactly an hour off is already too
        // much.
        if (!seconds || !(std::abs(*seconds - static_cast<double>(call.now) / 1000) < MOST_SECONDS_OFF)) return {};
        return game::ToChatTimeText(*seconds);
    }
};

// Expects the columns number, sender, time, type, text and extras in this order, as Start and
// Fetch select them.
JsonValue DescribeMessage(const ChatRequest& request, Database::Rows& row) {
    const std::string type = row.Text(3), text = row.Text(4);
    // These four types go out as plain text even to clients that otherwise get Base64.
    const bool isEncoded = request.isBase64 && type != "KICKED_MESSAGE" && type != "PROMOTE_MESSAGE" &&
                           type != "DEMOTE_MESSAGE" && type != "JOIN_ACCEPTED";
    // The extras come first, so the fields set below win over extras of the same name.
    JsonValue message = FromJson(row.Text(5));
    message.Set("user", row.Number(1));
    message.Set("time", row.Text(2));
    message.Set("channelId", request.alliance);
    message.Set("messageType", type);
    message.Set("message", isEncoded ? game::Util::Base64Encode(text) : text);
    // Reads the league from the extras, so it must come before the removal in the next line.
    message.Set("username", NameWithLeague(request.call.database, row.Number(1), message["league"].ToText()));
    message.Remove("league");
    message.Set("language", "ENGLISH");
    if (type == "CHALLENGE_BASE_ENTRY") AddChallengeState(request.call, row.Number(1), request.call.player, message);
    return message;
}

// --- the operations

JsonValue Start(ChatRequest& request) {
    // A starting client holds no messages yet, so deletions are left out. Open requests and
    // challenges are sent however old they are, and don't use up the limit for the other lines.
    Database& database = request.call.database;
    JsonValue messages = JsonValue::MakeList();
    int64_t seen = 0;
    auto rows = database.Query(
        "SELECT number, sender, time, type, text, extras, name FROM chat JOIN players ON id = sender "
        "WHERE chat.alliance = ?1 AND (type IN ('JOIN_REQUEST', 'TROOP_REQUEST', 'CHALLENGE_BASE_ENTRY') OR number IN "
        "(SELECT number FROM chat WHERE alliance = ?1 AND type NOT IN ('DELETED', 'JOIN_REQUEST', 'TROOP_REQUEST', "
        "'CHALLENGE_BASE_ENTRY') ORDER BY number DESC LIMIT ?2)) "
        "ORDER BY number",
        request.alliance, SHOWN_AT_START);
    while (rows.Next()) messages.Append(DescribeMessage(request, rows));
    // The highest number over all alliances, deletions included. Fetch then begins after
    // everything that existed at the start.
    auto last = database.Query("SELECT max(number) FROM chat");
    if (last.Next()) seen = last.Number(0);
    // Replaces the hash of an earlier start, so requests that still use the former password fail
    // from now on.
    database.Run("INSERT OR REPLACE INTO chat_readers VALUES (?, ?, ?)", request.call.player,
                 LoginHash(request.call.player, request.Field("password")), seen);
    return messages;
}

// Covers the alliance's open requests at every fetch, not just new ones, because a donation
// changes the totals without giving the message a new number.
JsonValue ListTotals(ChatRequest& request) {
    JsonValue totals = JsonValue::MakeList();
    auto rows = request.call.database.Query(
        "SELECT number, sender, time, extras ->> '$.capacity' FROM chat WHERE alliance = ? AND type = 'TROOP_REQUEST'",
        request.alliance);
    while (rows.Next()) {
        const RequestTotals total = TotalsOf(request.call, rows.Number(0), rows.Number(3), request.call.player);
        // The key is the sender followed by the time text: sender 12 and time "1700.5" give
        // "121700.5".
        totals.Append(JsonValue::MakeMap({{"messageKey", rows.Text(1) + rows.Text(2)},
                                          {"amount", total.open},
                                          {"userFulfilled", total.troopsOfMine}}));
    }
    return totals;
}

JsonValue Fetch(ChatRequest& request) {
    // Comes before the query, so that entries it brings up go out with this answer and not with
    // the next.
    RefreshChallenges(request.call, request.alliance);
    Database& database = request.call.database;
    JsonValue messages = JsonValue::MakeList(), deletions = JsonValue::MakeList();
    int64_t seen = 0;
    // The outer join keeps rows whose sender has no player row. Without a row in chat_readers the
    // comparison is null and nothing is found, but AdmitToChat lets nobody get here without one.
    auto rows = database.Query(
        "SELECT number, sender, chat.time, type, text, extras, coalesce(name, '') FROM chat LEFT JOIN players ON "
        "id = sender WHERE chat.alliance = ? AND number > (SELECT seen FROM chat_readers WHERE player = ?) "
        "ORDER BY number",
        request.alliance, request.call.player);
    while (rows.Next()) {
        // The rows are in ascending order, so the last one leaves the highest number.
        seen = rows.Number(0);
        if (rows.Text(3) == "DELETED")
            deletions.Append(rows.Text(4));
        else
            messages.Append(DescribeMessage(request, rows));
    }
    // When nothing is new, seen is still 0. Writing that would send the whole chat again at the
    // next fetch.
    if (seen > 0) database.Run("UPDATE chat_readers SET seen = ? WHERE player = ?", seen, request.call.player);
    return JsonValue::MakeMap({{"messages", std::move(messages)},
                               {"myFulfillments", ReadDonations(database, request.call.player)},
                               {"fulfillmentUpdates", ListTotals(request)},
                               {"fulfillmentDeletions", std::move(deletions)}});
}

// The fields of a kind, checked. None: clients don't send such messages.
std::optional<JsonValue> ReadExtras(const ChatRequest& request) {
    constexpr int64_t MOST_TROOPS = 1000;
    const std::string type = request.Field("messageType");
    // The first two bytes of the sent user name are all that is used of it; DescribeMessage puts
    // them together with the name from the players table.
    JsonValue extras = JsonValue::MakeMap({{"league", request.Field("username").substr(0, 2)}});
    const auto copyNumber = [&](const char* name, int64_t least, int64_t most) {
        extras.Set(name, request.Number(name, least, most));
    };
    if (type == "STANDARD") return extras;
    if (type == "TROOP_REQUEST") {
        copyNumber("capacity", 1, MOST_TROOPS);
        copyNumber("requesterAge", 0, GlobalSettings::Number("NUM_AGES"));
        copyNumber("requesterLevel", 0, INT32_MAX);
        return extras;
    }
    // Nobody may lead the others' clients to some other address.
    if (type != "REPLAY" || !request.Field("url").starts_with(request.call.address)) return std::nullopt;
    // Each text is cut before it is stored, as these come from the client and are sent to all
    // members.
    for (const char* name : {"url", "ver", "attackerAlliance", "attackeeAlliance", "attacker", "attackee"})
        extras.Set(name, NameInOneLine(request.Field(name).substr(0, LONGEST_CHAT_TEXT)));
    for (const char* name : {"entity", "capacity", "configSwitchStatesBitVector"}) copyNumber(name, -1, INT32_MAX);
    for (const char* name : {"attackerCrest", "attackeeCrest"}) copyNumber(name, 0, INT32_MAX);
    copyNumber("stars", 0, 5);
    copyNumber("damage", 0, 100);
    return extras;
}

// False makes AnswerInChat return nothing, and true an empty object. A refused message changes
// nothing in the chat.
bool Send(ChatRequest& request) {
    Database& database = request.call.database;
    const std::string text = request.Typed("message"), time = request.Time("time"), type = request.Field("messageType");
    const auto extras = ReadExtras(request);
    // A REPLAY may come without text, because its extras say what it shows.
    if (!extras || time.empty() || (text.empty() && type != "REPLAY")) return false;
    // A message that is repeated after a lost answer is already stored.
    if (database
            .Query("SELECT 1 FROM chat WHERE alliance = ? AND sender = ? AND time = ?", request.alliance,
                   request.call.player, time)
            .Next())
        return true;
    // Asked after the search for a repeat, so that a message already stored is confirmed even to a
    // player who has reached the limit.
    if (WritesTooMuch(request.call)) return false;
    // Leaves a player one open troop request at most. After PostToChat it would delete the new one
    // as well.
    if (type == "TROOP_REQUEST") DeleteFromChat(database, request.call.player, type);
    const int64_t number = PostToChat(request.call, request.alliance, request.call.player, type, text, *extras);
    // The client names its messages by the time it gave them. Repeats, bumps and deletions are
    // found by this text, so it replaces the time that PostToChat has stored.
    database.Run("UPDATE chat SET time = ? WHERE number = ?", time, number);
    return true;
}

// The message comes up as a new one, and keeps what has been donated to it.
bool Bump(ChatRequest& request) {
    Database& database = request.call.database;
    const int64_t player = request.call.player;
    const std::string text = request.Typed("newMessage"), time = request.Time("newTime"),
                      oldTime = request.Field("oldTime");
    if (request.Field("messageType") != "TROOP_REQUEST" || text.empty() || time.empty() || oldTime.empty())
        return false;
    // Looked up by the new time first: once a bump has succeeded, the old entry is gone, and a
    // repeat would otherwise be refused.
    if (FindInChat(database, request.alliance, player, "TROOP_REQUEST", time)) return true;  // it comes again
    const ChatEntry old = FindInChat(database, request.alliance, player, "TROOP_REQUEST", oldTime);
    if (!old || WritesTooMuch(request.call)) return false;
    // The old extras are taken over, so a bump can change the text but not the capacity.
    const int64_t number = PostToChat(request.call, request.alliance, player, "TROOP_REQUEST", text, old.extras);
    database.Run("UPDATE chat SET time = ? WHERE number = ?", time, number);
    // Donations belong to a message number, so they move to the new one before the old message
    // goes.
    MoveDonations(database, old.number, number);
    DeleteFromChat(database, old.number);
    return true;
}

// Finds entries of the caller alone, and of these three types. The answer is the same when there
// is no such entry, so a repeated deletion succeeds too.
bool Delete(ChatRequest& request) {
    const std::string type = request.Field("messageType");
    if (type != "TROOP_REQUEST" && type != "REPLAY" && type != "CHALLENGE_BASE_ENTRY") return false;
    DeleteFromChat(
        request.call.database,
        FindInChat(request.call.database, request.alliance, request.call.player, type, request.Field("time")).number);
    return true;
}

bool IsStart(std::string_view path) {
    return path == "users" || path == "users64";
}

}  // namespace

// Returns nothing when the player is admitted, otherwise the answer to send. The path must begin
// with the chat's prefix, which is cut off by its length.
std::optional<HttpAnswer> AdmitToChat(Call& call, const HttpRequest& request) {
    call.player = PlayerOfSession(call.database, request.Parameter("sessionId"));
    const bool isMember = call.player != -1 && MembershipOf(call.database, call.player).IsIn();
    // Comes before the login check, because no password helps a player without a session or an
    // alliance.
    if (!isMember) return HttpAnswer{.status = 403};
    std::string loginHash;
    // At a start the stored hash is missing or belongs to an earlier password, so the login is
    // checked with the password in the form. Start stores the same hash afterwards.
    if (IsStart(std::string_view(request.path).substr(CHAT_PREFIX.size()))) {
        const Fields form = ReadForm(request.body);
        if (const auto password = form.find("password"); password != form.end() && !password->second.empty())
            loginHash = LoginHash(call.player, password->second);
    } else if (auto rows = call.database.Query("SELECT login FROM chat_readers WHERE player = ?", call.player);
               rows.Next()) {
        loginHash = rows.Text(0);
    }
    if (IsLoginGood(request, loginHash)) return std::nullopt;
    // Also the usual first step: a client needs this nonce before it can compute a response.
    std::string challenge = fmt::format(R"(Digest realm="{}", nonce="{}", qop="auth", algorithm=MD5)", REALM, Nonce());
    return HttpAnswer{.status = 401, .headers = {{"WWW-Authenticate", std::move(challenge)}}};
}

std::optional<JsonValue> AnswerInChat(Call& call, const HttpRequest& http) {
    ChatRequest request{.call = call, .path = std::string_view(http.path).substr(CHAT_PREFIX.size())};
    request.form = ReadForm(http.body);
    request.alliance = MembershipOf(call.database, call.player).alliance;
    if (IsStart(request.path)) {
        request.isBase64 = request.path == "users64";
        return Start(request);
    }
    const auto answer = [](bool isDone) { return isDone ? std::optional(JsonValue::MakeMap()) : std::nullopt; };
    // This path names no channel, so it must be handled before the channel is split off and
    // compared below.
    if (request.path == "messages/delete") return answer(Delete(request));
    request.isBase64 = request.path.starts_with("channels64/");
    // Drops the first part: "channels/12/bump" becomes "12/bump", and the next check compares "12"
    // with the alliance. Without a slash, npos + 1 is 0 and nothing is dropped.
    request.path.remove_prefix(std::min(request.path.find('/') + 1, request.path.size()));
    // A client that has changed alliances meanwhile gets nothing of the new one by its old channel.
    if (request.path.substr(0, request.path.find('/')) != std::to_string(request.alliance)) return std::nullopt;
    if (http.method == "GET") return Fetch(request);
    // What isn't a GET is a bump when the path ends so, and a new message otherwise.
    return answer(request.path.ends_with("/bump") ? Bump(request) : Send(request));
}

}  // namespace gameserver
