#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Database.h"
#include "Limits.h"
#include "core/io/JsonValue.h"
#include "server/ServerTypes.h"

namespace gameserver {

using game::JsonValue;
constexpr int64_t DAY_SECONDS = 86400;
namespace Status = game::ServerStatus;

struct Reply {
    int32_t status = Status::OK;
    JsonValue data = {};
    std::string error = {};  // why not, for developers
    bool isKept = false;     // stores the answer, as for a route that changes something
    // What has been done so far stays, and the request is carried out again after others have had their turn.
    bool isUnfinished = false;
    std::string message = {};  // what the player reads; for Status::MAINTENANCE

    static Reply Decline(std::string why) { return {Status::DECLINED, {}, std::move(why), false}; }
};

// The time for which the server was off, in milliseconds: from the newest change in the database to the server's start.
// If a client knows of a save from this time, that save is lost.
struct OfflineTime {
    int64_t from = 0, to = 0;
    bool Holds(int64_t time) const { return time > from && time < to; }
};

// One request, after the check that the player may send it.
struct Call {
    Database& database;
    int64_t now;  // milliseconds since 1970
    int64_t player = -1;
    std::vector<std::string> parts;  // what stands for the placeholders of the route
    JsonValue body;
    std::string address;      // of this server, with a slash at its end
    std::string filesFolder;  // what the data builder made
    bool developerTools = false;
    int64_t mostPlayers = INT64_MAX;
    OfflineTime offline = {};
    std::string prepared = {};  // by an open route
    std::string refused = {};   // the type of an action that a scenario wants to be refused, or REFUSE_ALL

    int64_t Seconds() const { return now / 1000; }
    int32_t Part(size_t index) const { return JsonValue(parts.at(index)).ToInt(-1); }
};
using Handler = Reply (*)(Call& call);
constexpr std::string_view REFUSE_ALL = "all";

enum class Effect : uint8_t {
    None,
    Changes,     // the answer is kept, so that a repeated request gets it again and does nothing
    Deferrable,  // the same, and a login may bring it, if the game restarted before the answer came
    Saves        // the same, and it has to follow the player's newest save
};

// The server's side of an operation. In a path "{player}" must be the one who asks; "{}" stands for anything.
struct Route {
    const char* method;
    const char* path;
    Handler handler;
    Effect effect = Effect::None;
};
// Paths are below the version prefix. No two of them may match the same request.
using RouteTable = Registry<Route>;
// Returns the matching route, and the parts of the path for its placeholders. The caller checks the path's owner.
const Route* FindRoute(std::string_view method, std::string_view path, std::vector<std::string>& parts,
                       std::string& owner);

// A request that needs no session. The path is complete, and the handler makes all checks.
struct OpenRoute {
    Route route;
    size_t bodyBytes = Limits::STRANGER_BYTES;  // how long its bodies may be
    // For slow work, which runs without the lock: `read` gets its data from the database, `prepare` does the work, and
    // the handler finds the result in `call.prepared`.
    std::string (*read)(Call& call) = nullptr;
    std::string (*prepare)(const Call& call, const std::string& read) = nullptr;
};
using OpenRoutes = Registry<OpenRoute>;
const OpenRoute* FindOpenRoute(std::string_view method, std::string_view path);

// A page for the browser, by its whole path. The language is one of the game's.
struct WebPage {
    const char* path;
    std::string (*write)(const std::string& language);
};
using WebPages = Registry<WebPage>;

std::string ToJson(const JsonValue& value);
JsonValue FromJson(std::string_view text);  // null when it can't be read

// The rules of the sample game's server: data/server/.
const JsonValue& Rules();
std::string_view GlobalSettingsXml();  // read by features/GlobalSettings.h
std::string_view ConsumablesXml();     // the same items as the client's
std::string_view TroopsXml();
std::string_view MuseumXml();  // its configuration, its building and technologies
std::string_view WarXml();     // the configuration of wars, chests and the command post
std::string_view BattleXml();  // peace treaties, generators, and what helps in a defence
// Its masters as the game reads them, and further ones in the form of UniversityXmlConverter.
std::pair<std::string_view, std::string_view> UniversityXml();
std::string_view VipLevelsXml();
std::string_view AdvancementRewardsXml();
std::string_view AllianceLevelsXml();
std::string_view AlliancePerksXml();
std::string_view NationsXml();
std::string_view LawsXml();
std::string_view LawConstantsXml();
std::string_view LeaguesXml();
std::string_view RecruitFriendXml();

}  // namespace gameserver
