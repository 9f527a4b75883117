#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/MainTypes.h"
#include "config/settings/GlobalVarsState.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"
#include "engine/Callback.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "engine/Tween.h"
#include "liveops/offers/SplashManager.h"

namespace engine {
class Camera;
class SceneObject;
class Component;
}  // namespace engine

namespace game {

class ActionScheduler;
class AttackHistoryData;
struct BattleConfig;
struct GameConfig;
class EntityController;
class ISequence;
class LocalData;
class Player;
class PlayerModel;
class PlayerStatusModel;
class Replay;
class TagQuery;
class TroopModel;

// The program's start-up settings.
struct MainSettings {
    // Plays the part of a mobile device: logs in, loads its configuration and content from the server, and saves there.
    // Otherwise the game runs by itself, from what is built in and a starting map.
    bool mobileDebug = false;
    std::string serverAddress;            // without a slash at the end
    std::string configBucket = "config";  // where the server keeps configurations
    std::string configPublicKey;          // who may sign configurations; empty: the development key
};

// Which part of the game has come up. Start-up tasks wait for each other by these; a soft reset takes many back.
struct MainFlags {
    bool initConfigsComplete = false, configsHaveBeenInitOnce = false;
    bool isStarted = false;     // start-up has passed its first checks: the loops may run
    bool configLoaded = false;  // the loading tips are there
    bool initAssetsComplete = false, initLateAssetsComplete = false, initLocComplete = false;
    bool initPlayerComplete = false, isPlayerLoaded = false;
    bool initAutoLoginDetectComplete = false, initChatComplete = false, initSimulationComplete = false;
    bool initPurchasingComplete = false, initWinMgrComplete = false, controllerTemplatesReady = false;
    bool initOtherGameSystemsRunning = false, initOtherGameSystemsOnSoftResetRunning = false;
    bool initWinMgrRunning = false, initWinControllerTemplatesRunning = false;
    bool stuffNeedsHomeReady = false;
    bool initializedWorld = false;  // the home world was prepared once
    bool loadDevStartingMap = false, devLoginMode = false;
    bool isInDebugInterrupt = false, isWaitingTerminalCommand = false, hasBeenDebugInterrupted = false;
    bool isInLoginKeep = false;    // the next player load keeps the world in memory
    bool coversSoftReset = false;  // the splash covers a soft reset
    bool postFTUEAssetsRequired = true;

