#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "app/MainTypes.h"
#include "battle/army/TroopModel.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Callback.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {
class SceneObject;
}

namespace game {

class AirTroopBattleMgrHelper;
class AttackHistoryData;
class EntityController;
class JsonValue;
class PlayerModel;
class PlayerStatusModel;
struct BattleConfig;
struct BattleState;
struct ReplaySummary;
struct TroopRequest;

// Runs the battle that the player fights, watches or defends against: loads the defender, counts deployments, deaths,
// stars and loot, and settles the result. Everything that belongs to one battle lives in BattleState, which Reset
// replaces as a whole.
//
// A replay runs the same rules on the same inputs, so rules count time in fixed steps, draw from the battle stream and
// read the attacker's model, never the local player's. See docs/battles.md.
struct BattleMgr {
    using Action = std::function<void()>;
    using EntityRef = engine::Ref<EntityController>;
    using Entities = std::vector<EntityRef>;
    using Counts = SmallerDictionary<TagEnum, int32_t>;
    using TagAmount = std::pair<TagEnum, int32_t>;
    using DonatedCounts = std::vector<std::pair<TroopModel, int32_t>>;  // one entry per kind, level and nation
    enum class BattleStartReason : int32_t { Timer, TroopDrop, DonatedTroopDrop, MercTroopDrop, TroopSpell };

    static inline int battleCounter = 0;         // grows with every world, so callbacks can tell that theirs is gone
    static inline int SessionBattleCounter = 0;  // for diagnostics
    static inline bool isSearching = false;      // the scouting countdown runs
    static inline engine::Event<TagEnum> OnTroopDeployedEvent, OnTroopDeathEvent;  // of units from the tray

    // --- lifecycle (BattleMgr.cpp)
    static void Init();
    static void Reset();
    static void ResetBattleConfig();
    static void Shutdown();
    static BattleState& State();  // for the session's own sources

    static BattleConfig* GetBattleConfig();  // of the current or last battle; null before the first
    static void SetBattleConfig(std::shared_ptr<BattleConfig> config);
    static bool HasBattleConfig() { return GetBattleConfig() != nullptr; }
    static bool ValidBattleData() { return GetDefenderModel() != nullptr; }
    static PlayerModel* GetAttackerModel();  // these are null without a battle
    static PlayerModel* GetDefenderModel();
    static PlayerModel* PlayerBeingAttackedModel() { return GetDefenderModel(); }
    static PlayerStatusModel* GetPlayerBeingAttackedStatusModel();
    static bool IsWorldWar();
    static bool IsRevengeAttack();
    static GamePlayState GetGameState();    // as configured
    static GamePlayState GetBattleState();  // as it was when the fighting began
    static int32_t GetUniqueId();           // of the running battle, for the server
    static const std::string& GetBattleID();
    static const std::string& GetName();  // of the opponent or the campaign map
    static const std::string& GetMapId();
    static TagEnum GetBattleLifetimeStat();
    static void AddHighlight(engine::SceneObject& highlight);  // destroyed with the battle

    // --- loading (BattleMgrLoad.cpp, BattleMgrRemoteLoad.cpp). A load that fails tells the player and leads home.
    static void Start(std::shared_ptr<BattleConfig> config, std::shared_ptr<PlayerStatusModel> psm,
                      std::shared_ptr<AttackHistoryData> ahd);
    static void LoadFile();
    static void LoadReplay();
    static void LoadPlayer(std::shared_ptr<PlayerStatusModel> psm);
    static void LoadFriendlyBattleBase();
    static void LoadWorldWarBase(int32_t targetID);
    static void _SharedStartBattleCode(Action onComplete);
    static void PreloadAssets();
    static void DeselectAllBuildings();

