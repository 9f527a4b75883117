/*
 * Holds fixed numbers, texts, positions and colors, together with starting values that code may
 * overwrite. What is marked constexpr can't change; the other variables are plain globals without
 * a lock, meant for the main thread like the rest of GlobalVars. Being inline, a variable exists
 * once in the process however many files include this header, so a write is seen everywhere. The
 * few that are declared extern get their values in GlobalVars.cpp.
 */
#pragma once

#include <cstdint>
#include <string>

#include "engine/Math.h"

namespace game {

// Declaring the enum with its underlying type is enough to use it here without including the list
// of tags. The type must stay the same as in the enum's definition.
enum class TagEnum : uint16_t;

// Settings that no configuration changes: constants, and built-in values that other code may change while the game
// runs.
namespace GlobalVars {

inline constexpr bool ALLOW_MAP_EDITOR = true;
inline constexpr float TURNING_SPEED = 0.5f;
inline constexpr int32_t BUTTON_COOLDOWN = 2;
inline constexpr int32_t DEFAULT_AUDIO_CLIP_LIMIT = 3;
inline constexpr float SERVER_TIMEOUT_TIME_SECONDS = 60;
inline constexpr int32_t MAX_UNITS_TO_RETARGET_TO_ATTACKING_DEFENDER = 3;
inline constexpr float PARTICLE_MAX_EMISSION = 50;
inline constexpr float PARTICLE_GROWTH_COEFFICIENT = 0.0005f;
inline constexpr float UNCLEAR_PATH_TARGET_DISTANCE_MODIFIER = 4;
inline constexpr float TROOP_TRAIN_MAX_PERSIST_COOLDOWN = 1;
inline constexpr int32_t MAX_DEBUG_EVENT_HISTORY = 20;
inline constexpr int32_t NOTIF_BADGE_MAX = 99;
// These are arrays, not pointers, so sizeof counts the closing zero: 9 for "initUser".
inline constexpr char INIT_USER_REQUEST_TYPE[] = "initUser";
inline constexpr char GET_MESSAGES_REQUEST_TYPE[] = "getMessages";
inline constexpr int32_t DEFAULT_CITIZENS_PER_HOUSE = 2;

// Server requests and logins; seconds where not said otherwise
inline float DEFAULT_SERVER_CONNECT_TIMEOUT_TIME = 5;
inline float LARGE_REQUEST_TIMEOUT_TIME = 30;
inline float STANDARD_REQUEST_TIMEOUT_TIME = 10;
inline float MINOR_REQUEST_TIMEOUT_TIME = 10;
inline int32_t MINOR_REQUEST_RETRIES = 3;
inline float REQUEST_RETRY_TIME = 1;
inline float ON_HARVEST_SAVE_COOLDOWN = 2;
inline float TIME_BEHIND_FOR_NOTICE = 5;
inline int32_t PauseTimeForReset = 60;
inline bool SoftResetImmediately = false;
inline int32_t HonkingGooseMaxRetry = 5;  // tries of a failed step of the login
// Only declared here; changing the text in GlobalVars.cpp doesn't recompile the files that include
// this header.
extern std::string FallbackStreamName;

// Idle players and input
inline int64_t AFK_TIME_MILLIS = 180000;
inline double IDLE_TIMEOUT = 180;
inline float IDLE_CHECK_HEARTBEAT_SECONDS = 1;
inline double OFFLINE_TIMEOUT = 180;
inline double DOUBLE_TAP_TIME = 0.5;
inline float DEBUG_INTERRUPT_WINDOW_TIME = 2;

// Device
inline int32_t ApplicationMinSystemMemory = 475;
inline int32_t ApplicationMinGPUMemory = 128;
inline int16_t LIB_GC_DIVISOR_DEFAULT = 12;
inline int16_t LIB_GC_DIVISOR_SAVE_MEMORY = 64;
inline bool AnimMgrCacheSprites = true;
inline int32_t AnimMgrMaxCachedFrames = 2400;
inline float AUDIO_STACKING_THRESHOLD_MS = 50;
inline int32_t AUDIO_MAX_CONCURRENT_CLIPS_SD = 10;
extern std::string PARTICLES_FILE_PATH;

// Battle
inline float RANGE_SCAN_COEFFICIENT = 2;
inline float TROOP_TARGET_RANGE_SEARCH_COEFFICIENT = 2;
inline float TROOP_OVERKILL_COEFFICIENT = 1.5f;
inline float ATTACK_RANGE_PADDING = 1.3f;
inline float knockback_distance = 0.5f;
inline int32_t MAX_VICTORY_STARS = 5;
// One less than MAX_VICTORY_STARS, as for an index that counts from 0. Nothing links the two, so
// change them together.
inline int32_t MAX_STAR_INDEX = 4;
inline int32_t LOSE_STAR_INDEX = 2;
inline int32_t PLAYER_STARTING_TROPHIES = 200;
inline int32_t BASE_MOVE_COST = 200;
inline int32_t MAX_PATHING_REQUESTS_PER_FRAME = 10;
// Products of this and another float are floats, which hold every whole number only up to
// 16,777,216. That is reached at 1677.7216 times 10000; beyond it single units get lost.
inline float FixedPoint = 10000;
inline double DOUBLE_PRECISION_CHECK = 0.00001;
// Declared extern because the enum's names aren't known in this header, so the value has to be set
// where TagEnum.h is included.
extern TagEnum COALITION_SUMMON_ARMY_SPELL;
// Mind the units when comparing durations: this one is in minutes and the next in days, while the
// quest cooldowns further down are in seconds.
inline double ChallengeDurationMinutes = 0;
inline int32_t AttackHistoryLifetimeDays = 3;
inline bool FIGHT_SPEEDUP_ENABLED = true;
inline float MAX_SPEEDUP_SCALE = 4;

// World and progression
inline int32_t WorldWidth = 60, WorldHeight = 60;
inline int32_t NUM_ROAD_LEVELS = 13;
inline int32_t numLayouts = 3, numWorldWarLayouts = 3;
// A day has 86400 seconds, so the three cooldowns are 4, 10 and 14 days, the first being 345600
// seconds.
inline double EasyTimedQuestCooldown = 4 * 86400;
inline double MediumTimedQuestCooldown = 10 * 86400;
inline double HardTimedQuestCooldown = 14 * 86400;
inline float PLACEMENT_FIND_PATH_DELAY = 0.25f;
// At 10 per frame, 25 elements take three frames.
inline int32_t InitSpeed = 10;  // elements a time-sliced loader reads per frame
inline bool WorldWarAXPEnabled = true;
inline bool vipStoreEnabled = false;
inline int32_t maxVideoAds = 0;
inline bool CHAT_CONNECTED = true;
extern std::string MAP_EDIT_KEY;  // of the map-edit flag in the local profile

// Cameras
inline int32_t CAMERA_ZOOM_ADVANCE_SPEED = 300, CAMERA_ZOOM_RETREAT_SPEED = 300;
inline constexpr float IMMUTABLE_CAMERA_DAMPENING_FACTOR = 0.9f;
// Starts at the constant's 0.9 and may change afterwards, while the constant keeps the starting
// value for anyone who wants to restore it.
inline float MUTABLE_CAMERA_DAMPENING_FACTOR = IMMUTABLE_CAMERA_DAMPENING_FACTOR;
inline float CAMERA_MAX_PAN_X = 3800, CAMERA_MAX_PAN_Y = 2870;
inline float CAMERA_EXTREME_PINCH = 0.5f;
// The same numbers as CAMERA_MAX_PAN_X and CAMERA_MAX_PAN_Y, but separate variables: a write to
// one pair leaves the other as it was.
inline float BASE_CAMERA_MAX_PAN_X = 3800, BASE_CAMERA_MAX_PAN_Y = 2870;
inline float CTW_CAMERA_MAX_PAN_X = 3500, CTW_CAMERA_MAX_PAN_Y = 2170;
// The finish is below the start, so finish minus start is -1, not 1. Code that computes a fraction
// of this range has to keep the sign.
inline float WW_CAMERA_LOD_START = -50, WW_CAMERA_LOD_FINISH = -51;
inline float ARROW_MOVE_SPEED = 0.5f;
inline constexpr engine::Vector3 LAWS_CAMERA_POS{0, -0.24f, 1.5f};
inline constexpr engine::Vector3 LAWS_CAMERA_ROTATION{-10, 180, 0};
// On z the MIN is the larger number, 2 against 1, here and in the LAWS_LIMITS pair. Order the two
// before using them as bounds of a clamp, which needs the lower one first.
inline constexpr engine::Vector3 LAWS_CAMERA_BRANCH_LIMITS_MIN{-1.3f, -0.4f, 2};
inline constexpr engine::Vector3 LAWS_CAMERA_BRANCH_LIMITS_MAX{1.3f, 0.4f, 1};
inline constexpr engine::Vector3 LAWS_CAMERA_LAWS_LIMITS_MIN{-4.5f, -1, 2};
inline constexpr engine::Vector3 LAWS_CAMERA_LAWS_LIMITS_MAX{1.3f, 0.4f, 1};
// The z values run downwards here too, from -20 to -50, while x and y rise from MIN to MAX. The
// -50 is also the value of WW_CAMERA_LOD_START.
inline constexpr engine::Vector3 WW_CAMERA_LIMITS_MIN{-18, -8, -20};
inline constexpr engine::Vector3 WW_CAMERA_LIMITS_MAX{18, 8, -50};
inline constexpr engine::Vector3 BOOKCASE_CAMERA_POS{0, 0, 1.635f};
inline constexpr engine::Vector3 BOOKCASE_CAMERA_ROTATION{0, 180, 0};
// The z of 1.635 is the same in the position and in both limits, so they leave room along x only,
// from -0.75 to 0.
inline constexpr engine::Vector3 BOOKCASE_CAMERA_LIMITS_MAX{0, 0, 1.635f};
inline constexpr engine::Vector3 BOOKCASE_CAMERA_LIMITS_MIN_SCALAR{-0.75f, 0, 1.635f};

// Places around the city
inline float LeagueBoatZLayer = 400;
inline int32_t LeagueNumRewards = 3;
// Target, start and end are listed out of travel order: by x the way leads from 16 over -1 to -17.
inline engine::Vector3 LeagueBoatTargetLoc{-1, -30, -1};
inline engine::Vector3 LeagueBoatStartingLoc{16, -29, 0};
inline engine::Vector3 LeagueBoatEndingLoc{-17, -28, 0};
inline engine::Vector3 ExpeditionBoatEndingLoc{-30, -31, 0};
inline engine::Vector3 LeagueDockLoc{-1, -25, 0};
inline engine::Vector3 CrownPassBoatTargetLoc{-11, -30, 1};
inline engine::Vector3 EmissarySpawnLocation{0, 28, 0};
inline engine::Vector3 TurtleShipLoc{0, -30, 0};
inline constexpr engine::Vector3 EventFunkyBoostLocation{-1, -30, 0};

// Drawing
inline int32_t RENDERQUEUE_BACKGROUND = 1000;
inline int32_t RENDERQUEUE_GEOMETRY = 2000;
inline int32_t RENDERQUEUE_ALPHATEST = 2450;
inline int32_t RENDERQUEUE_TRANSPARENT = 3000;
inline int32_t RENDERQUEUE_OVERLAY = 4000;
// Written as a number of its own, so it doesn't follow when RENDERQUEUE_ALPHATEST is changed.
inline int32_t RENDERQUEUE_LOW_FILL_GRASS_BACKGROUND = 2451;  // one above RENDERQUEUE_ALPHATEST
inline engine::Rect ApplicationDebugWarningRect{10, 250, 64, 64};

// Channels are fractions from 0 to 1, here made from values of 0 to 255. The divisor must stay a
// float: 41 / 255.0f is about 0.16, while 41 / 255 would be 0.
inline engine::Color GoodGuyColor{41 / 255.0f, 177 / 255.0f, 1, 1};
inline engine::Color NeutralColor{0.5f, 0.5f, 0.5f, 1};
inline engine::Color BadGuyColor{1, 0, 0, 1};
inline engine::Color EmpowerColor{1, 0, 1, 1};
// The same scale worked out beforehand: 0.92156863 is 235 / 255 and 0.015686275 is 4 / 255.
inline engine::Color QuickMarchColor{1, 0.92156863f, 0.015686275f, 1};
inline engine::Color InvulnerableColor{0, 1, 0, 1};
inline engine::Color TrampleColor{1, 1, 1, 1};
inline engine::Color WorldWarGoodGuyColor{64 / 255.0f, 117 / 255.0f, 202 / 255.0f, 1};
inline engine::Color WorldWarPlayerColor{116 / 255.0f, 209 / 255.0f, 1, 1};
inline engine::Color WorldWarNeutralColor{172 / 255.0f, 172 / 255.0f, 172 / 255.0f, 1};
inline engine::Color WorldWarBadGuyColor{214 / 255.0f, 72 / 255.0f, 72 / 255.0f, 1};

}  // namespace GlobalVars
}  // namespace game
