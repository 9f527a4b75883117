#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/MainTypes.h"
#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "engine/Callback.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/Tween.h"

namespace game {

class AttackHistoryData;
struct BattleConfig;
struct GameConfig;
class BlobDesc;
class EntityController;
class JsonValue;
enum class LoadingGate : int32_t;
class Player;
class PlayerID;
class PlayerModel;
class PlayerStatusModel;
struct Replay;
class ReplayCommand;
struct BXmlNode;
enum class PlayerBlobType : int32_t;
struct MainContext;
struct MainSettings;
struct ServerTransportData;
struct SpellCastConfig;
struct TroopRequest;

// The application object: one component for the whole run. It starts the game, logs in, drives the frames and the fixed
// steps, and owns the main objects of a run. What it holds is in app/MainContext.h: Main::Context().pm
class Main : public engine::Component {
  public:
    using Action = std::function<void()>;
    using EntityRef = engine::Ref<EntityController>;
    using Entities = std::vector<EntityRef>;
    using EntitiesAction = std::function<void(Entities)>;
    using GamePlayState = game::GamePlayState;

    static constexpr float FIXED_UPDATE_TIME = 0.13f;  // seconds
    static constexpr int32_t FIXED_UPDATE_TIME_MS = 130;
    static constexpr int32_t PATHFINDING_GRID_SIZE = 60, OBJECTS_LAYER = 18;
    static constexpr float SPACINGFACTOR = 2.0f, RANGE_RADIUS_GRAPHIC = 3.5f;
    // Seconds.
    static constexpr double SHORT_ATTACK_WAIT_TIME = 45, ATTACK_WAIT_TIME = 180, ACTIVE_HEARTBEAT_TIME = 30,
                            WORLD_WAR_HEARTBEAT_TIME = 20;
    // The steps of the start-up loading bar, in seconds.
    static constexpr float LOADING_ESTIMATE_PING_TIME = 1, LOADING_ESTIMATE_DEBUG_INTERRUPT = 2,
                           LOADING_ESTIMATE_LOGIN_TIME = 4, LOADING_ESTIMATE_CONFIG_TIME = 4,
                           LOADING_ESTIMATE_INIT_OTHER = 4, LOADING_ESTIMATE_WIN_CONTROLLER = 4,
                           LOADING_ESTIMATE_LOAD_PLAYER = 4, LOADING_ESTIMATE_NEW_WORLD = 1,
                           LOADING_ESTIMATE_TOTAL_TIME = 24;
    static constexpr int32_t HVM_SERVER_VERSION = 2;
    static constexpr const char* HVM_GAME_NAME_KRB = "krb";
    static constexpr const char* HVM_APP_VERSION = "1";
    static constexpr const char* HVM_CONFIG_VERSION = "2";
    static constexpr const char* HVM_BUILD_HASH = "1";

    Main();
    ~Main() override;
    // Where the data builder's files are: windows, pictures, sounds, maps. Comes first.
    static void OpenFiles(const std::string& folder);
    // Makes the scene's application object, which starts the game inside the call.
    static Main* Create(const MainSettings& settings);
    static Main* GetInstance();  // null before
    static MainContext& Context();
    static void ResetContext();  // as before the first start, for tests

    void Awake() override;
    void Update(float seconds) override;
    void FixedUpdate() override;
    void LateUpdate(float seconds) override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationQuit() override;
    void OnDestroy() override;

    // --- what everybody asks
    static PlayerModel* pm();  // of the home player; null before the login
    static Player* player();
    static PlayerStatusModel* psm();
    static GameConfig& gameConfig();  // empty until the first one is loaded
    static int32_t GetUserId();
    static std::string pid();  // the account code that the player knows as the player id
    static bool IsMainThread();
    static bool GodMode();
    static bool InCombatTest();
    static void InCombatTest(bool value);
    static int32_t GetFixedUpdateCount();
    static int32_t GetShaderMaxValue();  // second key of the stored user id
    static std::string GetDataVersion(bool minorVersionOnly);
    static bool LAN();
    static bool OTA();
    static bool RequestKiteLogoutAndReboot();
    static void RequestKiteLogoutAndReboot(bool value);

