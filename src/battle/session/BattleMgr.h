#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/MainTypes.h"
#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "engine/Ref.h"

namespace game {

class PlayerModel;
class EntityController;
struct BattleConfig;
struct TroopRequest;

// Runs the battle that the player fights, watches or defends against.
struct BattleMgr {
    PENDING("battles: the battle manager, which also loads an opponent's base: found, friendly, of a war, or a file");
    static inline int battleCounter = 0;     // worlds shown so far
    static inline bool isSearching = false;  // the opponent was found by a search
    static const BattleConfig* GetBattleConfig() { return nullptr; }
    static void Init() {}
    static void Reset() {}
    static void ResetBattleConfig() {}
    static void Shutdown() {}
    static void FixedUpdate() {}
    static bool IsBattleRaging() { return false; }
    static int GetUniqueId() { return 0; }           // of the running battle, for the server
    static bool ValidBattleData() { return false; }  // there is a battle, or was one, with a defender
    static GamePlayState GetBattleState() { return GamePlayState::Home; }
    static std::string GetName() { return {}; }           // of its map
    static int GetVictoryCount() { return 0; }            // stars
    static int GetAirMinTrayCount(TagEnum) { return 0; }  // of such aircraft: the fewest that the tray has held
    static bool IsWorldWar() { return false; }
    static PlayerModel* GetAttackerModel() { return nullptr; }
    static PlayerModel* GetDefenderModel() { return nullptr; }
    static std::vector<engine::Ref<EntityController>> GetDeployedTroops() { return {}; }
    static void RecordDeath(EntityController&) {}
    // After so much time of the battle, and at the latest when it ends: without a battle, now.
    static void WaitForSecondsDeterministic(float, const std::function<void()>& action) { action(); }
    static void WaitSecondsDeterministic(float, const std::function<void()>& action) { action(); }
    static bool IsFinishingBattle() { return false; }
    static float GetBattleTimer() { return 0; }
    static double GetBattleDuration() { return 0; }
    static void UpdateReturnedUnitHealth(EntityController&) {}
    static void CheckAddToTroopNetwork(EntityController&) {}
    static void CheckRemoveFromTroopNetworks(EntityController&) {}
    static void RecordDefenderCreation() {}
    static void DeployParatrooper() {}
    static void OnUnitReturnsToTray(EntityController&) {}
    static void RecordDefenderDeath(EntityController&) {}
    static void RecordTroopDeath(EntityController&) {}
    static void OnSpellDeployed(TagEnum, int32_t) {}
    static void UpdateThreatTrackers_Spell(TagEnum) {}
    static void SpawnUnitsInFormation(TagEnum, int32_t, EntityController*, int32_t, int32_t, bool) {}
    static void OnTroopDeployed(EntityController&, const TroopRequest&, bool, int, int) {}
};

}  // namespace game
