/*
 * Decides which trade recipes a building may offer, takes payment for them, and converts mercenary
 * rewards into camp blocks. An offer depends on building level, trade limits and a prerequisite
 * stat, unless a blessing overrides them. Payment is recorded for analytics before the resource is
 * deducted. The mercenary functions build on one another, from units to population to whole
 * blocks.
 */
#include "world/trade/UtilRecipes.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "config/settings/ArmySettings.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilBuildingLimits.h"
#include "world/rules/UtilItemKinds.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/TradeHelperConfig.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

bool Util::IsOpenForTrade(const EntityController& building) {
    // The null test must stay first; a building without an owner is closed, and so is one still at
    // level 0.
    return building.pm && !building.IsUpgrading() && building.GetLevel() >= 1;
}

bool Util::CanPurchase(const EntityController& ec, const RecipeConfig& recipe) {
    const auto* trade = ec.Get<TradeHelper>();
    if (!trade) return false;
    // The level is looked up by entityId, not taken from ec's own GetLevel().
    const bool isOffered = Util::GetMaxLevelBuilding(ec.entityId) >= recipe.minLevel &&
                           trade->BoostCountCheck(recipe.name) && trade->CoalitionCapCheck(recipe.name) &&
                           trade->CoalitionCountCheck(recipe.name);
    // A recipe with a prerequisite needs ec.pm to be set, even when a blessing is held, because
    // this is evaluated before the blessing is consulted.
    const bool isUnlocked = recipe.prereq == TagEnum::NULL_TAG || ec.pm->GetTotalMaxStat(recipe.prereq) >= 1;
    return (isOffered && isUnlocked) || trade->HoldsBlessing(recipe.name);
}

int32_t Util::GetPricingLevel(const RecipeConfig& recipe, const PlayerModel& pm) {
    return recipe.Type() == TagEnum::COALITION ? pm.GetCoalitionLevel(recipe.Output()) : 1;
}

std::vector<std::pair<TagEnum, const RecipeConfig*>> Util::GetRecipesContaining(TagEnum collectibleName) {
    std::vector<std::pair<TagEnum, const RecipeConfig*>> found;
    for (const auto& [kind, definition] : EntityConfig::All()) {
        if (!definition->tradeHelperConfig) continue;
        for (const RecipeConfig& recipe : definition->tradeHelperConfig->recipes) {
            // Inputs depend on the pricing level, so the search reflects the current player's
            // coalition levels; a player must be loaded before this runs.
            const auto& inputs = recipe.GetInputs(GetPricingLevel(recipe, *Main::pm()));
            // Testing the count against zero lists a recipe once even if two inputs use the same
            // good. The stored pointer refers into the configuration's recipe list and is valid
            // only as long as that list.
            if (std::ranges::count(inputs, collectibleName, &DeltaConfig::tag) > 0) found.emplace_back(kind, &recipe);
        }
    }
    return found;
}

// Does not check that the owner can afford the amount; callers have to do so first.
void Util::PayForRecipe(EntityController& building, TagEnum currency, int32_t amount, std::string product,
                        int32_t level) {
    SpendRecord record = Analytics::SpendOf(building, {.action = "buy",
                                                       .category = "recipe",
                                                       .classification = Tag::GetStringFromTag(building.entityId),
                                                       .currency = currency,
                                                       .cost = amount,
                                                       .quantity = 0});
    record.objectName = std::move(product);
    record.objectLevel = level;
    Analytics::SpendEvent(record);
    // A cost of 0 has still been recorded above, but leaves the balance alone.
    if (amount > 0) building.pm->SimSubtract(currency, amount);
    if (Util::IsCollectible(currency)) Collectible::RefreshDisplays();
}

bool Util::CountStorageTrade(const EntityController& building) {
    static constexpr std::pair<TagEnum, TagEnum> STAT_OF_STORAGE[] = {
        {TagEnum::gold_mine, TagEnum::trade_market},
        {TagEnum::food_storage, TagEnum::trade_granary},
        {TagEnum::oil_storage, TagEnum::trade_oilrefinery},
        {TagEnum::trade_good_storage, TagEnum::trade_storehouse},
    };
    // The first matching tag wins, so a building adds to one stat at most: a gold_mine adds 1 to
    // trade_market.
    for (const auto& [storage, stat] : STAT_OF_STORAGE) {
        if (!building.HasTag(storage)) continue;
        QuestMgr::AddLifetimeStat(stat, 1);
        return true;
    }
    return false;
}

int32_t Util::GetMercenaryPopulation(TagEnum type, int32_t count) {
    // The cost is read at the troop's current upgrade level, so the same count can take different
    // room after an upgrade.
    return count * TroopConfig::GetMercenaryCost(type, TroopConfig::GetUpgradeLevel(type));
}

int32_t Util::GetMercenaryPopulation(const RecipeConfig& recipe) {
    int32_t population = 0;
    for (const DeltaConfig& output : recipe.outputs)
        if (output.type == TagEnum::MERCENARY) population += GetMercenaryPopulation(output.tag, output.amount);
    return population;
}

int32_t Util::ToMercenaryBlocks(int32_t population) {
    // Rounds down: with a block size of 10, a population of 25 gives 2 blocks. A size of 0 or less
    // gives 0 instead of dividing by it.
    return GlobalVars::MercArmyBlockSize > 0 ? population / GlobalVars::MercArmyBlockSize : 0;
}

int32_t Util::GetNumPopBlocksForMerc(const DeltaConfig& mercGroupConfig) {
    // Rounds for this group alone, so block counts of groups must not be summed: at size 10, two
    // groups of 15 give 1 + 1, but their joint 30 gives 3.
    return ToMercenaryBlocks(GetMercenaryPopulation(mercGroupConfig.tag, mercGroupConfig.amount));
}

}  // namespace game
