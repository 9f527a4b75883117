#pragma once

#include "battle/session/windows/BattleUI.h"

namespace game {

struct WorldWarDotData;

// The trade goods that a city may yield: the template part `tradeGoodsPanel`.
class TradeGoodsPanel : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> availableTradeGoodsWin{this, "availableTradeGoodsWin"};
    engine::Bound<engine::SceneObject> nationalTradeGoodsWin{this, "nationalTradeGoodsWin"};
    engine::Bound<engine::SceneObject> rareItemsGrid{this, "rareItemsGrid"},
        nationalItemsGrid{this, "nationalItemsGrid"};
    engine::Bound<engine::SceneObject> rareItemsSlot{this, "rareItemsSlot"};

    void Show(bool withNationalGood);
};

// The attacked or visited player and the remaining loot. On a war's battle day a visitor also sees the
// best attack so far.
class DefenderWinController : public engine::Controller {
  public:
    engine::Bound<PlayerCard> card{this, "defenderCard"};
    engine::Bound<engine::Label> availableLootLabel{this, "availableLootLabel"};
    engine::BoundList<LootRow> loot{this, "loot"};  // in the order of BattleUI::LOOT_RESOURCES
    engine::Bound<LootRow> rubiesContainer{this, "rubiesContainer"};
    engine::Bound<engine::SceneObject> trophiesContainer{this, "trophiesContainer"};
    engine::Bound<TradeGoodsPanel> tradeGoods{this, "tradeGoods"};

    engine::Bound<engine::SceneObject> bestAttackContainer{this, "bestAttackContainer"};
    engine::Bound<engine::SceneObject> bestAttackDetails{this, "bestAttackDetails"};
    engine::Bound<engine::SceneObject> bestAttackNoAttacks{this, "bestAttackNoAttacks"};
    engine::Bound<engine::SceneObject> bestAttackReplayButton{this, "bestAttackReplayButton"};
    engine::Bound<engine::Label> bestAttackPlayer{this, "bestAttackPlayer"}, bestAttackDamage{this, "bestAttackDamage"};
    engine::Bound<engine::Label> bestAttackRankLabel{this, "bestAttackRankLabel"};
    engine::Bound<engine::Image> bestAttackRankSprite{this, "bestAttackRankSprite"};
    engine::BoundList<engine::SceneObject> bestAttackStars{this, "bestAttackStar"};

    void Init();
    void GatherStartingInfo();
    void FixedUpdate() override;

  private:
    void UpdateUI();
    void ShowBonusPreview(bool isShown);
    void UpdateResources();
    void UpdateResourcesWarVisit(const WorldWarDotData& dot);
    void ShowBestAttack();
    void WatchBestAttack();

    bool m_isPreviewShown = false;  // of the bonus for five stars
};

}  // namespace game
