#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "social/war/WorldWarDotData.h"

namespace game {

class PlayerModel;
struct Clan2;

enum class WorldWarMap : uint8_t { TWENTY, FIFTY, HUNDRED, NONE };
enum class WorldWarState : uint8_t { NOT_IN_ALLIANCE, IDLE, SEARCHING, PLANNING_DAY, BATTLE_DAY, RESULTS, NONE };

struct WorldWarConfig {
    int32_t PlayerAttackCount = 0;  // in one war
};

// War between alliances.
struct WorldWarMgr {
    PENDING("alliances: world war");
    static void Init() {}
    static void Reset() {}
    static WorldWarState GetState() { return WorldWarState::NOT_IN_ALLIANCE; }
    static WorldWarConfig GetConfig() { return {}; }
    static int32_t GetAttackCount() { return 0; }  // that the player has made
    static bool IsObserver() { return true; }      // the player doesn't take part
    static bool IsPlanDayOver() { return false; }
    static bool IsWarDayOver() { return false; }
    static bool WorldWarDataReadyToBeUsed() { return true; }  // else its state may change in a moment
    static std::string GetPlanDayTimeRemainingText() { return {}; }
    static std::string GetWarDayTimeRemainingText() { return {}; }
    static int32_t GetBadLawBonus(TagEnum /*effect*/) { return 0; }  // percent, of the enemy alliance's laws
    // Asks the server for a chest of the player's age: "cadet", "combatant" or "conqueror". The callback gets its name
    // and what shows its contents; it doesn't run for a chest that the reply lacks.
    using ChestCallback = std::function<void(const std::string& title, std::function<void()> show)>;
    static void DescribeWarChest(const char* /*chest*/, const ChestCallback&) {}
    static bool InGracePeriod() { return false; }
    static void ButtonLoadData(const std::function<void()>& OnComplete) { OnComplete(); }
    static bool IsAwayAtWar() { return false; }
    static bool IsDebugMode() { return false; }  // its configuration makes the war a trial, without the server
    static const WorldWarDotData* GetDot(int32_t /*playerId*/) { return nullptr; }
    static const Clan2* GetGoodAlliance() { return nullptr; }  // the player's, once the war's data names it
    static const Clan2* GetBadAlliance() { return nullptr; }
    static WorldWarMap GetMap() { return WorldWarMap::NONE; }
    static void StartWorldWarHeartbeat() {}
    static void ServerLoadData(const std::function<void()>& /*OnComplete*/ = {}) {}
    static const WorldWarDotData* GetGoodGuyDot(int32_t /*playerId*/) { return nullptr; }
    static const WorldWarDotData* GetBadGuyDot(int32_t /*playerId*/) { return nullptr; }
    static std::vector<WorldWarDotData> GetGoodGuys() { return {}; }  // by rank
    static int32_t GetIndexOfGoodAllianceMember(int32_t /*playerId*/) { return -1; }
    static int32_t GetIndexOfBadAllianceMember(int32_t /*playerId*/) { return -1; }
    static PlayerID GetNeighbouringMember(int32_t /*playerId*/, bool /*isForward*/) { return {}; }
    static bool InTransition() { return false; }
    static int32_t GetWarID() { return 0; }
    static int32_t GetFullWarLootValue(TagEnum, int32_t available, double /*coefficient*/) { return available; }
    static void RequestSpy(int32_t /*warId*/, const WorldWarDotData&, const std::function<void(int32_t status)>&) {}
    static void ReportAttack(int32_t /*stars*/, const PlayerModel& /*defender*/) {}
    static void GoHomeFromWar() {}
    static void CreateAlliance() {}
    static void LeaveAlliance() {}
};

}  // namespace game