    // --- time: seconds since 1970, by the server's clock, on any thread
    static double getTime();  // with the developer's warp, and behind during a replay
    static double getUnwarpedTime();
    static double GetUnwarpedTimeMilliseconds();
    static double GetLocalTimeMiliseconds();  // the device's clock
    static double GetLocalTime();             // seconds
    static int64_t serverTimeAtLogin();       // milliseconds; -1 before the first reply
    static void serverTimeAtLogin(int64_t milliseconds);
    static double GetTimeOffset();
    static void SetTimeOffset(double seconds);
    static void CreateTimeSinceReplayAndBattleStartTime(double time);  // a replay runs by the clock of its battle
    static void TimeWarp(double seconds);
    static void ResetTimeWarp();
    static DateTime GetUnwarpedDateTime();
    static double ConvertToUnixEpochMilliSeconds(const DateTime& date);  // gives seconds, to the millisecond
    static int64_t ConvertToUnixEpochSeconds(const DateTime& date);

    // --- play state
    static GamePlayState State();
    static GamePlayState GetCurrentPlayState();
    static void SetCurrentPlayState(GamePlayState state);
    static void SetBattleConfig(std::shared_ptr<BattleConfig> config);
    static bool IsAtPeacefulHome();
    static bool IsInReplay();
    static double GetOriginalBattleStartTime();  // when the battle that is fought or replayed really began
    static bool IsInFriendlyBattle();
    static bool IsInFriendlyChallengeReplay();
    static bool ShouldApplyCoalitions();  // the battle counts what alliances' coalitions give
    static bool IsVisiting();
    static bool IsInSinglePlayerAttack();
    static bool IsCampaignMap();
    static bool IsInMultiplayerPlayerAttack();
    static bool IsInAttackState();
    static bool IsInRealMultiplayerPlayerAttack();
    static bool IsAttackingRealPerson();
    static bool IsInHomeDefense();
    static bool IsOnHomeBlob();
    static bool ShouldSaveInBattle();
    static bool ShouldReplayLogData();
    static bool ShouldBattleLogData();
    static bool IsLoggedIn();
    static PlayerModel* GetCurrentPlayerModel();
    static bool IsSimulationRunning();

    // --- start-up (MainStart.cpp)
    static void StartInit();
    static void InitDebug();
    static void InitCore();
    static void LoadLocalProfile();
    static void SetLanguage();
    static void PrepareToInitConfigs();
    static void InitializeReportingSetting();
    static void RememberReportingSetting();
    static void InitScalabilitySystem();
    static void InitServer();
    static void InitPathing();
    static void LoadUserId();
    static void InitEarlyUI();
    static void StartRepeatInit(bool withSplash = true);
    // Asks whether the server answers; a game that runs by itself needs none.
    static void CheckConnection(std::function<void(bool isConnected)> OnComplete);
    static void RegisterCommands();
    static void CreateOtherGameSystems();
    static void SharedInitOtherGameSystems();
    static void InitPlayer();
    static void InitIAP(const BXmlNode& root);
    static void InitAdjust();

    // --- start-up tasks and ticks (MainTasks.cpp, MainTicks.cpp)
    static engine::Task RepeatInit();
    static engine::Task InitChat();
    static engine::Task InitOtherGameSystemsOnApplicationStart();
    static engine::Task InitOtherGameSystemsOnSoftReset();
    static engine::Task InitWinControllerTemplates();
    static engine::Task InitAutoLoginDetect();
    static engine::Task InitWinMgr();
    static engine::Task InitSimulation();
    static engine::Task InitPurchasing();
    static engine::Task MiscTick();
    static engine::Task RestartDetectionTick();
    static engine::Task FlushPersistenceBatchTick();
    static engine::Task GameBehindDetectionTick();
    static engine::Task FlushSplunkBatchTick();
    static engine::Task FlushAnalyticsTick();
    static void OnPurchasingInitSuccess();
    static void OnPurchasingInitFailure();
    static void ResetScreenTimeout();
    static void RestartChat();

    // --- the loops and what they serve (MainLoops.cpp, MainIdle.cpp, MainEffects.cpp)
    static void SchedulePlayerLevelUpRewards();
    static void RefreshNationSpecificDisplays();
    static void CheckForIdle();
    static void CheckForAFK();
    static void TrySecondVideoAdsFTUE();
    static void SetMainCameraRender(bool enable);
    static void ShowMainCameraRender();
    static void PauseCameraDampening(float seconds);
    static void ParticleAttackTap(engine::Vector3 place, int32_t size);
    static void ParticleGroundExplosion(engine::Vector3 place, int32_t size);
    static void ParticleAirTrapExplosion(engine::Vector3 place, int32_t size, int32_t level);
    static void ShowTerminal();
    static std::string GetDownloadedTextContents(std::string_view asset, std::string_view subFolder);
    static void QavixUpdate();

