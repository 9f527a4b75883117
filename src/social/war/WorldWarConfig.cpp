/*
 * Turns the war's elements of the game configuration into plain structs and hands out those in
 * use. WorldWarConfig::GetByXml indexes the settings by name through WarSettings, copies them into
 * fields, then reads the nested lists and sorts the combatant sizes before CheckWarSettings looks
 * at them. Bad values found by that check are only logged, while an unknown starting state or a
 * continent out of range throws and ends the reading. Both Current methods fall back to an empty
 * static object, so callers get a reference even when nothing is loaded.
 */
#include "social/war/WorldWarConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/text/TextFormat.h"

namespace game {
namespace {

// A name's index is cast to WorldWarState, so the names have to stand in the order of that enum's
// values.
constexpr std::string_view WAR_STATE_NAMES[] = {"NOT_IN_ALLIANCE", "IDLE",    "SEARCHING", "PLANNING_DAY",
                                                "BATTLE_DAY",      "RESULTS", "NONE"};

// Gets the state from the position of the match: "planning_day" equals the name at index 3 apart
// from case, so the result is the state with the value 3. A name outside the table throws instead
// of becoming a number beyond the last state.
WorldWarState ParseWarState(std::string_view name) {
    const auto* found = std::ranges::find_if(
        WAR_STATE_NAMES, [name](std::string_view known) { return RVGUtil::EqualsIgnoringCase(known, name); });
    if (found == std::end(WAR_STATE_NAMES))
        throw ArgumentError(TextFormat::Format("worldWar: debugStartingState is no state: \"{0}\"", name));
    return static_cast<WorldWarState>(found - WAR_STATE_NAMES);
}

// Settings are elements of any name: the attribute "attrib" says which one it is. The last of a name counts.
class WarSettings {
  public:
    explicit WarSettings(const BXmlNode& node) {
        for (const BXmlNode& child : node.Children())
            if (const BXmlAttribute name = child.FindAttribute("attrib"); name.IsValid())
                m_nodes.Set(std::string(name.Value()), child);
    }

    // An unknown name gives the shared null node, so callers can go on to FindChildren or a read
    // without a test. A found node belongs to this object and must not be used after it is gone.
    const BXmlNode& Node(std::string_view name) const {
        const BXmlNode* node = m_nodes.Find(name);
        return node ? *node : BXmlNode::NullNode;
    }
    // The field's type picks the overload and thus the parser. A setting that is absent overwrites
    // the field with 0 or false.
    void Read(std::string_view name, double& value) const { value = Util::BXmlDouble(Node(name), "value", 0); }
    void Read(std::string_view name, float& value) const { value = Util::BXmlFloat(Node(name), "value", 0); }
    void Read(std::string_view name, int32_t& value) const { value = Util::BXmlInt(Node(name), "value", 0); }
    void Read(std::string_view name, bool& value) const { value = Util::BXmlBool(Node(name), "value", false); }

