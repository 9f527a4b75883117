/*
 * Builds the requests for the server's operations and, separately, the address each is sent to.
 * Post is the base for most of them: ChangeNow adds endless retries to it, Change adds a JSON body
 * and the place in the next login, and the login and the sync adjust its result. Address later
 * joins settings, session and request into the full address, so a request can be built before the
 * session that it will travel with exists. The only state kept here is the counter behind the
 * request ids.
 */
#include "server/transport/ServerDataTransferHVMREST.h"

#include <fmt/format.h>

#include <array>
#include <random>

#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/LoggingSettings.h"
#include "core/io/UtilJson.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerSaves.h"
#include "server/requests/ServerLogin.h"
#include "server/transport/ServerUrl.h"

namespace game {
namespace {

// The JSON is escaped as a whole, because a bare "&" or "=" inside it would otherwise end the form
// field early.
std::string FormBody(const JsonValue& value) {
    return "data=" + EscapeUrl(Util::JsonSerialize(value));
}

// Joins 16 random hex digits, drawn once per run, with a counter: "00c0ffee12345678-1", then
// "00c0ffee12345678-2". The counter starts again at 1 after a restart, so the random part is what
// keeps the ids of two runs apart.
std::string NextRequestId() {
    static const std::string s_run = [] {
        std::random_device random;
        return fmt::format("{:08x}{:08x}", random(), random());
    }();
    static int64_t s_last = 0;
    return fmt::format("{}-{}", s_run, ++s_last);
}

JsonValue TextList(const std::vector<std::string>& texts) {
    JsonValue list = JsonValue::MakeList();
    for (const std::string& text : texts) list.Append(text);
    return list;
}

}  // namespace

// The id is given here and not when sending, so that each try of the request carries the same one.
// A null body leaves Body empty, but the kind stays FORM, so the content type is still sent.
ServerTransportDataPtr ServerDataTransferHVMREST::Post(std::string name, std::string path, const JsonValue& body) {
    auto request = std::make_unique<ServerTransportData>(std::move(name));
    request->Id = NextRequestId();
    request->Path = std::move(path);
    request->BodyKind = ServerBody::FORM;
    if (!body.IsNull()) request->Body = FormBody(body);
    return request;
}

// ChangeNow is called without the body, which saves building a form that would be replaced at
// once. A null body becomes "{}", so the server still receives a JSON map. IsForLogin lets the
// transport hold the request back while a login is awaited, and makes DropSaves remove it.
ServerTransportDataPtr ServerDataTransferHVMREST::Change(std::string name, std::string path, const JsonValue& body) {
    auto request = ChangeNow(std::move(name), std::move(path));
    request->BodyKind = ServerBody::JSON;  // as in a login
    request->Body = body.IsNull() ? "{}" : Util::JsonSerialize(body);
    request->IsForLogin = true;
    return request;
}

// Keeps the form body of Post and changes only the retries. Since IsForLogin stays false, a
// temporary server error counts as an answer here and ends the request, while a Change would be
// sent again.
ServerTransportDataPtr ServerDataTransferHVMREST::ChangeNow(std::string name, std::string path, const JsonValue& body) {
    auto request = Post(std::move(name), std::move(path), body);
    request->AskUntilAnswered();
    return request;
}

// Has no id, so Address adds no "request" parameter, and no body or content type. The retries stay
// at the limited number that the constructor sets.
ServerTransportDataPtr ServerDataTransferHVMREST::Get(std::string name, std::string path) {
    auto request = std::make_unique<ServerTransportData>(std::move(name));
    request->RequestType = ServerRequestType::GET;
    request->Path = std::move(path);
    return request;
}

// Fills each "{}" with the next part: "users/{}/sync" with "7" gives "users/7/sync". The parts are
// escaped, the format isn't, so its slashes still separate levels. A "{}" without a part left is
// copied as it stands, and surplus parts are ignored.
std::string ServerDataTransferHVMREST::Path(std::string_view format, std::initializer_list<std::string_view> parts) {
    std::string path;
    auto part = parts.begin();
    for (size_t i = 0; i < format.size(); ++i) {
        if (format.substr(i, 2) == "{}" && part != parts.end()) {
            path += EscapeUrl(*part++);
            // Skips the "}"; the loop's own step has then passed the "{".
            ++i;
        } else {
            path += format[i];
        }
    }
    return path;
}

ServerTransportDataPtr ServerDataTransferHVMREST::SingleLogin(const ServerSettings& settings,
                                                              const ServerLogin& login) {
    JsonValue body = JsonValue::MakeMap({{"playerId", login.playerId},
                                         {"uniqueDeviceId", login.uniqueDeviceId},
                                         {"majorVersion", login.majorVersion},
                                         {"minorVersion", login.minorVersion},
                                         {"s3Bucket", login.s3Bucket},
                                         {"assetPool", login.assetPool},
                                         {"platform", login.platform},
                                         {"compression", login.compression},
                                         {"quality", login.quality},
                                         {"assetHash", login.assetHash},
                                         {"language", login.language},
                                         {"locVersion", login.locVersion},
                                         {"analyticsKey", login.analyticsKey},
                                         {"overrideConfig", login.overrideConfig},
                                         {"token", login.token},
                                         {"auth_info", login.auth_info},
                                         {"platform_token", login.platformToken},
                                         {"device_guid", ServerLayer().GetDeviceGuid()},
                                         {"api_version", settings.apiVersion},
                                         {"app_version", settings.applicationVersion},
                                         {"config_version", settings.configVersion},
                                         {"build_hash", settings.buildHash}});
    // Has to run before the body is serialized, because it may add to it. A login with saves goes
    // as plain JSON, which Encode can pack when it is large; one without them stays a form.
    const bool hasSaves = ServerSaves::AddToLogin(body);
    auto request = Post("SingleLogin", "login", hasSaves ? JsonValue() : body);
    if (hasSaves) {
        request->BodyKind = ServerBody::JSON;
        request->Body = Util::JsonSerialize(body);
    }
    // The login is what returns a session, so its address can't contain one yet.
    request->PathKind = ServerTransportData::Place::GAME;
    request->Timeout = GlobalVars::LARGE_REQUEST_TIMEOUT_TIME;
    return request;
}

// Reports which events and offers the client already has, by their hashes, along with optional
// parts that are left out entirely when they don't apply.
ServerTransportDataPtr ServerDataTransferHVMREST::SyncPlayer(int32_t playerId, const JsonValue& networks,
                                                             bool ignoreSaleEvents) {
    JsonValue body = JsonValue::MakeMap();
    // Serialized twice: the field is a string that contains JSON, not a nested map.
    if (!networks.IsNull()) body.Set("network", Util::JsonSerialize(networks));
    body.Set("supplyDropEventSystemHash", GlobalVars::SupplyDropHash);
    body.Set("eventHash", GlobalVars::EventId);
    body.Set("eventAgeHash", GlobalVars::EventInfoHash);
    body.Set("popupEventHashes", TextList(GlobalVars::PromoHashes));
    body.Set("ageUpDealHash", GlobalVars::AgeUpDealHash);
    body.Set("conditionalSaleEventHashes", TextList(GlobalVars::ConditionalSaleHashes));
    body.Set("treasurePassEventHashes", TextList(GlobalVars::TreasurePassHashes));
    body.Set("confirmsNews", true);
    if (JsonValue passes = ServerLayer().GetTreasurePasses(); passes.IsMap())
        body.Set("treasurePasses", std::move(passes));
    if (!ignoreSaleEvents) {
        // A copy, so that the entry removed below stays in the global list.
        std::vector<std::string> sales = GlobalVars::SaleHashes;
        std::erase(sales, "eventpass");  // made by the client itself
        body.Set("saleEventHashes", TextList(sales));
    }
    if (GlobalVars::UpdateDailyVideoRewards) body.Set("updateVideoRewards", true);
    auto request = Post("SyncPlayer", fmt::format("users/{}/sync", playerId), body);
    request->Query = "lang=" + EscapeUrl(ServerLayer().GetLanguage());
    // The sync has a queue of its own, so its endless retries don't hold up the game actions. The
    // waits between them grow as they do after AskUntilAnswered.
    request->Queue = ServerQueue::SYNC;
    request->Retries = ServerTransportData::ENDLESS;
    request->RampsRetryDelay = true;
    return request;
}

// Sends a line of text outside the game's own protocol. The address is absolute, so neither the
// path prefix nor the session is added, and no id is given.
ServerTransportDataPtr ServerDataTransferHVMREST::SplunkLog(const ServerSettings& settings,
                                                            const std::string& message) {
    auto request = std::make_unique<ServerTransportData>("SplunkLog");
    // Without a collector of its own, the game server takes the lines.
    const std::string& collector = GlobalVars::SPLUNK_URL;
    request->PathKind = ServerTransportData::Place::ABSOLUTE;
    // The collector gets its slash here, while baseAddress must already end with one: "host" and
    // "host/" lead to the same kind of address.
    request->Path = (collector.empty() ? settings.baseAddress : collector + '/') + "services/receivers/simple";
    request->BodyKind = ServerBody::TEXT;
    request->Body = message;
    // Requests of this queue don't wait for each other, so a slow log line delays nothing. With 0
    // retries it is tried once and then given up.
    request->Queue = ServerQueue::IMMEDIATE;
    request->Retries = GlobalVars::SPLUNK_RETRY_LOGS ? GlobalVars::MINOR_REQUEST_RETRIES : 0;
    request->IsSecondary = true;
    // The reply needn't be JSON: an OK status is enough, unless the body reports maintenance.
    request->HasEnvelope = false;
    request->User = GlobalVars::SPLUNK_USER;
    request->Password = GlobalVars::SPLUNK_PASSWORD;
    return request;
}

// The names are found by position, so their order must match the values of PlayerBlobType; a type
// inserted in the middle needs its name at the same place. A value beyond the end gives an empty
// text, and so does a negative one, because the cast turns it into a huge index.
std::string_view ServerDataTransferHVMREST::BlobTypeToServerString(PlayerBlobType type) {
    static constexpr std::array<std::string_view, PLAYER_BLOB_TYPES> NAMES = {"achievement",
                                                                              "leaderboard",
                                                                              "campaign",
                                                                              "quest",
                                                                              "model",
                                                                              "spell",
                                                                              "speedUp",
                                                                              "playerStatusModel",
                                                                              "attackHistoryRedeem",
                                                                              "attackHistoryRevenge",
                                                                              "attackHistoryData",
                                                                              "convertedCrowns",
                                                                              "walletCrowns",
                                                                              "mailClaim",
                                                                              "giftClaim",
                                                                              "giftClear",
                                                                              "giftClearAll",
                                                                              "serverDataModel",
                                                                              "genericObject",
                                                                              "merchantPurchase",
                                                                              "warLootClaim",
                                                                              "resourceSalePurchase",
                                                                              "consumable",
                                                                              "allianceResearch",
                                                                              "allianceRequest"};
    const auto index = static_cast<size_t>(type);
    return index < NAMES.size() ? NAMES[index] : std::string_view();
}

// Puts the address together from the place of the path, then appends the query. With the base
// "host/", the prefix "game/" and version 3, the path "users/7/sync" becomes
// "host/game/v3/users/7/sync" for VERSION and "host/game/users/7/sync" for GAME.
std::string ServerDataTransferHVMREST::Address(const ServerSettings& settings, const ServerSession& session,
                                               const ServerTransportData& request) {
    std::string address;
    std::string query = request.Query;
    switch (request.PathKind) {
        case ServerTransportData::Place::ABSOLUTE:
            address = request.Path;
            break;
        case ServerTransportData::Place::GAME:
            address = settings.baseAddress + settings.pathPrefix + request.Path;
            break;
        case ServerTransportData::Place::VERSION:
            address =
                fmt::format("{}{}v{}/{}", settings.baseAddress, settings.pathPrefix, session.apiVersion, request.Path);
            // The request's own parameters come first, and the separator is left out when there
            // are none. Token and configuration are escaped because they are free text; the
            // numbers don't need it.
            query += fmt::format("{}isMobile={}&user={}&token={}&configId={}&configVer={}", query.empty() ? "" : "&",
                                 ServerLayer().IsMobileDevice() ? 1 : 0, session.playerId, EscapeUrl(session.token),
                                 EscapeUrl(session.configId), EscapeUrl(session.configVersion));
            break;
    }
    // Read while the address is built, not when the save is made, because the newest save may have
    // changed while this one waited. The leading "&" relies on an earlier parameter, which VERSION
    // supplies.
    if (request.IsSave) query += "&after=" + EscapeUrl(ServerSaves::Newest());
    // The id needs no escaping: it consists of hex digits, a hyphen and a number.
    if (!request.Id.empty()) query += (query.empty() ? "request=" : "&request=") + request.Id;
    return query.empty() ? address : address + '?' + query;
}

}  // namespace game
