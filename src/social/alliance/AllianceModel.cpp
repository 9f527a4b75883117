#include "social/alliance/AllianceModel.h"

#include "core/io/JsonValue.h"
#include "core/io/UtilEncoding.h"

namespace game {

// Fields that the record lacks stay unchanged.
void Clan2::LoadData(const JsonValue& record) {
    clanId = record["id"].ToInt(clanId);
    if (record.Has("name64") || record.Has("name"))
        clanName = Util::RetrieveUserGeneratedData(record, "name64", "name");
    if (record.Has("motto64") || record.Has("motto"))
        motto = Util::RetrieveUserGeneratedData(record, "motto64", "motto");
    crest = record["crest"].ToInt(crest);
    privacy = record["privacy"].ToText(privacy);
    ratingRequirement = record["ratingRequirement"].ToInt(ratingRequirement);
    rating = record["rating"].ToInt(rating);
    memberCount = record["memberCount"].ToInt(memberCount);
    level = record["level"].ToInt(level);
    nextLevelPercent = record["levelCompletionPercentage"].ToDouble(nextLevelPercent);
}

void AllianceModel::LoadData(const JsonValue& data, int32_t allianceId, bool) {
    if (allianceId == -1) {
        SharedData.reset();
    } else if (data["alliance"].IsMap()) {
        (SharedData ? *SharedData : SharedData.emplace()).LoadData(data["alliance"]);
    }
    const int32_t rank = data["allianceRank"].ToInt(static_cast<int32_t>(PlayerData.Rank));
    if (rank >= 0 && rank <= static_cast<int32_t>(AllianceRank::LEADER)) PlayerData.Rank = AllianceRank{rank};
    PlayerData.WarPreference = data["warPreference"].ToBool(PlayerData.WarPreference);
}

}  // namespace game
