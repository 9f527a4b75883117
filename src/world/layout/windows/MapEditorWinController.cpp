/*
 * Runs the page that shows the city with the inventory, and wires the taps for both pages of the
 * window. LayoutEditor holds the state of the edit and reports changes through OnChanged, upon
 * which UpdateAllUI rebuilds the inventory rows, the title and the save button. ShowCity and
 * ShowLayouts switch between the pages. AfterEdit is the gate for whatever would end an edit: it
 * asks if there are unsaved changes, discards them, and only then runs the action.
 */
#include "world/layout/windows/MapEditorWinController.h"

#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/WarSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Callback.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/JobIcon.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

// The page on which the city itself shows. MapEditorLayouts.cpp has the other one.
namespace game {

namespace {

const engine::TemplateComponent<MapEditorSlotController> s_editorSlot("MapEditorSlotController");

}  // namespace

void MapEditorSlotController::Init(const MapEditorSlotData& slotData) {
    titleLabel->SetText(slotData.m_name);
    countLabel->SetText(slotData.GetQuantityString());
    levelLabel->SetText(slotData.GetLevelString());
    icon->ShowKind(slotData.m_tag, slotData.m_level);
}

void MapEditorWinController::Init() {
    editorSlot->Object().SetActive(false);
    // Binds a tap to a method of this window without arguments. Buttons that need an argument or
    // no window are bound directly below.
    const auto onTap = [this](engine::SceneObject* button, const char* event,
                              void (MapEditorWinController::*action)()) {
        Util::OnTap(button, event, [this, action] { (this->*action)(); });
    };
    onTap(editButton, "mapeditor_edit_click", &MapEditorWinController::OnEditClick);
    onTap(&activateButton->Object(), "mapeditor_activate_click", &MapEditorWinController::OnActivateClick);
    onTap(cancelButton, "mapeditor_cancel_click", &MapEditorWinController::OnCancelClick);
    onTap(&saveButton->Object(), "mapeditor_save_click", &MapEditorWinController::OnSaveClick);
    onTap(pickUpButton, "mapeditor_pick_up_click", &MapEditorWinController::OnRemoveAllClick);
    onTap(closeButton, "mapeditor_close_click", &MapEditorWinController::Close);
    Util::OnTap(eraseButton, "mapeditor_erase_click",
                [] { LayoutEditor::SetEraseMode(!LayoutEditor::Now().isErasing); });
    onTap(layoutsButton, "mapeditor_layouts_click", &MapEditorWinController::OnLayoutsClick);
    onTap(copyButton, "mapeditor_copy_click", &MapEditorWinController::OnCopyClick);
    Util::OnTap(cancelCopyButton, "mapeditor_cancel_copy_click", [this] { SetCopyMode(false); });
    Util::OnTap(&homeTab->Object(), "mapeditor_home_click", [this] { SelectTab(false); });
    Util::OnTap(&worldWarTab->Object(), "mapeditor_war_click", [this] { SelectTab(true); });
    layoutsTabContainer->SetActive(GlobalVars::worldWarEnabled);
    MakeSlots();
    // LayoutEditor keeps this callback and can outlive the window, so it holds a Ref and checks it
    // before the call.
    LayoutEditor::OnChanged = [self = engine::Ref(this)] {
        if (self) self->UpdateAllUI();
    };
}

void MapEditorWinController::Close() {
    if (!RailsMgr::ShouldAllowMapEditorAction()) return;
    // On the city's page closing means going back to the choice of layouts. Only from there does
    // it leave the editor.
    if (backWin->IsActiveSelf()) return OnCancelClick();
    AudioMgr::Play(TagEnum::ui_click);
    AfterEdit([] {
        // Read before Cancel, so that the answer doesn't depend on what Cancel leaves of the
        // state.
        const bool isFromWar = LayoutEditor::Now().fromWorldWar;
        LayoutEditor::Cancel();
        if (isFromWar) WinMgr::ShowWorldWarInstant();
    });
}

void MapEditorWinController::OnDisable() {
    m_isCopyMode = false;
    // The next visit starts again from the layouts in use, not from what was chosen this time.
    m_lastSelected = {};
    // The action bar belongs to the HUD, which goes on without this window, so it has to get its
    // full width back.
    MoveActionBar(false);
    WindowController::OnDisable();
}

void MapEditorWinController::ShowCity(BaseLayout edited) {
    Select(edited);
    m_isWorldWarTab = edited.isWorldWar;
    layoutsWin->SetActive(false);
    // The page must be active before UpdateAllUI, which does nothing while it is hidden.
    backWin->SetActive(true);
    UpdateAllUI();
}

// Asks first if there are unsaved changes, as they would be lost.
void MapEditorWinController::AfterEdit(std::function<void()> action) {
    // Without an edit there is nothing to lose, and the action runs before this returns. With the
    // popup it runs later or not at all, so callers put everything that depends on it inside the
    // action.
    if (!LayoutEditor::Now().isEditing) return action();
    const auto discard = [self = engine::Ref(this), action = std::move(action)] {
        // Both can have changed while the popup was open: the window may be gone, or the rails may
        // no longer allow leaving.
        if (!self || !RailsMgr::ShouldCloseMapEditorWindow()) return;
        // The selection is dropped first, so that no building is still held when they are all
        // reset.
        GameInputArbitrator::DoUnselect(false);
        LayoutEditor::ResetMovedBuildings();
        Main::ForgetUnsavedLayout();
        // The thumbnails are taken anew because the city goes back to its state before the edit.
        // If the action starts a round of its own, that one replaces this.
        self->StartTask(self->TakeAllPictures());
        action();
    };
    // An edit in which nothing was changed ends without a question.
    if (!LayoutEditor::Now().isModified) return discard();
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("map_editor_popup_title"),
                              MiscMessageMgr::GetWithLoc("map_editor_popup_body"), discard, [] {});
}

