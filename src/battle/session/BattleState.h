#pragma once

#include "battle/ai/TroopNetwork.h"
#include "battle/session/AirTroopBattleMgrHelper.h"
#include "battle/session/AttackerBlessingMgr.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/TransportCooldownHelper.h"
#include "config/settings/Phases.h"
#include "core/flow/ActionScheduler.h"

// All state of one battle. Only the sources of the battle session include this; others ask BattleMgr.
namespace game {

struct BattleCourse {
    GamePlayState m_battleState = GamePlayState::Attack_Single_Player;
    bool playerAttack = false;  // on another player's own city
    bool m_playerStartedAttack = false, m_checkingForAllTroopsExhausted = false, m_isUnderdog = false;
    bool m_hasDroppedDonatedTroops = false, m_didSendEndStreamedReplayRecording = false;
    std::string m_name, m_mapId, m_battle_id;
    double endedTreatyTime = 0;  // until when the attacker's own treaty would have lasted; 0: there was none
    bool wasEndedTreatyHidden = false;

    double m_battleActiveStart = 0;  // server time at which the fighting began
    float m_battleTimer = 0;
    double m_battleCountdownTimer = 0;
    double m_lastReplayCommandTime = 0, m_replaySearchDuration = 0;
    int32_t m_startingFixedUpdateCount = 0, m_endingFixedUpdateCount = 0;
    int32_t stepsCompleted = 0;  // during a step: its number

    AttackerBlessingMgr m_attackerBlessingMgr;
    TagEnum noise = TagEnum::NULL_TAG;  // the sound loop that plays
    std::vector<engine::Ref<engine::SceneObject>> m_highlights;
    std::shared_ptr<AttackHistoryData> m_replay_attack_history_data;
};

// Inputs that wait for the next fixed step, beside Main's troop requests and queued cast.
struct BattleInputs {
    struct ArmyDrop {
        TagEnum marker;
        engine::Vector3 position;
    };
    struct MissileLaunch {
        TagEnum missile;
        int32_t index;
    };
    std::vector<ArmyDrop> armyDrops;
    std::vector<MissileLaunch> missileLaunches;
};

struct BattleArmy {
    using Entities = BattleMgr::Entities;
    using Counts = BattleMgr::Counts;

    // Dead units go back to their pool, so what is asked later is kept here.
    struct Deployment {
        BattleMgr::EntityRef unit;
        TagEnum kind;
        bool isAir;
        int32_t combatValue;
    };
    // Counts the flights of a plane, as the first ones may be undetectable. The count survives the plane's return to
    // the tray, after which it flies as another entity.
    struct PlaneSorties {
        BattleMgr::EntityRef ec_ref;
        TagEnum kind;
        int32_t timesDeployed = 0;
        bool isInTray = false;
    };

    std::vector<Deployment> m_deployedTroops;
    Entities m_activeTroopList, m_donatedTroopList;
    SmallerDictionary<TagEnum, Entities> m_summonedTroopLists;  // by summoner
    TroopNetworks mTroopNetworks;

    Counts m_deployedCount, m_deployedMercs, m_deadTroops, m_deadAirUnits, m_survivors, m_airSurvivors;
    BattleMgr::DonatedCounts m_deployedDonatedCount, m_deadDonatedTroops;
    std::vector<TagEnum> m_deployedSingleBattleTroops;
    SmallerDictionary<TagEnum, float> m_troopsTotalDamage;
    int32_t m_num_deployed_paratroopers = 0;

    SmallerDictionary<TagEnum, AirTroopBattleMgrHelper> m_airTroopHelpers;
    SmallerDictionary<TagEnum, std::vector<int32_t>> m_unitHealth;  // what returned units lack, ascending
    SmallerDictionary<TagEnum, std::vector<TransportCooldownHelper>> m_busyTransportCooldowns;
    std::vector<PlaneSorties> m_trackerTimesPlaneDeployed;

    Counts m_spellsBrought, m_spellsUsed, m_spellsUsedLevels, m_missilesLanded;
    std::vector<BattleMgr::TagAmount> m_troopTacticsUsed;  // with their levels
};

struct BattleScore {
    using Entities = BattleMgr::Entities;

    int64_t m_startingHP = 0, m_damageDone = 0;
    SmallerDictionary<int32_t, int32_t> healthAtStart;  // by battle id, of what counts and still stands
    int32_t m_damagePercent = 0, m_victoryCount = 0;
    std::vector<TagEnum> m_victoryMessages;
    float m_victoryTime = -1;
    bool m_clockCheck = false, m_isTownHallDestroyed = false;
    TagEnum m_victoryLifetimeStat = TagEnum::none;