    static bool restartFlag() { return GlobalVars::restartPhase == RestartPhase::LoginDue; }
    static bool isRestarting() { return GlobalVars::restartPhase == RestartPhase::LoggingIn; }
};

struct MainObjects {
    std::shared_ptr<GameConfig> gameConfig;  // may be null; Main::gameConfig() always returns one
    std::shared_ptr<Player> player;
    std::shared_ptr<PlayerModel> pm;
    std::vector<std::shared_ptr<PlayerModel>> formerPlayers;  // kept alive: entities of the loaded city use them
    std::shared_ptr<PlayerStatusModel> psm;
    std::shared_ptr<ActionScheduler> atHomeActionScheduler;
    std::shared_ptr<TagQuery> tagQuery;
    std::shared_ptr<LocalData> localData;
    std::shared_ptr<Replay> replay;
    std::shared_ptr<BattleConfig> currentBattleConfig;
    std::shared_ptr<ISequence> currentSequence;
    engine::Ref<engine::Component> initTasks;  // runs the start-up tasks and ticks, apart from those of Main itself
    engine::Ref<engine::SceneObject> blackout, uiRoot, safeUIRoot, tilesets, noTroopsZoneManager, splashSprite;
    engine::Tween splashTween;
    engine::Ref<engine::Camera> wwCamera, lawsCamera;
    engine::Vector3 worldOffset;  // the centre of the world grid
};

struct TroopRequest {
    std::shared_ptr<TroopModel> model;
    engine::Vector3 position;
    bool isDonated = false;
    TagEnum summoningEntity = TagEnum::NULL_TAG;
    engine::Ref<EntityController> master;
};

// The entities of the shown world.
struct MainSimulation {
    using Entities = std::vector<engine::Ref<EntityController>>;
    Entities entitiesInSimulation, entitiesToRemove, onSoftResetCallbackList;
    std::deque<engine::Ref<EntityController>> entitiesToAddQueue, entitiesToPostAddQueue;
    SmallerDictionary<int32_t, engine::Ref<EntityController>> entitiesByUniqueId;
    std::vector<TroopRequest> troopRequests;
    std::vector<engine::Bounds> delayedNavGridUpdates;
    int32_t fixedUpdateCount = 0;  // steps since the set-up or last new world; replays time commands by it
    bool needsMeshRebuild = false;
};

struct MainSaving {
    MainSimulation::Entities updateEntityQueue;  // each once, in the order of their first change
    MainSimulation::Entities onHarvestSaveObjects;
    bool storagesChanged = false;  // since they were last saved
    float lastHarvestTime = 0;
    bool savePlayerModelFlag = false, saveCampaignDataFlag = false;
    bool debugSavePlayerState = false;
    bool dirty = false, saveObjectsFlag = false;  // a dirty world is saved on the second step
    bool roadUpdateWaits = false;                 // for the next fixed step
    bool preserveLayoutsOfInsertedEntities = false, forceLevelZeroToOneOnSave = false;
    std::vector<std::string> homeObjectCache;
};

// The values that the HUD showed last.
struct MainHudCache {
    std::string lastLeagueSpriteName, lastName, lastCrestIcon;
    int32_t lastAge = -1;
    int32_t lastLevel = 0;  // at home; 0 until the city has loaded
    TagEnum lastNation = TagEnum::NULL_TAG;
};

struct MainLogin {
    bool splunkConfigSetting = false;  // the stored value
    int32_t userId = -1;
    std::string uniqueDeviceId, token;
    int32_t honkingGooseRetryCount = 0, analyticsErrorCount = 0;
    std::optional<JsonValue> analyticsEnrichmentDictionary;
    bool isMaintenanceViewDisplayed = false, needToForceUpdate = false, forceLogin = false;
    bool requestingPlayerSync = false, newPlayer = false;
    bool requestKiteLogoutAndReboot = false, loggingOutKite = false;
    engine::TaskHandle loginCompletion, localization, playerLoad;  // Main::StopLogin ends them
    int32_t specificAge = 0;                                       // of a developer's login at an age
    std::string specificNation;
    bool godMode = false, inCombatTest = false;
};

struct MainDownloads {
    SmallerDictionary<DownloadGate, bool> downloadPermissions;
    std::optional<std::vector<std::pair<DownloadGate, int64_t>>> promptingGates;  // with their sizes, while asked about
    std::vector<engine::Callback<>> promptingCallbacks;
    bool havePromptedForPreload = false, havePromptedForOffRails = false, havePromptedForEvent = false;
    bool inAssetBundleDownloadingBufferTime = false;
    float assetBundleDownloadingBufferTimeLeft = 0;
    SplashManager promoSplashManager{"PromoSplashes"}, eventSplashManager{"EventSystem"};
    bool disableAssetBundles = false, disableXMLConfigDownload = false;
};

struct MainPause {
    double pauseStartTime = 0;  // device seconds; 0 while no pause is recorded
    bool triggerApplicationResumeLogic = false, softResetOnResume = true;
    bool languageChange = false;
    int32_t softResetCounter = 0;
    std::vector<int> alertsUntilRestart;
    double lastIdleCheckTime = 0;                    // real seconds
    engine::TaskHandle softReset, otherGameSystems;  // the running tasks
};

struct SpellCastConfig {
    TagEnum spell = TagEnum::NULL_TAG;
    engine::Vector3 position;
    engine::Ref<EntityController> caster;
    bool ignoreCooldown = false;
};

struct MainPlay {
    GamePlayState currentPlayState = GamePlayState::Home;
    double originalBattleStartTime = 0;  // of the battle that is fought or replayed; 0 without one
    bool instantRetrainPending = false, needsNationDisplayRefresh = false;
    bool scheduledPlayerLevelUpRewards = false;
    std::optional<SpellCastConfig> queuedSpellToCast;
    bool byPassBattleConsumptionHistory = false, willSeeWarFTUE = false;
    int32_t gemModifier = 0;  // granted by rewards that the server hasn't confirmed yet
    bool attackHistoryDirty = false;
    std::vector<std::shared_ptr<AttackHistoryData>> filteredAttackHistory, filteredDefenseHistory;  // newest first
    uint32_t previousCullingMask = 0;
    bool disabledCullingMask = false, isCameraPaused = false;
    int32_t currentLoadSequence = -1;
    std::string currentLoadTimeStat;
    double currentLoadTimeStart = 0;
    bool trackingPvpLoadTime = false;
};

// Everything that the application object holds. A test or a new start renews it as a whole.
struct MainContext : MainSettings,
                     MainFlags,
                     MainObjects,
                     MainSimulation,
                     MainSaving,
                     MainHudCache,
                     MainLogin,
                     MainDownloads,
                     MainPause,
                     MainPlay {};

}  // namespace game
