/*
 * Gathers the rules of war from the war's XML, the global settings and the server's own rules into
 * one WarRules object. The first call of Get builds it and later calls return the same object, so
 * a setting that changes afterwards has no effect until a restart. BaseXp and RubiesToTake look up
 * its tables and bound their arguments, so an unexpected age can't read outside them.
 */
#include "features/war/WarRules.h"

#include <algorithm>
#include <pugixml.hpp>

#include "Service.h"
#include "config/bxml/BXmlDocument.h"
#include "features/GlobalSettings.h"

namespace gameserver {
namespace {

std::vector<int64_t> ReadWholeNumbers(const std::string& setting) {
    std::vector<int64_t> numbers;
    for (const double value : GlobalSettings::Table(setting)) numbers.push_back(static_cast<int64_t>(value));
    return numbers;
}

// Each level adds to those before it.
std::vector<std::array<int64_t, 3>> ReadRoomOfPost(pugi::xml_node post) {
    std::vector<std::array<int64_t, 3>> rooms;
    const pugi::xml_node upgrades =
        post.find_node([](pugi::xml_node node) { return std::string_view(node.name()) == "upgradeHelper"; });
    for (const pugi::xml_node upgrade : upgrades.children("upgrade")) {
        // An upgrade starts from the room of the one before, so gold amounts of 100 and then 50
        // give 100 and 150. A missing stat adds zero.
        rooms.push_back(rooms.empty() ? std::array<int64_t, 3>{} : rooms.back());
        for (size_t i = 0; const char* stat : {"MAX_GOLD", "MAX_FOOD", "MAX_OIL"})
            rooms.back()[i++] += upgrade.child("nonPersistentItemDeltas")
                                     .find_child_by_attribute("name", stat)
                                     .attribute("amount")
                                     .as_llong();
    }
    return rooms;
}

WarRules ReadWarRules() {
    pugi::xml_document xml;
    xml.load_buffer(WarXml().data(), WarXml().size());
    const auto result = [&](const char* name, const char* nameOfRubies) {
        const JsonValue& rules = Rules()["war"]["results"][name];
        const std::string rubies = std::string("WORLD_WAR_REWARD_") + nameOfRubies + "_FACTOR_RUBIES_";
        // A divisor below one becomes one, so that it can be divided by without a check.
        return WarRules::Result{rules["loot"].ToDouble(), GlobalSettings::Number(rubies + "MULTIPLIER"),
                                std::max<int64_t>(1, GlobalSettings::Number(rubies + "DIVISOR")),
                                rules["glory"].ToLong()};
    };

    WarRules rules;
    rules.win = result("win", "WIN");
    rules.tie = result("tie", "TIE");
    rules.loss = result("loss", "LOSS");
    rules.fortyPercentXp = GlobalSettings::Number("alliance_xp_war_40pct_stars_bonus");
    rules.sixtyPercentXp = GlobalSettings::Number("alliance_xp_war_60pct_stars_bonus");
    rules.winXp = GlobalSettings::Number("alliance_xp_war_win_bonus");
    rules.leastGlory = GlobalSettings::Number("MinGlory");
    rules.baseXpOfAge = ReadWholeNumbers("alliance_xp_war_base_defeated");
    rules.rubiesMultiplierOfGap = ReadWholeNumbers("AGE_DELTA_OVERPOWER_PENALTY_RUBIES_MULTIPLIER");
    rules.rubiesDivisorOfGap = ReadWholeNumbers("AGE_DELTA_OVERPOWER_PENALTY_RUBIES_DIVISOR");
    rules.roomOfPost = ReadRoomOfPost(xml.child("war").child("entity"));

    // The room of the post has to be read before this, as it comes from the node that goes away
    // here.
    xml.child("war").remove_child("entity");
    game::BXmlDocument document;
    document.Load(xml);
    rules.settings = game::WorldWarConfig::GetByXml(document.Root().FindChild("worldWar"));
    rules.chests = game::WorldWarChestLootConfig::GetByXml(document.Root().FindChild("worldWarChestLoot"));
    return rules;
}

}  // namespace

const WarRules& WarRules::Get() {
    static const WarRules s_rules = ReadWarRules();
    return s_rules;
}

int64_t WarRules::BaseXp(int64_t age) const {
    // Age 1 stands at place 0. An age of 0 or less wraps to a huge unsigned place, so the one
    // comparison below covers both ends.
    const auto place = static_cast<size_t>(age - 1);
    return place < baseXpOfAge.size() ? baseXpOfAge[place] : 0;
}

int64_t WarRules::RubiesToTake(int64_t held, int64_t agesAhead) const {
    const int64_t gaps = std::min(std::ssize(rubiesMultiplierOfGap), std::ssize(rubiesDivisorOfGap));
    if (gaps < 1) return held;
    // An attacker who is behind counts as even, and one too far ahead uses the last pair. With
    // multipliers 1 and 1 and divisors 1 and 2, being five ages ahead turns 101 held rubies into
    // 101 * 1 / 2 = 50.
    const auto gap = static_cast<size_t>(std::clamp<int64_t>(agesAhead, 0, gaps - 1));
    return held * rubiesMultiplierOfGap[gap] / std::max<int64_t>(1, rubiesDivisorOfGap[gap]);
}

}  // namespace gameserver
