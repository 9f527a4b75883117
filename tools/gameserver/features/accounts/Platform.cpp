#include "features/accounts/Platform.h"

#include <fmt/format.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>

#include "core/io/UtilEncoding.h"
#include "features/GlobalSettings.h"
#include "features/Stock.h"
#include "features/accounts/Accounts.h"
#include "services/platform/ZelTypes.h"

// The account platform: who somebody is, on whatever device. A user has a city, the game server's account.
namespace gameserver {
namespace {

using game::ZelErrorCode;
using game::ZelLoginType;

constexpr size_t SALT_LENGTH = 16, SHORTEST_NAME = 3, SHORTEST_PASSWORD = 6, LONGEST_TEXT = 100;
constexpr int64_t TRIES_PERIOD = 600'000;  // milliseconds
constexpr int MOST_TRIES = 5;              // in that time

const Schema PLATFORM_SCHEMA = {
    R"(
CREATE TABLE IF NOT EXISTS users (
    id INTEGER PRIMARY KEY AUTOINCREMENT, code TEXT UNIQUE, name TEXT UNIQUE, salt TEXT, hash TEXT, player INTEGER))",
    "CREATE INDEX IF NOT EXISTS users_by_name ON users (name COLLATE NOCASE)",
    "CREATE TABLE IF NOT EXISTS user_tokens (secret TEXT PRIMARY KEY, user INTEGER) WITHOUT ROWID",
    "CREATE TABLE IF NOT EXISTS device_users (secret TEXT PRIMARY KEY, user INTEGER) WITHOUT ROWID",
    "CREATE TABLE IF NOT EXISTS link_codes (secret TEXT PRIMARY KEY, user INTEGER, expires INTEGER) WITHOUT ROWID",
    // By the token of a device that has entered another one's code: its player has still to choose between the cities.
    "CREATE TABLE IF NOT EXISTS offered_cities (secret TEXT PRIMARY KEY, giver INTEGER, code TEXT) WITHOUT ROWID",
    "CREATE TABLE IF NOT EXISTS wrong_tries (what TEXT, time INTEGER)",
    // Devices on which somebody has once known the user's password.
    "CREATE TABLE IF NOT EXISTS trusted_devices (secret TEXT, user INTEGER, PRIMARY KEY (secret, user)) WITHOUT ROWID",
};

std::string RandomText(size_t length) {
    constexpr std::string_view LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";  // none that look alike
    std::string text(length, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(text.data()), static_cast<int>(length)) != 1)
        throw std::runtime_error("no random numbers");
    for (char& letter : text) letter = LETTERS[static_cast<unsigned char>(letter) % LETTERS.size()];
    return text;
}

// Slow on purpose: whoever reads the file can't try many passwords.
std::string HashPassword(const std::string& password, const std::string& salt) {
    unsigned char hash[32];
    if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                       salt.size(), 16384, 8, 1, 64u << 20, hash, sizeof hash) != 1)
        throw std::runtime_error("a password can't be hashed");
    std::string text;
    for (const unsigned char byte : hash) text += fmt::format("{:02x}", byte);
    return text;
}

Reply Answer(ZelErrorCode code, JsonValue result = JsonValue::MakeMap()) {
    return {.data = JsonValue::MakeMap({{"errorCode", static_cast<int32_t>(code)}, {"result", std::move(result)}})};
}

int64_t FindUser(Call& call) {
    return UserOfToken(call.database, call.body["token"].ToText());
}

std::string NewUserToken(Database& database, int64_t user) {
    const std::string token = NewToken();
    database.Run("INSERT INTO user_tokens VALUES (?, ?)", Recognise("platform:", token), user);
    return token;
}

void DropToken(Call& call) {
    const std::string token = call.body["token"].ToText();
    call.database.Run("DELETE FROM user_tokens WHERE secret = ?", Recognise("platform:", token));
    ForgetOffer(call.database, token);
}

int64_t AddGuest(Database& database) {
    database.Run("INSERT INTO users (code) VALUES (?)", RandomText(10));
    return database.LastId();
}

