/*
 * Turns a configuration node into an order of tray groups and falls back to a built-in order.
 * Unknown words are dropped with a warning, and a list whose length differs from the declared one
 * is emptied. An empty list is what tells GetOrder to use the default, so a missing and a rejected
 * order end the same way.
 */
#include "battle/army/TroopTrayConfig.h"

#include <algorithm>
#include <string_view>

#include "config/bxml/UtilBXml.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// In the order of the enumeration, after None. Existing configurations spell the second word this way.
constexpr std::string_view TRAY_GROUP_WORDS[] = {
    "rally",      "bigRedButon",          "wonderTactics",     "planes",
    "warTactics", "mainLineGroundTroops", "eventGroundTroops", "castleGenerals",
    "mercFlags",  "allianceFlags",        "coalitionFlags"};

ETroopTrayGroup TrayGroupOfWord(std::string_view word) {
    const auto found = std::ranges::find(TRAY_GROUP_WORDS, word);
    if (found == std::end(TRAY_GROUP_WORDS)) return ETroopTrayGroup::None;
    // The table has no word for None, so positions are shifted by one: "planes" at index 3 becomes
    // 4, which is Planes. Table and enumeration must therefore change together.
    return static_cast<ETroopTrayGroup>(found - TRAY_GROUP_WORDS + 1);
}

}  // namespace

TroopTrayConfig TroopTrayConfig::GetByXml(const BXmlNode& node) {
    TroopTrayConfig config;
    for (const BXmlNode& entry : node.FindChildren("trayGroup")) {
        const std::string word = Util::BXmlString(entry, "type", "");
        if (const ETroopTrayGroup group = TrayGroupOfWord(word); group != ETroopTrayGroup::None)
            config.groupOrderXML.push_back(group);
        else
            DBG::Log("Could not find ETroopTrayGroup for - " + word, DBG::WARN);
    }
    // Dropped words count as missing: with 11 intended and one misspelt, 10 != 11 discards the
    // whole order.
    if (std::ssize(config.groupOrderXML) != Util::BXmlInt(node, "intendedNumGroups", 0)) {
        DBG::Log("Troop tray order intended length and actual length do not match! Using defaults.", DBG::WARN);
        config.groupOrderXML.clear();
    }
    return config;
}

const std::vector<ETroopTrayGroup>& TroopTrayConfig::GetOrder() const {
    static const std::vector<ETroopTrayGroup> groupOrderDefault = [] {
        std::vector<ETroopTrayGroup> order;
        for (const std::string_view word : TRAY_GROUP_WORDS) order.push_back(TrayGroupOfWord(word));
        return order;
    }();
    // The configured order is returned by reference and lives only as long as this config.
    return groupOrderXML.empty() ? groupOrderDefault : groupOrderXML;
}

}  // namespace game
