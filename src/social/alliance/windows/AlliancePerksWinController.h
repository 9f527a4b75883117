/*
 * Declares two alliance windows, one for an alliance's level and perks and one for a level just
 * gained, together with the row that shows a single perk. The widgets are members that register
 * themselves with their owner under a name, and the name repeats the member's own. Init takes no
 * data in either window; what is to be shown arrives through UpdateUI.
 */
#pragma once

#include <vector>

#include "engine/ui/Widgets.h"
#include "social/alliance/AllianceLevelsConfig.h"
#include "ui/manager/WindowController.h"

namespace game {

// Only references to it appear below, so a forward declaration is enough and the alliance records
// needn't be included here.
struct Clan2;

class AlliancePerksWinSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    Text titleLabel{this, "titleLabel"}, descriptionLabel{this, "descriptionLabel"}, levelLabel{this, "levelLabel"};
    engine::Bound<engine::SceneObject> doneSprite{this, "doneSprite"};

    void Init(const AlliancePerkConfig& perk, int32_t allianceLevel);
};

// An alliance's level, and what each level brings.
class AlliancePerksWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    engine::Bound<engine::Image> flagSprite{this, "flagSprite"};
    Text levelLabel{this, "levelLabel"}, xpLabel{this, "xpLabel"}, warLabel{this, "warLabel"};
    engine::Bound<engine::ProgressBar> xpBar{this, "xpBar"};
    Part xpArea{this, "xpArea"}, maxLevelLabel{this, "maxLevelLabel"}, infoButton{this, "infoButton"};
    Part backButton{this, "backButton"}, perkScroll{this, "perkScroll"}, perkGrid{this, "perkGrid"};
    Part infoPanel{this, "infoPanel"};
    engine::Bound<AlliancePerksWinSlotController> perkSlot{this, "perkSlot"};

    void Init() override;
    void Close() override;
    void UpdateUI(const Clan2& alliance);

  private:
    void ShowInfo(bool isShown);
};

// Celebrates a new level.
class AllianceLevelUpWinController : public WindowController {
  public:
    using Text = engine::Bound<engine::Label>;
    engine::Bound<engine::Image> flagSprite{this, "flagSprite"};
    Text perkTitleLabel{this, "perkTitleLabel"}, perkLabel{this, "perkLabel"};
    Text nextLabel{this, "nextLabel"}, nextPerkLabel{this, "nextPerkLabel"};
    engine::Bound<engine::SceneObject> okButton{this, "okButton"};

    void Init() override;
    // Gets a bare level and not an alliance, so whatever else the window shows has to be looked
    // up.
    void UpdateUI(int32_t level);
};

}  // namespace game