std::string DeviceOf(Call& call) {
    const std::string device = call.body["device"].ToText();
    return device.empty() ? device : Recognise("device:", device);
}

int64_t UserOfDevice(Call& call) {
    auto rows = call.database.Query("SELECT user FROM device_users WHERE secret = ?", DeviceOf(call));
    return rows.Next() ? rows.Number(0) : -1;
}

void SetUserOfDevice(Call& call, int64_t user) {
    const std::string device = DeviceOf(call);
    if (!device.empty()) call.database.Run("INSERT OR REPLACE INTO device_users VALUES (?, ?)", device, user);
}

// The device becomes the user's, and ceases to be that of whoever was logged in there.
Reply EnterAs(Call& call, int64_t user) {
    DropToken(call);
    SetUserOfDevice(call, user);
    return Answer(ZelErrorCode::Success, JsonValue::MakeMap({{"token", NewUserToken(call.database, user)}}));
}

// --- guessing

bool HasTriedTooOften(Call& call, const std::string& what) {
    call.database.Run("DELETE FROM wrong_tries WHERE time <= ?", call.now - TRIES_PERIOD);
    auto rows = call.database.Query("SELECT count(*) FROM wrong_tries WHERE what = ?", what);
    return rows.Next() && rows.Number(0) >= MOST_TRIES;
}

Reply RefuseTry(Call& call, const std::string& what, ZelErrorCode code) {
    call.database.Run("INSERT INTO wrong_tries VALUES (?, ?)", what, call.now);
    return Answer(code);
}

// --- requests

Reply EnterPlatform(Call& call) {
    const int64_t user = FindUser(call);
    if (user == -1) return Answer(ZelErrorCode::CODE_UNKNOWN_TOKEN);
    SetUserOfDevice(call, user);
    return Answer(ZelErrorCode::Success);
}

// The answer with the last token may have been lost. A device that has a user keeps it, because a new one has no city.
Reply LogInAsGuest(Call& call) {
    if (const int64_t user = UserOfDevice(call); user != -1) return EnterAs(call, user);
    return EnterAs(call, AddGuest(call.database));
}

Reply DescribeUser(Call& call) {
    const int64_t user = FindUser(call);
    auto rows = call.database.Query("SELECT code, name FROM users WHERE id = ?", user);
    if (!rows.Next()) return Answer(ZelErrorCode::CODE_UNKNOWN_TOKEN);
    const auto type = rows.IsNull(1) ? ZelLoginType::ZelLoginTypeGuest : ZelLoginType::ZelLoginTypeEmail;
    return Answer(
        ZelErrorCode::Success,
        JsonValue::MakeMap({{"zelsn", std::to_string(user)},
                            {"zelkCode", rows.Text(0)},
                            {"zelsnUserInfo", JsonValue::MakeMap({{"memType", static_cast<int32_t>(type)}})}}));
}

struct NamedUser {
    int64_t id = -1;
    std::string name, salt, hash;
};

// Capitals don't count. Of older names that differ in nothing else, the one that was typed comes first.
NamedUser FindTypedName(Call& call) {
    const std::string typed = call.body["name"].ToText();
    auto rows = call.database.Query(
        "SELECT id, name, salt, hash FROM users WHERE name = ? COLLATE NOCASE ORDER BY name = ? DESC LIMIT 1", typed,
        typed);
    if (!rows.Next()) return {.name = typed};
    return {rows.Number(0), rows.Text(1), rows.Text(2), rows.Text(3)};
}

// Others' wrong guesses keep strangers out for a while, but not the user's own devices.
std::string TriesAt(Call& call, const NamedUser& wanted) {
    const bool isTrusted =
        call.database.Query("SELECT 1 FROM trusted_devices WHERE secret = ? AND user = ?", DeviceOf(call), wanted.id)
            .Next();
    return "name:" + wanted.name + (isTrusted ? " " + DeviceOf(call) : "");
}

bool HasName(Database& database, int64_t user) {
    return database.Query("SELECT 1 FROM users WHERE id = ? AND name IS NOT NULL", user).Next();
}

