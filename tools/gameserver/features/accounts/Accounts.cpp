#include "features/accounts/Accounts.h"

#include <fmt/format.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include <array>
#include <stdexcept>

#include "DatabaseCopy.h"
#include "Log.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "features/Content.h"
#include "features/Saves.h"
#include "features/Sync.h"
#include "features/accounts/Platform.h"
#include "features/alliances/Laws.h"
#include "features/attacks/AttackHistory.h"
#include "features/attacks/Attacks.h"
#include "features/progression/Museum.h"

namespace gameserver {
namespace {

constexpr int64_t HOUR = 3'600'000;  // milliseconds

// Who still has to play for so many hours, the current one since then.
const Schema NEWCOMERS_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS newcomers (player INTEGER PRIMARY KEY REFERENCES players, founded INTEGER NOT NULL, "
    "hours INTEGER NOT NULL, since INTEGER NOT NULL)",
    "CREATE INDEX IF NOT EXISTS newcomers_by_time ON newcomers (founded)",
};

std::string ToHex(std::span<const unsigned char> bytes) {
    std::string text;
    for (const unsigned char byte : bytes) text += fmt::format("{:02x}", byte);
    return text;
}

int64_t FindPlayer(Database& database, const std::string& secret) {
    auto rows = database.Query("SELECT player FROM logins WHERE secret = ?", secret);
    return rows.Next() ? rows.Number(0) : -1;
}

int64_t CreatePlayer(Call& call, const std::string& secret) {
    Database& database = call.database;
    database.Run("INSERT INTO players (created, last_sync, rating) VALUES (?, ?, ?)", call.now, call.now,
                 game::GlobalVars::PLAYER_STARTING_TROPHIES);
    const int64_t player = database.LastId();
    database.Run("INSERT OR REPLACE INTO logins VALUES (?, ?)", secret, player);
    SetNewestSave(database, player, {});
    AddNewcomer(call, player);
    for (const auto& [item, count] : Rules()["startingInventory"].Entries())
        database.Run("INSERT INTO inventory VALUES (?, ?, ?, ?)", player, item, count.ToInt(), call.Seconds());
    for (const auto& [name, amount] : Rules()["startingAmounts"].Entries())
        database.Run("INSERT INTO amounts VALUES (?, ?, ?)", player, name, amount.ToInt());
    return player;
}

// Games show the message of a server in maintenance, and offer to try again. Whoever has logged out of an account can
// log in again only from another city, so there is as much room again for devices that have opened an account.
std::optional<Reply> RefuseIfFull(Call& call, const std::string& secret) {
    auto rows = call.database.Query(
        "SELECT count(*) / ? > EXISTS (SELECT 1 FROM trusted_devices WHERE secret = ?) FROM players WHERE id NOT IN "
        "(SELECT player FROM rivals)",
        call.mostPlayers, secret);
    if (!rows.Next() || !rows.Number(0)) return std::nullopt;
    const JsonValue& texts = Rules()["serverFull"];
    const std::string language = call.body["language"].ToText().substr(0, 2);
    return Reply{
        .status = Status::MAINTENANCE, .error = "full", .message = texts[language].ToText(texts["en"].ToText())};
}

std::string StartSession(Database& database, int64_t player) {
    const std::string token = NewToken();
    // The last one is remembered, so that its device learns why it can't go on.
    database.Run("DELETE FROM sessions WHERE player = ? AND current = 0", player);
    database.Run("UPDATE sessions SET current = 0 WHERE player = ?", player);
    database.Run("INSERT INTO sessions VALUES (?, ?, 1)", Recognise("session:", token), player);
    return token;
}

// A platform user has the same city on every device. The first one on a device takes over the city that it opens.
int64_t FindCity(Call& call, const std::string& secret, int64_t user) {
    const int64_t city = user == -1 ? -1 : CityOfUser(call.database, user);
    if (city != -1) return city;
    const int64_t opened = FindPlayer(call.database, secret);
    return user != -1 && opened != -1 && HasUser(call.database, opened) ? -1 : opened;
}

}  // namespace

std::string Recognise(std::string_view kind, const std::string& secret) {
    const std::string text = std::string(kind) + secret;
    std::array<unsigned char, SHA256_DIGEST_LENGTH> hash{};
    SHA256(reinterpret_cast<const unsigned char*>(text.data()), text.size(), hash.data());
    return ToHex(hash);
}

std::string NewToken() {
    std::array<unsigned char, 24> bytes{};
    if (RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) != 1) throw std::runtime_error("no random numbers");
    return ToHex(bytes);
}