    // --- splash, jingles, ground (MainSplash.cpp, MainGround.cpp)
    static void InitSplashSprite();
    static engine::Tween& splashTween();
    static void PlaySplashFromHard();
    static void PlaySplashFromSoft();
    static void HandleLoadingWinOnReset();
    static void DisableBlackout();
    static void DestroySplashSprite();
    static void PlayRavelinGamesJingle();
    static void PlayOstraviaJingle();
    static void ChangeTileset(std::string_view tileset);
    static void DestroyTilesets();

    // --- login, and what leads to a new one (MainLogin.cpp, MainLoginComplete.cpp, MainRestart.cpp)
    static void SingleLogin();
    static void SingleLoginCallback(int32_t status, std::shared_ptr<const JsonValue> reply);
    static void CompleteLogin(std::shared_ptr<const JsonValue> reply, bool newUser);
    static void StartHeartbeats();  // the player's, and that of the world war
    static std::string GetDeviceId();
    static const JsonValue* AnalyticsEnrichment();  // null until it arrives
    static void ShowAppUpdateScreen(std::string_view extraTitle = {});
    static void SetNeedsUpdate();
    static void StopEverything();
    static void StopForPause();  // all but what Util::WaitSeconds and the like wait for
    static void ShowServerMaintenanceScreen(const std::string& message);
    static void ServerMaintenanceButtonClicked(const std::string& button);
    static void ServerMaintenanceButtonCancel();
    static void CloseApplication();
    static void ForceReload();
    static void ForgetOffers();  // events and promotions: the next login tells them anew
    static void LoginAndKeepWorld();
    static void LoginByID(int32_t id, bool notFromTerminal);
    static void LoginAsNewPlayer(bool tutorial);
    static void LoginAtSpecificAge(int32_t age, const std::string& nation);
    static void OnLoadLocatedCountry(const JsonValue& result);
    static void AnalyticsEnrichmentCallback(int32_t status, const JsonValue& data);
    static void InitLeagueRankings();
    static void SendLoginStats();
    static void SendNewPlayerStats();
    static void InitVersioningSystem(Action OnComplete);

    // --- pause, quit, soft reset (MainPause.cpp, MainMapEditor.cpp, MainReset.cpp, MainClearing.cpp)
    static void OnApplicationResume();
    static void QueueChanges();                           // everything that the player saw happen
    static void SaveBeforeLeaving();                      // sends it
    static void LetRequestsLeave(double seconds = 0.25);  // waits for those that are queued, so long at most
    static void CoreClose();
    static void DoMapEditorOnSleepRoutine();
    static void DoMapEditorOnCloseRoutine();
    static void DoMapEditResumeCheck();
    static void ForceQuitApplication();
    static void SoftReset(bool languageChange = false);
    static void SoftResetHelper();
    static void ResetSoftResetBools();
    static void ResetUI();
    static void ResetLeagueSprite();
    static void ResetCampaigns();
    static void AddToSoftResetCallbackList(EntityController& entity);
    static void ResetForNewWorldLoad();
    static void ResetForChanges();
    static void ResetEverything();

    // --- HUD (MainHud.cpp)
    static void updateHud(PlayerModel* model);
    static void updateHudResourceValues(PlayerModel& model);
    static void SetLoadingScreenRetryText();

    // --- memory (MemoryMgr.cpp)
    static void NativeGC();
    static void GCForAllLoadScreens();
    static void GCForFtueBattleLoadScreen();
    static void _GCINternal();
    static void SetLibGCDivisor(int32_t) {}
    static void ExpandHeap(int32_t) {}

    // --- developer loads (MainDeveloper.cpp)
    static void LoadEntireGameStateByFile(const std::string& file);
    static void LoadEntireGameStateByFile(const std::string& file, bool reassignIds, const std::string& path);
    // OnComplete learns whether there is such a state. Without one, nothing else has changed.
    static void LoadEntireGameStateByFile(const std::string& file, bool reassignIds,
                                          std::function<void(bool isLoaded)> OnComplete, const std::string& path);
    static void LoadJustWorldByFile(std::shared_ptr<PlayerModel> model, const std::string& map);
    static void PreparePlayerAtSpecificAge(int32_t age, const std::string& nation);
    static void ToggleGodMode();
    static bool CheckWorldCode(int32_t x, int32_t y, int32_t z, int32_t mask);
    static void InstantiateUIWin(engine::Ref<engine::SceneObject>& window);
    static void CheatResetLibrary();