// Only a guest can take a new name, and only if the request isn't for an "existing" account.
bool MayTakeName(Call& call) {
    const int64_t user = FindUser(call);
    return user != -1 && !call.body["existing"].ToBool() && !HasName(call.database, user);
}

// Empty if the login is refused whatever the password is.
std::string SaltOf(Call& call) {
    const NamedUser known = FindTypedName(call);
    if (HasTriedTooOften(call, TriesAt(call, known))) return {};
    if (known.id != -1) return known.salt;
    return MayTakeName(call) ? RandomText(SALT_LENGTH) : std::string();
}

// The salt, and behind it the hash.
std::string HashWithSalt(const Call& call, const std::string& salt) {
    const std::string password = call.body["password"].ToText();
    return salt.empty() || password.size() > LONGEST_TEXT ? std::string() : salt + HashPassword(password, salt);
}

void TrustDevice(Call& call, int64_t user) {
    if (const std::string device = DeviceOf(call); !device.empty())
        call.database.Run("INSERT OR IGNORE INTO trusted_devices VALUES (?, ?)", device, user);
}

// A new name makes the guest a user who can log in elsewhere, unless the request is for an "existing" account only.
// With a known name, "switch" logs in as that user.
Reply LogInByName(Call& call) {
    const std::string name = call.body["name"].ToText(), password = call.body["password"].ToText();
    const NamedUser known = FindTypedName(call);
    const std::string tries = TriesAt(call, known);
    if (name.size() < SHORTEST_NAME || password.size() < SHORTEST_PASSWORD || name.size() > LONGEST_TEXT ||
        password.size() > LONGEST_TEXT)
        return Answer(ZelErrorCode::CODE_BAD_NAME_OR_PASSWORD);
    if (HasTriedTooOften(call, tries)) return Answer(ZelErrorCode::CODE_TOO_MANY_TRIES);
    const int64_t user = FindUser(call);
    if (known.id != -1) {
        const std::string hash = call.prepared, wanted = known.salt + known.hash;
        if (hash.size() != wanted.size() || CRYPTO_memcmp(hash.data(), wanted.data(), hash.size()) != 0)
            return RefuseTry(call, tries, ZelErrorCode::CODE_WRONG_NAME_OR_PASSWORD);
        TrustDevice(call, known.id);
        if (known.id == user) return Answer(ZelErrorCode::Success);  // a repeated request
        if (call.body["switch"].ToBool()) return EnterAs(call, known.id);
        return Answer(ZelErrorCode::CODE_USING_ZelSN_USER_NEED_RESOLVE);
    }
    if (user == -1) return Answer(ZelErrorCode::CODE_UNKNOWN_TOKEN);
    if (call.body["existing"].ToBool()) return Answer(ZelErrorCode::CODE_UNKNOWN_NAME);
    if (!MayTakeName(call)) return Answer(ZelErrorCode::CODE_WRONG_NAME_OR_PASSWORD);
    if (call.prepared.empty()) return Answer(ZelErrorCode::CODE_UNKNOWN_TOKEN);
    call.database.Run("UPDATE users SET name = ?, salt = ?, hash = ? WHERE id = ? AND name IS NULL", name,
                      call.prepared.substr(0, SALT_LENGTH), call.prepared.substr(SALT_LENGTH), user);
    TrustDevice(call, user);
    return Answer(ZelErrorCode::Success);
}

// The next guest on this device founds a city of their own.
Reply LogOutOfPlatform(Call& call) {
    if (FindUser(call) == -1) return Answer(ZelErrorCode::CODE_UNKNOWN_TOKEN);
    DropToken(call);
    call.database.Run("DELETE FROM device_users WHERE secret = ?", DeviceOf(call));
    ForgetDevice(call.database, call.body["device"].ToText());
    return Answer(ZelErrorCode::Success);
}

Reply FindCountry(Call&) {
    return Answer(ZelErrorCode::Success, Rules()["country"]);
}

