#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "social/war/WorldWarState.h"

namespace game {

struct BXmlNode;

// A row of the war's report: what it compares.
struct WorldWarStatColumnConfig {
    LocID titleID{};
    TagEnum key{};

    static WorldWarStatColumnConfig GetByXml(const BXmlNode& node);
    std::string GetTitle() const;
};

// A group of the report's rows.
struct WorldWarStatConfig {
    int32_t id = 0;  // 0 to 3: totals, best attacks, attacks, best battles
    LocID titleID{};
    std::vector<WorldWarStatColumnConfig> columns;

    static WorldWarStatConfig GetByXml(const BXmlNode& node);
    std::string GetTitle() const;
};

// The war's settings. Those that only the server uses are here too, since both sides read the same document.
struct WorldWarConfig {
    static constexpr size_t CONTINENTS = 6;

    double WorldWarLength = 0, PlanningDayLength = 0;  // seconds
    int32_t PlayerAttackCount = 0;                     // of each participant in one war
    int32_t WinnerCoefficient = 0, LoserCoefficient = 0, TieCoefficient = 0;
    int32_t ContentionStarReq = 0, ConquerStarReq = 0;  // stars from which a base looks damaged, or destroyed
    // How far the recommended target's level may be below or above the player's.
    int32_t RecommendedThresholdSmall_Down = 0, RecommendedThresholdSmall_Up = 0;
    int32_t RecommendedThresholdMedium_Down = 0, RecommendedThresholdMedium_Up = 0;
    int32_t bestBattleThreshold = 0;  // the report names only battles with a larger gap between the levels
    // The war chest moves towards the leading side by this amount for each step of the lead. A step is a number of
    // stars, percent or seconds.
    float warChestMoveTickAmount = 0;
    float warChestStarsPerMoveTick = 0, warChestDestructPerMoveTick = 0, warChestBattleTimePerMoveTick = 0;
    std::vector<WorldWarStatConfig> statConfigs;

    bool debugMode = false;  // the war is a trial without the server
    bool debugWorldWarUseDebugPlayers = false;
    int32_t debugWorldWarGoodGuys = 0, debugWorldWarBadGuys = 0;
    int32_t debugWorldWarGoodPlayer = 0, debugWorldWarBadPlayer = 0;
    bool debugUseCurrentPlayer = false;
    WorldWarState debugStartingState = WorldWarState::NONE;
    int32_t debugNumberOfGoodPlayers = 0, debugNumberOfBadPlayers = 0;

    std::vector<int32_t> worldWarCombatants;           // how many may fight on each side, ascending
    std::array<std::string, CONTINENTS> continentMap;  // territories are named after them

    static WorldWarConfig GetByXml(const BXmlNode& node);
    static const WorldWarConfig& Current();  // of the configuration in use; all 0 when it has none
};

// Which loot a war's chest has, by its name and the age of the player who gets it.
struct WorldWarChestLootConfig {
    static constexpr const char* WAR_CHEST_ID_CADET = "cadet";
    static constexpr const char* WAR_CHEST_ID_COMBATANT = "combatant";
    static constexpr const char* WAR_CHEST_ID_CONQUEROR = "conqueror";

    SmallerDictionary<std::string, SmallerDictionary<int32_t, std::string>> m_warChests;

    static WorldWarChestLootConfig GetByXml(const BXmlNode& node);
    static const WorldWarChestLootConfig& Current();

    // Empty for an unknown chest or age.
    std::string GetWarChestLootTable(const std::string& chestId, int32_t playerAge) const;
    std::vector<std::string> GetAllWarChestLootTableByAge(int32_t playerAge) const;
};

}  // namespace game
