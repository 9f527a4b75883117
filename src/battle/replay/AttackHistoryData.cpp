#include "battle/replay/AttackHistoryData.h"

#include "app/Main.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/text/TextFormat.h"
#include "player/PlayerModel.h"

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
    const JsonValue body = Unpack(Unpack(record["metadata"])["ahd"]);
    if (!body.Has("attackerId") || !body.Has("attackeeId")) return nullptr;
    auto data = std::make_shared<AttackHistoryData>();
    data->attacker = {body["attackerId"].ToInt(), body["attackerName"].ToText()};
    data->attackee = {body["attackeeId"].ToInt(), body["attackeeName"].ToText()};
    data->attackTime = body["attackTime"].ToDouble();
    data->starsWon = body["stars"].ToInt(data->starsWon);
    data->isWorldWar = body["isWorldWar"].ToBool();
    data->seen = record["hasClientSeen"].ToBool();
    data->replayId = body["replayId"].ToInt();
    data->replayUrl = record["replayDataUrl"].ToText();
    data->replayVer = record["replayDataVersion"].ToInt();
    return data;
}

// Names are other players' texts: escaped, they can't end their field or the line.
std::string Util::CreateReplayLog(const AttackHistoryData& attack) {
    const PlayerModel& hero = *Main::pm();
    return TextFormat::Format(
        R"(replayData" heroLevel="{0}" heroAge="{1}" attackerId="{2}" attackerName="{3}" attackeeId="{4}" )"
        R"(attackeeName="{5}" replayUrl="{6}" replayId="{7}" replayVer="{8})",
        hero.GetLevel(), hero.GetAge(), attack.attacker.id, EscapeStringValue(attack.attacker.name), attack.attackee.id,
        EscapeStringValue(attack.attackee.name), EscapeStringValue(attack.replayUrl), attack.replayId,
        attack.replayVer);
}

}  // namespace game