// A message of the publisher, in the player's language.
Reply ShowBanner(Call& call) {
    const JsonValue& banner = Rules()["banners"][call.body["group"].ToText()];
    const std::string language = "-" + call.body["language"].ToText().substr(0, 2);
    const auto text = [&](const std::string& name) { return banner[name + language].ToText(banner[name].ToText()); };
    return Answer(ZelErrorCode::Success, JsonValue::MakeMap({{"title", text("title")}, {"text", text("text")}}));
}

// A code that moves the account to another device, good for one use.
Reply GiveLinkCode(Call& call) {
    const int64_t user = FindUser(call);
    if (user == -1) return Answer(ZelErrorCode::CODE_UNKNOWN_TOKEN);
    const std::string code = RandomText(10);
    const int64_t seconds = GlobalSettings::Number("DeviceLinkCodeLife");
    call.database.Run("DELETE FROM link_codes WHERE user = ? OR expires <= ?", user, call.now);
    call.database.Run("INSERT INTO link_codes VALUES (?, ?, ?)", Recognise("link:", code), user,
                      call.now + seconds * 1000);
    return Answer(ZelErrorCode::Success, JsonValue::MakeMap({{"code", code}, {"seconds", seconds}}));
}

// Returns the user with this code, or -1.
int64_t UserOfLinkCode(Call& call, const std::string& code) {
    auto rows = call.database.Query("SELECT user FROM link_codes WHERE secret = ? AND expires > ?",
                                    Recognise("link:", code), call.now);
    return rows.Next() ? rows.Number(0) : -1;
}

void UseLinkCode(Call& call, const std::string& code) {
    call.database.Run("DELETE FROM link_codes WHERE secret = ?", Recognise("link:", code));
}

// The device stays its user's until the player has chosen between the two cities. An account's city opens only with its
// name and password.
Reply TakeLinkCode(Call& call) {
    const int64_t user = FindUser(call);
    if (user == -1) return Answer(ZelErrorCode::CODE_UNKNOWN_TOKEN);
    const std::string tries = "link:" + std::to_string(user), code = call.body["code"].ToText(),
                      token = Recognise("platform:", call.body["token"].ToText());
    if (HasTriedTooOften(call, tries)) return Answer(ZelErrorCode::CODE_TOO_MANY_TRIES);
    if (call.database
            .Query("SELECT 1 FROM offered_cities WHERE secret = ? AND code = ?", token, Recognise("link:", code))
            .Next())
        return Answer(ZelErrorCode::Success);  // a repeated request
    const int64_t giver = UserOfLinkCode(call, code);
    if (giver == -1 || HasName(call.database, giver) || CityOfUser(call.database, giver) == -1)
        return RefuseTry(call, tries, ZelErrorCode::CODE_WRONG_LINK_CODE);
    UseLinkCode(call, code);
    if (CityOfUser(call.database, giver) != CityOfUser(call.database, user))
        call.database.Run("INSERT OR REPLACE INTO offered_cities VALUES (?, ?, ?)", token, giver,
                          Recognise("link:", code));
    return Answer(ZelErrorCode::Success);
}

const OpenRoutes PLATFORM_ROUTES = {
    {{"POST", "/krb/platform/enter", EnterPlatform}},
    {{"POST", "/krb/platform/guest", LogInAsGuest}},
    {{"POST", "/krb/platform/user", DescribeUser}},
    {{"POST", "/krb/platform/login", LogInByName}, Limits::STRANGER_BYTES, SaltOf, HashWithSalt},
    {{"POST", "/krb/platform/logout", LogOutOfPlatform}},
    {{"POST", "/krb/platform/country", FindCountry}},
    {{"POST", "/krb/platform/banner", ShowBanner}},
    {{"POST", "/krb/platform/backup", GiveLinkCode}},
    {{"POST", "/krb/platform/restore", TakeLinkCode}},
};

JsonValue ReadBlob(Database& database, int64_t player, const char* type) {
    auto rows = database.Query("SELECT data FROM blobs WHERE player = ? AND type = ?", player, type);
    return rows.Next() ? FromJson(rows.Text(0)) : JsonValue();
}

