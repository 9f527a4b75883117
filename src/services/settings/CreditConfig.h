#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// A person, or without a name a heading.
struct CreditConfig {
    std::string name;
    LocID titleID{};
};

// Who made the game, by year.
struct CreditYearConfig {
    int32_t year = 0;
    std::vector<CreditConfig> configs;

    static CreditYearConfig GetByXml(const BXmlNode& node);
    static std::vector<CreditYearConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

}  // namespace game
