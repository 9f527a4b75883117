/*
 * Updates the shared alliance record: an id of -1 clears it, a map under "alliance" is merged so
 * that absent fields keep their values, and other data changes nothing.
 */
#include "social/AllianceModel.h"

#include "core/JsonValue.h"

namespace game {

void AllianceModel::LoadData(const JsonValue& data, int32_t allianceId, bool) {
    if (allianceId == -1) {
        SharedData.reset();
        return;
    }
    const JsonValue& record = data["alliance"];
    if (!record.IsMap()) return;
    Clan2& alliance = SharedData ? *SharedData : SharedData.emplace();
    alliance.clanId = allianceId;
    alliance.clanName = record["name"].ToText(alliance.clanName);
    alliance.crest = record["crest"].ToInt(alliance.crest);
    alliance.level = record["level"].ToInt(alliance.level);
}

}  // namespace game
