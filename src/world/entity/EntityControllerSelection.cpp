/*
 * Routes taps, double taps, drags and purchase modes from an entity to its helpers, overlay and
 * display. CanBeSelected is the gate for double taps and weighs the kinds of helper, the running
 * guided sequence and the player's progress in a fixed order. A drag goes through OnMoveStart,
 * OnMoving and OnMoveComplete; the first takes the entity out of the simulation and hides its
 * overlay, and the last undoes both and may start a lesson. Select and Unselect, like the two road
 * buff calls, must address matching helpers, or one would leave behind what the other switched on.
 */
#include <algorithm>
#include <array>
#include <string_view>

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/TagQuery.h"

// Taps, double taps and drags on an entity.
namespace game {

class DebrisHelper;
class ExpansionHelper;
class GoodyCampHelper;
class LeagueDockHelper;
class PortHelper;
class ReplaceOnBuiltHelper;
class SupplyDropHelper;
class TravelingMerchantDebrisHelper;

namespace {

// Buildings that ignore taps during guided sequences, except during those listed for them.
struct SequencesOfBuilding {
    HelperKind kind;
    std::array<std::string_view, 2> sequences;
};
// CanBeSelected stops at the first kind the entity has, so the order matters for an entity with
// two of them.
constexpr SequencesOfBuilding OPEN_DURING_SEQUENCES[] = {
    {HelperKind::AllianceGateHelper, {"alliance_gate"}},
    {HelperKind::EmbassyHelper, {"embassy"}},
    {HelperKind::MuseumHelper, {"Museum_ArtifactInventory", "Museum_Upgrade"}},
    {HelperKind::PortHelper, {"expedition", "expedition_generals"}},
};

bool IsLeagueBoatOnItsWay() {
    return LeagueMgr::IsInLeague() && LeagueMgr::GetTimeToNextBoat() > 0;
}

}  // namespace

void EntityController::Select(bool reselect) {
    if (GlobalVars::worldWarLoadingUI) return;
    // A reselect leaves the panel alone and only refreshes the other helpers, the workers and the
    // range circles.
    if (EntityHelper* panel = reselect ? nullptr : Find(HelperKind::SelectedInfoHelper)) {
        if (EntityHelper* dock = Find(HelperKind::LeagueDockHelper)) {
            // While the boat is on its way the panel is selected ahead of the dock as well as
            // after it.
            if (IsLeagueBoatOnItsWay()) panel->Select();
            dock->Select();
        }
        panel->Select();
    }
    Tell(*this, HelperAnswers::SELECT, &EntityHelper::Select);
    if (m_overlay && m_overlay->ProgressBarHasWorkers()) m_overlay->ToggleWorkers(true);
    GrowRangeCircles();
}

void EntityController::Unselect(bool reselect) {
    if (!reselect)
        if (EntityHelper* panel = Find(HelperKind::SelectedInfoHelper)) panel->Unselect();
    Tell(*this, HelperAnswers::UNSELECT, &EntityHelper::Unselect);
    if (m_overlay && m_overlay->ProgressBarHasWorkers()) m_overlay->ToggleWorkers(false);
    HideRangeCircles();
}

// The panel helper holds the selected state, so an entity without one never counts as selected.
bool EntityController::IsSelected() const {
    const EntityHelper* panel = Find(HelperKind::SelectedInfoHelper);
    return panel && panel->IsSelected();
}

bool EntityController::CanBeSelected() const {
    // The first helper that answers this query decides alone: even its refusal ends the check, and
    // none of the rules below apply.
    if (const EntityHelper* helper = FirstOf(HelperAnswers::CAN_BE_SELECTED)) return helper->CanBeSelected();
    if (Has<ExpansionHelper>() || Has<BoostHelper>() || Has<DebrisHelper>() || Has<GoodyCampHelper>()) return true;
    // Always false in the map editor, whatever the player's stat says.
    const bool isAfterFirstSteps = !GlobalVars::inMapEditorMode && OwnerTotal(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0;
    for (const auto& [kind, sequences] : OPEN_DURING_SEQUENCES) {
        if (!HasHelper(kind)) continue;
        // With no sequence running the building is open. During "expedition" a port stays open
        // while an embassy is closed, because the embassy lists only "embassy". Either way the
        // first steps must be finished.
        const bool isOpen = !RailsMgr::IsEnabled() ||
                            std::find(sequences.begin(), sequences.end(), RailsMgr::RailId()) != sequences.end();
        return isOpen && isAfterFirstSteps;
    }
    if (Has<ReplaceOnBuiltHelper>()) return true;
    if (const EntityHelper* emissary = Find(HelperKind::EmissaryHelper)) return emissary->CanHarvest();
    if (IsTravelingMerchant() || Has<TravelingMerchantDebrisHelper>()) return isAfterFirstSteps;
    if (const EntityHelper* dock = Find(HelperKind::CrownDockHelper)) return dock->CanBeSelected();
    if (const EntityHelper* boat = Find(HelperKind::CrownPassBoatHelper)) return boat->CanBeSelected();
    if (const EntityHelper* boat = Find(HelperKind::LeagueBoatHelper)) return boat->CanHarvest();
    // God mode opens only what has come this far; it doesn't override the refusals above.
    return Has<SupplyDropHelper>() || HasHelper(HelperKind::TollCollectorHelper) || Main::GodMode();
}

void EntityController::DoDoubleTapAction() {
    if (RailsMgr::IsEnabled() || GlobalVars::inMapEditorMode || !CanBeSelected()) return;
    for (HelperKind kind : HelperAnswers::DOUBLE_TAP) {
        EntityHelper* helper = Find(kind);
        // An unfinished alliance gate is passed over, so a later kind in the list can still take
        // the double tap.
        if (!helper || (kind == HelperKind::AllianceGateHelper && !IsConstructed())) continue;
        // Only one helper acts on a double tap, so the order of DOUBLE_TAP sets the priority.
        return helper->DoDoubleTapAction();
    }
}

void EntityController::OnMoveStart(bool showRoadCircuit) {
    // Stays false for the whole drag. Each OnMoveStart needs an OnMoveComplete, or the entity
    // remains out of the simulation and the action window in move mode.
    InSimulation = false;
    ActionWinController::SetOnMove(true);
    if (m_overlay && m_overlay->IsShown()) {
        // Set only for an overlay that was visible, so one that was hidden before the drag stays
        // hidden after it.
        m_reenableOverlay = true;
        m_overlay->HideForMovement();
    }
    Tell(*this, HelperAnswers::MOVE_START, &EntityHelper::OnMoveStart, showRoadCircuit);
}

void EntityController::OnMoving(engine::Vector3 endPosition) {
    if (display) display->OnMoving(endPosition);
    Tell(*this, HelperAnswers::MOVING, &EntityHelper::OnMoving, endPosition);
}

void EntityController::OnMoveComplete(const MoveEnd& end) {
    if (end.playSFX) AudioMgr::Play(TagEnum::building, AudioClipAction::Place);
    // Restored before the helpers are told, so they find the entity back in the simulation.
    InSimulation = true;
    ActionWinController::SetOnMove(false);
    // The exchange clears the flag even if the overlay is gone by now, so it can't carry over into
    // the next drag.
    if (std::exchange(m_reenableOverlay, false) && m_overlay) m_overlay->ShowForMovement();
    if (isobody) isobody->OnMoveComplete();
    if (display) display->OnMoveComplete();
    Tell(*this, HelperAnswers::MOVE_COMPLETE, &EntityHelper::OnMoveComplete, end);
    TeachAfterMove();
}

// Starts the lesson about the first wall, or from the third age on the one about the layout editor.
void EntityController::TeachAfterMove() {
    if (!HasTag(TagEnum::building) && !HasTag(TagEnum::wall) && !HasTag(TagEnum::gate_base)) return;
    // The wall lesson takes precedence: the return keeps the layout lesson from starting on the
    // same move.
    if (HasTag(TagEnum::wall) && TagQuery::All(TagEnum::wall).IsEmpty()) {
        RailsMgr::Go("wall");
        WinMgr::HideAchieveGoalsWin();
        return;
    }
    if (Has<LeagueDockHelper>() && !Has<PortHelper>()) return;
    // The schedule flag is cleared only once the lesson starts. A move at age 2 or during another
    // sequence leaves it set for a later move.
    if (!m_scheduleMapEditorFTUE || GetAge() < 3 || RailsMgr::IsEnabled()) return;
    RailsMgr::Go("map_editor");
    m_scheduleMapEditorFTUE = false;
}

void EntityController::StartPurchaseMode() {
    Tell(*this, HelperAnswers::START_PURCHASE, &EntityHelper::StartPurchaseMode);
}

void EntityController::CancelPurchase() {
    Tell(*this, HelperAnswers::CANCEL_PURCHASE, &EntityHelper::CancelPurchase);
}

void EntityController::StartRoadBuffMode(float time) {
    // A road is asked for its road helper and anything else for its building helper; a gatherable
    // helper is told in both cases.
    const HelperKind builtThing = entityId == TagEnum::road ? HelperKind::RoadHelper : HelperKind::BuildingHelper;
    for (HelperKind kind : {builtThing, HelperKind::GatherableHelper})
        if (EntityHelper* helper = Find(kind)) helper->StartRoadBuffMode(time);
}

void EntityController::EndRoadBuffMode() {
    // Must choose the same helpers as StartRoadBuffMode, or some would stay in the mode.
    const HelperKind builtThing = entityId == TagEnum::road ? HelperKind::RoadHelper : HelperKind::BuildingHelper;
    for (HelperKind kind : {builtThing, HelperKind::GatherableHelper})
        if (EntityHelper* helper = Find(kind)) helper->EndRoadBuffMode();
}

}  // namespace game
