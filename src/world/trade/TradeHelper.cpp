/*
 * Answers what a trading building can make, what it costs and what stands in the way. Recipes come
 * from the building's config and are looked up by name. Prices are read through GetInputs at the
 * owner's pricing level, so the checks, the missing amounts and the crown cost agree. The single
 * checks are joined in CanCreateRecipe, and CanStartRecipe adds the way around the price for a
 * blessing in stock. The prices of coalitions are requested when they need a refresh, then written
 * into the recipes before the waiting callback runs.
 */
#include "world/trade/TradeHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextLetters.h"
#include "engine/Ref.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionConfig.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilUnlocks.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelperConfig.h"
#include "world/trade/UtilRecipes.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

const std::vector<RecipeConfig>& TradeHelper::GetRecipes() const {
    return ec.c->tradeHelperConfig->recipes;
}

const RecipeConfig* TradeHelper::GetRecipe(std::string_view name) const {
    // A linear search in which the first match wins. The pointer leads into the config's own
    // vector, so it stays good only as long as that vector isn't changed.
    const auto recipe = std::ranges::find(GetRecipes(), name, &RecipeConfig::name);
    return recipe == GetRecipes().end() ? nullptr : &*recipe;
}

const RecipeConfig* TradeHelper::GetMercenaryRecipe(TagEnum type) const {
    const auto recipe = std::ranges::find(GetRecipes(), type, &RecipeConfig::Output);
    // The check for empty outputs keeps a recipe that makes nothing from being returned as a
    // match.
    return recipe == GetRecipes().end() || recipe->outputs.empty() ? nullptr : &*recipe;
}

const std::vector<DeltaConfig>& TradeHelper::GetInputs(const RecipeConfig& recipe) const {
    // Needs an owner, since the price depends on the player's pricing level.
    return recipe.GetInputs(Util::GetPricingLevel(recipe, *ec.pm));
}

const DeltaConfig* TradeHelper::FindOutput(std::string_view name, TagEnum type) const {
    const RecipeConfig* recipe = GetRecipe(name);
    return recipe ? recipe->FindOutput(type) : nullptr;
}

TagEnum TradeHelper::GetRecipeType(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    return recipe ? recipe->Type() : TagEnum::NULL_TAG;
}

TagEnum TradeHelper::GetRecipeOutput(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    return recipe ? recipe->Output() : TagEnum::NULL_TAG;
}

TagEnum TradeHelper::GetMercenaryName(std::string_view name) const {
    const DeltaConfig* output = FindOutput(name, TagEnum::MERCENARY);
    return output ? output->tag : TagEnum::NULL_TAG;
}

std::vector<TagEnum> TradeHelper::GetMercenaryTypes() const {
    std::vector<TagEnum> types;
    for (const RecipeConfig& recipe : GetRecipes()) {
        // A building below level 1 is treated as level 1, so its list shows the first offers.
        if (!recipe.IsOfferedAt(std::max(ec.GetLevel(), 1))) continue;
        for (const DeltaConfig& output : recipe.outputs)
            if (output.type == TagEnum::MERCENARY) types.push_back(output.tag);
    }
    return types;
}

std::string TradeHelper::GetRecipeDisplayName(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    return recipe ? recipe->GetDisplayName() : std::string();
}

int TradeHelper::GetTradeLevelRequirement(std::string_view name) const {
    // The requirement is a stat whose tag is built from the name: a recipe "abc" is looked up as
    // LEVEL_ABC.
    return ec.GetStats().Get(Tag::GetTagFromString("LEVEL_" + ToUpperLetters(name)));
}

std::vector<std::string> TradeHelper::GetRecipeUnlocks(int level) const {
    std::vector<std::string> names;
    for (const RecipeConfig& recipe : GetRecipes())
        if (recipe.minLevel == level) names.push_back(recipe.name);
    return names;
}

const DeltaConfig* TradeHelper::FindCrownCost(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    if (!recipe) return nullptr;
    const auto& inputs = GetInputs(*recipe);
    // Crowns carry the tag GEMS. Null means that the price has no crown part, which
    // RecipeHasCrownCost can tell from a part with amount 0.
    const auto crowns = std::ranges::find(inputs, TagEnum::GEMS, &DeltaConfig::tag);
    return crowns == inputs.end() ? nullptr : &*crowns;
}

int TradeHelper::GetRecipeCrownCost(std::string_view name) const {
    const DeltaConfig* crowns = FindCrownCost(name);
    return crowns ? crowns->amount : 0;
}

TradeHelper::Amounts TradeHelper::GetMissingComponents(std::string_view name) const {
    Amounts missing;
    const RecipeConfig* recipe = GetRecipe(name);
    if (!recipe) return missing;
    for (const DeltaConfig& input : GetInputs(*recipe))
        if (const int lack = input.amount - OwnerTotal(input.tag); lack >= 1) missing.emplace_back(input.tag, lack);
    return missing;
}

bool TradeHelper::CanAffordAnyRecipe() const {
    return std::ranges::any_of(GetRecipes(), [this](const RecipeConfig& recipe) {
        // Looks at level and price only. Caps and blessings or coalitions that already stand are
        // left to CanCreateAnyRecipe.
        return recipe.IsOfferedAt(ec.GetLevel()) && RecipeComponentCheck(recipe.name);
    });
}

bool TradeHelper::CanCreateAnyRecipe() const {
    return std::ranges::any_of(GetRecipes(),
                               [this](const RecipeConfig& recipe) { return CanCreateRecipe(recipe.name); });
}

