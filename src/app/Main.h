#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/MainTypes.h"
#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "engine/Component.h"
#include "engine/Ref.h"

namespace game {

struct BattleConfig;
struct GameConfig;
class EntityController;
class Player;
class PlayerModel;
class PlayerStatusModel;
struct MainContext;
struct MainSettings;

// The application: it starts the game, logs in, drives the frames and the fixed steps, and owns the main objects of a
// run (app/MainContext.h). This header has the queries that all code uses. Each other topic has a header of its own,
// such as app/saving/MainSaving.h, so that a change to one topic recompiles only its users.
namespace Main {

using Action = std::function<void()>;
using EntityRef = engine::Ref<EntityController>;
using Entities = std::vector<EntityRef>;
using EntitiesAction = std::function<void(Entities)>;
using game::GamePlayState;

inline constexpr float FIXED_UPDATE_TIME = 0.13f;  // seconds
inline constexpr int32_t FIXED_UPDATE_TIME_MS = 130;
inline constexpr int32_t PATHFINDING_GRID_SIZE = 60, OBJECTS_LAYER = 18;
inline constexpr float SPACINGFACTOR = 2.0f, RANGE_RADIUS_GRAPHIC = 3.5f;
// Seconds.
inline constexpr double SHORT_ATTACK_WAIT_TIME = 45, ATTACK_WAIT_TIME = 180, ACTIVE_HEARTBEAT_TIME = 30,
                        WORLD_WAR_HEARTBEAT_TIME = 20;
// The steps of the start-up loading bar, in seconds.
inline constexpr float LOADING_ESTIMATE_PING_TIME = 1, LOADING_ESTIMATE_DEBUG_INTERRUPT = 2,
                       LOADING_ESTIMATE_LOGIN_TIME = 4, LOADING_ESTIMATE_CONFIG_TIME = 4,
                       LOADING_ESTIMATE_INIT_OTHER = 4, LOADING_ESTIMATE_WIN_CONTROLLER = 4,
                       LOADING_ESTIMATE_LOAD_PLAYER = 4, LOADING_ESTIMATE_NEW_WORLD = 1,
                       LOADING_ESTIMATE_TOTAL_TIME = 24;
inline constexpr int32_t HVM_SERVER_VERSION = 2;
inline constexpr const char* HVM_GAME_NAME_KRB = "krb";
inline constexpr const char* HVM_APP_VERSION = "1";
inline constexpr const char* HVM_CONFIG_VERSION = "2";
inline constexpr const char* HVM_BUILD_HASH = "1";

// Receives the engine's callbacks and owns the application's tasks.
class Driver : public engine::Component {
  public:
    void Awake() override;
    void Update(float seconds) override;
    void FixedUpdate() override;
    void LateUpdate(float seconds) override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationQuit() override;
    void OnDestroy() override;
};

// Sets the folder of the data builder's output: windows, pictures, sounds, maps. Call it before anything else.
void OpenFiles(const std::string& folder);
// Makes the scene's application object, which starts the game inside the call.
Driver* Create(const MainSettings& settings);
Driver* GetInstance();  // null before Create
MainContext& Context();
void ResetContext();  // as before the first start, for tests

// --- what everybody asks
PlayerModel* pm();  // of the home player; null before the login
Player* player();
PlayerStatusModel* psm();
GameConfig& gameConfig();  // empty until the first one is loaded
int32_t GetUserId();
std::string pid();  // the account code that the player knows as the player id
bool IsMainThread();
bool GodMode();
bool InCombatTest();
void InCombatTest(bool value);
int32_t GetFixedUpdateCount();
int32_t GetShaderMaxValue();  // second key of the stored user id
std::string GetDataVersion(bool minorVersionOnly);
bool LAN();
bool OTA();
bool RequestKiteLogoutAndReboot();
void RequestKiteLogoutAndReboot(bool value);

// --- time: seconds since 1970, by the server's clock, on any thread
double getTime();  // with the developer's warp; in a battle or replay it counts the fixed steps
double getUnwarpedTime();
double GetUnwarpedTimeMilliseconds();
double GetLocalTimeMiliseconds();  // the device's clock
double GetLocalTime();             // seconds
int64_t serverTimeAtLogin();       // milliseconds; -1 before the first reply
void serverTimeAtLogin(int64_t milliseconds);
double GetTimeOffset();
void SetTimeOffset(double seconds);
void CreateTimeSinceReplayAndBattleStartTime(double time);  // starts the clock of a battle or replay
void TimeWarp(double seconds);
void ResetTimeWarp();
DateTime GetUnwarpedDateTime();
double ConvertToUnixEpochMilliSeconds(const DateTime& date);  // gives seconds, to the millisecond
int64_t ConvertToUnixEpochSeconds(const DateTime& date);

// --- play state
GamePlayState State();
GamePlayState GetCurrentPlayState();
void SetCurrentPlayState(GamePlayState state);
void SetBattleConfig(std::shared_ptr<BattleConfig> config);
bool IsAtPeacefulHome();
bool IsInReplay();
double GetOriginalBattleStartTime();  // when the battle that is fought or replayed really began
bool IsInFriendlyBattle();
bool IsInFriendlyChallengeReplay();
bool ShouldApplyCoalitions();  // whether the bonuses of alliance coalitions count in this battle
bool IsVisiting();
bool IsInSinglePlayerAttack();
bool IsCampaignMap();
bool IsInMultiplayerPlayerAttack();
bool IsInAttackState();
bool IsInRealMultiplayerPlayerAttack();
bool IsAttackingRealPerson();
bool IsInHomeDefense();
bool IsOnHomeBlob();
bool ShouldSaveInBattle();
bool ShouldReplayLogData();
bool ShouldBattleLogData();
bool IsLoggedIn();
PlayerModel* GetCurrentPlayerModel();
bool IsSimulationRunning();

}  // namespace Main
}  // namespace game