void MapEditorWinController::OnCancelClick() {
    if (RailsMgr::ShouldCloseMapEditorWindow()) AfterEdit([this] { ShowLayouts(m_selected); });
}

// Keeps the unsaved edit; the "Edit" button continues it.
void MapEditorWinController::OnLayoutsClick() {
    GameInputArbitrator::DoUnselect(false);
    // With no changes there is nothing to keep, so the edit ends as with the cancel button.
    // Otherwise the page changes while LayoutEditor goes on editing.
    if (!LayoutEditor::Now().isModified) return OnCancelClick();
    ShowLayouts(m_selected);
}

void MapEditorWinController::OnSaveClick() {
    if (!RailsMgr::ShouldCloseMapEditorWindow()) return;
    // UpdateSaveButton disables the button for an incomplete layout in use, but the tap still
    // arrives and gets an explanation.
    if (!saveButton->IsEnabled()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("map_editor_helpinvalid"));
    LayoutEditor::Save();
    ShowLayouts(m_selected);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("map_editor_saved", GetTitle(m_selected)));
    // City and war layouts share one row of edit times, the war ones behind the city ones. With 3
    // city layouts, the second war layout (index 1) gets 1 + 3 = 4.
    Main::pm()->SetMapEditTime(m_selected.index + (m_selected.isWorldWar ? GlobalVars::numLayouts : 0));
    Main::SavePlayerModelImmediate();
}

void MapEditorWinController::OnRemoveAllClick() {
    // The action is a static function of LayoutEditor, so this popup needs no Ref to the window.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("alliance_leave_confirmation_title"),
                           MiscMessageMgr::GetWithLoc("map_editor_pick_up_body"), &LayoutEditor::AddAllToMapEditorList);
}

