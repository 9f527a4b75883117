#pragma once

#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GlobalVarsState.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "config/settings/SettingForms.h"

namespace game {

struct BXmlNode;
class JsonValue;
class PlayerModel;

// The game's global settings: one copy for the process, read and written as plain statics on the main thread.
//
//     if (GlobalVars::EnableExpeditions) ...
//     GlobalVars::isPaused = true;
//
// A load replaces lists and tables: hold no reference across one.
struct GlobalVars : GlobalVarsBuiltIns, GlobalVarsState, GlobalVarsTagLists {
    GlobalVars() = delete;

    // The settings that the configuration can change. Their types, keys and defaults are declared in config/settings.
#define BY_NAME(type, key, field, builtIn, ifAbsent) static setting::type field;
#define BY_TAG(type, key, field, builtIn) static setting::type field;
#define NODE_BY_NAME(form, key, field) static setting::form field;
#define NODE_BY_TAG(form, key, field) static setting::form field;
#define TOPIC(title)
#include "config/settings/All.inc"
    static std::vector<TagEnum> CrownPackages;  // filled with CrownSalePackageLookup

    // Reads the configuration's "globalVars" node. Returns false when a required value is missing or damaged. Settings
    // read before it then have their new values, the others keep their old ones.
    [[nodiscard]] static bool Init(const BXmlNode& globalVars);
    static void InitMapPlayerAgeToTroopLevel(const BXmlNode& node);
    static void Reset();  // restores the built-in values of configurable settings
    // Takes over the switches of a login reply or, later, of a sync reply.
    static void SyncSystemSwitches(const JsonValue& data, bool isFirstSync);

    enum class ReplayConfigSwitchDependencies : int32_t { ALLIANCE_LAWS = 1 };
    // Which switches a replay recorded now depends on, and whether one with such flags can be played now.
    static int32_t GenerateReplayConfigSwitchDependencyFlags();
    static bool CanPlayReplayBasedOnConfigSwitches(int32_t flags);

    // Set once saving has failed. Reads and writes hold the persistence lock, so any thread may use it.
    struct PersistenceError {
        operator bool() const;
        PersistenceError& operator=(bool value);
    };
    static PersistenceError inPersistenceError;

    static void ResetPopupHashes();
    static void ResetDebugReferenceTracker() { m_debugHashes.clear(); }
    static int32_t RegisterObjectReferenceForDebug(const void* object);
    static int32_t GetObjectReferenceID(const void* object);  // -1: not registered

    static int32_t ApplicationTargetFramerate();
    static constexpr bool AllowMapEditor() { return ALLOW_MAP_EDITOR; }
    static constexpr std::pair<TagEnum, int32_t> levelUpRewards(int32_t) { return {TagEnum{}, 0}; }
    static bool EnableRecruitFriend() { return m_enableRecruitFriend; }

    static int32_t GetMaximumAllowedAge() { return MAXIMUM_ALLOWED_AGE; }
    static int32_t GetTroopQueueOverflowAmount() { return troopQueueOverflowAmount; }
    static int32_t GetMaxClaimableInventoryTroops() { return maxClaimableInventoryTroops; }
    static int32_t GetDefenderTechTankThreshold() { return defender_tech_tank_threshold; }
    static int32_t GetDefenderTechTankReduction() { return defender_tech_tank_reduction; }
    static int32_t GetDefenderBlessingTankThreshold() { return defender_blessing_tank_threshold; }
    static int32_t GetDefenderBlessingTankReduction() { return defender_blessing_tank_reduction; }
    static int32_t GetFrenchExtraDonationCap() { return m_frenchExtraDonationCap; }
    static int32_t GeneralCooldownCostDivisor();  // never 0

    // Ages count from 1. An age outside a table gives 0, unless said otherwise.
    static int32_t AgeLevelReqs(int32_t age);
    static int32_t HouseHealth(int32_t age);  // beyond the list: that of the first age
    static int32_t EstateHealth(int32_t age);
    static int32_t huntingDamage(int32_t age);
    static int32_t nextMatchCostAmount(int32_t age);
    static int32_t GetLevelForAge(int32_t age);                               // -1: not mapped
    static int32_t GetExpectedBuildingAmount(int32_t age, TagEnum building);  // -1: nothing known of the age
    static int32_t GetWonderReplaceCostAmount(int32_t age);
    static int32_t GetWonderReplaceCitizens(int32_t age);
    static double GetWonderReplaceTime(int32_t age);  // seconds
    static int32_t GetNationChangeCostAmount(int32_t changesMade);
    static int32_t GetAllianceXPWarBaseDefeated(int32_t age);
    static int32_t RoadNetworkHealthBonus();  // by the level of the city's road
    static TagEnum GetCrownSalePackage(const std::string& storeProduct);
    static bool IsTagFunctionalityDisabled(TagEnum tag);

    // Loot: what an attack can take, and what a victory adds
    static float GetLootProtectionByAgeDelta(int32_t attackerAge, int32_t defenderAge);
    static float townhallDeltaCoefficient(int32_t delta);
    static float townhallProtectionByLevel(int32_t age);
    static float townhallProtectionByLevelWarLootContainer(int32_t age);
    static int32_t resourceCapThatCanBeStolen(int32_t age);
    static float GetOilTownhallDeltaCoefficient(int32_t delta);
    static float GetOilTownhallProtectionByLevel(int32_t age);
    static int32_t GetOilCapThatCanBeStolen(int32_t age);
    static int32_t rubiesDeltaMultiplier(int32_t delta);
    static int32_t rubiesDeltaDivisor(int32_t delta);
    static int32_t VictoryStarFragmentAmount(int32_t stars);
    static int32_t GetDefenseReward(int32_t troopsDestroyed);
    static int32_t victoryFoodBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount);
    static int32_t victoryGoldBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount);
    static int32_t victoryOilBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount);
};

}  // namespace game
