/*
 * Reads trade good drops from XML into config structs and finds them again in the loaded game
 * config. A caller first gets a drop by its source, or by source and nation, and then asks that
 * drop for the bag of an age. The results point to config records and are not copies.
 */
#include "progression/collections/TradeGoodDropConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"

namespace game {

MarbleLootTableEntryConfig MarbleLootTableEntryConfig::GetByXml(const BXmlNode& node) {
    return {.key = Util::BXmlInt(node, "key", 0),
            .luckyMarbles = Util::BXmlInt(node, "luckyMarbles", 0),
            .totalMarbles = Util::BXmlInt(node, "totalMarbles", 0),
            .minAmount = Util::BXmlInt(node, "minAmount", 0),
            .maxAmount = Util::BXmlInt(node, "maxAmount", 0)};
}

TradeGoodDropConfig TradeGoodDropConfig::GetByXml(const BXmlNode& node) {
    // The child nodes named "age" become the loot table, one bag for each node.
    return {.sourceKey = Util::BXmlTagEnumNoEdit(node, "sourceKey"),
            .tradeGoodKey = Util::BXmlTagEnumNoEdit(node, "tradeGoodKey"),
            .nationKey = Util::BXmlTagEnumNoEdit(node, "nationKey"),
            .marbleLootTableEntries = ReadConfigs<MarbleLootTableEntryConfig>(node.FindChildren("age"))};
}

const TradeGoodDropConfig* TradeGoodDropConfig::Get(TagEnum source) {
    return FindConfig(Main::gameConfig().tradeGoodDrops, &TradeGoodDropConfig::sourceKey, source);
}

const TradeGoodDropConfig* TradeGoodDropConfig::Get(TagEnum source, TagEnum nation) {
    // Drops of several nations can share a source, so both keys must match. The first match in
    // config order wins.
    for (const auto& drop : Main::gameConfig().tradeGoodDrops)
        if (drop->sourceKey == source && drop->nationKey == nation) return drop.get();
    return nullptr;
}

const MarbleLootTableEntryConfig* TradeGoodDropConfig::GetMarbleLootEntry(int32_t age) const {
    // The age must match exactly. With entries for ages 1 and 3, asking for 2 gives null and not
    // the nearest bag.
    const auto entry = std::ranges::find(marbleLootTableEntries, age, &MarbleLootTableEntryConfig::key);
    return entry == marbleLootTableEntries.end() ? nullptr : &*entry;
}

}  // namespace game