bool TradeHelper::AtMercenaryCap() const {
    const int cap = ec.GetMercenaryCap();
    // A building without any mercenary room counts as full, so a cap of 0 gives true even with no
    // army.
    return cap < 1 || TroopMgr::GetTotalMercenaryPopulation() >= cap;
}

int TradeHelper::GetQueuedMercenaryCount() const {
    // Away from the peaceful home the queue is reported as taking no room.
    if (!Main::IsAtPeacefulHome()) return 0;
    int room = 0;
    for (const TagEnum type : m_mercenaries) room += Util::GetMercenaryPopulation(type, 1);
    return room;
}

// --- checks

bool TradeHelper::CanCreateRecipe(std::string_view name) const {
    return RecipeComponentCheck(name) && MercenaryCapCheck(name) && BoostCountCheck(name) && MinLevelCheck(name) &&
           MaxLevelCheck(name) && CoalitionCapCheck(name) && CoalitionCountCheck(name);
}

bool TradeHelper::RecipeComponentCheck(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    return recipe && std::ranges::all_of(GetInputs(*recipe), [this](const DeltaConfig& input) {
               return OwnerTotal(input.tag) >= input.amount;
           });
}

// Mercenaries from wild camps that citizens are exploring need room too.
bool TradeHelper::MercenaryCapCheck(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    if (!recipe) return false;
    int64_t room = Util::GetMercenaryPopulation(*recipe);
    // A recipe that needs no room passes even when the army is already over the cap.
    if (room < 1) return true;
    room += TroopMgr::GetTotalMercenaryPopulation();
    for (const auto& camp : TagQuery::All(TagEnum::merc_camp))
        if (camp->IsCollecting()) room += camp->GetRewardAmount();
    return room <= ec.GetMercenaryCap();
}

// A blessing that was placed a moment ago counts, although it joins the simulation only in the next step.
bool TradeHelper::BoostCountCheck(std::string_view name) const {
    // A recipe without a blessing passes, and so does an unknown name, because neither has such an
    // output. CanCreateRecipe still refuses an unknown name through its component check.
    const DeltaConfig* blessing = FindOutput(name, TagEnum::BOOST);
    return !blessing ||
           (EntityController::GetCountByType(blessing->tag) < 1 && !Main::IsInAddToSimulationQueue(blessing->tag));
}

bool TradeHelper::MinLevelCheck(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    if (!recipe) return false;
    // A prerequisite replaces the level limit. If one is set, owning at least one of it is enough,
    // whatever the building's level.
    return recipe->prereq != TagEnum::NULL_TAG ? OwnerTotal(recipe->prereq) > 0 : ec.GetLevel() >= recipe->minLevel;
}

bool TradeHelper::MaxLevelCheck(std::string_view name) const {
    const RecipeConfig* recipe = GetRecipe(name);
    return recipe && ec.GetLevel() <= recipe->maxLevel;
}

bool TradeHelper::CoalitionCapCheck(std::string_view name) const {
    // The new coalition needs a slot of its own, so the comparison is strict: with 3 slots, 2
    // active ones pass and 3 don't.
    return !FindOutput(name, TagEnum::COALITION) ||
           ec.GetNumActiveCoalitions() < ec.GetMaxStats().Get(TagEnum::COALITIONS);
}

bool TradeHelper::CoalitionCountCheck(std::string_view name) const {
    const DeltaConfig* coalition = FindOutput(name, TagEnum::COALITION);
    return !coalition || !ec.HasCoalition(coalition->tag);
}

bool TradeHelper::HoldsBlessing(std::string_view name) const {
    return GetRecipeType(name) == TagEnum::BOOST && ec.pm->HasBoost(GetRecipeOutput(name));
}

bool TradeHelper::CanStartRecipe(std::string_view name) const {
    // A held blessing gets past the price and level checks, but not past the rule that only one of
    // its kind may stand.
    return (HoldsBlessing(name) && BoostCountCheck(name)) || CanCreateRecipe(name);
}

// --- the prices of coalitions

void TradeHelper::GetAndUpdateCoalitionInputs(std::function<void()> onComplete) {
    // With fresh prices the callback runs at once, before this method returns. While a request is
    // pending, the new callback is dropped and the player only sees a message.
    if (!CoalitionConfig::ShouldRefresh()) return onComplete();
    if (m_inputRefreshInFlight) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("coalition_retrieving_prices"));
    m_inputRefreshInFlight = true;
    m_inputRefreshStartTime = Main::getTime();
    // The reply may come after the building is gone, so it is held by a Ref and nothing runs
    // without it. The flag is cleared before the callback, which may then ask for prices again.
    CoalitionConfig::RequestPrices([embassy = engine::Ref(&ec), onComplete = std::move(onComplete)] {
        if (!embassy) return;
        auto& trade = *embassy->Get<TradeHelper>();
        trade.m_inputRefreshInFlight = false;
        trade.UpdateCoalitionInputs();
        onComplete();
    });
}

void TradeHelper::UpdateCoalitionInputs() const {
    // The prices go into the recipes of the building's config, not into this helper. Coalitions
    // for which this building has no recipe are skipped.
    for (const auto& [coalition, prices] : CoalitionConfig::GetPrices().Entries())
        if (const RecipeConfig* recipe = GetRecipe(Util::GetCoalitionRecipeName(Tag::GetTagFromString(coalition))))
            recipe->SetInputs(prices);
}

REGISTER_HELPER(TradeHelper, TradeHelperConfig);

}  // namespace game
