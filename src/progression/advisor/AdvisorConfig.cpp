/*
 * Reads the advisor's settings from XML. GetByXml parses a single entry and serves both the table
 * by tag and the list of explicit items, while the off-market items are reduced to their tags. The
 * two text parsers accept unknown words and fall back to a fixed value.
 */
#include "progression/advisor/AdvisorConfig.h"

#include "config/bxml/AttributeTable.h"
#include "config/bxml/UtilBXml.h"

namespace game {

// Unknown or empty text counts as Normal. The result is never None, which GetByXml relies on to
// recognise a level without a priority.
EAdvisorPriority AdvisorConfig::ParseStringToPriority(std::string_view text) {
    if (text == "low") return EAdvisorPriority::Low;
    if (text == "high") return EAdvisorPriority::High;
    return text == "hidden" ? EAdvisorPriority::Hidden : EAdvisorPriority::Normal;
}

// Here unknown text gives None, not a middle value as for priorities.
EAdvisorCategory AdvisorConfig::ParseStringToCategory(std::string_view text) {
    if (text == "economy") return EAdvisorCategory::Economy;
    if (text == "army") return EAdvisorCategory::Army;
    if (text == "defenses") return EAdvisorCategory::Defenses;
    return text == "techs" ? EAdvisorCategory::Techs : EAdvisorCategory::None;
}

AdvisorConfig AdvisorConfig::GetByXml(const BXmlNode& node) {
    AdvisorConfig config;
    for (const BXmlAttribute& attribute : node.Attributes()) {
        const std::string_view value = attribute.Value();
        if (attribute.Name() == "tag") config.m_tag = Util::ParseTagEnumNoEdit(value);
        if (attribute.Name() == "id") config.m_id = value;
        if (attribute.Name() == "priority") config.m_priority = ParseStringToPriority(value);
        if (attribute.Name() == "category") config.m_category = ParseStringToCategory(value);
    }
    for (const BXmlNode& level : node.FindChildren("level")) {
        // These starting values mark an attribute as absent, since attributes may come in any
        // order.
        int32_t number = -1;
        auto priority = EAdvisorPriority::None;
        for (const BXmlAttribute& attribute : level.Attributes()) {
            if (attribute.Name() == "value") number = Util::ParseInt(attribute.Value(), 0);
            if (attribute.Name() == "priority") priority = ParseStringToPriority(attribute.Value());
        }
        // A level needs both attributes: value 3 without a priority is dropped, and so is a
        // negative value. A misspelt priority is kept as Normal.
        if (priority != EAdvisorPriority::None && number >= 0) config.m_levelPriorities.Set(number, priority);
    }
    return config;
}

SmallerDictionary<TagEnum, std::shared_ptr<const AdvisorConfig>> AdvisorConfig::GetManyByXml(const BXmlNode& node) {
    SmallerDictionary<TagEnum, std::shared_ptr<const AdvisorConfig>> configs;
    for (const BXmlNode& item : node.FindChildren("item")) {
        auto config = std::make_shared<const AdvisorConfig>(GetByXml(item));
        // The tag is the key, so it has to be parsed before the entry can be stored.
        configs.Set(config->m_tag, config);
    }
    return configs;
}

// A list in document order, which unlike the table above can hold several entries with the same
// tag.
std::vector<AdvisorConfig> AdvisorConfig::GetManyByXmlExplicit(const BXmlNode& node) {
    std::vector<AdvisorConfig> configs;
    for (const BXmlNode& item : node.FindChildren("explicitItem")) configs.push_back(GetByXml(item));
    return configs;
}

std::vector<TagEnum> AdvisorConfig::GetManyByXMLOffMarket(const BXmlNode& node) {
    std::vector<TagEnum> kinds;
    for (const BXmlNode& item : node.FindChildren("offMarketItem"))
        kinds.push_back(Util::BXmlTagEnumNoEdit(item, "tag"));
    return kinds;
}

}  // namespace game