    // --- player load and home world (MainPlayerLoad.cpp, MainHome*.cpp, MainNewWorld*.cpp)
    static engine::Task LoadPlayer(int32_t playerId, bool newUser, std::shared_ptr<const JsonValue> reply);
    static JsonValue GetBatchedBlobObject(const JsonValue& blobs, std::string_view key);  // null: none
    static JsonValue GetBatchedBlobObject(const JsonValue& blobs, PlayerBlobType type);
    static void PreparePlayerWithExistingWorld();
    static void InsertNewPlayerState(Action OnComplete);
    static void LoadAttackAndDefenseHistory(Action OnComplete);
    static const std::vector<std::shared_ptr<AttackHistoryData>>& getPlayerAttackHistory();
    static const std::vector<std::shared_ptr<AttackHistoryData>>& getPlayerDefenseHistory();
    static bool IsAttackHistoryDirty();
    static void PreparePlayerWorld(std::shared_ptr<const JsonValue> blobs, bool newUser);
    static void OfferRestartWithoutGameData();
    static bool ShouldDeleteEntityOnLoad(TagEnum kind);
    static Entities GetPersistentObjectsFromList(std::span<const EntityRef> entities);
    static void CacheHomeObjects();
    static void RestoreHomeObjects(EntitiesAction OnComplete);
    static void FTUEOnGoHome();
    static void InitializeNewWorld(std::shared_ptr<PlayerModel> model, Entities entities, Action OnComplete);
    static void InitializeNewWorldComplete(std::shared_ptr<PlayerModel> model, Action OnComplete);
    static void LiftLoadingScreens();
    static void PrepareNewPlayer();
    static void StartTrackingLoadTime(const std::string& eventType, bool isPvp, bool useSequence);
    static void FinishTrackingLoadTime();
    static void DetectAndRecoverBrokenFTUE();

    // --- what a city gets of itself (MainFeatureObjects.cpp)
    static void AddNewFeatureObjectsCheck();
    static void EnsureIndustrialBlessing();  // from the third age on, while its event runs
    static void CheckDockOnBlob();           // the league dock stands at its place
    static void TryPlaceEventFunkyBoost();
    static void FillInExpansions(PlayerModel& owner, bool insert, bool showOuterLayer);
    static void RemoveOverlappingForests();
    static void TryPlaceMuseum();
    static void PlaceCrownDock();
    static void EnsurePurchases();  // deals that the player has bought are handed out
    static void AskForNotificationPermission();
    static void DoEmissaryFtue();
    static void DoAdvisorFtue();
    static void DoCommandPostFtue();

    // --- the simulation's entities (MainSimulation.cpp)
    static void AddToSimulation(EntityController* entity);
    static void AddToSimulation(std::span<const EntityRef> entities);
    static void AddToSimulation(Entities entities, Action OnComplete);
    static void ProcessAddToSimulationQueue(Action OnComplete, int32_t timeslice);
    static void ProcessAddToSimulationQueueNow();
    static void EmptyAddToSimulationQueue();  // what an interrupted load left behind
    static void ProcessElementFromEntityQueue();
    static void ProcessElementFromPostEntityQueue();
    static bool IsInAddToSimulationQueue(TagEnum tag);
    static int32_t GetNumInSimulationAndQueue(TagEnum tag);
    static void RemoveFromSimulation(EntityController* entity);
    static void RemoveCitizenFromSimulation(EntityController* entity);
    static EntityController* GetObjectByUniqueId(int32_t id);
    static Entities GetSimulationObjectsUsingTag(TagEnum tag);
    static Entities GetObjectsUsingTagFromList(std::span<const EntityRef> entities, TagEnum tag);
    static const Entities& GetObjectsInSimulation();
    static Entities GetSimEntitiesCopy();
    static void UpdatePathingGraphs();
    static void UpdatePathingGraphs(const engine::Bounds& area);
    static void RequestDelayedNavGridUpdate(const engine::Bounds& area);
    static void DoDelayedGridUpdates();
    static void DelayedUpdateRoadManager();  // saves the road in the next fixed step
    static void FinishDelayedRoadUpdate();   // at once, if one waits
    static void RefreshAllDisplays();
    static void RefreshAllDisplaysNow();
    static bool ShouldFixedUpdateEntities();
    static void DeserializeEntityJSONObjects(std::shared_ptr<PlayerModel> model, JsonValue records,
                                             EntitiesAction OnComplete);
    static void AddReplayCommand(std::shared_ptr<ReplayCommand> command);

