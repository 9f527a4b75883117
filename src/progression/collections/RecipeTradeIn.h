#pragma once

#include <string>

#include "engine/Ref.h"

namespace game {

class EntityController;
struct RecipeConfig;
class TradeHelper;

// The player asks for a recipe: this explains a refusal, asks before crowns are spent, offers to buy missing goods, and
// starts the recipe. It is a value that the popups copy, so it outlives the row that was tapped.
struct RecipeTradeIn {
    engine::Ref<EntityController> building;
    std::string recipeName;
    bool isTempleBattlePrep = false;

    void Begin() const;

  private:
    TradeHelper* Trade() const;
    bool MayFormCoalition(const RecipeConfig& recipe) const;
    void Confirm(const RecipeConfig& recipe) const;
    void Refuse(const RecipeConfig& recipe) const;
    void ShowMissingTradeGoodsMessage(const RecipeConfig& recipe) const;
    void BuyThroughGoods() const;
    void CreateRecipe() const;
};

}  // namespace game
