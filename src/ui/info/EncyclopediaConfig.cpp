/*
 * Reads the encyclopedia's articles from the configuration and sorts them into one list per topic.
 * The topic's name decides the list, and each entry keeps text ids that are turned into words on
 * request.
 */
#include "ui/info/EncyclopediaConfig.h"

#include <algorithm>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/texts/LocMgr.h"
#include "core/log/DBG.h"

namespace game {

EncyclopediaConfig::Entry EncyclopediaConfig::Entry::GetByXml(const BXmlNode& node) {
    return {std::string(node.FindAttributeValue("id")),
            Util::BXmlLocID(node.FindChild("title"), "value", "valueID", true),
            Util::BXmlLocID(node.FindChild("text"), "value", "valueID", true)};
}

std::string EncyclopediaConfig::Entry::Title() const {
    return LocMgr::Get(m_titleId);
}

std::string EncyclopediaConfig::Entry::Text() const {
    return LocMgr::Get(m_textId);
}

EncyclopediaConfig::EncyclopediaConfig(const BXmlNode& node) {
    for (const BXmlNode& topic : node.FindChildren("topic")) {
        const std::string_view name = topic.FindAttributeValue("id");
        // An unknown name gives the position past the end, which is 6 for six topics, and the size
        // check below rejects it. A list that is already filled marks a repeated topic, so the
        // first one with entries wins.
        const auto index = static_cast<size_t>(std::ranges::find(TOPIC_NAMES, name) - TOPIC_NAMES.begin());
        if (index < Entries.size() && Entries[index].empty())
            Entries[index] = ReadConfigs<Entry>(topic.FindChildren("entry"));
        else
            DBG::Log("The encyclopedia's topic \"{0}\" is unknown or repeated.", DBG::ERROR, DBG::Main, name);
    }
}

}  // namespace game
