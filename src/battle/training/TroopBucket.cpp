/*
 * Turns troop counts into a list of maps for the save and back again, with each kind stored by its
 * tag name. The population written into each record isn't read back, because Population works it
 * out from the current upgrade level.
 */
#include "battle/training/TroopBucket.h"

#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"

namespace game {

int32_t TroopData::Population() const {
    return TroopConfig::GetQueueCost(Type, TroopConfig::GetUpgradeLevel(Type));
}

JsonValue TroopData::GetSaveObject() const {
    return JsonValue::MakeMap({{"type", Tag::GetStringFromTag(Type)}, {"count", std::to_string(Count)}});
}

void TroopData::LoadObject(const JsonValue& save) {
    // Anything but a map leaves the object unchanged.
    if (!save.IsMap()) return;
    const std::string name = save["type"].ToText();
    Type = name.empty() ? TagEnum::NULL_TAG : Tag::GetTagFromString(name);
    Count = std::min(save["count"].ToInt(), MAX_COUNT);
}

JsonValue TroopBucket::GetSaveObject(const std::vector<TroopBucket>& troopBuckets) {
    JsonValue array = JsonValue::MakeList();
    for (const TroopData& bucket : troopBuckets)
        array.Append(bucket.GetSaveObject()).Set("population", std::to_string(bucket.Population()));
    return array;
}

void TroopBucket::LoadObject(std::vector<TroopBucket>& troopBuckets, const JsonValue& array) {
    for (const JsonValue& record : array.Items()) {
        TroopData data;
        data.LoadObject(record);
        // A record without a known kind is dropped with a warning, and the records after it still
        // load.
        if (data.Type == TagEnum::NULL_TAG)
            DBG::Log("Player has null troop ", DBG::WARN);
        else
            troopBuckets.push_back({data});
    }
}

}  // namespace game
