/*
 * Declares the tile that stands for one master in the university window's selection grid. The
 * window creates it, calls Init once and then UpdateUI whenever the situation changes, while
 * Update keeps the running research current in between.
 */
#pragma once

#include "engine/ui/Bound.h"

namespace game {

class MasteryWinController;
struct MasterConfig;

// One master among the others: who it is, what it teaches, how much of that is learnt, and what it researches.
class MasteryTreeSelectController : public engine::Controller {
  public:
    void Init(const MasterConfig& master, MasteryWinController& window);
    int GetMasterId() const;
    void UpdateUI();
    // Only the research texts and the cancel button are refreshed here; colours, state and
    // progress wait for UpdateUI.
    void Update(float seconds) override { UpdateResearch(); }

  private:
    // Worked out anew by GetState and not stored, so it can't fall behind the university's data.
    enum State { RESEARCHED, ACTIVE, RESEARCHING, RESEARCH_LOCKED };
    State GetState() const;
    void ShowSkills();
    void UpdateResearch();
    void UpdateUniversityLevelRequiredUi();
    int GetUniversityUpgradeRequired() const;  // the level that the next skill needs; -1: none is missing

    // Each widget is bound by the name given here, so that name has to match the one in the tile's
    // template.
    engine::Bound<engine::Image> backgroundSprite{this, "backgroundSprite"}, characterSprite{this, "characterSprite"};
    engine::Bound<engine::Label> characterNameLabel{this, "characterNameLabel"};
    engine::Bound<engine::Label> characterTechLabel{this, "characterTechLabel"};
    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};
    engine::Bound<engine::Label> progressLabel{this, "progressLabel"};
    engine::Bound<engine::Label> stateLabel{this, "stateLabel"}, helperLabel{this, "helperLabel"};
    engine::Bound<engine::SceneObject> newLeaderWin{this, "newLeaderWin"}, upgradingWin{this, "upgradingWin"};
    engine::Bound<engine::SceneObject> finishWin{this, "finishWin"}, finishButton{this, "finishButton"};
    engine::Bound<engine::SceneObject> cancelButton{this, "cancelButton"}, infoButton{this, "infoButton"};
    engine::Bound<engine::SceneObject> skillGrid{this, "skillGrid"}, skillPictureTemplate{this, "skillPictureTemplate"};
    engine::Bound<engine::Label> finishButtonLabel{this, "finishButtonLabel"};
    engine::Bound<engine::Label> requiresLevelLabel{this, "requiresLevelLabel"};

    // Both pointers are borrowed and null until Init; the master and the window must outlive the
    // tile.
    const MasterConfig* m_masterConfig = nullptr;
    MasteryWinController* m_window = nullptr;
};

}  // namespace game
