#pragma once

#include <vector>

#include "progression/collections/windows/CollectionCellController.h"
#include "progression/collections/windows/CollectionRowController.h"
#include "progression/collections/windows/DisplayBlessingsWinController.h"
#include "ui/manager/WindowController.h"

namespace game {

// The trade screen of one building: its recipes, the player's goods, and what is in force. Show also opens the window.
class CollectionsWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    Part grid{this, "grid"}, itemBucket{this, "itemBucket"};
    engine::Bound<CollectionRowController> collectionRow{this, "collectionRow"};
    engine::Bound<CollectionCellController> itemCell{this, "itemCell"};
    engine::Bound<DisplayBlessingsWinController> displayBlessingsWin{this, "displayBlessingsWin"};
    Text capLabel{this, "capLabel"}, itemCapLabel{this, "itemCapLabel"}, hintLabel{this, "hintLabel"};
    Text itemBucketTitle{this, "itemBucketTitle"};
    // --- the embassy's prices change from time to time
    Part timerContainer{this, "timerContainer"};
    Text timerLabel{this, "timerLabel"};
    Part dynamicPricingInfoButton{this, "dynamicPricingInfoButton"},
        dynamicPricingInfoPanel{this, "dynamicPricingInfoPanel"};

    void Init() override;
    void Close() override;
    void FixedUpdate() override;

    void Show(EntityController& th, bool isTempleBattlePrep);  // before a battle only attack blessings are offered
    void UpdateUI();
    void ResetInfoBoxes();  // turns every card to its front
    bool GetIsTempleBattlePrep() const { return m_isTempleBattlePrep; }

  private:
    bool IsEmbassy() const;
    void InitRecipeList();
    void InitItems();
    void UpdateCapLabel();
    void RefreshPrices();
    void OnPricesReply();

    engine::Ref<EntityController> m_tradeBuilding;
    std::vector<engine::Ref<CollectionRowController>> m_rowControllers;
    std::vector<engine::Ref<CollectionCellController>> m_cellControllers;
    bool m_isTempleBattlePrep = false;
    double m_nextPriceRequestTime = 0;
};

}  // namespace game
