#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "config/bxml/BXmlNode.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

enum class EAdvisorCategory : int32_t { None, Economy, Army, Defenses, Techs };
enum class EAdvisorPriority : int16_t { None, Hidden, Low, Normal, High };  // what is hidden is never recommended

// The advisor's priorities for the levels of one kind.
struct AdvisorConfig {
    TagEnum m_tag = TagEnum::none;
    std::string m_id;
    EAdvisorCategory m_category{};  // only for kinds that the market doesn't sell
    EAdvisorPriority m_priority = EAdvisorPriority::Normal;
    SmallerDictionary<int32_t, EAdvisorPriority> m_levelPriorities;

    static EAdvisorPriority ParseStringToPriority(std::string_view text);
    static EAdvisorCategory ParseStringToCategory(std::string_view text);
    static AdvisorConfig GetByXml(const BXmlNode& node);
    static SmallerDictionary<TagEnum, std::shared_ptr<const AdvisorConfig>> GetManyByXml(const BXmlNode& node);
    static std::vector<AdvisorConfig> GetManyByXmlExplicit(const BXmlNode& node);
    static std::vector<TagEnum> GetManyByXMLOffMarket(const BXmlNode& node);
};

}  // namespace game
