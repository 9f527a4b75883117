#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/ApplicationHooks.h"
#include "core/io/IOUtil.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/layout/LayoutEditor.h"

// A layout that the player hasn't saved yet survives a pause and an end of the game: it is kept in a file, and offered
// again at the next start.
namespace game {
namespace {

std::string LayoutCopyPath() {
    return IOUtil::GetLocalFilePath(GlobalVars::MAP_EDIT_KEY, GlobalVars::MAP_EDIT_KEY);
}

void KeepUnsavedLayout() {
    if (!LayoutEditor::HasUnsavedLayout()) return;
    JsonValue copy = LayoutEditor::GetSaveObject();
    copy.Set("playerId", Main::pm()->id());
    const std::string text = Util::JsonSerialize(copy);
    if (text.empty()) return;
    if (!IOUtil::WriteTextFile(LayoutCopyPath(), text)) return;  // the copy there may be of another layout
    IOUtil::WriteIntValueToLocalProfile(GlobalVars::MAP_EDIT_KEY, 1);
}

JsonValue ReadLayoutCopy() {
    return Util::JsonDeserialize(IOUtil::ReadTextFile(LayoutCopyPath()).value_or(""));
}

void ResumeLayout() {
    const JsonValue copy = ReadLayoutCopy();
    Main::ForgetUnsavedLayout();
    if (!copy["entityPositions"].IsList()) {
        DBG::Log("The copy of the unsaved layout can't be read", DBG::ERROR);
        return;
    }
    const bool isWorldWar = copy["isWorldWar"].ToBool();
    LayoutEditor::StartMapEditorMode(isWorldWar, false);
    LayoutEditor::ResumeMapEditing(copy["entityPositions"], copy["entitiesToBePlaced"],
                                   {copy["layoutIndex"].ToInt(), isWorldWar});
}

}  // namespace

void Main::DoMapEditorOnSleepRoutine() {
    if (GlobalVars::inMapEditorMode) KeepUnsavedLayout();
}

void Main::DoMapEditorOnCloseRoutine() {
    if (!GlobalVars::inMapEditorMode) return;
    KeepUnsavedLayout();
    LayoutEditor::ResetMovedBuildings();
    LayoutEditor::Cancel();
}

void Main::ForgetUnsavedLayout() {
    IOUtil::WriteIntValueToLocalProfile(GlobalVars::MAP_EDIT_KEY, 0);
}

bool Main::HasUnsavedLayout() {
    if (IOUtil::ReadIntValueFromLocalProfile(GlobalVars::MAP_EDIT_KEY, 0) < 1) return false;
    // Another account of this device may have left it. Copies of earlier versions don't say.
    return ReadLayoutCopy()["playerId"].ToInt(Main::pm()->id()) == Main::pm()->id();
}

void Main::DoMapEditResumeCheck() {
    if (!HasUnsavedLayout()) return;
    const auto& text = Application().GetMessageText;
    WinMgr::ShowOkCancelPopup(text("map_editor_continue_title"), text("map_editor_continue_body"), ResumeLayout,
                              ForgetUnsavedLayout);
}

}  // namespace game
