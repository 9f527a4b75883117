#pragma once

#include <string>

#include "engine/ui/Bound.h"

namespace game {

class EntityController;
struct RecipeConfig;
class TradeHelper;

// The card of one recipe, in the collections window and the mercenary window: what it makes, what it costs, and why
// it can't be had. Its back describes a blessing. The template is recipeCard in data/ui/collections/tradeParts.ui.
class CollectionRowController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::Image> backgroundSprite{this, "backgroundSprite"}, rewardSprite{this, "rewardSprite"};
    Text nameLabel{this, "nameLabel"}, levelLabel{this, "levelLabel"}, reqLabel{this, "reqLabel"};
    Part tradeInButton{this, "tradeInButton"}, upgradeAvailableButton{this, "upgradeAvailableButton"};
    Text tradeInButtonLabel{this, "tradeInButtonLabel"};
    Part infoButton{this, "infoButton"}, infoPanel{this, "infoPanel"};
    Text descriptionLabel{this, "descriptionLabel"};

    // Shows the card, and names its object so that a list with sort=name orders the cards by level.
    void Init(EntityController& trade, const RecipeConfig& recipe, bool isTempleBattlePrep = false);
    void UpdateUI();
    void FlipCard();
    void ResetFlipCard() { infoPanel->SetActive(false); }

  private:
    bool IsMerc() const;
    std::string GetRequirement(const TradeHelper& trade) const;  // empty for a recipe that is offered
    std::string GetCostText(const TradeHelper& trade) const;
    void UpdateCoalition();
    void OnInfo();

    engine::Ref<EntityController> m_trade;
    const RecipeConfig* m_recipe = nullptr;  // lives as long as the building
};

}  // namespace game