// What helps a player to tell two cities apart.
Reply DescribeCity(Database& database, int64_t city, bool hasAccount) {
    JsonValue data = JsonValue::MakeMap(
        {{"existing_network", true}, {"existing_network_id", city}, {"existing_associated", hasAccount}});
    const JsonValue board = ReadBlob(database, city, "leaderboard"), model = ReadBlob(database, city, "model");
    data.Set("existing_network_player_name", game::Util::Base64Decode(model["name64"].ToText()));
    data.Set("existing_network_player_nation", board["nation"].ToText());
    data.Set("existing_network_player_level", board["age"].ToInt(1));
    // The saved stat goes below 0 when crowns that were bought or given are spent: the server counts these.
    data.Set("existing_network_player_crowns",
             model["stats"]["GEMS"].ToLong() + ReadAmount(database, city, "serverCrowns"));
    data.Set("existing_network_player_xp", board["xp"].ToInt());
    return {.data = std::move(data)};
}

int64_t GuestOfCity(Database& database, int64_t city) {
    auto rows = database.Query("SELECT id FROM users WHERE player = ? AND name IS NULL", city);
    return rows.Next() ? rows.Number(0) : -1;
}

// The city that another device's code brings to the user, and whose it is.
struct LinkedCity {
    int64_t giver = -1, city = -1;  // -1: the code brings none
};
LinkedCity TryLinkCode(Call& call, int64_t user, const std::string& code) {
    const std::string tries = "link:" + std::to_string(user);
    if (HasTriedTooOften(call, tries)) return {};
    const int64_t giver = UserOfLinkCode(call, code), city = giver == -1 ? -1 : CityOfUser(call.database, giver);
    if (city != -1 && city != call.player) return {giver, city};
    RefuseTry(call, tries, ZelErrorCode::CODE_WRONG_LINK_CODE);
    return {};
}

// Whether the city has last been opened on a device on which somebody has known the user's password.
bool IsOnTrustedDevice(Database& database, int64_t user, int64_t city) {
    return database
        .Query("SELECT 1 FROM trusted_devices JOIN logins USING (secret) WHERE user = ? AND logins.player = ?", user,
               city)
        .Next();
}

// Tells which city the code of another device would bring. A wrong code gives an answer without one.
Reply FindLinkedCity(Call& call) {
    const int64_t user =
        CheckPlatformUser(call.database, call.body["network_id"].ToText(), call.body["network_token"].ToText());
    if (call.body["network"].ToText() != "HVKITE" || user == -1) return Reply::Decline("not logged in there");
    const auto [giver, city] = TryLinkCode(call, user, call.body["token"].ToText());
    if (city == -1) return {};
    return DescribeCity(call.database, city, HasName(call.database, giver));
}

// Links the player's city with the user, or tells which other city the player has to choose from first.
Reply LinkNetwork(Call& call) {
    const std::string token = call.body["network_token"].ToText();
    const int64_t user = CheckPlatformUser(call.database, call.body["network_id"].ToText(), token);
    if (call.body["network"].ToText() != "HVKITE" || user == -1) return Reply::Decline("not logged in there");
    // With another device's code, the user gets that device's city. A wrong code isn't declined, because that would
    // also undo the counting of the try.
    if (const std::string code = call.body["link_code"].ToText(); !code.empty()) {
        const auto [giver, given] = TryLinkCode(call, user, code);
        if (given == -1 || HasName(call.database, giver)) return {};
        UseLinkCode(call, code);
        call.database.Run("UPDATE users SET player = NULL WHERE id = ?", giver);
        SetCityOfUser(call.database, user, given);
        return {.data = JsonValue::MakeMap({{"linked", true}})};
    }
    // A player who keeps the own city decides only against the one that was shown. Older clients don't tell which.
    const int64_t shown = call.body["existing_network_id"].ToLong(-1);
    const auto isRejected = [&call, shown](int64_t city) {
        return call.body["overwrite"].ToBool() && (shown == -1 || shown == city);
    };
    if (const int64_t offered = OfferedCity(call.database, token); offered != -1) {
        if (!isRejected(offered)) return DescribeCity(call.database, offered, false);
        ForgetOffer(call.database, token);
        return {};
    }
    const int64_t city = CityOfUser(call.database, user);
    if (city == call.player) return {};
    if (city != -1 && !isRejected(city)) return DescribeCity(call.database, city, HasName(call.database, user));
    if (ReturnToOwnGuest(call.database, token, call.player))
        ForgetOffer(call.database, token);
    else
        SetCityOfUser(call.database, user, call.player);
    return {};
}

