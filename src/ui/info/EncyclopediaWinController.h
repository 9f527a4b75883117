#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Texture.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/manager/WindowController.h"

namespace game {

// The button of one article.
class EncyclopediaSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"};
    engine::Bound<engine::Image> highlight{this, "highlight"};
};

// The help window: the articles of one topic at the left, the chosen one at the right.
class EncyclopediaWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::ScrollView> slotScrollView{this, "slotScrollView"}, textScrollView{this, "textScrollView"};
    Part entrySlotGrid{this, "entrySlotGrid"};
    engine::Bound<EncyclopediaSlotController> entrySlot{this, "entrySlot"};
    engine::Bound<engine::Image> topicSprite{this, "topicSprite"};
    engine::Bound<engine::TextureView> eventSplashTexture{this, "eventSplashTexture"};
    Text entryTitleLabel{this, "entryTitleLabel"}, entryInfoLabel{this, "entryInfoLabel"},
        pageNumLabel{this, "pageNumLabel"};
    engine::Bound<engine::Button> nextButton{this, "nextButton"}, backButton{this, "backButton"};
    Part warChestContainer{this, "warChestContainer"};
    engine::BoundList<engine::Button> warChests{this, "warChest"};  // cadet, combatant, conqueror

    int Topic = EncyclopediaConfig::UNKNOWN;

    void Init() override;
    // Returns false, logged, for a topic without articles. An unknown entry opens the first.
    bool SetupWindow(int topic, const std::string& initialEntryId);
    void SetEventSplash(engine::TexturePtr texture);
    void SelectNextSlot() { Select(m_selected + 1); }
    void SelectPreviousSlot() { Select(m_selected - 1); }

  private:
    void ApplyLook();
    void Select(int index);  // wraps around
    void ShowWarChests();

    std::vector<EncyclopediaConfig::Entry> m_entries;
    int m_selected = 0;
};

}  // namespace game