static Reply LogIn(Call& call) {
    const std::string number = call.body["auth_info"].ToText();
    const std::string token = call.body["platform_token"].ToText();
    const int64_t user = CheckPlatformUser(call.database, number, token);
    if (user == -1 && !number.empty()) {
        const bool isKnown = UserOfToken(call.database, token) != -1;
        return {isKnown ? Status::LOGIN_AGAIN : Status::FORBIDDEN, {}, "the platform's token isn't that user's"};
    }
    const std::string device = call.body["uniqueDeviceId"].ToText();
    if (device.empty()) return {Status::FORBIDDEN, {}, "a login needs a device"};
    const std::string secret = Recognise("device:", device);
    const int64_t asked = call.body["playerId"].ToLong(-1);
    const int64_t last = FindPlayer(call.database, secret);
    const bool isLastCity = asked != -1 && asked == last;
    // Both make the token another user's. The client then learns that it has to ask whose it is, and to log in again.
    if (user != -1 &&
        (TakeOfferedCity(call.database, token, asked) || (isLastCity && ReturnToOwnGuest(call.database, token, asked))))
        return {.isUnfinished = true};
    int64_t player = FindCity(call, secret, user);
    // The account has another city than the device, which goes on with its own until its player chooses. Meanwhile the
    // account may have got another city than the one that was shown.
    const bool isStillToChoose = asked != -1 && last != -1 && player != -1 && player != asked && player != last;
    if (isStillToChoose) player = last;
    // The client remembers a city, so the player has to decide whether a new one replaces it.
    if (player == -1 && asked != -1) return {Status::UNKNOWN_PLAYER, {}, "this device opens no account"};
    if (player == -1) {
        if (auto refusal = RefuseIfFull(call, secret)) return *refusal;
        player = CreatePlayer(call, secret);
    }
    if (user != -1 && CityOfUser(call.database, user) == -1) SetCityOfUser(call.database, user, player);
    if (asked != -1 && asked != player) {
        // The client has sent another account's number, or an old one. It gets the account that its device can open.
        JsonValue restored = JsonValue::MakeMap({{"userId", player}});
        if (IsOfferOutdated(call.database, token, asked)) restored.Set("existing_associated", true);
        return {Status::PLAYER_RESTORED, std::move(restored)};
    }

    call.player = player;
    call.database.Run("INSERT OR REPLACE INTO logins VALUES (?, ?)", secret, player);
    // The city can't change while somebody fights for it: the client waits, and logs in again.
    const bool isUnderAttack = IsUnderAttack(call);
    const SavesOfLogin saves = isUnderAttack ? SavesOfLogin::Applied : ApplySavesOfLogin(call);
    if (saves == SavesOfLogin::Unfinished) return {.isUnfinished = true};
    if (!isUnderAttack) {
        SettleBattlesCutOff(call);
        EndAttack(call);
    }
    ApplyHelpAtLogin(call);
    JsonValue data = ReadSyncData(call, player, call.body, true);
    data.Set("museum", ToJson(OpenMuseum(call, player)));
    AddLawReport(call, data);
    if (isUnderAttack) data.Set("pendingattack", true);
    if (isStillToChoose || OfferedCity(call.database, token) != -1) data.Set("other_city", true);
    if (saves != SavesOfLogin::Applied) data.Set("saves_outdated", true);
    if (saves == SavesOfLogin::Overtaken) data.Set("saves_overtaken", true);
    if (JsonValue done = FindDone(call); done.Count() > 0) data.Set("done", std::move(done));
    const std::string server = NameOfServer(call.database);
    const bool hasLostSaves = call.body["newest_save_server"] == JsonValue(server) &&
                              call.offline.Holds(call.body["newest_save_time"].ToLong());
    if (hasLostSaves) Log(fmt::format("Player {} knows of newer saves than the server has found at its start", player));
    if (TakeRestoreNotice(call.database, player) || hasLostSaves) data.Set("restored_from_copy", true);
    data.Set("newest_save", NewestSave(call.database, player));
    data.Set("server", server);
    data.Set("userId", player);
    data.Set("session", StartSession(call.database, player));
    data.Set("api_version", call.body["api_version"].ToInt(2));
    // A player is new until a city was saved, because the answer to the very first login may have been lost.
    JsonValue blobs = ReadBlobs(call.database, player);
    const bool isNew = !blobs.Has("model");
    data.Set("new_user", isNew);
    if (!isNew && asked == -1) data.Set("recovered_from_device_id", true);
    data.Set("blobs", std::move(blobs));
    if (call.developerTools) data.Set("battle_diag", true);
    data.Set("web_socket", "ws" + call.address.substr(4) + "krb/socket");
    AddContentVersions(call, data);
    return {Status::OK, std::move(data)};
}