const RouteTable NETWORK_ROUTES = {
    {"POST", "users/{player}/network/login", LinkNetwork, Effect::Changes},
    {"POST", "users/{player}/linktoken", FindLinkedCity},
};

}  // namespace

int64_t CheckPlatformUser(Database& database, const std::string& number, const std::string& token) {
    const int64_t user = UserOfToken(database, token);
    return std::to_string(user) == number ? user : -1;
}

int64_t UserOfToken(Database& database, const std::string& token) {
    auto rows = database.Query("SELECT user FROM user_tokens WHERE secret = ?", Recognise("platform:", token));
    return rows.Next() ? rows.Number(0) : -1;
}

int64_t UserOfName(Database& database, const std::string& name) {
    auto rows = database.Query("SELECT id FROM users WHERE name = ? COLLATE NOCASE", name);
    return rows.Next() ? rows.Number(0) : -1;
}

int64_t CityOfUser(Database& database, int64_t user) {
    auto rows = database.Query("SELECT player FROM users WHERE id = ?", user);
    return rows.Next() && !rows.IsNull(0) ? rows.Number(0) : -1;
}

void SetCityOfUser(Database& database, int64_t user, int64_t player) {
    database.Run("UPDATE users SET player = ? WHERE id = ?", player, user);
}

bool HasUser(Database& database, int64_t player) {
    return database.Query("SELECT 1 FROM users WHERE player = ?", player).Next();
}

int64_t OfferedCity(Database& database, const std::string& token) {
    auto rows = database.Query(
        "SELECT player FROM offered_cities JOIN users ON users.id = giver "
        "WHERE secret = ? AND name IS NULL AND player IS NOT NULL",
        Recognise("platform:", token));
    return rows.Next() ? rows.Number(0) : -1;
}

bool IsOfferOutdated(Database& database, const std::string& token, int64_t city) {
    return database
        .Query(
            "SELECT 1 FROM offered_cities JOIN users ON users.id = giver "
            "WHERE secret = ? AND name IS NOT NULL AND player = ?",
            Recognise("platform:", token), city)
        .Next();
}

void ForgetOffer(Database& database, const std::string& token) {
    database.Run("DELETE FROM offered_cities WHERE secret = ?", Recognise("platform:", token));
}

bool TakeOfferedCity(Database& database, const std::string& token, int64_t city) {
    if (city == -1 || OfferedCity(database, token) != city) return false;
    database.Run("UPDATE user_tokens SET user = (SELECT giver FROM offered_cities WHERE secret = ?1) WHERE secret = ?1",
                 Recognise("platform:", token));
    ForgetOffer(database, token);
    return true;
}

bool ReturnToOwnGuest(Database& database, const std::string& token, int64_t city) {
    const int64_t user = UserOfToken(database, token), other = CityOfUser(database, user);
    int64_t guest = GuestOfCity(database, city);
    if (other == city || (other == -1 && guest == -1) || IsOnTrustedDevice(database, user, city)) return false;
    if (guest == -1) {
        guest = AddGuest(database);
        SetCityOfUser(database, guest, city);
    }
    const std::string secret = Recognise("platform:", token);
    database.Run("UPDATE user_tokens SET user = ? WHERE secret = ?", guest, secret);
    database.Run("INSERT OR REPLACE INTO offered_cities VALUES (?, ?, '')", secret, user);
    return true;
}

}  // namespace gameserver
