#include "Service.h"
#include "features/Sync.h"
#include "features/progression/Museum.h"
#include "features/progression/University.h"

// Another player's city, for an attack or a visit.
namespace gameserver {
namespace {

Reply GetCityModel(Call& call) {
    auto rows = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", call.Part(0));
    if (!rows.Next()) return Reply::Decline("no such city");
    return {.data = JsonValue::MakeMap({{"data", rows.Text(0)}})};
}

Reply GetCityObjects(Call& call) {
    return {.data = JsonValue::MakeMap({{"data", LeaveOutUnits(ReadObjects(call.database, call.Part(0)))}})};
}

// A battle expects the university's data one map deeper than a sync does.
Reply GetCityServerModel(Call& call) {
    return {.data = JsonValue::MakeMap({{"university", ReadUniversity(call, call.Part(0))},
                                        {"museum", ToJson(DescribeMuseum(call, call.Part(0)))}})};
}

const RouteTable CITIES_ROUTES = {
    {"GET", "cities/{}/model", GetCityModel},
    {"GET", "cities/{}/objects", GetCityObjects},
    {"GET", "cities/{}/server", GetCityServerModel},
};

}  // namespace
}  // namespace gameserver