    // --- start and steps (BattleMgrSteps.cpp)
    static void FixedUpdate();
    static void SignalBattleStart(BattleStartReason reason);  // acts once per battle
    static void SetPlayerStartAttack();
    static bool DidPlayerStartAttack();
    static bool IsBattleRaging();
    static bool ShouldGoToBattleVictoryScreen();  // the fighting is over, the result isn't settled yet
    static bool IsFinishingBattle();              // from the end of the fighting until Reset
    static float GetBattleTimer();                // seconds of fighting, counted in fixed steps
    static float GetTimeElapsedSinceBattleStarted() { return GetBattleTimer(); }
    static double GetBattleDuration();
    static double GetReplayBattleDuration();
    static int32_t GetStartingFixedUpdateCount();
    static int32_t GetEndingFixedUpdateCount();
    // Runs the action after so many seconds of fixed steps, unless the battle ends first. At home it runs at once.
    static void WaitSecondsDeterministic(float seconds, Action action);
    static bool HasDonatedTroops();
    static void OnDonatedTroopsDeployed();
    static void TroopsIdle();
    static void TroopsClearPersistentBattleFx();

    // --- deployments (BattleMgrDeployment.cpp).
    static void OnTroopDeployed(EntityController& unit, const TroopRequest* request, int32_t forceMaxTrayCount = 0,
                                int32_t forceTargetUniqueID = -1, int32_t masterBattleId = -1);
    static void DeployParatrooper();
    static Entities GetDeployedTroops();                          // in order; those that are gone compare as missing
    static EntityController* GetDeployedTroopByCount(int32_t n);  // counted from 1; null: none, or gone
    static const Entities& GetActiveTroopList();
    static int32_t GetActiveDonatedCount();
    static int32_t GetActiveSummonedCount(TagEnum tactic);
    static void UpdateThreatTrackers_Troop(EntityController& unit);
    static void UpdateThreatTrackers_Spell(TagEnum spell);
    static void CheckAddToTroopNetwork(EntityController& unit);
    static void CheckRemoveFromTroopNetworks(EntityController& unit);
    static std::vector<engine::Vector3> FindCircularDeployLocations(int32_t num, engine::Vector3 origin,
                                                                    engine::Vector3 xDir, engine::Vector3 yDir,
                                                                    int32_t radius);
    static void SpawnUnitsInFormation(TagEnum troop, int32_t troopLevel, EntityController* ec, int32_t num,
                                      int32_t radius, bool onOffense);

    // --- aircraft and transports (BattleMgrAircraft.cpp)
    static void OnUnitReturnsToTray(EntityController& unit);
    static void UpdateReturnedUnitHealth(EntityController& unit);
    static const AirTroopBattleMgrHelper* GetAirTroopHelper(TagEnum kind);  // null before its first sortie
    static int32_t GetAirMinTrayCount(TagEnum kind);                        // the fewest that the tray has held
    static void UpdateTransportCooldowns();
    static int32_t GetNumberTransportCooldownsActive(TagEnum kind);
    static int32_t GetNumTransportsInCooldown(TagEnum kind);
    static double GetSmallestTransportCooldown(TagEnum kind);  // seconds
    static int32_t GetNumTransportsAliveInCombat(TagEnum kind);
    static bool IsAnyTransportDeployable(TagEnum kind);
    static int32_t GetMaxNumTroopsInTray(TagEnum kind);

    // --- tactics (BattleMgrDeployment.cpp)
    static void OnSpellDeployed(TagEnum spell, int32_t level);
    static void AddSpellDamage(TagEnum spell, float amount);
    static const Counts& GetSpellsUsed();
    static int32_t GetSpellUsed(TagEnum spell);
    static const Counts& GetSpellsBrought();

