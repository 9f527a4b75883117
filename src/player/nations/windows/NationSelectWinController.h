#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "config/tags/TagEnum.h"
#include "ui/info/KeyValuePairListController.h"
#include "ui/manager/WindowController.h"

namespace game {

// One nation of the row at the top: its flag and its name.
class NationTabController : public engine::Controller {
  public:
    engine::Bound<engine::Image> flag{this, "flag"};
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"};
    engine::Bound<engine::SceneObject> mark{this, "mark"};  // the nation that shows

    TagEnum nation{};
};

// The window in which the player chooses a nation: the first time for good and for nothing, later as a revolution that
// costs crowns and takes citizens. It can also be opened to read only.
class NationSelectWinController : public WindowController {
  public:
    enum class Mode : uint8_t { Choice, Revolution, Info };

    engine::Bound<engine::Grid> tabGrid{this, "tabGrid"};
    engine::Bound<NationTabController> nationTab{this, "nationTab"};
    engine::Bound<engine::Image> nationBackground{this, "nationBackground"};
    engine::Bound<engine::SceneObject> anchorTopLeft{this, "anchorTopLeft"};  // what the player has
    engine::Bound<engine::Label> gemLabel{this, "gemLabel"};
    engine::Bound<engine::Label> citizenLabel{this, "citizenLabel"};
    engine::Bound<engine::Image> bodyUnitSprite{this, "bodyUnitSprite"};
    engine::Bound<engine::Label> bodyUniqueUnitLabel{this, "bodyUniqueUnitLabel"};
    engine::Bound<engine::Label> bodyUniqueUnitDescLabel{this, "bodyUniqueUnitDescLabel"};
    engine::Bound<engine::Label> bodyTitleLabel{this, "bodyTitleLabel"};
    engine::Bound<engine::Label> bodyNationBodyLabel{this, "bodyNationBodyLabel"};
    engine::Bound<KeyValuePairListController> nationBonusListController{this, "nationBonusListController"};
    engine::Bound<engine::Button> selectNationButton{this, "selectNationButton"};
    engine::Bound<engine::Label> selectNationButtonTitle{this, "selectNationButtonTitle"};
    engine::Bound<engine::SceneObject> reqWin{this, "reqWin"};  // nations come with the fourth age

    void Init() override;
    void Close() override;  // not before a first choice
    void OnEnable() override;
    void OnDisable() override;

    void Prepare(Mode mode, std::function<void(TagEnum)> onChosen);  // before it shows
    void OnClickedNation(TagEnum nation);
    void UpdateUI();            // its names, and what a revolution costs now
    void NationLabelsUpdate();  // only the latter
    void Confirm();             // the button

  private:
    void ShowUnit(TagEnum unit, int32_t level);
    void ConfirmRevolution();
    void AskWhetherSure(const std::string& body);

    Mode m_mode = Mode::Choice;
    TagEnum m_nation{};
    std::function<void(TagEnum)> m_callback;
};

}  // namespace game
