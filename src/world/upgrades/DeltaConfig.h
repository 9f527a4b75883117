#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// One change of an amount: a price in a resource, a stat that a level adds, a reward, an input of a recipe.
struct DeltaConfig {
    TagEnum tag{};       // whose amount changes
    TagEnum type{};      // what kind of change it is, where a configuration needs one
    bool isMax = false;  // changes a maximum
    int32_t level = 0;   // of a rewarded unit
    int32_t amount = 0;
    int32_t originalAmount = 0;  // before a discount

    // How lists show it.
    bool isPercent = false, isPositive = false, isNegative = false;
    bool isActivation = false;  // a power that is switched on: no amount
    bool isTime = false;        // seconds
    bool isTimeInMinutes = false;
    bool isPerAge = false;
    bool shouldShow = true;

    int32_t GetAmount() const { return amount; }
    void SetAmount(int32_t value) { amount = value; }
    int32_t GetOriginalAmount() const { return originalAmount; }
    int32_t GetAmountPercentDiscount() const;

    static DeltaConfig Get(TagEnum tag, int32_t amount);
    static DeltaConfig GetFromXml(const BXmlNode& node);       // "MAX_" in the name marks a change of a maximum
    static DeltaConfig GetFromXmlNoMax(const BXmlNode& node);  // takes names as they stand
    static std::vector<DeltaConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

}  // namespace game