  private:
    SmallerDictionary<std::string, BXmlNode> m_nodes;
};

void ReadContinents(const BXmlNode& node, std::array<std::string, WorldWarConfig::CONTINENTS>& continents) {
    for (const BXmlNode& continent : node.FindChildren("config")) {
        const int32_t key = Util::BXmlInt(continent, "key", 0);
        // The key becomes an array index, so it has to be 0 to 5. Continents without an entry keep
        // an empty name, and an entry with a key used before replaces the earlier one.
        if (key < 0 || key >= std::ssize(continents))
            throw ArgumentError(
                TextFormat::Format("worldWar: continent {0}, expected 0 to {1}", key, continents.size() - 1));
        continents[static_cast<size_t>(key)] = Util::BXmlString(continent, "value", "");
    }
}

// Logs settings that would cause a division by zero, or that don't fit into the windows.
void CheckWarSettings(const WorldWarConfig& config) {
    constexpr int32_t REPORT_GROUPS = 4;
    const auto report = [](std::string_view problem) { DBG::Log("worldWar: {0}", DBG::ERROR, DBG::World, problem); };
    if (config.PlayerAttackCount < 1) report("PlayerAttackCount has to be 1 or more");
    // The smallest of the three stands for all: steps of 1, 0 and 60 give 0 and are reported once.
    if (std::min({config.warChestStarsPerMoveTick, config.warChestDestructPerMoveTick,
                  config.warChestBattleTimePerMoveTick}) <= 0)
        report("the war chest's steps have to be above 0");
    // The list is sorted by now, so its front is the smallest number and one test covers them all.
    // Empty has to be tested first, since front() of an empty vector is undefined.
    if (config.worldWarCombatants.empty() || config.worldWarCombatants.front() < 1)
        report("worldWarCombatants needs numbers of 1 or more");
    for (const WorldWarStatConfig& group : config.statConfigs)
        if (group.id < 0 || group.id >= REPORT_GROUPS) report("the id of a stat is 0 to 3");
}

}  // namespace

WorldWarStatColumnConfig WorldWarStatColumnConfig::GetByXml(const BXmlNode& node) {
    return {Util::BXmlLocID(node, "title", "titleID", true), Util::BXmlTagEnum(node, "key", TagEnum::NULL_TAG)};
}

std::string WorldWarStatColumnConfig::GetTitle() const {
    return LocMgr::Get(titleID);
}

WorldWarStatConfig WorldWarStatConfig::GetByXml(const BXmlNode& node) {
    return {Util::BXmlInt(node, "id", 0), Util::BXmlLocID(node, "title", "titleID", true),
            ReadConfigs<WorldWarStatColumnConfig>(node.FindChildren("column"))};
}

std::string WorldWarStatConfig::GetTitle() const {
    return LocMgr::Get(titleID);
}

WorldWarConfig WorldWarConfig::GetByXml(const BXmlNode& node) {
    WorldWarConfig config;
    // A configuration without this section gets the defaults; going on would hand ParseWarState a
    // value from a node that isn't there.
    if (node.IsNull()) return config;
    const WarSettings settings(node);
// The field's own name is the setting's name, so renaming a field also changes which setting is
// read.
#define READ_SETTING(name) settings.Read(#name, config.name)
    READ_SETTING(WorldWarLength);
    READ_SETTING(PlanningDayLength);
    READ_SETTING(PlayerAttackCount);
    READ_SETTING(WinnerCoefficient);
    READ_SETTING(LoserCoefficient);
    READ_SETTING(TieCoefficient);
    READ_SETTING(ContentionStarReq);
    READ_SETTING(ConquerStarReq);
    READ_SETTING(RecommendedThresholdSmall_Down);
    READ_SETTING(RecommendedThresholdSmall_Up);
    READ_SETTING(RecommendedThresholdMedium_Down);
    READ_SETTING(RecommendedThresholdMedium_Up);
    READ_SETTING(bestBattleThreshold);
    READ_SETTING(warChestMoveTickAmount);
    READ_SETTING(warChestStarsPerMoveTick);
    READ_SETTING(warChestDestructPerMoveTick);
    READ_SETTING(warChestBattleTimePerMoveTick);
    READ_SETTING(debugMode);
    READ_SETTING(debugWorldWarUseDebugPlayers);
    READ_SETTING(debugWorldWarGoodGuys);
    READ_SETTING(debugWorldWarBadGuys);
    READ_SETTING(debugWorldWarGoodPlayer);
    READ_SETTING(debugWorldWarBadPlayer);
    READ_SETTING(debugUseCurrentPlayer);
    READ_SETTING(debugNumberOfGoodPlayers);
    READ_SETTING(debugNumberOfBadPlayers);
#undef READ_SETTING
    config.debugStartingState = ParseWarState(settings.Node("debugStartingState").FindAttributeValue("value"));
    ReadContinents(settings.Node("continentMap"), config.continentMap);
    config.statConfigs = ReadConfigs<WorldWarStatConfig>(settings.Node("statsConfig").FindChildren("stat"));
    for (const BXmlNode& size : settings.Node("worldWarCombatants").FindChildren("config"))
        config.worldWarCombatants.push_back(Util::BXmlInt(size, "amount", 0));
    std::ranges::sort(config.worldWarCombatants);
    CheckWarSettings(config);
    return config;
}

const WorldWarConfig& WorldWarConfig::Current() {
    static const WorldWarConfig s_none;
    const auto& current = Main::gameConfig().worldWarConfig;
    return current ? *current : s_none;
}

WorldWarChestLootConfig WorldWarChestLootConfig::GetByXml(const BXmlNode& node) {
    WorldWarChestLootConfig config;
    for (const BXmlNode& chest : node.FindChildren("warChest")) {
        auto& tables =
            config.m_warChests.Add(Util::BXmlString(chest, "id", "noId"), SmallerDictionary<int32_t, std::string>());
        for (const BXmlNode& ofAge : chest.FindChildren("config"))
            tables.Add(Util::BXmlInt(ofAge, "level", 0), Util::BXmlString(ofAge, "reward", "noLootTable"));
    }
    return config;
}

const WorldWarChestLootConfig& WorldWarChestLootConfig::Current() {
    static const WorldWarChestLootConfig s_none;
    const auto& current = Main::gameConfig().worldWarChestLootConfig;
    return current ? *current : s_none;
}

// Only the exact age matches: with tables for ages 4 and 6, age 5 gives an empty string, not the
// table of age 4.
std::string WorldWarChestLootConfig::GetWarChestLootTable(const std::string& chestId, int32_t playerAge) const {
    const auto* tables = m_warChests.Find(chestId);
    const std::string* table = tables ? tables->Find(playerAge) : nullptr;
    return table ? *table : std::string();
}

// Chests without a table for this age are skipped, so the result may be shorter than the list of
// chests, and a position in it doesn't tell the chest.
std::vector<std::string> WorldWarChestLootConfig::GetAllWarChestLootTableByAge(int32_t playerAge) const {
    std::vector<std::string> found;
    for (const auto& [chest, tables] : m_warChests)
        if (const std::string* table = tables.Find(playerAge)) found.push_back(*table);
    return found;
}

}  // namespace game
