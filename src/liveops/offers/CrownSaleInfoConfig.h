#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

class JsonValue;
struct BXmlNode;

// A sale in which packages of crowns hold more.
struct CrownSaleInfoConfig {
    SmallerDictionary<TagEnum, int32_t> crownSaleInfo;  // percent more, by package
    DateTime endDate = MIN_DATE_TIME;

    static CrownSaleInfoConfig GetByServer(const JsonValue& record);  // products that the game lacks are passed over
    static CrownSaleInfoConfig GetByXml(const BXmlNode& node);
    bool CanSeeCrownInfoSale() const;
};

}  // namespace game
