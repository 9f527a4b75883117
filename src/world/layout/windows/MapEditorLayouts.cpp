/*
 * Runs the page of layout slots: it creates a slot for each city and war layout, shows those of
 * the current tab, and handles selecting, copying, editing and activating. UpdateSlots redraws the
 * page from m_selected, m_isWorldWarTab and m_isCopyMode, so changes to these are followed by a
 * call to it. Actions that can't go on beside an unsaved edit pass through AfterEdit. The
 * thumbnails come from TakeAllPictures, a task that puts one layout after another into the city
 * and stops when a newer round starts.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutPictures.h"
#include "world/layout/windows/MapEditorWinController.h"

// The page on which the player chooses a layout, copies one, or takes another one into use.
namespace game {

namespace {

const engine::TemplateComponent<LayoutSlotController> s_layoutSlot("LayoutSlotController");

void Say(const char* message) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message));
}

}  // namespace

std::string MapEditorWinController::GetTitle(BaseLayout layout) {
    // The index counts from 0 but the title from 1, so index 0 reads as number 1.
    return MiscMessageMgr::GetWithLoc(layout.isWorldWar ? "map_editor_tab_world_war_tab"
                                                        : "map_editor_tab_regular_tab") +
           " " + std::to_string(layout.index + 1);
}

void MapEditorWinController::MakeSlots() {
    // The slot in the window serves only as the template for the copies and must not show itself.
    layoutSlot->Object().SetActive(false);
    const auto add = [this](BaseLayout layout) {
        LayoutSlotController& slot = Util::AddCopy(*layoutSlot, layoutsGrid->Object());
        slot.layout = layout;
        slot.Object().SetName((layout.isWorldWar ? "war_base_" : "city_") + std::to_string(layout.index + 1));
        slot.nameLabel->SetText(GetTitle(layout));
        Util::OnTap(&slot.Object(), "mapeditor_layout_click", [this, layout] { OnClickedLayout(layout); });
    };
    // Slots for both tabs are made once. Changing the tab only switches them on or off in
    // UpdateSlots.
    for (int i = 0; i < GlobalVars::numLayouts; ++i) add({i, false});
    for (int i = 0; i < GlobalVars::numWorldWarLayouts; ++i) add({i, true});
}

LayoutSlotController* MapEditorWinController::SlotOf(BaseLayout layout) const {
    for (engine::SceneObject* child : layoutsGrid->Object().Children())
        if (auto* slot = child->GetComponent<LayoutSlotController>(); slot && slot->layout == layout) return slot;
    return nullptr;
}

void MapEditorWinController::ShowLayouts(BaseLayout selected) {
    // The selection and the tab are set before the pictures start, because the task picks its
    // layouts by the tab. SetCopyMode comes last, as it redraws the slots from these values.
    Select(selected);
    m_isWorldWarTab = selected.isWorldWar;
    layoutsWin->SetActive(true);
    backWin->SetActive(false);
    MoveActionBar(false);
    StartTask(TakeAllPictures());
    SetCopyMode(false);
}

void MapEditorWinController::Select(BaseLayout layout) {
    m_selected = layout;
    // Each tab remembers its own choice, so that going to the other tab and back doesn't lose it.
    m_lastSelected[layout.isWorldWar ? 1 : 0] = layout;
}

BaseLayout MapEditorWinController::LastSelectedOfTab() const {
    // Until something was chosen on this tab, the layout in use there counts as chosen.
    return m_lastSelected[m_isWorldWarTab ? 1 : 0].value_or(LayoutEditor::GetActive(m_isWorldWarTab));
}

void MapEditorWinController::SelectTab(bool isWorldWar) {
    // War layouts stay closed until the city has a command post.
    if (isWorldWar && !TagQuery::FirstOfKind(TagEnum::command_post)) return Say("map_editor_war_layout_locked");
    // A war layout can't be copied into a city one, so the tab is held while a war layout is the
    // source. From a city layout the player may change to the war tab and pick a target there.
    if (m_isCopyMode && m_selected.isWorldWar && !isWorldWar) return Say("map_editor_layout_invalid_war_copy");
    AfterEdit([this, isWorldWar] {
        m_isWorldWarTab = isWorldWar;
        // In copy mode m_selected is the source and must survive the change of tab.
        if (!m_isCopyMode) m_selected = LastSelectedOfTab();
        StartTask(TakeAllPictures());
        UpdateSlots();
    });
}

void MapEditorWinController::UpdateSlots() {
    for (engine::SceneObject* child : layoutsGrid->Object().Children()) {
        auto* slot = child->GetComponent<LayoutSlotController>();
        // Children of the grid that are not layout slots are passed over.
        if (!slot) continue;
        const BaseLayout layout = slot->layout;
        child->SetActive(layout.isWorldWar == m_isWorldWarTab);
        slot->highlight->SetActive(layout == m_selected);
        slot->activeLabel->SetActive(layout == LayoutEditor::GetActive(layout.isWorldWar));
        const bool isEmpty = LayoutEditor::IsLayoutEmpty(layout);
        slot->emptyLabel->SetActive(isEmpty);
        // An empty layout shows its own label and not the invalid sign as well.
        slot->invalidSign->SetActive(!isEmpty && !LayoutEditor::IsLayoutValid(layout));
    }
    // The set of active slots may have changed, so the grid has to close the gaps.
    layoutsGrid->repositionNow = true;
    homeTab->SetNormalSprite(m_isWorldWarTab ? "tab" : "tab_active");
    worldWarTab->SetNormalSprite(m_isWorldWarTab ? "tab_active" : "tab");
    UpdateLayoutWinButtons();
}

void MapEditorWinController::UpdateLayoutWinButtons() {
    const bool isValid = LayoutEditor::IsLayoutValid(m_selected);
    // The first case that fits wins: copying, then valid with no text, then invalid for war or for
    // the city. An empty key skips the lookup of a text.
    const char* help = m_isCopyMode            ? "map_editor_helpcopy"
                       : isValid               ? ""
                       : m_selected.isWorldWar ? "map_editor_helpwar_invalid"
                                               : "map_editor_helpinvalid";
    std::string text = *help ? MiscMessageMgr::GetWithLoc(help) : std::string();
    // On battle day the note about war is added behind the other help, with a space only if there
    // is something before it.
    if (m_selected.isWorldWar && !m_isCopyMode && WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY)
        text += (text.empty() ? "" : " ") + MiscMessageMgr::GetWithLoc("map_editor_helpwar");
    helptextLabel->SetText(text);
    Util::EnableButton(activateButton, isValid);  // a tap on the grey one says why
    for (engine::SceneObject* button : {editButton.Get(), copyButton.Get(), &activateButton->Object()})
        button->SetActive(!m_isCopyMode);
    cancelCopyButton->SetActive(m_isCopyMode);
}

void MapEditorWinController::SetCopyMode(bool on) {
    m_isCopyMode = on;
    // After a copy to the other tab, or a cancelled one, the source may lie on a tab that isn't
    // shown. The selection then moves to the shown tab, so that the buttons act on a slot the
    // player can see.
    if (!on && m_selected.isWorldWar != m_isWorldWarTab) m_selected = LastSelectedOfTab();
    UpdateSlots();
}

void MapEditorWinController::OnClickedLayout(BaseLayout layout) {
    // The same tap means two things: outside copy mode it selects, in copy mode it names the
    // target that m_selected will replace.
    if (!m_isCopyMode) {
        Select(layout);
        return UpdateSlots();
    }
    // The layout in use must stay complete.
    if (layout == LayoutEditor::GetActive(layout.isWorldWar) && !LayoutEditor::IsLayoutValid(m_selected))
        return Say("map_editor_layout_invalid_copy");
    // The target's content is lost by the copy, so the player is asked first.
    WinMgr::ShowOkCancelPopup(
        MiscMessageMgr::GetWithLoc("map_editor_layout_replace_title"),
        MiscMessageMgr::GetWithLoc("map_editor_layout_replace_body"),
        [self = engine::Ref(this), layout] {
            // The window may be gone by the time the player answers.
            if (self) self->Copy(layout);
        },
        [] {});
}

void MapEditorWinController::Copy(BaseLayout to) {
    LayoutEditor::CopyLayout(m_selected, to);
    if (!to.isWorldWar) {
        Main::pm()->SetMapEditTime(to.index);
        Main::SavePlayerModelImmediate();
    }
    // The target looks different now, so its thumbnail has to be taken again. SetCopyMode then
    // ends the copy and redraws the slots.
    StartTask(TakeAllPictures());
    SetCopyMode(false);
}

void MapEditorWinController::OnEditClick() {
    if (!RailsMgr::ShouldAllowMapEditorAction()) return;
    // The player left this edit with the layouts button and comes back to it. It goes on as it
    // was, without the question about unsaved changes.
    if (LayoutEditor::Now().isEditing && LayoutEditor::Now().layout == m_selected) return ShowCity(m_selected);
    AfterEdit([this] {
        // The edit must begin before ShowCity, which fills the page from the state of
        // LayoutEditor.
        LayoutEditor::EditLayout(m_selected);
        ShowCity(m_selected);
        NoTroopsZoneManager::RebuildMesh();
        NoTroopsZoneManager::Show();
        // The guide starts only for a war layout and only while no other rail is set.
        if (m_selected.isWorldWar && RailsMgr::RailId().empty())
            RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_ROAD_NETWORK_HEALTH_BONUS, "road_network_health_bonus");
    });
}

void MapEditorWinController::OnCopyClick() {
    if (RailsMgr::ShouldAllowMapEditorAction()) AfterEdit([this] { SetCopyMode(true); });
}

void MapEditorWinController::OnActivateClick() {
    if (!RailsMgr::ShouldAllowMapEditorAction()) return;
    AfterEdit([this] {
        // The button still takes taps while it is grey, so validity is checked here. The check
        // stands inside the action because discarding an edit can come before it.
        if (!LayoutEditor::IsLayoutValid(m_selected)) return Say("map_editor_layout_not_valid");
        LayoutEditor::Activate(m_selected);
        UpdateSlots();
    });
}

// --- pictures

void MapEditorWinController::TakePicture(BaseLayout layout) {
    // The picture shows whatever the city shows now, and the layout only says which slot gets it.
    // The caller must have displayed that layout first. The window's own layer is passed as the
    // one to hide.
    if (LayoutSlotController* slot = SlotOf(layout))
        slot->thumbnail->SetTexture(LayoutPictures::Take(Object().Layer()));
}

// While a layout is edited only that one is taken: showing the others would undo the work.
engine::Task MapEditorWinController::TakeAllPictures() {
    constexpr int FRAMES = 2;                    // until the city looks like the layout
    constexpr double SECONDS_UNTIL_PLAIN = 0.4;  // the marks of a selection fade
    // Each start raises the number, so a round still waiting finds its own number outdated and
    // ends. Two rounds would otherwise switch the city under each other.
    const int round = ++m_pictureRound;
    const bool isWorldWar = m_isWorldWarTab;
    const int count = isWorldWar ? GlobalVars::numWorldWarLayouts : GlobalVars::numLayouts;
    const auto isOver = [this, round] { return round != m_pictureRound || !GlobalVars::inMapEditorMode; };
    const auto isEditing = [] { return LayoutEditor::Now().isEditing; };
    if (isEditing())
        co_await engine::Seconds(SECONDS_UNTIL_PLAIN);
    else
        co_await engine::NextFrame();
    // Checked after each wait, because a newer round may have begun or the editor may have closed
    // meanwhile.
    if (isOver()) co_return;
    NoTroopsZoneManager::Hide();
    if (isEditing()) TakePicture(LayoutEditor::Now().layout);
    // The condition is read again for each layout, so an edit that starts midway ends the loop
    // before another layout replaces the one being edited.
    for (int i = 0; i < count && !isEditing(); ++i) {
        const BaseLayout layout{i, isWorldWar};
        LayoutEditor::DisplayLayout(layout);
        // With 3 layouts this makes 6 frames for the whole loop.
        for (int frame = 0; frame < FRAMES; ++frame) co_await engine::NextFrame();
        if (isOver()) co_return;
        // An edit may have begun during the wait, and then the city no longer shows this layout.
        if (!isEditing()) TakePicture(layout);
    }
    // The loop leaves its last layout in the city, so the selected one is put back. m_selected is
    // read only now, as the player may have chosen another during the round.
    if (!isEditing()) LayoutEditor::DisplayLayout(m_selected);
    NoTroopsZoneManager::Show();
}

}  // namespace game
