/*
 * Runs the map editor, in which the player arranges the city's home and war layouts.
 * StartMapEditorMode opens it, EditLayout lifts everything off the grid and sets it down as the
 * chosen layout says, Save or ResetMovedBuildings ends that editing, and Cancel closes the editor
 * and rebuilds the city. s_state is shared by all of these: it holds the layout, the places at the
 * start and what was moved or left. Positions common to all layouts are synced before the active
 * layout changes. The global flags for editor mode and war layout tell the rest of the game which
 * city is meant.
 */
#include "world/layout/LayoutEditor.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/ActionWinController.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/WorldGrid.h"
#include "world/land/Spawning.h"
#include "world/layout/windows/MapEditorWinController.h"
#include "world/rules/UtilBuildingLimits.h"

namespace game {

namespace {

// Saving and activating a layout concern the city outside the editor.
class OutsideEditor {
  public:
    // Switches editor mode off for the lifetime of the object. The destructor sets it to true
    // whatever it was before, so this belongs only in code that runs while the editor is open.
    OutsideEditor() { GlobalVars::inMapEditorMode = false; }
    ~OutsideEditor() { GlobalVars::inMapEditorMode = true; }
    OutsideEditor(const OutsideEditor&) = delete;
    OutsideEditor& operator=(const OutsideEditor&) = delete;
};

// Looks only at entities that have a place per layout; the others cannot decide whether a layout
// is full or empty. With no such entity the answer is true.
template <class Test>
bool NoneHas(const Test& test) {
    return std::ranges::none_of(Main::GetObjectsInSimulation(), [&](const auto& entity) {
        return entity && entity->IsValidMultiLayout() && test(*entity);
    });
}

// Entities with one position for all layouts store it in each layout. Boats and citizens keep moving while the editor
// is open, and would otherwise jump when another layout is shown.
void SyncCommonPlaces() {
    for (const auto& entity : Main::GetObjectsInSimulation())
        if (entity && !entity->IsValidMultiLayout()) entity->SyncLayouts();
}

void PutOnGrid(EntityController& entity) {
    World::StartObjectBuilding(entity);
    World::CompleteObjectBuilding(entity);
    entity.UpdateDisplay();
    entity.UpdateSecondaryDisplay();
}

void TellServerOfStronghold() {
    const auto stronghold = TagQuery::FirstOfKind(TagEnum::stronghold);
    // Without a stronghold or its owner there is nothing to report.
    if (!stronghold || !stronghold->pm) return;
    ServerHVMREST::UpdateStrongholdObject(stronghold->pm->id(), stronghold->GetLevel(),
                                          stronghold->pm->GetActiveWarBaseLayout());
}

}  // namespace

void LayoutEditor::Changed() {
    if (OnChanged) OnChanged();
}

// Entities are placed one after another, so roads and walls are drawn once more when all of them
// stand.
void LayoutEditor::RedrawNetworks() {
    for (const TagEnum tag : {TagEnum::road, TagEnum::wall})
        for (const auto& entity : TagQuery::All(tag)) entity->ForcedUpdateDisplay();
}

// The sync has to come first, while the common entities still have their current positions and
// before another layout becomes the active one.
void LayoutEditor::Show(BaseLayout layout) {
    SyncCommonPlaces();
    GlobalVars::useWorldWarLayout = layout.isWorldWar;
    Main::pm()->SetActiveBaseLayout(layout.index);
}

// Home and war layouts have separate active indices, so the same index can mean two different
// layouts.
BaseLayout LayoutEditor::GetActive(bool isWorldWar) {
    const PlayerModel& player = *Main::pm();
    return {isWorldWar ? player.GetActiveWarBaseLayout() : player.m_currentBaseLayout, isWorldWar};
}

// --- opening and leaving

bool LayoutEditor::CanStart() {
    namespace G = GlobalVars;
    // Editor mode itself is among the exclusions, so a second start while the editor is open does
    // nothing.
    return G::AllowMapEditor() && Main::IsAtPeacefulHome() && G::isWorldFinishedPopulating &&
           !(G::inFindingNextMatch || G::inStartPlayerAttack || G::isInBattleCompletion() || G::isInBattle() ||
             G::returningFromBattle || G::isInReplayInitialization || G::inMapEditorMode || G::isLoadingPlayer ||
             G::isResetting());
}

void LayoutEditor::StartMapEditorMode(bool worldWarLayout, bool fromWorldWarWin) {
    // Everything that can refuse is settled here, before any state is changed.
    MapEditorWinController* window = CanStart() ? WinMgr::mapEditorWin() : nullptr;
    if (!window) return;
    WinMgr::CloseUIs();
    EntityController::m_scheduleMapEditorFTUE = false;
    Main::FlushPersistenceQueues();  // until the editor closes, only layouts are saved
    SyncCommonPlaces();
    Main::pm()->SetMapEditorLayouts();
    GlobalVars::useWorldWarLayout = worldWarLayout;
    GameInputArbitrator::DoUnselect(false);
    GlobalVars::inMapEditorMode = true;
    // A fresh state, so nothing from an earlier session is carried over. Only the active layout is
    // shown at first; editing begins with EditLayout.
    s_state = {.layout = GetActive(worldWarLayout), .fromWorldWar = fromWorldWarWin};
    MapEditorHiding::HideAllTheThings(worldWarLayout);
    NoTroopsZoneManager::RebuildMesh();
    NoTroopsZoneManager::Show();
    window->Object().SetActive(true);
    window->ShowLayouts(s_state.layout);
}

void LayoutEditor::EndDragPlacing() {
    if (s_state.dragger) s_state.dragger->ExitDraggablePlacementMode();
}

// Forgets the moves and start places but keeps which layout is shown and where the editor was
// opened from, as both are still needed after saving or resetting. The dragger is part of the
// state, so dragging must end before the state is replaced.
void LayoutEditor::ClearEditing() {
    EndDragPlacing();
    const State old = std::exchange(s_state, {});
    s_state.layout = old.layout;
    s_state.fromWorldWar = old.fromWorldWar;
}

void LayoutEditor::LeaveGrid() {
    World::Reset();
    SyncCommonPlaces();
    // Only entities that have a place per layout and stand somewhere are taken off.
    for (const auto& entity : Main::GetSimEntitiesCopy())
        if (entity && entity->IsValidMultiLayout() && entity->IsPositionValid()) World::RemoveObjectBuilding(*entity);
}

// Lifts the old layout off the grid, switches to the new one and sets it down entity by entity.
// With skipPlacement the start places are recorded but nothing is set down.
void LayoutEditor::EditLayout(BaseLayout layout, bool skipPlacement) {
    ClearEditing();
    // Comes before Show, because entities are taken off the grid at the positions they have now.
    LeaveGrid();
    s_state.layout = layout;
    s_state.isEditing = true;
    Show(layout);
    EntityController::Entities all = Main::GetSimEntitiesCopy();
    // What gives way to buildings comes last, or it would send those that want its place to the inventory.
    std::ranges::stable_partition(all, [](const auto& entity) { return entity && !Spawning::GivesWay(*entity); });
    for (const auto& entity : all) {
        if (!entity || !entity->isobody) continue;
        // Recorded before placing, which can change the position. ResetMovedBuildings returns to
        // these values; NULL_TAG marks an entity that cannot be turned.
        s_state.start.push_back({entity, entity->isobody->position(),
                                 entity->IsRotatable() ? entity->GetOrientation() : TagEnum::NULL_TAG});
        if (!skipPlacement) PlaceForEditing(*entity);
    }
    RedrawNetworks();
    // Cleared after the placing, so that setting up the layout does not count as a change by the
    // player.
    s_state.isModified = false;
    Changed();
}

// An entity without a place in this layout is put away, and so is a non-critical one in a war
// layout. Toll collectors keep their position but are not entered on the grid here.
void LayoutEditor::PlaceForEditing(EntityController& entity) {
    if (!entity.UpdateActiveLayout()) return PutAway(entity, false);
    if (s_state.layout.isWorldWar && entity.IsNonCritical()) return PutAway(entity, true);
    if (!entity.HasTag(TagEnum::toll_collector)) PutOnGrid(entity);
}

void LayoutEditor::ResetMovedBuildings() {
    EndDragPlacing();
    // All orientations are restored before the first entity is set down, so each one enters the
    // grid already turned the right way.
    for (const State::Start& start : s_state.start)
        if (start.entity && start.orientation != TagEnum::NULL_TAG) start.entity->SetOrientation(start.orientation);
    for (const State::Start& start : s_state.start) {
        const engine::Ref<EntityController>& entity = start.entity;
        if (!entity || !entity->isobody) continue;
        // Taken off at its present position, which the next step overwrites.
        if (entity->IsPositionValid())
            World::RemoveObjectBuildingFromLocation(entity.Get(), entity->isobody->position());
        entity->ForcePosition(start.position);
        entity->OnMoveComplete({.showMessages = false, .playSFX = false});
        // The reference is tested again, as OnMoveComplete may have left it empty. An entity that
        // had no valid place at the start stays off the grid.
        if (!entity || !entity->IsPositionValid()) continue;
        World::AddObjectBuilding(*entity);
        if (entity->display)
            entity->display->Show();
        else if (entity->IsValidMultiLayout())
            DBG::Log("ec display is null in reset moved buildings [ec: {0}]", DBG::SEVERE, DBG::World, entity->Name());
        entity->UpdateDisplay();
    }
    if (GlobalVars::inMapEditorMode) MapEditorHiding::HideAllButOverlays(s_state.layout.isWorldWar);
    RedrawNetworks();
    // Only now, since the loops above read the start places from the state.
    ClearEditing();
    Changed();
}

// Writes the entities that were moved or left, then sends the batches and forgets the unsaved
// layout. The editor stays open, and s_state keeps the layout.
void LayoutEditor::Save() {
    GameInputArbitrator::DoUnselect(false);
    {
        // The inner block bounds the time outside editor mode: the flag is back on before the
        // batches are flushed.
        const OutsideEditor outside;
        for (const Entities* entities : {&s_state.moved, &s_state.left})
            for (const auto& entity : *entities)
                if (entity) Main::UpdateEntity(*entity);
        // The counts are checked only if the first setting is on, and repaired only if the check
        // fails and the second setting is on as well. The check fills in the surplus that the
        // repair works with.
        if (Util::BuildingSurplus surplus; GlobalVars::validate_building_counts &&
                                           !Util::ValidateBuildingCounts(surplus) && GlobalVars::repair_building_counts)
            Util::RepairBuildingCounts(surplus);
        if (s_state.layout.isWorldWar) TellServerOfStronghold();
    }
    ServerHVMREST::FlushAllBatches();
    Main::ForgetUnsavedLayout();
    ClearEditing();
    Changed();
}

// Closes the editor and builds the city anew from its home layout. The order matters: the grid is
// emptied first, then the layout flag goes back to home, and only then are the entities updated
// and set down.
void LayoutEditor::Cancel() {
    SyncCommonPlaces();
    // Off before the player is saved further down, so that save concerns the city and not the
    // editor.
    GlobalVars::inMapEditorMode = false;
    WinMgr::Hide(WindowId::mapEditorWin);
    GameInputArbitrator::SetMoveHappened(false);
    GameInputArbitrator::DoUnselect(false);
    ActionWinController::SetOnMove(false);
    Util::HideRoadCircuit();
    ClearEditing();
    LeaveGrid();
    GlobalVars::useWorldWarLayout = false;
    Main::SavePlayerModel();
    for (const auto& entity : Main::GetSimEntitiesCopy()) {
        if (!entity || !entity->isobody || !entity->IsPositionValid()) continue;
        // Takes over the place from the home layout before the entity is shown and entered on the
        // grid.
        entity->UpdateActiveLayout();
        if (entity->display) entity->display->Show();
        entity->isobody->MarkPositionSafeForPersistence();
        PutOnGrid(*entity);
    }
    // Needs the full grid: before all buildings stand, it could not tell which trees and chests
    // they cover.
    Spawning::MakeRoomForBuildings();
    TownHallHelper::CheckCurrentTownHall(false);
    for (const auto& forest : TagQuery::All(TagEnum::expansion)) forest->HideOuterLayer();
    // The loop above moves camps without telling them, so each one with a place is now told that
    // its move is complete.
    for (const auto& camp : TagQuery::All(TagEnum::troop_camp))
        if (camp->IsPositionValid()) camp->OnMoveComplete({.playSFX = false, .snapTroops = true});
    MapEditorHiding::ShowAllTheThings();
    NoTroopsZoneManager::Hide();
    SpecialDealMgr::refreshSpecialDealsFlag = true;
}

// --- the choice of a layout

void LayoutEditor::DisplayLayout(BaseLayout layout) {
    Show(layout);
    for (const auto& entity : Main::GetSimEntitiesCopy()) {
        if (!entity) continue;
        if (!layout.isWorldWar || !entity->IsNonCritical()) {
            entity->UpdateActiveLayout();
            continue;
        }
        // A non-critical entity loses its place in this war layout. One with a place common to all
        // layouts keeps it and is merely hidden.
        if (entity->IsValidMultiLayout()) entity->InvalidateLayout(layout.index, true);
        if (entity->display) entity->display->Hide();
    }
}

// A single entity without a place in the layout makes it invalid.
bool LayoutEditor::IsLayoutValid(BaseLayout layout) {
    return NoneHas([&](const EntityController& entity) {
        return !(layout.isWorldWar ? entity.IsWarLayoutValid(layout.index) : entity.IsLayoutValid(layout.index));
    });
}

// Not the opposite of IsLayoutValid: with 4 of 10 entities placed, both are false. Non-critical
// entities do not count in a war layout, so it can be empty although they have a place in it.
bool LayoutEditor::IsLayoutEmpty(BaseLayout layout) {
    return NoneHas([&](const EntityController& entity) {
        return layout.isWorldWar ? !entity.IsNonCritical() && entity.IsWarLayoutValid(layout.index)
                                 : entity.IsLayoutValid(layout.index);
    });
}

// Source and target may be of different sorts, so a home layout can be copied to a war layout.
// Each entity is saved as it is copied, which is why editor mode is off for the whole loop.
void LayoutEditor::CopyLayout(BaseLayout from, BaseLayout to) {
    const OutsideEditor outside;
    for (const auto& entity : Main::GetSimEntitiesCopy()) {
        if (!entity || !entity->IsValidMultiLayout()) continue;
        entity->CopyLayout(from.index, to.index, from.isWorldWar, to.isWorldWar);
        Main::UpdateEntity(*entity);
    }
}

void LayoutEditor::Activate(BaseLayout layout) {
    GlobalVars::useWorldWarLayout = layout.isWorldWar;
    Main::pm()->SetActiveBaseLayout(layout.index, true);
    {
        // Off only while the player, who holds the active index, is saved.
        const OutsideEditor outside;
        Main::SavePlayerModel();
    }
    // The message carries the index of the active war layout, so it follows the change above.
    if (layout.isWorldWar) TellServerOfStronghold();
}

}  // namespace game
