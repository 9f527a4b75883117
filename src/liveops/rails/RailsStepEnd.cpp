/*
 * Ends a step of a rail: clears its display, saves the position, starts a following rail, reports
 * to analytics, raises stats and runs the actions of its tags. EndStep fixes that order. The
 * checkpoint is worked out while the ended step still belongs to the running rail, but the saving
 * itself waits for the next fixed step. MILESTONES maps step tags to stats and ACTIONS maps them
 * to functions, and EndStep goes through both tables to the end.
 */
#include <cstdlib>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainFeatureObjects.h"
#include "config/settings/AllianceSettings.h"
#include "content/bundles/BundleMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "liveops/events/windows/EventWinController.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsRunner.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/platform/NativeServices.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrMarket.h"

// The actions at the end of a step.
namespace game {
namespace StepEnd {
namespace {

void ExplainPointsForPass(const RailStep&) {
    if (EventWinController* window = WinMgr::eventWin(Load::Never)) window->ShowEventPassRPTextBox();
}

void FinishTutorial(const RailStep&) {
    for (const TagEnum stat :
         {TagEnum::STAT_FTUE_INITIAL_FINISHED, TagEnum::STAT_CAN_ASK_FOR_LOCAL_NOTIFS, TagEnum::STAT_FTUE_ADVISOR})
        Main::pm()->SimAdd(stat, 1);
    RailsMgr::FinishedInitialFTUEThisSession = true;
    Main::Context().postFTUEAssetsRequired = true;
    // The museum and the crown dock are placed here only if the bundles are ready; otherwise just
    // the dialog event is sent. The stats, both flags and the tracking below don't depend on it.
    if (BundleMgr::IsReady(LoadingGate::off_rails)) {
        DBG::Log("Finished the FTUE and asset bundles are finished, too!");
        Main::TryPlaceMuseum();
        Main::PlaceCrownDock();
    } else {
        Analytics::GetEvent<DialogEvent>().GlobalMessage("finish_asset_load_screen");
    }
    AdjustHandler::TrackEvent(AdjustHandler::EventType::TutorialCompleted);
}

void RegisterPushNotifications(const RailStep& step) {
    // The attribute is in milliseconds and its sign is dropped, so -2500 gives 2.5 seconds. The
    // cast before the division keeps the fraction, which an integer division would lose.
    const float seconds = std::abs(static_cast<float>(step.GetAttribInt("REGISTER_NOTIFICATIONS_DELAY"))) / 1000;
    // This wait isn't a step task, so ClearStepDisplay doesn't stop it and it can run out during a
    // later step. The lambda therefore captures nothing of the step.
    Util::WaitSeconds(seconds, [] {
        NativeServices::RegisterRemoteNotifications();
        Main::pm()->SimAdd(TagEnum::STAT_PUSH_NOTIFY_PROMPT, 1);
    });
}

enum class Save : uint8_t { Later, AtOnce };

// Each step tag that raises a tutorial stat.
struct Milestone {
    // The tag is looked for on the step, the stat is raised on the player. Both have the same
    // type, so a row with the two swapped still compiles.
    TagEnum tag, stat;
    Save save = Save::Later;
};

// A row holds one stat, so crown_pass_intro_ftue_finished needs two rows to raise both of its
// stats.
constexpr Milestone MILESTONES[] = {
    {TagEnum::mongol_invasion_ftue_finished, TagEnum::STAT_mongol_invasion_ftue_finished},
    {TagEnum::battle_prep_ftue_finished, TagEnum::STAT_FTUE_BATTLE_PREP},
    {TagEnum::command_post_ftue_finished, TagEnum::STAT_FTUE_COMMAND_POST},
    {TagEnum::Museum_ArtifactInventory_ftue_finished, TagEnum::STAT_FTUE_MUSEUM, Save::AtOnce},
    {TagEnum::Artifact_Upgrade_ftue_finished, TagEnum::STAT_FTUE_ARTIFACT_UPGRADE},
    {TagEnum::Artifact_LevelUp_ftue_finished, TagEnum::STAT_FTUE_ARTIFACT_LEVEL_UP},
    {TagEnum::Museum_Upgrade_ftue_finished, TagEnum::STAT_FTUE_MUSEUM_UPGRADE, Save::AtOnce},
    {TagEnum::crown_pass_intro_ftue_finished, TagEnum::STAT_FTUE_CROWN_PASS_INTRO},
    {TagEnum::crown_pass_intro_ftue_finished, TagEnum::STAT_FTUE_TREASURE_PASS_UPDATE},
    {TagEnum::alliance_law_ftue_finished, TagEnum::STAT_FTUE_ALLIANCE_LAWS_FINISHED},
    {TagEnum::treasure_pass_update_ftue_finished, TagEnum::STAT_FTUE_TREASURE_PASS_UPDATE},
    {TagEnum::crown_pass_purchase_ftue_finished, TagEnum::STAT_FTUE_CROWN_PASS_PURCHASE},
    {TagEnum::upgrade_manual_ftue_finished, TagEnum::STAT_FTUE_ARCHIVE_UPGRADE_MANUALS},
    {TagEnum::ghost_rp_bar_ftue_finished, TagEnum::STAT_FTUE_GHOST_RP_BAR},
};

// They run after the milestones, which some of them read.
constexpr std::pair<TagEnum, void (*)(const RailStep&)> ACTIONS[] = {
    {TagEnum::initial_ftue_finished, FinishTutorial},
    {TagEnum::register_push_notifications, RegisterPushNotifications},
    {TagEnum::show_continue_button, [](const RailStep&) { AudioMgr::Play(TagEnum::ftue_counselor_pop_up); }},
    {TagEnum::show_world_war_hud, [](const RailStep&) { WinMgr::Show(WindowId::worldWarHud); }},
    {TagEnum::check_conditional_sale, [](const RailStep&) { Main::pm()->CheckConditionalSaleStatus(true); }},
    {TagEnum::show_step_up_sale, [](const RailStep&) { WinMgr::ShowStepUpPromoAfterRails(); }},
    {TagEnum::command_post_ftue_finished, [](const RailStep&) { Main::DoCommandPostFtue(); }},
    {TagEnum::Artifact_Inventory_ftue_finished, [](const RailStep&) { WinMgr::SetupCraftSlots(); }},
    {TagEnum::Museum_Upgrade_ftue_finished, [](const RailStep&) { WinMgr::SetupCraftSlots(); }},
    {TagEnum::ghost_rp_bar_ftue_finished, ExplainPointsForPass},
};

// Sends everything that was held back, together with the new position.
engine::Task SaveCheckpoint() {
    // EndStep doesn't suspend, so after this wait its milestone stats have been raised and are
    // part of the save.
    co_await engine::NextFixedStep();
    // Lifts the hold on saves for the calls below, even if the step that runs by now has disabled
    // persistence, and afterwards restores that step's setting.
    const bool wasEnabled = std::exchange(RailsMgr::persistenceEnabledThisStep, true);
    Main::SavePlayerModel();
    Main::FlushPersistenceQueues();
    ServerHVMREST::FlushAllBatches();
    RailsMgr::persistenceEnabledThisStep = wasEnabled;
}

void Checkpoint(RailsRunner& runner, const RailsRunner::Step& step) {
    // IndexOf gives -1 for a step outside the running rail, so next is 0 and no position is
    // stored. In a rail of five steps, the end of index 2 stores 3, while index 4 gives 5 and
    // leaves the old position.
    const int32_t next = runner.IndexOf(step) + 1;
    if (step->HasTags(TagEnum::end_rails))
        RailsRunner::StorePosition({}, -1);
    else if (RailsRunner::StartsNewRail(*step))
        RailsRunner::StorePosition(step->GetAttribValue("RAIL_ID"), 0);
    else if (next > 0 && next < std::ssize(runner.m_currentSteps))
        RailsRunner::StorePosition(runner.m_railId, next);
    // Not a step task, because the next ClearStepDisplay would stop it, perhaps before it has
    // saved.
    runner.StartTask(SaveCheckpoint());
}

void StartFollowingRail(const RailStep& step) {
    if (RailsRunner::StartsNewRail(step)) RailsMgr::Go(step.GetAttribValue("RAIL_ID"));
    // Looked up once, so at most one of the two checks below starts a rail: the first without
    // barracks, the second with them.
    const bool hasBarracks = static_cast<bool>(TagQuery::First(TagEnum::barracks));
    if (step.HasTags(TagEnum::ftue_barracks_check) && !hasBarracks) {
        WinMgr::SetMarketCategory("defenses");
        RailsMgr::Go("barracks");
    }
    if (step.HasTags(TagEnum::ftue_has_barracks_train_check) && hasBarracks) {
        RailsWorld::SelectFirst(TagEnum::barracks);
        RailsMgr::Go("train");
    }
}

}  // namespace
}  // namespace StepEnd

// Checkpoint, StartFollowingRail and StartStep all ask here, so the saved position and the rail
// that is started agree.
bool RailsRunner::StartsNewRail(const RailStep& step) {
    return step.HasTags(TagEnum::start_new_rail) ||
           (step.HasTags(TagEnum::start_new_rail_if_alliance_currency_enabled) && GlobalVars::EnableAllianceCurrency);
}

void RailsRunner::ClearStepDisplay() {
    m_forceStepTime.reset();
    // The list is emptied before the tasks are stopped, so a task started meanwhile goes into the
    // new list and not into the one being walked.
    for (engine::TaskHandle& task : std::exchange(m_stepTasks, {})) task.Stop();
    WinMgr::HideTalkingHeadsWins();
    WinMgr::HideFTUEDropTroops();
    pointer.RemoveWorldArrows();
}

void RailsRunner::EndStep(Step step) {
    using namespace StepEnd;
    ClearStepDisplay();
    if (step->HasTags(TagEnum::checkpoint)) Checkpoint(*this, step);  // before another rail replaces the steps
    StartFollowingRail(*step);
    if (const std::string_view milestone = step->GetAttribValue("FTUE_MILESTONE"); !milestone.empty())
        Analytics::FTUEEvent(milestone);
    // Other steps leave the arrow in place; the next StartStep hides it unless that step has an
    // interface arrow of its own.
    if (step->HasTags(TagEnum::end_rails)) pointer.HideArrow();
    for (const auto& [tag, stat, save] : MILESTONES) {
        if (!step->HasTags(tag)) continue;
        Main::pm()->SimAdd(stat, 1);
        save == Save::AtOnce ? Main::SavePlayerModelImmediate() : Main::SavePlayerModel();
    }
    for (const auto& [tag, action] : ACTIONS)
        if (step->HasTags(tag)) action(*step);
}

}  // namespace game
