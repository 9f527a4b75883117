/*
 * Connects the rest of the game to the rails: a hook checks whether the current step has the tag
 * for its event and then advances the step, adds to its count or switches to another rail. Without
 * a matching step these reports have no effect, so callers needn't know whether a rail runs.
 * NextStep only schedules the change, so the step stays current until the end of the frame at the
 * earliest, and a hook can test several tags in a row. The last functions start rails by the
 * player's progress, with stats as the record of what was shown.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMatchmaker.h"
#include "config/tags/Tag.h"
#include "liveops/rails/RailsRunner.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"

// Game events that are reported to the running step, and the rails that start automatically.
namespace game {
namespace {

// The current step if it has the tag, else null.
RailsRunner::Step StepWith(TagEnum tag) {
    // The result shares ownership, so a caller may go on using the step after a new rail has
    // replaced the list.
    return RailsMgr::StepHas(tag) ? RailsRunner::Instance().m_currentStep : nullptr;
}

// Two successful calls in the same frame still advance by one step, since NextStep ignores
// requests while one is pending.
bool AdvanceIfStepHas(TagEnum tag) {
    if (!RailsMgr::StepHas(tag)) return false;
    RailsMgr::NextStep();
    return true;
}

void CountForStep(TagEnum tag, int32_t amount) {
    const RailsRunner::Step step = StepWith(tag);
    // The amount is added before the comparison and isn't capped: with a goal of 3, two reports of
    // 2 give 4 and advance. OnSummonTroops relies on that surplus.
    if (step && (step->CurrentAmount += amount) >= step->DesiredAmount) RailsMgr::NextStep();
}

void CountKindForStep(TagEnum tag, TagEnum item, int32_t amount) {
    if (RailsMgr::StepHas(tag) && RailsMgr::CurrentStep()->GetTargetTag() == item) CountForStep(tag, amount);
}

// The interface's arrow follows DelayedArrowSeen by itself.
void CountTapForDelayedArrow() {
    const RailsRunner::Step step = StepWith(TagEnum::delayed_arrow);
    // With a goal of 3, the first two taps return at the comparison, and the third sets
    // DelayedArrowSeen and goes on. Later taps find the flag set and return, so the world arrows
    // are requested once.
    if (!step || ++step->CurrentAmount < step->DesiredAmount || std::exchange(step->DelayedArrowSeen, true)) return;
    RailsRunner& runner = RailsRunner::Instance();
    if (!step->HasTags(TagEnum::ui) && step->HasTags(TagEnum::world)) runner.StartStepTask(runner.FindObjects(step));
}

}  // namespace

void RailsMgr::OnPlayerAttacked() {
    AdvanceIfStepHas(TagEnum::go_attack);
}

void RailsMgr::OnPlayerWentHome() {
    AdvanceIfStepHas(TagEnum::go_home);
}

void RailsMgr::OnPickNameWinClosed() {
    AdvanceIfStepHas(TagEnum::show_pick_name_win);
}

void RailsMgr::OnFinishSequence() {
    AdvanceIfStepHas(TagEnum::play_sequence);
}

bool RailsMgr::OnFinishBattle() {
    return AdvanceIfStepHas(TagEnum::finish_battle);
}

void RailsMgr::OnFinishBattleStartRail() {
    const RailsRunner::Step step = StepWith(TagEnum::finish_battle_start_rail);
    if (!step) return;
    // The step has to be ended here, because Go clears the old rail's display and list without
    // calling EndStep. The local pointer keeps the RAIL_ID text alive meanwhile.
    RailsRunner::Instance().EndStep(step);
    Go(step->GetAttribValue("RAIL_ID"));
}

void RailsMgr::OnFinishBattleEndRail() {
    if (!StepHas(TagEnum::finish_battle_end_rail)) return;
    Util::UnlockCamera();
    Finish();
}

void RailsMgr::OnPurchase(TagEnum item, int32_t amount) {
    CountKindForStep(TagEnum::purchase, item, amount);
}

void RailsMgr::OnFinishUpgrade(TagEnum item, int32_t level) {
    CountKindForStep(TagEnum::finish_upgrade, item, level);
}

void RailsMgr::OnReplaced(TagEnum item, int32_t amount) {
    CountKindForStep(TagEnum::finish_replace, item, amount);
}

void RailsMgr::OnFinishClear(int32_t amount) {
    CountForStep(TagEnum::finish_clear, amount);
}

void RailsMgr::OnFinishHunt(int32_t amount) {
    CountForStep(TagEnum::finish_hunt, amount);
}

void RailsMgr::OnFinishGather(int32_t amount) {
    CountForStep(TagEnum::finish_gather, amount);
}

// Troops of the same kind that were deployed beyond the previous step's goal count for this one.
void RailsMgr::OnSummonTroops(TagEnum troop, int32_t amount) {
    const RailsRunner::Step step = StepWith(TagEnum::summon_troops);
    // A step whose target is the general tag troop accepts any kind of troops.
    if (!step || (step->GetTargetTag() != troop && step->GetTargetTag() != TagEnum::troop)) return;
    int32_t total = step->CurrentAmount += amount;
    const RailsRunner::Step previous = RailsRunner::Instance().m_previousStep;
    // If the previous step wanted 5 and counted 8, its surplus of 3 means that 7 more reach a goal
    // of 10. The surplus goes into the local total only, or each further report would add it
    // again. A resumed rail has the same object as previous and current step, which must not be
    // its own predecessor.
    if (previous && previous != step && previous->HasTags(TagEnum::summon_troops) && previous->GetTargetTag() == troop)
        total += previous->CurrentAmount - previous->DesiredAmount;
    if (total >= step->DesiredAmount) NextStep();
}

void RailsMgr::OnEntityTap(EntityController& entity) {
    const RailStep* step = IsEnabled() ? CurrentStep() : nullptr;
    if (!step) return;
    // Either the entity's exact name or its tag is enough. A step without the world tag ignores
    // which entity was tapped, but may still advance through click_anywhere.
    if (step->HasTags(TagEnum::world) &&
        (entity.Name() == step->GetTargetName() || entity.HasTag(step->GetTargetTag())))
        AdvanceIfStepHas(TagEnum::click);
    AdvanceIfStepHas(TagEnum::click_anywhere);
    CountTapForDelayedArrow();
}

void RailsMgr::OnTerrainTap() {
    if (!IsEnabled()) return;
    if (AllowFreedom()) GameInputArbitrator::DoUnselect(false);
    AdvanceIfStepHas(TagEnum::click_anywhere);
}

void RailsMgr::OnUIClick(const engine::SceneObject* control) {
    // This comes before the null check, so a click that hit no control also counts as a click
    // anywhere.
    AdvanceIfStepHas(TagEnum::click_anywhere);
    if (!control || !CurrentStep() || !CurrentStep()->IsTarget(*control)) return;
    // The click tag advances at once, while the action tag counts up to the step's goal.
    AdvanceIfStepHas(TagEnum::click);
    CountForStep(RailStep::ActionTag(), 1);
}

void RailsMgr::CheckBattleWinFtueConditions() {
    if (Main::pm()->GetAge() < BattleMatchmaker::FIRST_AGE) return;
    // Once this rail has started, RailId is no longer empty, so the claim rail below is refused
    // and gets its turn in a later call.
    GoOnceIfIdle(TagEnum::STAT_FTUE_VICTORY_CHEST, "victory_chest");
    if (Main::pm()->CanClaimStarBonus()) GoOnceIfIdle(TagEnum::STAT_FTUE_VICTORY_CHEST_CLAIM, "victory_chest_claim");
}

void RailsMgr::DoBattleWinFtue(TagEnum eventId) {
    // The stat is only read here, not raised. While it is below 1, another invasion starts the
    // rail again, unless that rail is running already, which Go ignores.
    if (eventId == TagEnum::mongol_invasion &&
        Main::pm()->GetTotalStat(TagEnum::STAT_mongol_invasion_ftue_finished) < 1)
        Go("mongol_invasion");
}

void RailsMgr::TryAllianceFTUE() {
    // CheckAndGo doesn't wait for an idle moment, so this replaces a rail that is running.
    if (Main::pm()->IsInAlliance()) CheckAndGo(TagEnum::STAT_FTUE_ALLIANCE, "chat");
}

void RailsMgr::TryAllianceLeaderFTUE() {
    // The stat is raised when the chat rail is started, so this rail can't come before it.
    if (Main::pm()->IsInAlliance() && Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_ALLIANCE) >= 1)
        GoOnceIfIdle(TagEnum::STAT_FTUE_AUTOPROMOTE_LEADER, "alliance_leader");
}

}  // namespace game
