#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>

#include "progression/collections/windows/CollectionCellController.h"
#include "ui/manager/WindowController.h"

namespace game {

struct RecipeConfig;

// One use of a good or a museum currency: what it makes, where, and what that takes.
class InfoWinTradeItemRecipeController : public engine::Controller {
  public:
    using Costs = std::span<const std::pair<TagEnum, int32_t>>;

    engine::Bound<engine::Label> nameLabel{this, "recipeLabel"}, sourceLabel{this, "sourceLabel"};
    engine::Bound<engine::Image> rewardSprite{this, "rewardSprite"};
    engine::Bound<engine::SceneObject> grid{this, "inputGrid"}, infoButton{this, "infoButton"};
    engine::Bound<CollectionSlotController> collectionSlot{this, "collectionSlot"};
    engine::BoundList<engine::Image> artifactActiveStars{this, "artifactActiveStar"};

    void Init(const RecipeConfig& recipe, TagEnum source);
    void InitMuseumRow(const std::string& title, Costs costs, int stars = 0);

  private:
    void Show(const std::string& title, const std::string& imageId, TagEnum source, int32_t level, Costs costs);
};

// Explains a trade good or a currency of the museum, and lists what it is needed for.
class InfoWinTradeItemController : public WindowController {
  public:
    engine::Bound<engine::Image> iconSprite{this, "goodSprite"};
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"}, useLabel{this, "useLabel"}, costLabel{this, "costLabel"};
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    engine::Bound<engine::SceneObject> recipeBucket{this, "recipeBucket"};
    engine::Bound<InfoWinTradeItemRecipeController> recipeRow{this, "recipeRow"};

    void SetTradeItem(TagEnum good);
    void SetMuseumItem(TagEnum currency);

  private:
    void Show(TagEnum item, const std::string& title, const std::string& body, bool hasHeadings);
    InfoWinTradeItemRecipeController& AddRow();
};

}  // namespace game
