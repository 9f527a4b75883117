#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// The bag of one drop source in one age.
struct MarbleLootTableEntryConfig {
    int32_t key = 0;  // the age
    int32_t luckyMarbles = 0, totalMarbles = 0;
    int32_t minAmount = 0, maxAmount = 0;  // of a drop

    static MarbleLootTableEntryConfig GetByXml(const BXmlNode& node);
};

// Which trade good a source drops, and how often.
struct TradeGoodDropConfig {
    TagEnum sourceKey{};  // a kind of entity, or combat, combat_4stars, combat_5stars, nation_tradegood
    TagEnum tradeGoodKey{};
    TagEnum nationKey{};  // of a nation_tradegood
    std::vector<MarbleLootTableEntryConfig> marbleLootTableEntries;

    static TradeGoodDropConfig GetByXml(const BXmlNode& node);

    // All three return null when the configuration has no such record.
    static const TradeGoodDropConfig* Get(TagEnum source);
    static const TradeGoodDropConfig* Get(TagEnum source, TagEnum nation);
    const MarbleLootTableEntryConfig* GetMarbleLootEntry(int32_t age) const;
};

}  // namespace game
