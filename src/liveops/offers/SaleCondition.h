#pragma once

#include <vector>

#include "liveops/offers/ConditionalID.h"

namespace game {

struct BXmlNodeIterator;

// How a condition of conditional sales counts; the configuration has one for each.
struct SaleCondition {
    bool isLastTimeSince = false;  // measures the time since it was last reported
    bool isExpiration = false;     // is met when a sale or a package goes away
    bool compareLess = false;      // a report counts when its value is at most the threshold
    bool compareMore = false;      // … or at least
    bool reqExtraData = false;     // a report counts only for what it is about
    bool reqReset = false;         // a report takes the place of the count
    bool ReqExtraThreshold() const { return compareLess || compareMore; }

    static std::vector<SaleCondition> GetManyByXml(const BXmlNodeIterator& nodes);
    static const SaleCondition& Get(ConditionalID condition);  // without any flag, where the configuration has none
};

}  // namespace game
