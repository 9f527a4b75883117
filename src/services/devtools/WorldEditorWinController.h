/*
 * Declares the world editor's window and the slot it copies for each kind of entity that can be
 * placed. The window creates the slots, shows those of the chosen category and tells each whether
 * it's the selected one.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/InputField.h"
#include "ui/manager/WindowController.h"
#include "ui/toolkit/UtilEntityIcons.h"

namespace game {

class WorldEditorSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"}, idLabel{this, "idLabel"};
    engine::Bound<engine::Image> frontSprite{this, "frontSprite"};
    // One of the five category names, compared as text when a tab is chosen.
    std::string category;

    void Show(TagEnum kind, std::string itsCategory);
    void SetSelected(bool isSelected);

  private:
    Util::IconSprites m_iconSprites;
};

// Places any entity by a tap, and sets what the player owns. For developers.
class WorldEditorWinController : public WindowController {
  public:
    engine::Bound<engine::Grid> editorSlotContainer{this, "editorSlotContainer"};
    engine::Bound<WorldEditorSlotController> editorSlot{this, "editorSlot"};
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    engine::BoundList<engine::SceneObject> tabs{this, "tab"};  // buildings, units, goodies, debris, expansions
    engine::BoundList<engine::SceneObject> tabMarkers{this, "tabMarker"};  // of the chosen one
    engine::Bound<engine::InputField> goldInput{this, "goldInput"}, foodInput{this, "foodInput"},
        oilInput{this, "oilInput"}, crownsInput{this, "crownsInput"}, levelInput{this, "levelInput"};

    // The way in for callers: it runs Init when needed, and does nothing without developer tools
    // or the window.
    static void Toggle();

    void Init() override;
    void Close() override;
    void UpdateUI();
    void SelectCategory(const std::string& category);

  private:
    void AddSlots();
    void ConnectInput(engine::InputField& input, TagEnum resource);
    void OnSlot(TagEnum kind, WorldEditorSlotController& slot);

    // Plain pointers to the copied slots, empty until Init has run.
    std::vector<WorldEditorSlotController*> m_slots;
    // The level for placed objects, which stays the same when the window is closed and opened
    // again.
    int32_t m_level = 1;
};

}  // namespace game
