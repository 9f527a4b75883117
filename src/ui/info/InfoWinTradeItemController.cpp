/*
 * Fills a window that explains a trade good or a museum currency and lists its uses, one row for
 * each. ShowInfoWinTradeItem picks SetTradeItem or SetMuseumItem, and both call the window's Show
 * first, because it clears the old rows, and then add new ones through AddRow. Each row is a copy
 * of a template that fills itself once, with the costs as slots in its grid.
 */
#include "ui/info/InfoWinTradeItemController.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextLetters.h"
#include "engine/Callback.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/museum/UtilArtifactItems.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/UtilRecipes.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {
namespace {

const engine::TemplateComponent<InfoWinTradeItemRecipeController> s_tradeItemRecipe("InfoWinTradeItemRecipeController");

// A mercenary recipe leads to the page of the unit it makes. If that unit has no configuration,
// the recipe's own page opens instead, as for other recipes.
void ExplainRecipe(const RecipeConfig& recipe) {
    const auto troop = recipe.Type() == TagEnum::MERCENARY ? TroopConfig::Get(recipe.Output()) : nullptr;
    troop ? WinMgr::ShowTroopInfoWin(*troop, 0, TagEnum::NULL_TAG, TagEnum::NULL_TAG)
          : WinMgr::ShowRecipeInfoWin(recipe);
}

}  // namespace

// --- a row

void InfoWinTradeItemRecipeController::Show(const std::string& title, const std::string& imageId, TagEnum source,
                                            int32_t level, Costs costs) {
    // The row is a fresh copy of a template, so it is switched on here whatever state the template
    // is in.
    Object().SetActive(true);
    nameLabel->SetText(title);
    Extensions::SetUISpriteNameUsingXmlId(rewardSprite, imageId);
    sourceLabel->SetText(
        MiscMessageMgr::GetWithLoc("global_building_level_required", level, Util::GetDisplayName(source)));
    // Slots are appended and the grid isn't cleared first, so a row should be filled only once.
    for (const auto& [type, amount] : costs) Util::AddCopy(*collectionSlot, *grid).Init(type, amount);
}

void InfoWinTradeItemRecipeController::Init(const RecipeConfig& recipe, TagEnum source) {
    // Show receives a span over this local vector. That works because the costs are turned into
    // slots before Show returns.
    std::vector<std::pair<TagEnum, int32_t>> costs;
    // Input amounts depend on the pricing level, which is worked out for the current player.
    for (const DeltaConfig& input : recipe.GetInputs(Util::GetPricingLevel(recipe, *Main::pm())))
        costs.emplace_back(input.tag, input.amount);
    Show(recipe.GetDisplayName(), ToText(recipe.Output()), source, recipe.minLevel, costs);
    Object().SetName(recipe.name);
    // Captures a copy of the recipe, so the button doesn't depend on the caller's reference.
    Util::SetOnClick(infoButton, engine::Callback<>([recipe] { ExplainRecipe(recipe); }));
}

void InfoWinTradeItemRecipeController::InitMuseumRow(const std::string& title, Costs costs, int stars) {
    Show(title, "action_artifacts", TagEnum::museum, 1, costs);
    infoButton->SetActive(false);
    // Lights the first stars of the list and turns the rest off. With stars at 2 and three images,
    // the tests are 2 > 0, 1 > 0 and 0 > 0, so two are lit. The default of 0 turns them all off.
    for (const auto& star : artifactActiveStars) star->Object().SetActive(stars-- > 0);
}

// --- the window

// A tap on a row can call this, so the old rows are destroyed only at the end of the frame.
void InfoWinTradeItemController::Show(TagEnum item, const std::string& title, const std::string& body,
                                      bool hasHeadings) {
    SetTitle(title);
    bodyLabel->SetText(body);
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, UIMarkup::GetResourceXmlId(item));
    // The headings belong to trade goods. SetTradeItem writes the text of useLabel after this
    // call.
    useLabel->Object().SetActive(hasHeadings);
    costLabel->Object().SetActive(hasHeadings);
    recipeBucket->DestroyChildren();
    scrollView->ResetPosition();
}

// Returns the new row still unfilled; the caller must follow with Init or InitMuseumRow.
InfoWinTradeItemRecipeController& InfoWinTradeItemController::AddRow() {
    return Util::AddCopy(*recipeRow, *recipeBucket);
}

void InfoWinTradeItemController::SetTradeItem(TagEnum good) {
    const CollectibleConfig* config = CollectibleConfig::Get(good);
    // Without a configuration there is no name or description to show, so the window closes before
    // anything is changed.
    if (!config) return Close();
    const std::string body = MiscMessageMgr::GetWithLoc("trade_item_helper_desc", UIMarkup::GetResourceTextIcon(good),
                                                        config->GetDescription());
    Show(good, config->GetDisplayName(), body, true);
    useLabel->SetText(
        MiscMessageMgr::GetWithLoc(Util::IsNationalCollectible(good) ? "trade_item_use_coalition" : "trade_item_use"));
    // Leaves out recipes that yield nothing, as the row takes its picture from the output, and
    // sources whose text contains "event" in lower case.
    for (const auto& [source, recipe] : Util::GetRecipesContaining(good))
        if (!recipe->outputs.empty() && ToText(source).find("event") == std::string::npos)
            AddRow().Init(*recipe, source);
}

void InfoWinTradeItemController::SetMuseumItem(TagEnum currency) {
    // The help key is built from the currency's text in lower case: "Shard" would give
    // "hud_shard_help". The fragment has a key that doesn't follow this pattern.
    const std::string helpId = currency == TagEnum::MYSTERIOUS_FRAGMENT
                                   ? "hud_mysterious_fragment_recipe_help"
                                   : "hud_" + ToLowerLetters(ToText(currency)) + "_help";
    Show(currency, UIMarkup::GetResourceTextName(currency), MiscMessageMgr::GetWithLoc(helpId), false);
    for (const Util::MuseumCurrencyUse& use : Util::GetMuseumCurrencyUses(currency))
        AddRow().InitMuseumRow(use.title, use.costs, use.stars);
}

void WinMgr::ShowInfoWinTradeItem(TagEnum collectibleName) {
    // The callback borrows collectibleName by reference, so it has to run before this function
    // returns.
    Open(infoWinTradeItem(), OVER_OTHERS, [&](auto& win) {
        Util::IsMuseumCurrency(collectibleName) ? win.SetMuseumItem(collectibleName)
                                                : win.SetTradeItem(collectibleName);
    });
}

REGISTER_WINDOW(InfoWinTradeItemController);

}  // namespace game