static const OpenRoutes ACCOUNT_ROUTES = {
    {{"POST", "/krb/login", LogIn}, Limits::LOGIN_BYTES},  // with what couldn't be saved
};

SessionState CheckSession(Database& database, int64_t player, const std::string& token) {
    auto rows = database.Query("SELECT current FROM sessions WHERE secret = ? AND player = ?",
                               Recognise("session:", token), player);
    if (!rows.Next()) return SessionState::Unknown;
    return rows.Number(0) ? SessionState::Good : SessionState::Replaced;
}

void ForgetDevice(Database& database, const std::string& device) {
    database.Run("DELETE FROM logins WHERE secret = ?", Recognise("device:", device));
}

int64_t PlayerOfSession(Database& database, const std::string& token) {
    auto rows =
        database.Query("SELECT player FROM sessions WHERE secret = ? AND current = 1", Recognise("session:", token));
    return rows.Next() ? rows.Number(0) : -1;
}

int64_t PlayerOfDevice(Database& database, const JsonValue& body) {
    const std::string token = body["platform_token"].ToText(body["token"].ToText()),
                      device = body["uniqueDeviceId"].ToText(body["device"].ToText());
    const int64_t city = CityOfUser(database, UserOfToken(database, token));
    return city == -1 ? FindPlayer(database, Recognise("device:", device)) : city;
}

bool IsNewcomer(Database& database, int64_t player) {
    return database.Query("SELECT 1 FROM newcomers WHERE player = ?", player).Next();
}

void AddNewcomer(Call& call, int64_t player) {
    constexpr int TOGETHER = 20, MOST_HOURS = 24;
    call.database.Run(
        "INSERT INTO newcomers SELECT ?1, ?2, 1 + count(*) / ?3, ?2 FROM "
        "(SELECT 1 FROM newcomers WHERE founded > ?2 - ?4 LIMIT ?5)",
        player, call.now, TOGETHER, HOUR, TOGETHER * (MOST_HOURS - 1));
}

void CountPlay(Call& call) {
    call.database.Run("UPDATE newcomers SET hours = hours - 1, since = ?2 WHERE player = ?1 AND since <= ?2 - ?3",
                      call.player, call.now, HOUR);
    call.database.Run("DELETE FROM newcomers WHERE player = ? AND hours <= 0", call.player);
}

}  // namespace gameserver