    Entities m_civicBuildings, m_foodBuildings, m_goldBuildings, m_oilBuildings, m_defensiveBuildings;
    bool m_foodBonus = false, m_goldBonus = false, m_oilBonus = false, m_defensiveBonus = false;

    int32_t m_defendersCreated = 0, m_defendersKilled = 0, m_troopsKilled = 0;
    // A general who defended; the unit is missing once he has fallen and gone.
    struct General {
        BattleMgr::EntityRef unit;
        TagEnum kind;
    };
    std::vector<General> m_generalActivation;
    int32_t m_forestDefendersLevel = 1, m_highestGarrisonDefenderLevel = 1, m_uniqueUnitDefenderLevel = 1;
    int32_t m_highestHeavyTankDefenderLevel = 1, m_highestDefenderMercIndustrialHeavyTankDefenderLevel = 1;

    int32_t m_startingRating = 0;
    TagEnum m_shieldEvent = TagEnum::NULL_TAG;  // the treaty that the defender has earned so far
    bool m_refundGiven = false;
    int32_t m_boostStorageRefund = 0;
};

struct BattleLoot {
    int32_t m_startingGold = 0, m_startingFood = 0, m_startingOil = 0;
    int32_t m_endingGold = 0, m_endingFood = 0, m_endingOil = 0;
    int32_t m_goldCap = 0, m_foodCap = 0, m_oilCap = 0;
    std::vector<TagEnum> m_availableTradeGoods;
    BattleMgr::Counts m_startingTradeGoods, m_lootedCollectibles;
    std::vector<int32_t> m_nationalTradeGoodChance, m_mysteriousFragmentChance;  // by stars, as the server rolled
    int32_t m_foundTradeGoods = 0;  // by General Orvane, that the player has got
    BattleMgr::TagAmount m_bonusCollectible{}, m_bonusCoalitionCollectible{};
};

struct BattleState : BattleCourse, BattleInputs, BattleArmy, BattleScore, BattleLoot {};

inline int32_t CountIn(const BattleMgr::Counts& counts, TagEnum kind) {
    const int32_t* count = counts.Find(kind);
    return count ? *count : 0;
}

// Functions shared by the session's source files.
namespace BattleSession {

// Wraps a reply handler or a timed callback so that it does nothing once another battle or load has begun.
int32_t Generation();
template <class Function>
auto InThisBattle(Function function) {
    return [generation = Generation(), function = std::move(function)](auto&&... arguments) {
        if (generation == Generation()) function(arguments...);
    };
}
void NextGeneration();

ActionScheduler& Scheduler();
int32_t AttackerId();  // under which the running attack is reported
bool HasEarned(TagEnum starKind);
bool IsLogging();  // the determinism log is on
void LogDeath(const EntityController& entity);
void LogEndingResources();
// Credits the home player's live event; nothing in a replay. The second stat counts in a world war too.
void AddEventProgress(TagEnum stat, int32_t amount = 1, TagEnum warStat = TagEnum::NULL_TAG);
void AddLifetimeStat(TagEnum stat, int32_t amount = 1);
void SaveAttacker();

bool IsPractice();              // an attack on the player's own city
bool IsTimeUp();                // never in the first age
bool ChangesDefendersStatus();  // a live attack on a real player, outside wars and friendly battles
void ReportBattleStart(BattleMgr::BattleStartReason reason);
void ChooseCoalitionBonus();  // once; the good that comes with a victory's trade goods
void Enter(BattlePhase next);
void StopFighting();  // nothing moves or is hit from here on
void StopBattleNoise();

void AddDonated(BattleMgr::DonatedCounts& counts, const EntityController& unit);
void AddDamageDealt(const EntityController& unit);
void OnAircraftDeployed(EntityController& unit);  // cooldowns and stealth
void OnAircraftDestroyed(const EntityController& unit);
BattleMgr::Counts CountAirUnitsInUse();
void SaveSurvivors();
bool HasWarLoot();
void DistributeLoot();
void ReportToWar();  // the outcome, for the war's map
BattleMgr::Counts RemainingMapResources();
void GiveBonusCollectible(BattleMgr::TagAmount bonus);
// Which of the goods that the server grants the player has got by the end of the fighting. The server owes the others.
JsonValue GetReceivedGoods();
void LeaveLoot(TagEnum resource, int32_t amount);  // the city's owner was home before it was taken

void FailLoad(const std::string& reason);  // logs it, tells the player and leads home
// Why the records can't be a city; null if they can.
const char* FindFaultInCity(const JsonValue& records);

}  // namespace BattleSession
}  // namespace game
