/*
 * Holds the help articles as one list per topic, filled once by the constructor. A topic's number
 * is the index into both the names and the lists.
 */
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "config/bxml/LocID.h"

namespace game {

struct BXmlNode;

// The articles of the encyclopedia, by topic.
struct EncyclopediaConfig {
    // The order must match TOPIC_NAMES, and the window's table of colours follows it, too. UNKNOWN
    // lies outside every list and must not be used as an index.
    enum Topic : int { UNKNOWN = -1, WORLD_WAR, MUSEUM, NEW_EVENTS, VIP, ALLIANCE_LAWS, LIBRARY_BOOKCASES };
    static constexpr std::array<std::string_view, 6> TOPIC_NAMES{"WORLD_WAR", "MUSEUM",        "NEW_EVENTS",
                                                                 "VIP",       "ALLIANCE_LAWS", "LIBRARY_BOOKCASES"};
    // The window compares article ids with this one to find the article that shows the war chests.
    static constexpr std::string_view ENTRY_ID_WAR_CHEST = "encyclopedia_entry_worldwar_war_chests";

    struct Entry {
        std::string m_id;
        LocID m_titleId{}, m_textId{};

        static Entry GetByXml(const BXmlNode& node);
        std::string Title() const;
        std::string Text() const;
    };

    explicit EncyclopediaConfig(const BXmlNode& node);  // logs and skips an unknown or repeated topic

    // An empty list means that the topic has no articles.
    std::array<std::vector<Entry>, TOPIC_NAMES.size()> Entries;
};

}  // namespace game
