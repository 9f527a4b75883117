/*
 * Turns a server record into an AttackHistoryData, or into null if its version is too old or one
 * of the two players' ids is missing. The attack itself lies two layers deep, while the version
 * and the seen mark are read from the record around it.
 */
#include "battle/AttackHistoryData.h"

#include "core/UtilJson.h"

namespace game {

namespace {

constexpr int32_t OLDEST_READABLE_VERSION = 3;

// Nested values may come as maps or as their JSON text.
JsonValue Unpack(const JsonValue& value) {
    return value.AsText() ? Util::JsonDeserialize(*value.AsText()) : value;
}

}  // namespace

std::shared_ptr<AttackHistoryData> AttackHistoryData::FromServer(const JsonValue& record) {
    if (record["metadataVersion"].ToInt() < OLDEST_READABLE_VERSION) return nullptr;
    // Either layer may be text: metadata is unpacked first, then the ahd entry inside it.
    const JsonValue body = Unpack(Unpack(record["metadata"])["ahd"]);
    if (!body.Has("attackerId") || !body.Has("attackeeId")) return nullptr;
    auto data = std::make_shared<AttackHistoryData>();
    data->attacker = {body["attackerId"].ToInt(), body["attackerName"].ToText()};
    data->attackee = {body["attackeeId"].ToInt(), body["attackeeName"].ToText()};
    data->attackTime = body["attackTime"].ToDouble();
    // Without a star count the default of -1 stays, which differs from an attack that won 0 stars.
    data->starsWon = body["stars"].ToInt(data->starsWon);
    data->isWorldWar = body["isWorldWar"].ToBool();
    data->seen = record["hasClientSeen"].ToBool();
    return data;
}

}  // namespace game
