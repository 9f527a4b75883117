/*
 * Declares the button for one skill, which is set up once by Init, redrawn by UpdateUI and kept on
 * time by Update. The widgets are bound by name to objects of the template, so a name here has to
 * match the one there.
 */
#pragma once

#include "engine/ui/Bound.h"

namespace game {

class MasteryWinController;
struct MasterySkillConfig;

// One skill in a master's tree. A tap leads to its next level.
class MasteryNodeController : public engine::Controller {
  public:
    void Init(const MasterySkillConfig& skill, MasteryWinController& window);
    void UpdateUI();
    void Update(float seconds) override { UpdateTime(); }

  private:
    // Worked out afresh by GetState at each refresh and not stored, so it can't lag behind the
    // skills.
    enum State { RESEARCHED, ACTIVE, LOCKED, RESEARCHING, GRAYED_OUT };
    State GetState() const;
    void SetButtonState(State state);
    void UpdateTime();
    void OnClick();
    void OnReadOnlyClick();

    engine::Bound<engine::Image> backgroundSprite{this, "backgroundSprite"}, iconSprite{this, "iconSprite"};
    engine::Bound<engine::Image> flagSprite{this, "flagSprite"}, modifierIconSprite{this, "modifierIconSprite"};
    engine::Bound<engine::Image> laurelSprite{this, "laurelSprite"};
    engine::Bound<engine::Label> techLabel{this, "techLabel"}, progressLabel{this, "levelProgressLabel"};
    engine::Bound<engine::ProgressBar> progressBar{this, "levelProgressBar"};
    engine::Bound<engine::SceneObject> upgradingWin{this, "researchWin"}, completedWin{this, "completedWin"};
    engine::Bound<engine::SceneObject> loadingWin{this, "loadingWin"};
    engine::Bound<engine::Label> timeLeftLabel{this, "timeLeftLabel"};
    engine::Bound<engine::SceneObject> infoButton{this, "requirementButton"}, infoPanel{this, "requirementPanel"};
    engine::Bound<engine::Label> infoButtonBodyLabel{this, "requirementLabel"};

    // Neither is owned. Both are null until Init, and apart from UpdateTime the methods use them
    // unchecked.
    const MasterySkillConfig* m_skill = nullptr;
    MasteryWinController* m_window = nullptr;
};

}  // namespace game
