/*
 * Takes a recipe from the player's request to the started delivery. Begin looks the recipe up and
 * branches: Confirm leads to CreateRecipe, at once or through a question, while Refuse shows one
 * reason or offers to buy the missing goods. Buying them leads back to Begin, so the checks run
 * again on the new stock. A popup's answer can come much later, so the steps behind it look the
 * trade up afresh.
 */
#include "progression/collections/RecipeTradeIn.h"

#include "app/saving/MainSaving.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionData.h"
#include "progression/collections/CoalitionWarRules.h"
#include "progression/collections/Collectible.h"
#include "server/ServerHVMREST.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"

namespace game {
namespace {

void ShowTradeError(std::string_view id, const RecipeConfig& recipe) {
    GlobalMessage::Add(
        Extensions::Colorized(MiscMessageMgr::GetWithLoc(id, recipe.GetDisplayName()), UIMarkup::errorColor));
}

}  // namespace

// Null when the building is gone or has no TradeHelper. Begin and the two steps that popups call
// test for this; the other methods rely on Begin having done so.
TradeHelper* RecipeTradeIn::Trade() const {
    return building ? building->Get<TradeHelper>() : nullptr;
}

void RecipeTradeIn::Begin() const {
    const RecipeConfig* recipe = Trade() ? Trade()->GetRecipe(recipeName) : nullptr;
    // The coalition rules come before the check of costs and caps, so a coalition that is barred
    // gets that explanation even if the player also lacks goods for it.
    if (!recipe || (recipe->Type() == TagEnum::COALITION && !MayFormCoalition(*recipe))) return;
    Trade()->CanStartRecipe(recipeName) ? Confirm(*recipe) : Refuse(*recipe);
}

bool RecipeTradeIn::MayFormCoalition(const RecipeConfig& recipe) const {
    if (CoalitionData::deviceOwnerRequestInFlight) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
        return false;
    }
    // A null text id means that nothing speaks against the coalition, so the same pointer decides
    // both the popup and the result.
    const char* refusal = CoalitionWarRules::GetRefusalTextId(recipe.Output());
    if (refusal)
        Util::GenericPopup(MiscMessageMgr::GetWithLoc("coalition_no_purchase_title"),
                           MiscMessageMgr::GetWithLoc(refusal));
    return !refusal;
}

void RecipeTradeIn::Confirm(const RecipeConfig& recipe) const {
    // The question is about spending crowns, so a recipe without a crown cost skips it, and so
    // does a blessing that is already held.
    if (!Trade()->RecipeHasCrownCost(recipeName) || Trade()->HoldsBlessing(recipeName)) return CreateRecipe();
    const std::string name = recipe.GetDisplayName();
    // The callback captures a copy of the whole value. This object may be a temporary that is gone
    // by the time the player answers.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("resource_package_popup_buy_confirm_title", name),
                           MiscMessageMgr::GetWithLoc("resource_package_popup_buy_confirm_body", name,
                                                      Trade()->GetRecipeCrownCost(recipeName),
                                                      UIMarkup::GetResourceTextIcon(TagEnum::GEMS)),
                           [tradeIn = *this] { tradeIn.CreateRecipe(); });
}

// There is no message for a wrong building level, as the recipe's card shows it.
void RecipeTradeIn::Refuse(const RecipeConfig& recipe) const {
    // The first failed check decides the message. Costs come last, so nobody is offered goods for
    // a recipe that a level, a cap or an active boost would still block.
    const TradeHelper& trade = *Trade();
    if (!trade.MinLevelCheck(recipeName) || !trade.MaxLevelCheck(recipeName)) return;
    if (!trade.MercenaryCapCheck(recipeName)) return ShowTradeError("collection_mercs_no_space", recipe);
    if (!trade.BoostCountCheck(recipeName)) return ShowTradeError("collection_boost_already", recipe);
    if (!trade.CoalitionCountCheck(recipeName)) return ShowTradeError("coalition_already_has", recipe);
    // The text depends on whether the building has a level left to gain.
    if (!trade.CoalitionCapCheck(recipeName))
        return ShowTradeError(
            building->GetLevel() < building->GetMaxLevel() ? "coalition_too_many" : "coalition_too_many_max", recipe);
    // Crowns are counted under the tag GEMS. With 80 held and a price of 100 the player is told
    // about crowns, even if goods are missing too; with a price of 0 the goods are the reason.
    const bool lacksCrowns = building->OwnerTotal(TagEnum::GEMS) < trade.GetRecipeCrownCost(recipeName);
    lacksCrowns ? WinMgr::NotEnoughCrowns() : ShowMissingTradeGoodsMessage(recipe);
}

// The question shows the icons of the first two missing goods; the price covers all of them.
void RecipeTradeIn::ShowMissingTradeGoodsMessage(const RecipeConfig& recipe) const {
    const TradeHelper::Amounts missing = Trade()->GetMissingComponents(recipeName);
    if (missing.empty() || !Collectible::CheckCanBuy(missing)) return;
    const std::string id =
        building->HasTag(TagEnum::embassy) ? "popup_goods_use_crowns_coalition" : "popup_goods_use_crowns";
    const auto icon = UIMarkup::GetResourceTextIcon;
    const int32_t price = Collectible::GetTotalCrownValue(missing);
    // One missing good uses the text id as it stands. Two or more use the id with "_2", whose text
    // takes a second icon.
    const std::string body = missing.size() == 1
                                 ? MiscMessageMgr::GetWithLoc(id, icon(missing[0].first), recipe.GetDisplayName(),
                                                              price, icon(TagEnum::GEMS))
                                 : MiscMessageMgr::GetWithLoc(id + "_2", icon(missing[0].first), icon(missing[1].first),
                                                              recipe.GetDisplayName(), price, icon(TagEnum::GEMS));
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_goods_insufficient"), body,
                           [tradeIn = *this] { tradeIn.BuyThroughGoods(); });
}

// The trade starts over with the goods in hand, so crowns that the recipe itself costs are checked and confirmed.
void RecipeTradeIn::BuyThroughGoods() const {
    // The missing goods are worked out again here and not taken from the popup, as the stock may
    // have changed while it was open. A failed purchase ends the trade.
    if (!Trade() || !Collectible::BuyWithCrowns(Trade()->GetMissingComponents(recipeName), *building, recipeName))
        return;
    Begin();
    // Comes after Begin, so a trade that starts without a question has already run when the
    // batches are flushed. One that waits for the crown question hasn't.
    ServerHVMREST::FlushAllBatches(BatchType::CHANGE);
}

// The windows of mercenaries and coalitions stay open; a blessing needs the city to be placed in.
void RecipeTradeIn::CreateRecipe() const {
    if (!Trade()) return;
    const bool isCamp = building->HasTag(TagEnum::mercenary_camp);
    if (!isCamp && !building->HasTag(TagEnum::embassy)) {
        WinMgr::HideTradeWin();
        WinMgr::HideTrainNavWin();
    }
    Trade()->StartRecipeDelivery(recipeName, false, isTempleBattlePrep);
    if (isCamp) building->pm->InvalidateRetrainMercenaries();
    // Saving follows the start of the delivery, so that the saved model and the refreshed displays
    // show the state after the trade.
    Main::SavePlayerModel();
    Collectible::RefreshDisplays();
}

}  // namespace game
