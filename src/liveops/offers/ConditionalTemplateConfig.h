#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "config/bxml/LocID.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNodeIterator;

// The looks that the server's conditional sales choose from.
struct ConditionalTemplateConfig {
    using Map = SmallerDictionary<int32_t, std::shared_ptr<const ConditionalTemplateConfig>>;

    int32_t templateId = 0;
    std::string slotSprite, splashURL;
    int64_t bundleSize = 0;
    LocID titleID{};

    static Map GetManyByXml(const BXmlNodeIterator& nodes);
    static std::shared_ptr<const ConditionalTemplateConfig> GetById(int32_t id);  // null: none

    std::string GetTitle() const;
};

}  // namespace game
