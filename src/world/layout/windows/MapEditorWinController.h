#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>

#include "engine/Task.h"
#include "engine/graphics/Texture.h"
#include "ui/manager/WindowController.h"
#include "ui/speedups/JobIcon.h"
#include "world/layout/LayoutEditor.h"

namespace game {

// A kind of thing that waits in the inventory.
class MapEditorSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
    engine::Bound<engine::Label> countLabel{this, "countLabel"};
    engine::Bound<engine::Label> levelLabel{this, "levelLabel"};
    engine::Bound<JobIcon> icon{this, "icon"};

    void Init(const MapEditorSlotData& slotData);
};

// A layout that can be chosen, with its picture.
class LayoutSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"};
    engine::Bound<engine::TextureView> thumbnail{this, "thumbnail"};
    engine::Bound<engine::SceneObject> highlight{this, "highlight"};
    engine::Bound<engine::SceneObject> activeLabel{this, "activeLabel"};  // the city has it
    engine::Bound<engine::SceneObject> invalidSign{this, "invalidSign"};  // something has no place in it yet
    engine::Bound<engine::SceneObject> emptyLabel{this, "emptyLabel"};

    BaseLayout layout;
};

// The layout editor: first the player chooses a layout, then the city itself shows, with the inventory below it.
class MapEditorWinController : public WindowController {
  public:
    // --- the choice
    engine::Bound<engine::SceneObject> layoutsWin{this, "layoutsWin"};
    engine::Bound<engine::SceneObject> layoutsTabContainer{this, "layoutsTabContainer"};
    engine::Bound<engine::Button> homeTab{this, "homeTab"}, worldWarTab{this, "worldWarTab"};
    engine::Bound<engine::Grid> layoutsGrid{this, "layoutsGrid"};
    engine::Bound<LayoutSlotController> layoutSlot{this, "layoutSlot"};
    engine::Bound<engine::Label> helptextLabel{this, "helptextLabel"};
    engine::Bound<engine::SceneObject> editButton{this, "editButton"}, copyButton{this, "copyButton"};
    engine::Bound<engine::SceneObject> cancelCopyButton{this, "cancelCopyButton"};
    engine::Bound<engine::Button> activateButton{this, "activateButton"};
    // --- the city
    engine::Bound<engine::SceneObject> backWin{this, "backWin"};
    engine::Bound<engine::Label> mapTitleLabel{this, "mapTitleLabel"};
    engine::Bound<engine::SceneObject> eraseTitle{this, "eraseTitle"};  // while a tap puts things away
    engine::Bound<engine::SceneObject> eraseButton{this, "eraseButton"}, pickUpButton{this, "pickUpButton"};
    engine::Bound<engine::SceneObject> cancelButton{this, "cancelButton"}, layoutsButton{this, "layoutsButton"};
    engine::Bound<engine::Button> saveButton{this, "saveButton"};
    engine::Bound<engine::Label> saveLabel{this, "saveLabel"};
    engine::Bound<engine::Image> inventoryWindow{this, "inventoryWindow"};
    engine::Bound<engine::Grid> editorSlotContainer{this, "editorSlotContainer"};
    engine::Bound<MapEditorSlotController> editorSlot{this, "editorSlot"};

    void Init() override;
    void Close() override;
    void OnDisable() override;

    void ShowLayouts(BaseLayout selected);
    void ShowCity(BaseLayout edited);
    void OnClickedLayout(BaseLayout layout);
    void OnEditClick();
    void OnActivateClick();
    void OnCancelClick();
    void OnLayoutsClick();
    void OnCopyClick();
    void OnSaveClick();
    void OnRemoveAllClick();
    void SetCopyMode(bool on);
    void SelectTab(bool isWorldWar);
    void UpdateAllUI();  // the inventory and the buttons of the city's page

    static std::string GetTitle(BaseLayout layout);
    BaseLayout GetSelected() const { return m_selected; }

  private:
    void MoveActionBar(bool aboveInventory) const;
    void AfterEdit(std::function<void()> action);  // ends an edit that isn't saved, if the player agrees
    LayoutSlotController* SlotOf(BaseLayout layout) const;
    void MakeSlots();
    void UpdateSlots();
    void UpdateLayoutWinButtons();
    void UpdateSaveButton();
    void Copy(BaseLayout to);
    void TakePicture(BaseLayout layout);
    engine::Task TakeAllPictures();  // each layout shows for a moment behind the window

    void Select(BaseLayout layout);
    BaseLayout LastSelectedOfTab() const;

    BaseLayout m_selected;                                    // during a copy it may belong to the other tab
    std::array<std::optional<BaseLayout>, 2> m_lastSelected;  // for each tab, the one for war bases last
    int m_pictureRound = 0;
    bool m_isCopyMode = false, m_isWorldWarTab = false;
};

}  // namespace game
