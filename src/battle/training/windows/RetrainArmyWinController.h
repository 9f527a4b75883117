/*
 * Declares a window built from four sections of one type, for army, mercenaries, tactics and
 * generals, with resource labels, a goods grid and two instant buttons of its own. A section
 * learns which losses it stands for from the group passed to Init, and its grid and buttons are
 * both set up from a Retrain::Amounts. Both classes also keep a note of what is on screen, in
 * m_tiles and m_shownArmyVersion, apart from the army's real state.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "battle/training/Retrain.h"
#include "ui/manager/WindowController.h"

namespace game {

// A forward declaration is enough here because only pointers to the class are held; code that uses
// the cells needs the full type.
class CollectionCellController;

// The losses of one group, and the buttons that retrain them.
class RetrainSectionController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    using Button = engine::Bound<engine::Button>;
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    Part grid{this, "grid"}, slot{this, "slot"};
    Text noneLabel{this, "noneLabel"};
    Button instantButton{this, "instantButton"}, retrainButton{this, "retrainButton"};
    Button unlockButton{this, "unlockButton"};
    Text instantAmountLabel{this, "instantAmountLabel"}, unlockLabel{this, "unlockLabel"};
    Text retrainTitle{this, "retrainTitle"}, retrainAmountLabel{this, "retrainAmountLabel"};

    void Init(Retrain::Group group);
    void UpdateUI();
    // Drops the note of the shown tiles, so nothing recorded before the section was disabled is
    // taken as current when it is enabled again.
    void OnDisable() override { m_tiles.reset(); }

  private:
    bool HasBuilding() const;
    void ShowMissingBuilding();
    void SetupGrid(const Retrain::Amounts& lost);
    void SetupButtons(const Retrain::Amounts& lost);

    Retrain::Group m_group{};
    // No value means that no grid is on record, which differs from an engaged but empty list, a
    // grid known to have no tiles.
    std::optional<std::vector<std::pair<TagEnum, int32_t>>> m_tiles;  // the kinds and numbers that the grid shows
};

// Lists what the last attack has cost, and offers to bring it back.
class RetrainArmyWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    using Button = engine::Bound<engine::Button>;
    using Section = engine::Bound<RetrainSectionController>;
    Section army{this, "army"}, mercenaries{this, "mercenaries"}, tactics{this, "tactics"}, generals{this, "generals"};
    Text currentFood{this, "currentFood"}, currentOil{this, "currentOil"}, currentCrowns{this, "currentCrowns"};
    Part oilContainer{this, "oilContainer"}, goodsGrid{this, "goodsGrid"}, goodCell{this, "goodCell"};
    Button instantAllButton{this, "instantAllButton"}, instantVideoButton{this, "instantVideoButton"};
    Text instantAllAmountLabel{this, "instantAllAmountLabel"}, instantVideoButtonLabel{this, "instantVideoButtonLabel"};

    void Init() override;
    void Close() override;
    void OnShow(bool shouldShowConditional);
    void OnDisable() override;
    void Update(float seconds) override;
    void UpdateUI();

  private:
    void UpdateResources();
    void SetupInstantVideoButton();
    void OnVideoButton();
    void WatchInstantVideo();
    void TryVideoAdRetrainFTUE();

    // Plain pointers: the vector doesn't own the cells, and clearing it destroys none of them.
    std::vector<CollectionCellController*> m_goodCells;
    bool m_showedFTUE = false, m_shouldShowConditional = false;
    bool m_showsFreePending = false;
    uint32_t m_shownArmyVersion = 0, m_frames = 0;
};

}  // namespace game
