#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// One step of a guided sequence: behaviour tags and named texts. docs/guides.md lists them.
struct RailStepConfig {
    std::vector<TagEnum> tags;
    SmallerDictionary<std::string, std::string> attribs;

    static RailStepConfig GetByXml(const BXmlNode& node);
    bool HasTag(TagEnum tag) const;
    std::string_view GetAttribValue(std::string_view name) const;  // empty when absent
    int32_t GetAttribInt(std::string_view name) const;             // 0 when absent or malformed
};

// A guided sequence.
struct RailConfig {
    std::string id;
    std::vector<std::shared_ptr<const RailStepConfig>> railSteps;  // at least one

    static RailConfig GetByXml(const BXmlNode& node);
    static std::vector<RailConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static const RailConfig* GetRailConfig(std::string_view id);  // null: not configured
};

}  // namespace game
