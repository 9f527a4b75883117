#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;
class RailPointer;
class RailStep;

// Runs the guided sequences ("rails") of the configuration, one at a time; see docs/guides.md.
// The rest of the game asks the gates before it acts, and reports to the hooks what has happened.
struct RailsMgr {
    static constexpr std::string_view FIRST_RAIL = "login_reset";  // a new player begins with it
    static constexpr std::string_view GENERAL_SKILL_RAIL = "general_skill";
    // The rails during which the game may ask for a download.
    static constexpr std::string_view SoftPromptWhiteList[] = {"ftue1",  "build_a_tower", "barb_attack", "barracks",
                                                               "train",  "attack",        "go_home",     "survivors",
                                                               "age_up", "pick_name",     "ending"};

    static inline bool persistenceEnabledThisStep = false;
    static inline bool FinishedInitialFTUEThisSession = false;
    // For scenarios and tests about other things: no rail starts, and a new player is past the tutorial at once.
    static inline bool skipAll = false;

    static const std::string& RailId();    // empty while none runs
    static const RailStep* CurrentStep();  // null without one, also right after Go
    static bool IsEnabled();
    static bool IsWantingUserAttention();
    static bool IsHoldingSaves() { return IsEnabled() && !persistenceEnabledThisStep; }
    static bool IsCameraPlaced() { return StepHas(TagEnum::camera_position); }
    static const RailPointer& Pointer();

    // Replaces a running rail. The entity's FTUEHelper is told when the rail ends.
    static void Go(std::string_view railId, bool startNextStep = true, EntityController* ec = nullptr);
    static void GoOrQueue(std::string_view railId);
    // Once per player: the stat remembers it. Returns whether the rail was started.
    static bool CheckAndGo(TagEnum railTag, std::string_view railId, bool startNextStep = true);
    // Likewise, but not over a running rail.
    static bool GoOnceIfIdle(TagEnum railTag, std::string_view railId);
    static void NextStep();  // at the end of the frame; several calls in one frame advance once
    static void Finish();    // runs the end actions of all steps
    static void Reset();

    static void SavePosition();
    static void ErasePosition();
    static void LoadObject();  // resumes at the saved position

    // --- gates: they answer from the current step alone
    static bool StepHas(TagEnum tag);
    // clang-format off
    static bool AllowFreeUnderFive()                    { return StepHas(TagEnum::allow_free_under_five); }
    static bool AllowEndBattle()                        { return StepHas(TagEnum::allow_end_battle); }
    static bool AllowFreedom()                          { return StepHas(TagEnum::allow_freedom); }
    static bool AllowAgeUp()                            { return StepHas(TagEnum::allow_age_up); }
    static bool PopupWinOnlyAllowShowMeButtonAction()   { return StepHas(TagEnum::popup_win_only_allow_show_me_button_action); }
    static bool IsPurchaseStep()                        { return StepHas(TagEnum::purchase); }
    static bool IsBuyThroughStep()                      { return StepHas(TagEnum::buy_through); }
    static bool IsFinishHuntStep()                      { return StepHas(TagEnum::finish_hunt); }
    static bool IsFinishReplaceStep()                   { return StepHas(TagEnum::finish_replace); }
    static bool IsLeaderboardStep()                     { return StepHas(TagEnum::show_leaderboard_win); }
    static bool UseFTUETrainTime()                      { return StepHas(TagEnum::use_ftue_train_time); }
    static bool NoCancel()                              { return StepHas(TagEnum::no_cancel); }
    static bool NoGather()                              { return StepHas(TagEnum::no_gather); }
    static bool NoDebris()                              { return StepHas(TagEnum::no_debris); }
    static bool NoHunt()                                { return StepHas(TagEnum::no_hunt); }
    static bool NoBattle()                              { return StepHas(TagEnum::no_battle); }
    static bool NoInbox()                               { return StepHas(TagEnum::no_inbox); }
    static bool NoMapEditor()                           { return StepHas(TagEnum::no_mapeditor); }
    static bool NoStore()                               { return StepHas(TagEnum::no_store); }
    static bool NoAdvisor()                             { return StepHas(TagEnum::no_advisor); }
    static bool NoEndBattle()                           { return StepHas(TagEnum::no_end_battle); }
    static bool NoWonderChange()                        { return StepHas(TagEnum::no_wonder_change); }
    static bool ShouldCloseMapEditorWindow()            { return !StepHas(TagEnum::no_map_editor_exit); }
    static bool ShouldAllowMapEditorAction()            { return !StepHas(TagEnum::no_map_editor_actions); }
    static bool ShouldAllowWorldWarAction()             { return !StepHas(TagEnum::no_world_war_actions); }
    static bool ShouldAllowCollectionsWinAction()       { return !StepHas(TagEnum::no_collections_win_action); }
    static bool ShouldAllowBattleWinAction()            { return !StepHas(TagEnum::no_battle_win_action); }
    static bool ShouldAllowExpeditionWinAction()        { return !StepHas(TagEnum::no_expedition_win_action); }
    static bool ShouldAllowTravelingMerchantWinAction() { return !StepHas(TagEnum::no_traveling_merchant_win_action); }
    static bool ShouldAllowAllianceWinAction()          { return !StepHas(TagEnum::no_alliance_win_action); }
    static bool ShouldAllowMysteryBoxWinAction()        { return !StepHas(TagEnum::no_mystery_box_win_action); }
    static bool ShouldAllowBattlePrepWinAction()        { return !StepHas(TagEnum::no_battle_prep_win_action); }
    static bool CanHoldRepeatClick()                    { return !CurrentStep() || IsPurchaseStep(); }
    static bool IsArtifactInventoryFTUEActive()         { return RailId() == "Museum_ArtifactInventory" || RailId() == "Museum_Upgrade"; }
    // clang-format on

    // --- hooks (RailsHooks.cpp)
    static void OnPlayerAttacked();
    static void OnPlayerWentHome();
    static void OnPickNameWinClosed();
    static void OnFinishSequence();
    static bool OnFinishBattle();  // true: the step waited for it
    static void OnFinishBattleStartRail();
    static void OnFinishBattleEndRail();
    static void OnPurchase(TagEnum item, int32_t amount);
    static void OnFinishUpgrade(TagEnum item, int32_t level);
    static void OnReplaced(TagEnum item, int32_t amount);
    static void OnFinishClear(int32_t amount);
    static void OnFinishHunt(int32_t amount);
    static void OnFinishGather(int32_t amount);
    static void OnSummonTroops(TagEnum troop, int32_t amount);
    static void OnEntityTap(EntityController& entity);
    static void OnTerrainTap();
    static void OnUIClick(const engine::SceneObject* control);  // before its handler; null: the back key

    // --- rails that begin when their feature first matters
    static void CheckBattleWinFtueConditions();
    static void DoBattleWinFtue(TagEnum eventId);
    static void TryAllianceFTUE();
    static void TryAllianceLeaderFTUE();
};

}  // namespace game
