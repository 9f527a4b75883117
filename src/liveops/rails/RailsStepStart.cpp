/*
 * Sets up a step of a rail: StartStep goes through four tables in a fixed order, and a tag on the
 * step runs the function in its row. Before and between them it decides how much of the step is
 * needed: the barracks checks can end it before the first table, and a click that is already done
 * advances after it. What outlasts the call, such as the forced timer and the delay, is kept in
 * RailsRunner, where ClearStepDisplay ends it with the step. FTUEHideUILogic replays only the HUD
 * rows.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/HomeAttackSequence.h"
#include "battle/session/MainBattle.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/LocMgr.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilEncoding.h"
#include "engine/ui/ScrollView.h"
#include "liveops/events/passes/WinMgrPasses.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsRunner.h"
#include "liveops/rails/windows/TalkingHeadsController.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/war/windows/WarGuideSteps.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/hud/HudWinController.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/overlays/MovableArrows.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/ItemPurchaser.h"

// The actions at the start of a step: each of its tags runs one, in the order of the tables here.
namespace game {
namespace StepStart {
namespace {

using Step = const RailStep&;

struct Action {
    TagEnum tag;
    void (*run)(Step);
};

RailsRunner& Runner() {
    return RailsRunner::Instance();
}

// --- the HUD

void HideBottomAnchors(Step) {
    WinMgr::HideBottomRightAndLeftAnchors();
    WinMgr::Hide(WindowId::laypWin);
}

void ShowBottomLeft(Step) {
    WinMgr::ShowBottomLeftAnchor();
}

void ShowBottomRight(Step) {
    WinMgr::ShowBottomRightAnchor();
}

void ShowSidePanel(Step) {
    Util::SetActive(WinMgr::GetWindow(WindowId::laypWin, Load::IfNeeded), true);
}

void ShowHudButtons(Step) {
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->ShowButtonsAfterFirstSteps();
}

template <bool isShown>
void ShowAddButtons(Step) {
    WinMgr::ShowAddButtons(isShown);
}

// Makes a HUD action into a step that is over at once. HUD_SETTINGS lists the plain functions
// instead, because its replay must not advance the rail.
template <void (*action)(Step)>
void AndAdvance(Step step) {
    action(step);
    RailsMgr::NextStep();
}

// After a resume they are replayed for all steps up to the saved one.
constexpr Action HUD_SETTINGS[] = {
    {TagEnum::hide_bottom_ui_anchors, HideBottomAnchors},    {TagEnum::disable_add_buttons, ShowAddButtons<false>},
    {TagEnum::enable_add_buttons, ShowAddButtons<true>},     {TagEnum::show_bottom_left_ui_anchor, ShowBottomLeft},
    {TagEnum::show_bottom_right_ui_anchor, ShowBottomRight}, {TagEnum::show_layp_win, ShowSidePanel},
};

// --- speakers

std::string TextOf(Step step) {
    return LocMgr::Get(LocID{step.GetAttribInt("TALKING_HEAD_TEXT_ID")});
}

void Speak(Step step, bool isFlipped, const std::string& text) {
    // The side is remembered in the runner across steps, even if no speaker is found. It starts as
    // not flipped, so a first speaker on the flipped side counts as a change.
    const bool hasChangedSide = std::exchange(Runner().m_lastTalkingHeadWasFlipped, isFlipped) != isFlipped;
    if (TalkingHeadsController* speaker = TalkingHeadsController::Of(step, isFlipped))
        speaker->Show(text, hasChangedSide);
}

void SpeakWithName(Step step) {
    constexpr std::string_view MARK = "{name}";
    const std::string name = UIMarkup::Escape(Util::TotallyUnEscape(Main::pm()->GetShownName()));
    std::string text = TextOf(step);
    // The search goes on behind the inserted name, so a name that contains the mark itself can't
    // keep the loop going forever. With the name Bo, "Hi {name}!" has the mark at 3, becomes "Hi
    // Bo!", and the search resumes at 5.
    for (size_t at = text.find(MARK); at != text.npos; at = text.find(MARK, at + name.size()))
        text.replace(at, MARK.size(), name);
    Speak(step, false, text);
}

void ShowContinueButtons(Step step) {
    const auto show = [&](bool isFlipped) {
        if (TalkingHeadsController* speaker = TalkingHeadsController::Of(step, isFlipped))
            speaker->ShowContinueButton();
    };
    // replace_name speaks on the side that isn't flipped, so it counts like talking_head here.
    if (step.HasTags(TagEnum::talking_head) || step.HasTags(TagEnum::replace_name)) show(false);
    if (step.HasTags(TagEnum::talking_head_flip)) show(true);
}

// --- waits

engine::Task AdvanceAfter(float seconds) {
    co_await engine::Seconds(seconds);
    RailsMgr::NextStep();
}

void Delay(Step step) {
    // A step task, so that ClearStepDisplay stops it if the step ends earlier; otherwise the old
    // delay would advance a later step.
    Runner().StartStepTask(AdvanceAfter(Util::ParseFloat(step.GetAttribValue("DELAY_AMOUNT"), 0)));
}

void ArmForcedTimer(Step step) {
    double seconds = step.GetAttribInt("TIME");
    const auto barracks = TagQuery::First(TagEnum::barracks);
    // For this milestone the barracks' remaining job time replaces TIME: with 40 seconds left at
    // time 1000, the step is due at 1040.
    if (barracks && step.GetAttribValue("FTUE_MILESTONE") == "speedup_troops") seconds = barracks->GetJobTimeLeft();
    Runner().m_forceStepTime = Main::getTime() + seconds;
}

void SetGoal(RailStep& step) {
    const TagEnum COUNTING[] = {TagEnum::purchase,           TagEnum::summon_troops, TagEnum::train_troops,
                                TagEnum::event_train_troops, RailStep::ActionTag(),  TagEnum::finish_replace,
                                TagEnum::finish_hunt,        TagEnum::finish_gather, TagEnum::finish_upgrade,
                                TagEnum::finish_clear,       TagEnum::delayed_arrow};
    if (std::ranges::none_of(COUNTING, [&](TagEnum tag) { return step.HasTags(tag); })) return;
    // Starts at 0 again, so a step that is started a second time doesn't keep its old progress.
    step.CurrentAmount = 0;
    // With delayed_arrow the goal comes from DELAYED_TAPS, even if the step has another counting
    // tag and an AMOUNT.
    step.DesiredAmount = step.GetAttribInt(step.HasTags(TagEnum::delayed_arrow) ? "DELAYED_TAPS" : "AMOUNT");
}

// --- the tables

void PanToSelected(Step) {
    const EntityController* selected = GameInputArbitrator::currentlySelectedObject();
    if (selected && selected->isobody) Util::CenterCameraOnIsoPosition(selected->isobody->position());
}

void ShowCrownPass(Step) {
    if (const auto dock = TagQuery::First(TagEnum::crown_dock)) WinMgr::ShowCrownPassWin(*dock, {});
}

// These run even for a step that IsAlreadyDone then skips, so its position is still saved and its
// camera still moves.
constexpr Action OPENING_ACTIONS[] = {
    {TagEnum::save_position, [](Step) { RailsMgr::SavePosition(); }},
    {TagEnum::erase_position, [](Step) { RailsMgr::ErasePosition(); }},
    {TagEnum::advance_immediately, [](Step) { RailsMgr::NextStep(); }},
    {TagEnum::persistence_disabled_this_step, [](Step) { RailsMgr::persistenceEnabledThisStep = false; }},
    {TagEnum::on_ftue_battle_complete, RailsWorld::EmptyTroopCamps},
    {TagEnum::camera_position, RailsWorld::PanCamera},
    {TagEnum::camera_orthographic_size, RailsWorld::ZoomCamera},
};

// These come after the test in IsAlreadyDone, so a selection made by force_select can't make its
// own step count as done. clear_selection stands last and also undoes a force_select of the same
// step.
constexpr Action PREPARING_ACTIONS[] = {
    {TagEnum::delay, Delay},
    {TagEnum::force_select, [](Step step) { RailsWorld::SelectFirst(step.GetAttribTag("FORCE_SELECT_OBJECT")); }},
    {TagEnum::enable_base_squeeze, [](Step) { ItemPurchaser::baseSqueezeEnabled = true; }},
    {TagEnum::disable_base_squeeze, [](Step) { ItemPurchaser::baseSqueezeEnabled = false; }},
    {TagEnum::start_quest, [](Step) { QuestMgr::Start(); }},
    {TagEnum::enable_add_buttons, ShowAddButtons<true>},
    {TagEnum::disable_add_buttons, ShowAddButtons<false>},
    {TagEnum::refresh_gatherables, RailsWorld::RefreshGatherables},
    {TagEnum::clear_selection, [](Step) { GameInputArbitrator::DoUnselect(false); }},
};

// The rows wrapped in AndAdvance end the step by themselves. The rows after them still run, since
// NextStep takes effect at the end of the frame, and a step with two such tags still advances
// once.
constexpr Action STAGING_ACTIONS[] = {
    {TagEnum::play_sequence, [](Step) { Main::StartSequence(std::make_shared<HomeAttackSequence>()); }},
    {TagEnum::hide_bottom_ui_anchors, AndAdvance<HideBottomAnchors>},
    {TagEnum::show_bottom_right_ui_anchor, AndAdvance<ShowBottomRight>},
    {TagEnum::show_bottom_left_ui_anchor, AndAdvance<ShowBottomLeft>},
    {TagEnum::show_layp_win, ShowSidePanel},
    {TagEnum::show_hud_buttons, ShowHudButtons},
    {TagEnum::show_ftuedroptroops, [](Step) { WinMgr::Show(WindowId::ftueHandWin); }},
    {TagEnum::lock_camera, [](Step) { Util::LockCamera(); }},
    {TagEnum::unlock_camera, [](Step) { Util::UnlockCamera(); }},
    {TagEnum::focus_and_zoom_on_object, RailsWorld::FocusOnObject},
    {TagEnum::give_troop, RailsWorld::GiveTroop},
    {TagEnum::create_object, RailsWorld::CreateObject},
    {TagEnum::give_resource, RailsWorld::GiveResource},
    {TagEnum::ensure_free_citizens, RailsWorld::EnsureFreeCitizens},
    {TagEnum::resource_minimum, RailsWorld::EnsureResourceMinimum},
    {TagEnum::ensure_troops, RailsWorld::EnsureTroops},
    {TagEnum::lock_selection, RailsWorld::LockSelection},
    {TagEnum::unlock_selection, [](Step) { GameInputArbitrator::FTUEUnlockSelection(); }},
    {TagEnum::create_emissary,
     [](Step step) {
         // Started on the runner itself, so ClearStepDisplay doesn't stop it, while the boat's
         // task below is a step task and ends with the step. Both get m_currentStep because an
         // action has only a reference, which wouldn't keep the step alive.
         Runner().StartTask(Runner().DoStartEmissary(Runner().m_currentStep, step.GetAttribTag("CREATE_NAME")));
     }},
    {TagEnum::league_boat_ftue, [](Step) { Runner().StartStepTask(Runner().DoBoatFollow(Runner().m_currentStep)); }},
    {TagEnum::replace_entity, RailsWorld::ReplaceEntities},
    {TagEnum::replace_name, SpeakWithName},
    {TagEnum::talking_head, [](Step step) { Speak(step, false, TextOf(step)); }},
    {TagEnum::talking_head_flip, [](Step step) { Speak(step, true, TextOf(step)); }},
    {TagEnum::pan_camera_to_selected, PanToSelected},
};

void HideMoveArrows(Step) {
    if (const EntityController* selected = GameInputArbitrator::currentlySelectedObject())
        MovableArrows::HideArrows(*selected);
}

// The continue button comes after the staging table, which makes the speakers talk.
// show_pick_name_win stands below close_uis, so that the window isn't opened just before the
// closing.
constexpr Action CLOSING_ACTIONS[] = {
    {TagEnum::disable_movement, HideMoveArrows},
    {TagEnum::buy_through, ArmForcedTimer},
    {TagEnum::show_continue_button, ShowContinueButtons},
    {TagEnum::close_uis, [](Step) { WinMgr::CloseUIs(); }},
    {TagEnum::close_uis_without_unselect, [](Step) { WinMgr::CloseUIsWithoutUnselect(); }},
    {TagEnum::show_pick_name_win, [](Step) { WinMgr::ShowPickNameWin(true); }},
    {TagEnum::reset_CTW_map, [](Step) { CampaignMgr::ResetCampaigns(); }},
    {TagEnum::hide_world_war_hud, [](Step) { WinMgr::Hide(WindowId::worldWarHud); }},
    {TagEnum::show_world_war_hud, [](Step) { WinMgr::Show(WindowId::worldWarHud); }},
    {TagEnum::show_crown_pass_win, ShowCrownPass},
    {TagEnum::world_war_max_zoom, [](Step) { WarGuideSteps::ZoomOutWarMap(); }},
    {TagEnum::focus_war_base, [](Step step) { WarGuideSteps::FocusWarBase(step.GetAttribValue("WAR_BASE_TARGET")); }},
    {TagEnum::clear_war_base_selection, [](Step) { WarGuideSteps::ClearWarBaseSelection(); }},
    {TagEnum::war_participation_stat, [](Step) { QuestMgr::AddLifetimeStat(TagEnum::world_war_completed, 1); }},
    {TagEnum::hide_world_war_wins, [](Step) { WinMgr::HideWorldWarWins(); }},
};

struct ScrollLock {
    TagEnum on, off;
    WindowId window;
};

constexpr ScrollLock SCROLL_LOCKS[] = {
    {TagEnum::barracks_scroll_lock_on, TagEnum::barracks_scroll_lock_off, WindowId::trainTroopsWin},
    {TagEnum::market_scroll_lock_on, TagEnum::market_scroll_lock_off, WindowId::marketWin},
    {TagEnum::traveling_merchant_scroll_lock_on, TagEnum::traveling_merchant_scroll_lock_off,
     WindowId::TravelingMerchantWin},
    {TagEnum::artifact_inventory_scroll_lock_on, TagEnum::artifact_inventory_scroll_lock_off,
     WindowId::artifactInventoryWin},
    {TagEnum::exhibit_scroll_lock_on, TagEnum::exhibit_scroll_lock_off, WindowId::museumWin},
    {TagEnum::battle_prep_scroll_lock_on, TagEnum::battle_prep_scroll_lock_off, WindowId::battlePrep},
    {TagEnum::library_scroll_lock_on, TagEnum::library_scroll_lock_off, WindowId::libraryWin},
};

// The off tag wins if a step has both. ClearStepDisplay doesn't lift a lock, so a rail that sets
// one needs a later step with the off tag.
void ApplyScrollLocks(Step step) {
    for (const auto& [on, off, id] : SCROLL_LOCKS) {
        if (!step.HasTags(on) && !step.HasTags(off)) continue;
        std::vector<engine::ScrollView*> lists;
        // Loads the window if needed, so its lists can be locked before the player first opens it.
        // Without a window the lists stay empty and nothing happens.
        if (const engine::SceneObject* window = WinMgr::GetWindow(id, Load::IfNeeded))
            window->GetComponentsInChildren(lists, true);
        for (engine::ScrollView* list : lists) list->SetLocked(!step.HasTags(off));
    }
}

void Run(std::span<const Action> actions, Step step) {
    // The table gives the order, not the step's tags, so a row that depends on another has to
    // stand below it.
    for (const Action& action : actions)
        if (step.HasTags(action.tag)) action.run(step);
}

// The player has done already what the step would ask for.
bool IsAlreadyDone(Step step) {
    if (!step.HasTags(TagEnum::click)) return false;
    const auto isFor = [&](std::string_view button) {
        return RVGUtil::EqualsIgnoringCase(step.GetAttribValue("HUD_BUTTON"), button);
    };
    // A step with the ui tag that matches none of these goes on to the world test below.
    if (step.HasTags(TagEnum::ui)) {
        if (isFor("MarketButton") && WinMgr::IsActive(WindowId::marketWin)) return true;
        if (isFor("LeaderboardButton") && WinMgr::IsActive(WindowId::leaderboardWin)) return true;
        if (step.GetAttribValue("ACTION_BUTTON") == "action_museum" && WinMgr::IsActive(WindowId::museumWin))
            return true;
        if (step.GetAttribValue("CLAIM_BUTTON") == "CLAIM_BUTTON" && !QuestMgr::CanClaimReward()) return true;
    }
    if (!step.HasTags(TagEnum::world) || !RailsWorld::IsSelected(step.GetTargetTag())) return false;
    // The tap on the target is skipped, so the action window gets the selected entity here. The
    // dereference relies on IsSelected having found a selection.
    if (HudWinController* hud = WinMgr::hudWin(Load::Never))
        hud->actionWin->SetEntity(*GameInputArbitrator::currentlySelectedObject());
    return true;
}

}  // namespace
}  // namespace StepStart

void RailsRunner::StartStep(Step step) {
    using namespace StepStart;
    // Each step begins with saves allowed; persistence_disabled_this_step in the opening table can
    // then hold them.
    RailsMgr::persistenceEnabledThisStep = m_enabled = true;
    if (!step->HasTags(TagEnum::dont_hide_infowin_on_start)) WinMgr::HideInfoWin();
    FTUEHideUILogic();

    const bool hasBarracks = static_cast<bool>(TagQuery::First(TagEnum::barracks));
    // With barracks, the step that leads to training ends here; without them, the one that leads
    // to building them. EndStep then starts the matching rail, and the tables don't run for this
    // step.
    if (step->HasTags(hasBarracks ? TagEnum::ftue_has_barracks_train_check : TagEnum::ftue_barracks_check))
        return EndStep(step);
    Run(OPENING_ACTIONS, *step);
    const bool hasInterfaceArrow = step->HasTags(TagEnum::ui) && step->HasTags(TagEnum::arrow);
    if (!hasInterfaceArrow) pointer.HideArrow();
    if (IsAlreadyDone(*step)) return RailsMgr::NextStep();

    Run(PREPARING_ACTIONS, *step);
    if (StartsNewRail(*step)) EndStep(step);
    Run(STAGING_ACTIONS, *step);
    SetGoal(*step);
    // The search is a step task and stops when the step ends. A step with ui, world and arrow gets
    // none, as its arrow belongs to the interface.
    if (!hasInterfaceArrow && step->HasTags(TagEnum::world) && step->HasTags(TagEnum::arrow))
        StartStepTask(FindObjects(step));
    Run(CLOSING_ACTIONS, *step);
    ApplyScrollLocks(*step);
}

void RailsRunner::FTUEHideUILogic() {
    const SimpleAttribs& attribs = Main::pm()->attribs;
    const std::string_view railId = attribs.Get(PlayerModel::ATTRIB_RAIL);
    // The empty id is tested first, so the flag is spent only when there is a saved rail. It is
    // spent even if the configuration has no such rail.
    if (railId.empty() || !std::exchange(m_needsUpdating, false)) return;
    const RailConfig* rail = RailConfig::GetRailConfig(railId);
    const int32_t saved = Util::ParseInt(attribs.Get(PlayerModel::ATTRIB_RAIL_POSITION), 0);
    // The saved step is included: with 2 saved, steps 0, 1 and 2 are replayed in order. Later
    // steps override earlier ones, so an anchor hidden in step 0 and shown in step 2 ends up
    // shown. A position beyond the rail's end replays the whole rail.
    for (int32_t i = 0; rail && i <= saved && i < std::ssize(rail->railSteps); ++i)
        StepStart::Run(StepStart::HUD_SETTINGS, RailStep(rail->railSteps[static_cast<size_t>(i)]));
}

}  // namespace game