    // --- saving (MainPersistence.cpp, MainSavePlayer.cpp)
    static bool ShouldPersist(bool fromPlayerModel = false);
    static bool ShouldQueuePersist();
    static void InsertEntity(EntityController& entity, std::string_view source = {});
    static void UpdateEntity(EntityController& entity, Action OnComplete = {}, std::string_view source = {});
    static void SqueezeBase();  // puts all buildings close together
    static void QueueEntityUpdate(EntityController& entity);
    static void SendQueuedUpdate(EntityController& entity);  // before it goes back to its pool
    static void UpdateEntityAndGetData(EntityController& entity, std::function<void(const JsonValue&)> OnComplete);
    static void InsertEntitiesOfPlayer(const PlayerID& player, std::span<const EntityRef> entities);
    static void UpdateEntitiesOfPlayer(const PlayerID& player, std::span<const EntityRef> entities);
    static void DeleteGameObject(EntityController& entity, std::string_view source = {});
    static void FlushPersistenceQueues();
    static void SaveWorld();
    static void SaveEverything();
    static void DeleteAndInsertEverything();
    static std::vector<BlobDesc> CreateBulkSaveItemsFromTags(std::span<const EntityRef> entities);
    static void GetSaveData(std::function<void(JsonValue)> OnComplete, bool savePlayerId);
    static JsonValue GetPlayAreaSaveData();
    static void InternalSaveDataCallback(const ServerTransportData& request);
    static void DisablePersistence();
    static void SavePlayerState();
    static bool SavePlayerCommon();
    static void SavePlayerEventState();
    static void SavePlayerEventProgressState();
    static void SavePlayerModel();
    static void SavePlayerModel(PlayerModel& model);
    static void SavePlayerModelImmediate();
    static void SavePlayerModelImmediate_Defender();
    static void SaveCampaignData();
    static void StartDeferSavePlayerState();
    static void EndDeferSavePlayerState();
    static void OnStoragesChanged();  // at home: they are saved with the next flush at the latest
    static void OnHarvestSave(EntityController& entity);
    static void ProcessOnHarvestSave();
    static void DebugSavePlayerState();
    static int32_t IncrementPaidResourceTotal(TagEnum resource, int32_t gemCost, int32_t amount);
    static int32_t GetPaidResourceAmount(TagEnum resource, int32_t gemCost, int32_t amount);  // without counting it

    // --- configuration, texts, bundles: in src/content
    // Reads the configuration, step by step. With a minor version that one is downloaded; else the copy on this device
    // serves, if it is sound. Success shows in initConfigsComplete; of a failure the player has been told.
    static engine::Task InitConfigs(std::optional<int32_t> newMinorVersion);
    static engine::Task InitLocalization(std::string fileName, bool resetForConfig, int64_t fileSize);
    static void OnLocLoadFailed(int32_t systemError);
    static void GatherPermissions();
    static void InitAssets();
    static bool HasPermission(DownloadGate gate);
    static bool IsBundleGate(DownloadGate gate, LoadingGate& loadingGate);
    static void ChangePermission(DownloadGate gate, bool permission);
    static void ChangeEventDownloadPermission(bool permission);
    static bool ShouldPromptForPreload();
    static bool ShouldPromptForOffRails();
    static bool ShouldPromptForEvent();
    static bool ShouldPauseForBundleDownload();
    static void BundleSyncTick();  // once per fixed step, first
    static void LateAssetsInited();
    using GateSizes = std::vector<std::pair<DownloadGate, int64_t>>;
    static void HardPromptForDownload(const GateSizes& gates, engine::Callback<> OnConfirm);
    static void PromptSoftly();
    static void OnConfirmPreload();
    static void OnConfirmOffRails();
    static void OnConfirmEvent(bool isChecked);
    static void OnDenySoftPrompt();
    static void OnDenySoftPrompt(bool isChecked);
    static void OnDenyHardPrompt();
    static void OnAssetBundlesFailed(const std::string& error, int32_t systemError);
    static void OnWriteTextFileFailed(int32_t systemError);

    // --- battles (MainBattle.cpp)
    static void GoHomeFromBattle(Action OnComplete = {});
    static void GoBackHome(Action OnComplete);
    static void SaveReplayAndAttackResult(std::function<void(std::shared_ptr<AttackHistoryData>)> OnComplete);
    static void CleanupFromBattle();
    static void DestroyBubbleTexts();
    static EntityController* GetExtraMapDataController();  // the entity that keeps a city's ground
    static void InitExtraMapDataController();
    static void StartOffensiveMissileScan();
    static void InternalCastQueuedSpellNow(const SpellCastConfig& cast);
    static void QueueTroopRequest(TroopRequest request);
    static EntityController* DeployTroopByModel(const TroopRequest& request, PlayerModel* owner);
    static void SetCampaign(std::string_view campaign);
};

}  // namespace game
