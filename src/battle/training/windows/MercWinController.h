/*
 * Declares a training window that keeps its recipe rows and goods cells between refreshes.
 */
#pragma once

#include <vector>

#include "battle/training/windows/TrainingWinController.h"

namespace game {

class CollectionCellController;
class CollectionRowController;

// Hires mercenaries for trade goods. The cards do the hiring.
class MercWinController : public TrainingWinController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    Part grid{this, "cardGrid"}, collectionRow{this, "collectionRow"};
    engine::Bound<engine::ScrollView> scrollView{this, "cardWin"};
    Part itemBucket{this, "itemBucket"}, itemCell{this, "itemCell"};
    engine::Bound<engine::Label> itemCapLabel{this, "itemCapLabel"};

  private:
    void OnBuildingChanged() override;
    void Refresh() override;
    void InitRecipeList();
    void InitItems();

    // Plain pointers that InitRecipeList replaces when the building changes; Refresh uses them
    // without a test, so they must not outlive the rows in the grid.
    std::vector<CollectionRowController*> m_rowControllers;
    // Filled by InitItems in the order of MERCENARY_GOODS.
    std::vector<CollectionCellController*> m_cellControllers;
};

}  // namespace game
