/*
 * Moves and turns a group of selected pieces as if it were one object, and builds the action icons
 * for the group. A move starts by noting where the pieces stand. While it runs, the pieces are
 * shifted, turned and checked for placement; at its end they either go back or have their grid
 * entries renewed. m_previousPositions ties these steps together, since both the way back and the
 * grid update read it. The start, drag and completion calls here skip ec, the entity that owns
 * this helper, so its own part of the move has to be run by the caller.
 */
#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Math.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// A run of walls or roads is dragged, turned and placed as one; and what the action bar offers for it.
namespace game {

// Once a move has happened, the notes are left alone. They keep the places from before the first
// step, so going back after a drag and two turns still ends there.
void ExpandSelectionHelper::OnMoveStart(bool) {
    if (!m_selectionExpanded || GameInputArbitrator::GetMoveHappened()) return;
    m_previousPositions.clear();
    for (const auto& piece : m_selected) {
        if (!piece || !piece->isobody) continue;
        // The place of ec is noted as well, before the skip below, because MoveSelectionBack and
        // UpdateSelectedWorldLocations treat it like the other pieces.
        m_previousPositions.push_back({piece, piece->isobody->position()});
        if (piece == &ec) continue;
        if (piece->display) {
            piece->display->SetMoveMode(true);
            piece->display->OnMoveStart();
        }
        piece->OnMoveStart(false);
    }
}

void ExpandSelectionHelper::OnMoving(engine::Vector3 endPosition) {
    for (const auto& piece : m_selected)
        if (piece && piece != &ec) piece->OnMoving(endPosition);
}

// Adds the same offset to each piece, which keeps the shape of the run. From (4, 4) to (6, 3) the
// offset is (2, -1), so a piece at (5, 4) goes to (7, 3).
void ExpandSelectionHelper::MoveSelection(engine::Vector3 from, engine::Vector3 to) {
    const engine::Vector3 delta = to - from;
    for (const auto& piece : m_selected)
        if (piece && piece->isobody) piece->UpdatePositionAndWorldGrid(piece->isobody->position() + delta);
}

void ExpandSelectionHelper::MoveSelectionBack() {
    if (!m_selectionExpanded) return;
    for (const auto& [piece, position] : m_previousPositions)
        if (piece) piece->UpdatePositionAndWorldGrid(position);
}

// Also colours the footprints, so a call is more than a question. One blocked piece refuses the
// whole run. The colour needs a second loop, because the verdict is known only after the last
// piece.
bool ExpandSelectionHelper::CanPlaceSelection() const {
    if (!m_selectionExpanded) return false;
    bool isAllowed = true;
    for (const auto& piece : m_selected)
        if (piece && !Util::BuildingPlacementAllowed(*piece, m_selected)) isAllowed = false;
    for (const auto& piece : m_selected)
        if (piece && piece->display) piece->display->SetFootprintColor(Util::FootprintColor(isAllowed));
    return isAllowed;
}

// All leave the grid before any comes back: they may take each other's places.
void ExpandSelectionHelper::UpdateSelectedWorldLocations(engine::Vector3 size) {
    if (!m_selectionExpanded) return;
    // The old places must come from the notes: by now isobody->position() gives the new ones.
    for (const auto& [piece, position] : m_previousPositions)
        if (piece) World::RemoveObjectBuildingFromLocation(piece.Get(), position);
    for (const auto& piece : m_selected) {
        if (!piece) continue;
        World::StartObjectBuilding(*piece);
        World::CompleteObjectBuilding(*piece);
    }
    // Navigation changes at both ends of the move, as the old place has become free and the new
    // one is taken.
    for (const auto& [piece, position] : m_previousPositions) {
        if (!piece || !piece->isobody) continue;
        Main::RequestDelayedNavGridUpdate({position, size * 0.5f});
        Main::RequestDelayedNavGridUpdate({piece->isobody->position(), size * 0.5f});
    }
}

void ExpandSelectionHelper::OnMoveComplete(const MoveEnd& end) {
    if (!m_selectionExpanded) return;
    for (const auto& piece : m_selected) {
        if (!piece || piece == &ec) continue;
        if (piece->display) piece->display->EndFullFrontal();
        piece->OnMoveComplete({.hideRoadCircuit = false, .saveEntity = end.saveEntity});
        if (!piece->display) continue;
        // Mirrors OnMoveStart: the display completes its move while move mode is still on, and
        // leaves the mode afterwards.
        piece->display->OnMoveComplete();
        piece->display->SetMoveMode(false);
    }
}

// A quarter turn around its middle.
void ExpandSelectionHelper::RotateSelection() {
    if (!m_selectionExpanded) return;
    // A turn can come without a drag before it. The move is then started here, while the pieces
    // still stand at their old places.
    if (!GameInputArbitrator::GetMoveHappened()) {
        ec.OnMoveStart(true);
        if (ec.display) {
            ec.display->SetMoveMode(true);
            ec.display->OnMoveStart();
        }
    }
    // Taken once, ahead of the loop: the middle would shift as soon as the first piece had moved.
    const engine::Vector2 center = Util::GetCenterOfMass(m_selected);
    for (const auto& piece : m_selected) {
        if (!piece || !piece->isobody) continue;
        const engine::Vector3 at = piece->isobody->position();
        // An offset (dx, dy) from the middle becomes (dy, -dx). With the middle at (5, 5), a piece
        // at (7, 5) goes to (5, 3) and, with the next turn, to (3, 5). The height stays.
        piece->UpdatePositionAndWorldGrid({center.x + at.y - center.y, center.y + center.x - at.x, at.z});
        piece->Rotate();  // a gate turns with its walls
    }
    GameInputArbitrator::SetMoveHappened(true);
    GameInputArbitrator::SetValidMoveLocation(CanPlaceSelection());
}

void ExpandSelectionHelper::FillActionIconDataList(Icons& list) {
    const bool isRoad = ec.HasTag(TagEnum::road);
    if (ec.GetLevel() < 1 || (!isRoad && !ec.HasTag(TagEnum::wall))) return;
    // Returns a pointer into the list, to be used before another icon is added, as growth may move
    // the elements.
    const auto add = [&](const char* id, const char* sprite, void (*action)(ExpandSelectionHelper&)) {
        ActionIconData& icon = list.emplace_back(ActionIconData::Make(id, sprite));
        // The icon may outlive the entity. It therefore holds a reference to the entity and looks
        // the helper up when pressed; if either is gone, the press does nothing.
        icon.action = [self = engine::Ref(&ec), action] {
            auto* selection = self ? self->Get<ExpandSelectionHelper>() : nullptr;
            if (selection) action(*selection);
        };
        return &icon;
    };
    const auto addRotate = [&] {
        if (m_selected.empty() && !GlobalVars::inMapEditorMode) return;
        ActionIconData* icon = add("action_rotate", "rotate", [](auto& selection) { selection.RotateSelection(); });
        icon->showOnMove = true;
        // This is a copy of the flag from when the list was filled. A later change shows up once
        // the list is filled again.
        icon->canDo = [isExpanded = m_selectionExpanded] { return isExpanded; };
    };
    // The turn icon stands before "select more" for walls and after it for roads.
    if (!isRoad) addRotate();
    add("action_select_more", "expandselection", [](auto& selection) { selection.ExpandSelection(); });
    if (isRoad) addRotate();
}

// Needs an UpgradeHelper on ec, which FillSecondaryActionIconDataList has checked before it calls
// this.
ActionIconData ExpandSelectionHelper::MakeUpgradeIcon(bool alternate) const {
    const auto& upgrade = *ec.Get<UpgradeHelper>();
    ActionIconData icon = ActionIconData::Make("action_upgrade", "upgrade");
    if (alternate) icon.id = "action_upgrade_alternate";
    icon.costType = upgrade.TypeOf(alternate);
    icon.showDiscount = (alternate ? upgrade.GetAlternatePercentDiscount() : upgrade.GetUpgradePercentDiscount()) > 0;
    icon.cost = static_cast<float>(GetUpgradeSelectionAmount(alternate));
    icon.action = [self = engine::Ref(&ec), alternate] {
        const auto* selection = self ? self->Get<ExpandSelectionHelper>() : nullptr;
        if (!selection) return;
        // Asked at the press and not when the icon is made, since an answer about manuals may be
        // awaited or arrive in between.
        if (selection->IsUpgradeManualInFlightForSelection())
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_wait"));
        else
            WinMgr::ShowUpgradeWin(selection->GetAllSelected(), *self, alternate);
    };
    return icon;
}

void ExpandSelectionHelper::FillSecondaryActionIconDataList(Icons& list) {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    if (!m_selectionExpanded || !upgrade || ec.GetLevel() < 1) return;
    // The lowest piece decides. With a maximum of 10, a run whose lowest level is 9 gets the icon
    // (10 < 10 is false), while one with 10 throughout does not (10 < 11).
    if (upgrade->GetMaxLevel() < GetLowestLevelInSelection() + 1) return;
    list.push_back(MakeUpgradeIcon(false));
    if (m_canUseAlternateUpgradeType) list.push_back(MakeUpgradeIcon(true));
}

}  // namespace game