// What can be done with the selected building stands above the inventory: at the left, as things come out of the
// inventory in the middle.
void MapEditorWinController::MoveActionBar(bool aboveInventory) const {
    constexpr float WIDTH = 400;
    // The HUD is not loaded just to move its bar. If it isn't there, nothing needs moving.
    const HudWinController* hud = WinMgr::hudWin(Load::Never);
    auto* bar = hud ? hud->anchorBottom->GetComponent<engine::Widget>() : nullptr;
    if (!bar) return;
    // Starting from the full area each time makes the call repeatable: without an inventory the
    // bar simply returns to it.
    engine::Anchors place = engine::Anchors::Fill();
    if (aboveInventory) {
        // The bar rises by the height of the inventory window, and WIDTH fixes its right edge so
        // that it leaves the middle free.
        place.bottom.absolute = inventoryWindow->Height();
        place.right = {true, 0, WIDTH};
    }
    bar->SetAnchors(place);
}

void MapEditorWinController::UpdateAllUI() {
    if (!backWin->IsActive()) return;
    const LayoutEditor::State& state = LayoutEditor::Now();
    mapTitleLabel->SetText(GetTitle(state.layout));
    eraseTitle->SetActive(state.isErasing);
    // The rows are built anew on each change rather than compared with the old ones.
    Util::DestroyChildren(editorSlotContainer->Object(), true);
    const bool hasInventory = !state.inventory.Slots().empty();
    inventoryWindow->Object().SetActive(hasInventory);  // slots fit their pictures only while they are active
    MoveActionBar(hasInventory);
    for (const MapEditorSlotData& slot : state.inventory.Slots()) {
        MapEditorSlotController& row = Util::AddCopy(*editorSlot, editorSlotContainer->Object());
        row.Object().SetName("slot_" + Tag::GetStringFromTag(slot.m_tag));
        // The copy comes from a template that is switched off, so it is activated before Init,
        // where the icon gets its picture.
        row.Object().SetActive(true);
        row.Init(slot);
        // Holds the slot's first entity and not the slot, whose place in the list may be gone by
        // the time of the tap. The entity then finds the slot it matches now, and TakeOut gets a
        // copy of it, which stays whole while the inventory changes.
        const auto takeOut = [entity = slot.m_ecs.front()] {
            // By then the slots may have changed.
            for (const MapEditorSlotData& current : LayoutEditor::Now().inventory.Slots())
                if (entity && current.IsEntityMatch(*entity)) return LayoutEditor::TakeOut(MapEditorSlotData(current));
        };
        // The icon takes taps of its own, so a tap on it must do the same as one on the row.
        for (engine::SceneObject* part : {&row.Object(), &row.icon->Object()})
            Util::OnTap(part, "mapeditor_slot_click", takeOut);
    }
    editorSlotContainer->repositionNow = true;
    UpdateSaveButton();
}

// The layout in use must be complete. Another one can be finished later.
void MapEditorWinController::UpdateSaveButton() {
    const LayoutEditor::State& state = LayoutEditor::Now();
    const bool isActive = state.layout == LayoutEditor::GetActive(state.layout.isWorldWar);
    const bool isComplete = state.left.empty() && state.isMovingValid;
    // Changes the label alone: with the city layout in use and its last building over a bad spot,
    // the button reads "save" but stays disabled. Without this case, a layout not in use would
    // flicker to "finish later" during the drag.
    const bool isAlmost =
        state.left.empty() && state.canPlace && !state.layout.isWorldWar;  // only held over a bad spot
    saveLabel->SetText(
        MiscMessageMgr::GetWithLoc(isActive || isComplete || isAlmost ? "map_editor_save" : "map_editor_finish_later"));
    // A layout not in use can be saved with things left over, and is then labelled "finish later".
    // OnSaveClick relies on this flag.
    saveButton->SetEnabled(isComplete || !isActive);
    // Brings the look of the button in line with the flag just set.
    Util::EnableButton(saveButton, saveButton->IsEnabled());
}

REGISTER_WINDOW(MapEditorWinController);

}  // namespace game
