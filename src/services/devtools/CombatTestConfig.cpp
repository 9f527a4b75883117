/*
 * Reads the developers' trial battles, and the units and caps for their armies, from two nodes
 * into one shared configuration. Load fills a fresh object and moves it over the one that Instance
 * returns, so a second load replaces the first instead of adding to it. The windows for combat
 * tests read that same object and change its tests in place.
 */
#include "services/devtools/CombatTestConfig.h"

#include "config/bxml/UtilBXml.h"
#include "core/random/UtilRandom.h"

namespace game {

namespace {

// Counts and levels get the same kinds. A unit without "level" takes usualLevel, which is 1 for
// troops and 0 for spells.
void ReadUnits(const BXmlNode& node, const char* childName, int32_t usualLevel, CombatTest::Counts& counts,
               CombatTest::Counts& levels) {
    for (const BXmlNode& unit : node.FindChildren(childName)) {
        const TagEnum type = Util::BXmlTagEnumNoEdit(unit, "type");
        counts.Set(type, Util::BXmlInt(unit, "amount", 0));
        levels.Set(type, Util::BXmlInt(unit, "level", usualLevel));
    }
}

CombatTest ReadCombatTest(const BXmlNode& node) {
    CombatTest test;
    test.title = Util::BXmlString(node, "prefix", "") + Util::BXmlString(node, "id", "");
    test.mapName = Util::BXmlString(node, "mapfile", "");
    // Without a map of its own, a test is named after its "maptype", and GetMapName draws from the
    // list instead.
    if (test.mapName.empty()) {
        test.mapName = Util::BXmlString(node, "maptype", "");
        for (const BXmlNode& map : node.FindChild("maplist").FindChildren("map"))
            test.mapList.push_back(Util::BXmlString(map, "mapfile", ""));
    }
    test.age = Util::BXmlInt(node, "age", 1);
    const BXmlNode units = node.FindChild("troops");
    ReadUnits(units, "troop", 1, test.troopValueList, test.troopLevelList);
    ReadUnits(units, "spell", 0, test.spellList, test.spellLevelList);
    return test;
}

}  // namespace

std::string CombatTest::GetMapName() const {
    if (mapList.empty()) return mapName;
    return mapList[static_cast<size_t>(Util::RandomRange(0, static_cast<int32_t>(mapList.size())))];
}

CombatTestConfig& CombatTestConfig::Instance() {
    static CombatTestConfig config;
    return config;
}

void CombatTestConfig::Load(const BXmlNode& tests, const BXmlNode& armies) {
    CombatTestConfig config;
    for (const BXmlNode& map : tests.FindChildren("map")) config.tests.push_back(ReadCombatTest(map));
    for (const BXmlNode& cap : armies.FindChild("capInfo").FindChildren("cap"))
        config.caps.Set(Util::BXmlInt(cap, "age", 0), {Util::BXmlInt(cap, "troops", 0), Util::BXmlInt(cap, "mercs", 0),
                                                       Util::BXmlInt(cap, "spells", 0)});
    for (const TagEnum type : {TagEnum::troop, TagEnum::mercenary, TagEnum::spell, TagEnum::general}) {
        for (const BXmlNode& node : armies.FindChildren(ToText(type))) {
            // The reference holds while the levels are read, because the list of units grows only
            // at the next node.
            Unit& unit = config.units.emplace_back(Unit{type, Util::BXmlTagEnumNoEdit(node, "name"), {}});
            for (const BXmlNode& level : node.FindChildren("config")) {
                // A level without a tag of its own takes the unit's key, so a search by the
                // level's type works for each kind of unit.
                const bool hasType = !level.FindAttributeValue("type").empty();
                unit.levels.push_back({Util::BXmlInt(level, "level", 0), Util::BXmlInt(level, "age", 0),
                                       hasType ? Util::BXmlTagEnumNoEdit(level, "type") : unit.key});
            }
        }
    }
    Instance() = std::move(config);
}

}  // namespace game
