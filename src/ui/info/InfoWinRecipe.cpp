/*
 * Fills the info window for a recipe from the things it puts out. SetRecipe sets the title and the
 * picture, then BuildRecipeInfoBars goes through the outputs, gathers the rows of their boosts and
 * coalition effects in one list and shows that list at the end. The description comes from the
 * outputs too, not from the recipe.
 */
#include <algorithm>
#include <iterator>

#include "app/Main.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/BoostRows.h"
#include "world/entity/EntityConfig.h"
#include "world/trade/TradeHelperConfig.h"

// The page of a recipe: the effects of the blessings and coalitions that it makes.
namespace game {
namespace {

void AddRecipeRow(InfoWinController::Rows& rows, std::string_view captionId, std::string value, std::string icon) {
    InfoWinController::AddInfoBar(rows, MiscMessageMgr::GetWithLoc(captionId), std::move(value), std::move(icon)).max =
        1;
}

void DescribeCoalition(InfoWinController::Rows& rows, const CoalitionHelperConfig& coalition, int level) {
    for (const BoostEffectConfig& effect : coalition.GetEffects(level)) {
        if (!effect.shouldShow) continue;
        const std::string amount = std::to_string(effect.GetCoalitionBoostedAmount(*Main::pm()));
        // The sign comes from isUiNegative: an amount of 15 in percent reads as -15 or +15,
        // followed by the percent sign.
        AddRecipeRow(
            rows, effect.effectTitle,
            (effect.isUiNegative ? "-" : "+") + amount + (effect.isPercent ? NumericFormatter::PercentSign() : ""),
            effect.effectSpriteID);
    }
}

}  // namespace

void InfoWinController::SetRecipe(const RecipeConfig& recipe) {
    m_entityType = TagEnum::NULL_TAG;
    ResetInfoWindow();
    SetTitle(LocMgr::Get(recipe.displayNameID));
    // Cleared here because BuildRecipeInfoBars sets it only for an output with a boost or a
    // coalition.
    descriptionLabel->SetText({});
    if (!recipe.outputs.empty()) ShowIcon(ToText(recipe.outputs.front().tag));
    BuildRecipeInfoBars(recipe.outputs);
}

void InfoWinController::BuildRecipeInfoBars(std::span<const DeltaConfig> outputs) {
    Rows rows;
    for (const DeltaConfig& output : outputs) {
        const EntityConfig* kind = EntityConfig::Get(output.tag);
        if (!kind) continue;
        const BoostHelperConfig* boost = kind->boostHelperConfig.Get();
        const CoalitionHelperConfig* coalition = kind->coalitionHelperConfig.Get();
        // With several such outputs the last one's description stays.
        if (boost || coalition) descriptionLabel->SetText(kind->GetDescription(nullptr));
        if (boost) std::ranges::move(BoostRows::OfKind(output.tag, 1, true), std::back_inserter(rows));
        if (!coalition) continue;
        // Boost rows are for level 1, but a coalition is shown at the level the player has, for
        // its effects and its troops alike.
        const int level = Main::pm()->GetCoalitionLevel(output.tag);
        DescribeCoalition(rows, *coalition, level);
        BuildCoalitionTroopBar(coalition->GetCoalitionTroops(level), {}, kind->HasTag(TagEnum::coalition_offensive));
    }
    ShowStats(rows);
}

}  // namespace game
