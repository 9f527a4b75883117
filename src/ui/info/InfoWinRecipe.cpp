#include "app/Main.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/trade/TradeHelperConfig.h"

// The page of a recipe: the effects of the blessings and coalitions that it makes.
namespace game {
namespace {

void AddRecipeRow(InfoWinController::Rows& rows, std::string_view captionId, std::string value, std::string icon) {
    InfoWinController::AddInfoBar(rows, MiscMessageMgr::GetWithLoc(captionId), std::move(value), std::move(icon)).max =
        1;
}

// Lists the duration or uses of the first level, then its effects.
void DescribeBlessing(InfoWinController::Rows& rows, const BoostHelperConfig& boost) {
    if (const double seconds = boost.GetDuration(1) * 60; seconds > 0)
        AddRecipeRow(rows, "action_sub_duration", UIMarkup::GetTimeString(seconds), "icon_action_duration");
    else if (boost.GetMaxDefenseUses(1) < 1)
        AddRecipeRow(rows, "action_sub_attack_uses", std::to_string(boost.GetMaxAttackUses(1)),
                     "icon_action_defense_uses");
    else
        AddRecipeRow(rows, "action_sub_defense_uses", std::to_string(boost.GetMaxDefenseUses(1)),
                     "icon_action_defense_uses");
    for (const BoostEffectConfig& effect : boost.GetEffects(1))
        AddRecipeRow(rows, "action_sub_boost_amount", "+" + NumericFormatter::ToPercentString(effect.amount),
                     "icon_action_boost_amount");
}

void DescribeCoalition(InfoWinController::Rows& rows, const CoalitionHelperConfig& coalition, int level) {
    for (const BoostEffectConfig& effect : coalition.GetEffects(level)) {
        if (!effect.shouldShow) continue;
        const std::string amount = std::to_string(effect.GetCoalitionBoostedAmount(*Main::pm()));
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
        if (boost || coalition) descriptionLabel->SetText(kind->GetDescription(nullptr));
        if (boost) DescribeBlessing(rows, *boost);
        if (!coalition) continue;
        const int level = Main::pm()->GetCoalitionLevel(output.tag);
        DescribeCoalition(rows, *coalition, level);
        BuildCoalitionTroopBar(coalition->GetCoalitionTroops(level), {}, kind->HasTag(TagEnum::coalition_offensive));
    }
    ShowStats(rows);
}

}  // namespace game
