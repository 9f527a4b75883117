#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "config/settings/GlobalVarsState.h"

namespace game {

enum class TagEnum : uint16_t;
struct BXmlNode;
class JsonValue;
class PlayerModel;

// The game's global settings: one copy for the process, read and written as plain variables on the main thread.
//
//     if (GlobalVars::EnableMuseumWarWing) ...
//     GlobalVars::isPaused = true;
//
// A setting of the configuration is declared in the header of its feature, such as MuseumSettings.h, so that a new one
// recompiles only that feature. Constants are in GlobalVarsBuiltIns.h, lists of tags in GlobalVarsTagLists.h. This
// header has the state of the game and the functions.
//
// A load replaces lists and tables: hold no reference across one.
namespace GlobalVars {

extern std::vector<TagEnum> CrownPackages;  // filled with CrownSalePackageLookup

// Reads the configuration's "globalVars" node. Returns false when a required value is missing or damaged. Settings
// read before it then have their new values, the others keep their old ones.
[[nodiscard]] bool Init(const BXmlNode& globalVars);
void InitMapPlayerAgeToTroopLevel(const BXmlNode& node);
void Reset();  // restores the built-in values of configurable settings
// Takes over the switches of a login reply or, later, of a sync reply.
void SyncSystemSwitches(const JsonValue& data, bool isFirstSync);

enum class ReplayConfigSwitchDependencies : int32_t { ALLIANCE_LAWS = 1 };
// Which switches a replay recorded now depends on, and whether one with such flags can be played now.
int32_t GenerateReplayConfigSwitchDependencyFlags();
bool CanPlayReplayBasedOnConfigSwitches(int32_t flags);

// Set once saving has failed. Reads and writes hold the persistence lock, so any thread may use it.
struct PersistenceError {
    operator bool() const;
    PersistenceError& operator=(bool value);
};
extern PersistenceError inPersistenceError;

void ResetPopupHashes();
inline void ResetDebugReferenceTracker() {
    m_debugHashes.clear();
}
int32_t RegisterObjectReferenceForDebug(const void* object);
int32_t GetObjectReferenceID(const void* object);  // -1: not registered

int32_t ApplicationTargetFramerate();
bool AllowMapEditor();
constexpr std::pair<TagEnum, int32_t> levelUpRewards(int32_t) {
    return {TagEnum{}, 0};
}
inline bool EnableRecruitFriend() {
    return m_enableRecruitFriend;
}

int32_t GetMaximumAllowedAge();
int32_t GetTroopQueueOverflowAmount();
int32_t GetMaxClaimableInventoryTroops();
int32_t GetDefenderTechTankThreshold();
int32_t GetDefenderTechTankReduction();
int32_t GetDefenderBlessingTankThreshold();
int32_t GetDefenderBlessingTankReduction();
int32_t GetFrenchExtraDonationCap();
int32_t GeneralCooldownCostDivisor();  // never 0

// Ages count from 1. An age outside a table gives 0, unless said otherwise.
int32_t AgeLevelReqs(int32_t age);
int32_t HouseHealth(int32_t age);  // beyond the list: that of the first age
int32_t EstateHealth(int32_t age);
int32_t huntingDamage(int32_t age);
int32_t nextMatchCostAmount(int32_t age);
int32_t GetLevelForAge(int32_t age);                               // -1: not mapped
int32_t GetExpectedBuildingAmount(int32_t age, TagEnum building);  // -1: nothing known of the age
int32_t GetWonderReplaceCostAmount(int32_t age);
int32_t GetWonderReplaceCitizens(int32_t age);
double GetWonderReplaceTime(int32_t age);  // seconds
int32_t GetNationChangeCostAmount(int32_t changesMade);
int32_t GetAllianceXPWarBaseDefeated(int32_t age);
int32_t RoadNetworkHealthBonus();  // by the level of the city's road
TagEnum GetCrownSalePackage(const std::string& storeProduct);
bool IsTagFunctionalityDisabled(TagEnum tag);

// Loot: what an attack can take, and what a victory adds
float GetLootProtectionByAgeDelta(int32_t attackerAge, int32_t defenderAge);
float townhallDeltaCoefficient(int32_t delta);
float townhallProtectionByLevel(int32_t age);
float townhallProtectionByLevelWarLootContainer(int32_t age);
int32_t resourceCapThatCanBeStolen(int32_t age);
float GetOilTownhallDeltaCoefficient(int32_t delta);
float GetOilTownhallProtectionByLevel(int32_t age);
int32_t GetOilCapThatCanBeStolen(int32_t age);
int32_t rubiesDeltaMultiplier(int32_t delta);
int32_t rubiesDeltaDivisor(int32_t delta);
int32_t VictoryStarFragmentAmount(int32_t stars);
int32_t GetDefenseReward(int32_t troopsDestroyed);
int32_t victoryFoodBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount);
int32_t victoryGoldBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount);
int32_t victoryOilBonus(int32_t defenderAge, const PlayerModel* attacker, int32_t victoryCount);

}  // namespace GlobalVars
}  // namespace game