    // --- deaths and stars (BattleMgrStars.cpp, BattleMgrLosses.cpp)
    static void RecordDeath(EntityController& entity);  // of a building or shipment
    static void RecordDefenderCreation();
    static void RecordDefenderDeath(EntityController& defender);
    static void RecordGeneralDefenseActivation(EntityController& general);
    static void RecordTroopDeath(EntityController& unit);
    static int32_t GetDamagePercent();
    static int32_t GetVictoryCount();                         // stars
    static const std::vector<TagEnum>& GetVictoryMessages();  // the kinds of the stars won
    static float GetVictoryTime();                            // when the first star was won; -1: none yet
    static bool DidTownHallGetDestroyed();
    static bool GetFoodBonus();
    static bool GetGoldBonus();
    static bool GetOilBonus();
    static bool GetDefensiveBonus();
    static int32_t GetTroopsKilled();  // the housing that the attacker's dead took
    static int32_t GetDefendersKilled();
    static bool LivingDefender();
    static int32_t GetDeadTroopsCount(TagEnum kind);
    static Counts GetDeadTroops(bool isEndOfGame);
    static const DonatedCounts& GetDeadDonatedTroops();
    static Counts GetSpentTroops();
    static DonatedCounts GetSpentDonatedTroops();
    static const Counts& GetSpentMercenaries();
    static std::vector<TagEnum> GetTroopDamageKeys();
    static float GetTroopTotalDamage(TagEnum kind);
    static void GenerateSurvivors();
    static void GenerateAirUnitSurvivors(const Counts& inUse);
    static Counts GetSurvivors();
    static int32_t GetSurvivorCount(TagEnum kind);
    static int32_t GetTotalNumSurvivors();
    static int32_t GetAttackerCombatValue();
    static int32_t GetDefenderCombatValue();

    // --- what the city holds at the start (BattleMgrStock.cpp, BattleMgrLoot.cpp)
    static void GatherStartingStats();
    static int32_t GetResource(TagEnum resource);  // still to be taken
    static int32_t GetMaxResource(TagEnum resource);
    static int32_t GetStartingRating();
    static int32_t GetStartingGold();
    static int32_t GetStartingFood();
    static int32_t GetStartingOil();
    static int32_t GetGoldCap();
    static int32_t GetFoodCap();
    static int32_t GetOilCap();
    static int32_t GetForestDefendersLevel();
    static int32_t GetHighestGarrisonDefenderLevel();
    static int32_t GetUniqueUnitDefenderLevel();
    static int32_t GetHighestHeavyTankDefenderLevel();
    static int32_t GetHighestMercIndustrialHeavyTankDefenderLevel();
    static const std::vector<TagEnum>& GetAvailableTradeGoods();
    static void OnCollectibleLooted(TagEnum good);
    static const Counts& GetLootedCollectibles();
    static TagAmount GetBonusCollectible();
    static TagAmount GetBonusCoalitionCollectible();
    static TagAmount GetOrvaneBonusNationCollectible();
    static TagAmount GetNationCollectibles();
    static int32_t GetMysteriousFragments();
    static void OnDefenderEntityUpdated(const JsonValue& reply, int32_t blobKey);

    // --- the end (BattleMgrFinish.cpp, BattleMgrResults.cpp)
    static void FinishBattle(bool finishImmediate);  // acts once per battle; true: the end-battle button
    static void MarkBattleEnd();
    static void EndStreamedReplayRecording();
    static int32_t GetRatingPointsWin();
    static int32_t GetRatingPointsLose();
    static const std::vector<int32_t>& GetRatingDeltas();
    static int32_t GetLossRatingDelta();
    static void DoRefundCheck();
    static void ConfigureShield();
    static void ConfigureHiddenShield();
    static bool ShouldGetHiddenShield();
    static double GetTreatyLength(TagEnum treaty, const PlayerModel& player, bool useBonus);  // seconds
    static void UpdatePlayerStatusModelShields(double endTime, bool hidden);
    static void SaveCampaignData();
    static bool TryShowSendingBattleResultsWin(bool autoCloseOnQueueEmpty);
    static void TryToGoToBattleResultScreen();
    static void GoToResults();  // acts once, and only on a finished battle
    static void GotoBattleResultScreen();
    static void SettleResults();  // ends the fighting, and books once all that the attack changes
    static void CreateStatEvent();
    static void EndReplay();

    // --- records (BattleMgrRecord.cpp)
    static std::shared_ptr<AttackHistoryData> GetAttackHistoryData();
    // Of the replay being watched, or the one that was saved for this battle; may be null.
    static const std::shared_ptr<AttackHistoryData>& Replay_Attack_History_Data();
    static void FillInReplaySummary(ReplaySummary& summary);
};

}  // namespace game
