#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// What a guided sequence waits for, and what it allows meanwhile.
struct RailStep {
    std::vector<TagEnum> tags;
    std::string objectName;

    bool HasTags(TagEnum tag) const { return std::find(tags.begin(), tags.end(), tag) != tags.end(); }
    const std::string& GetTargetObjectName() const { return objectName; }
};

// Guided sequences that lead a new player through the game.
struct RailsMgr {
    PENDING("guided sequences");
    static constexpr std::string_view GENERAL_SKILL_RAIL = "general_skill";
    static const std::string& RailId() { return m_railId; }  // of the one that runs; empty without one
    static bool IsEnabled() { return !m_railId.empty(); }
    static constexpr std::string_view FIRST_RAIL = "login_reset";  // a new player begins with it
    static void Go(std::string_view railId, bool startNextStep = true, EntityController* = nullptr);
    static void GoOrQueue(std::string_view) {}
    static void Reset() {}
    static void Finish() {}
    static const RailStep* CurrentStep() { return nullptr; }
    static bool NoGather() { return false; }  // the step forbids it
    static bool NoDebris() { return false; }
    static bool CanHoldRepeatClick() { return true; }
    static bool NoHunt() { return false; }
    static bool NoCancel() { return false; }
    static bool NoWonderChange() { return false; }
    static bool UseFTUETrainTime() { return false; }  // troops are trained in no time
    static bool ShouldAllowWorldWarAction() { return true; }
    static bool AllowAgeUp() { return true; }  // the step lets the town hall begin a new age
    static void OnWorldObjectTap(EntityController&) {}
    static void OnTerrainTap() {}
    static void OnUIClick(std::string_view /*objectName*/) {}
    static void LoadObject() {}                        // goes on with the saved one
    static bool AllowFreeUnderFive() { return true; }  // jobs with little time left may be finished for nothing
    static bool IsCameraPlaced() { return false; }     // the running step has a place for the camera
    // What the running step forbids, and whether it waits for the leaderboard.
    static bool NoStore() { return false; }
    static bool NoBattle() { return false; }
    static void OnFinishSequence() {}
    static bool NoEndBattle() { return false; }
    static bool ShouldAllowBattleWinAction() { return true; }
    static bool ShouldAllowBattlePrepWinAction() { return true; }
    static bool NoInbox() { return false; }
    static bool NoAdvisor() { return false; }
    static bool NoMapEditor() { return false; }
    static bool IsLeaderboardStep() { return false; }
    static void CheckBattleWinFtueConditions() {}
    static void OnPurchase(TagEnum, int) {}
    static void OnFinishGather(int) {}  // so much
    static void OnFinishUpgrade(TagEnum, int) {}
    static void OnPlayerWentHome() {}
    static void OnPickNameWinClosed() {}
    static void OnSummonTroops(TagEnum, int) {}
    static void OnPlayerAttacked() {}
    static bool OnFinishBattle() { return false; }
    static void OnFinishBattleStartRail() {}
    static void OnFinishBattleEndRail() {}
    static void TryAllianceFTUE() {}
    static inline bool FinishedInitialFTUEThisSession = false;
    // The sequences during which the game may ask for a download.
    static constexpr std::string_view SoftPromptWhiteList[] = {"ftue1",  "build_a_tower", "barb_attack", "barracks",
                                                               "train",  "attack",        "go_home",     "survivors",
                                                               "age_up", "pick_name",     "ending"};
    static inline bool persistenceEnabledThisStep = false;

  private:
    static inline std::string m_railId;
};

}  // namespace game
