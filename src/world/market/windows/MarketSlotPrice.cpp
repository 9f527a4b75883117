/*
 * Works out what a card costs at present and writes it on the button. RefreshPrice stores resource
 * and amount in m_costType and m_costAmount, and the captions, IsTooDear and the availability
 * check in UpdateUI rely on them. ShowPrice comes later, once m_enabled is settled, and chooses
 * between the plain and the discount label.
 */
#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/passes/TreasurePasses.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/PurchasedResourceHelper.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilUnlocks.h"

// A card's current price and button text.
namespace game {

void MarketSlotController::RefreshPrice(const Stock& stock) {
    // The card's present resource and amount go in, and the result replaces them.
    const auto price = MarketRules::GetPrice(*marketItemConfig, m_marketItem.get(), {m_costType, m_costAmount}, stock);
    m_costType = price.resource;
    m_costAmount = price.amount;
    if (m_fillResourceKey == TagEnum::NULL_TAG) return;
    // A variable package keeps the amount it already has; for the others it is worked out anew
    // from the fill percentage.
    if (!Util::IsVariablePackage(m_type))
        m_resourceAmount = PurchasedResourceHelper::GetFillAmount(m_fillResourceKey, m_fillResourcePercent);
    // The price follows from the amount to be filled and replaces the one from GetPrice. Nothing
    // to fill gives 0, which IsAvailable takes as a reason to disable the card.
    m_costAmount =
        m_resourceAmount > 0 ? BuyoutCalculator::ConvertResourcesToGems(m_resourceAmount, m_fillResourceKey) : 0;
}

std::string MarketSlotController::CashCaption() const {
    const int storeId = m_marketItem ? m_marketItem->GetStoreId() : -1;
    // Without a price from the store, m_costAmount is formatted as cents.
    return CashPurchase::GetPrice(storeId, m_costAmount).value_or(CashPurchase::FormatCents(m_costAmount));
}

// Empty if the city has another wonder of the same age.
std::string MarketSlotController::GetCostLabelForWonder() const {
    if (!MarketRules::HasWonderBeenBuiltForAge(Util::GetAgeRequirement(m_type, 0, true)))
        return MiscMessageMgr::GetWithLoc("market_wonder_place");
    // The wonder of this age has been built. Only if it is of this card's type can it be found
    // here and exchanged.
    const EntityController* wonder = TagQuery::First(m_type).Get();
    if (!wonder) return {};
    return MiscMessageMgr::GetWithLoc(wonder->IsConstructed() ? "wonder_replace_action" : "wonder_change_action");
}

bool MarketSlotController::IsTooDear() const {
    // Owning exactly the price is enough: 100 against a cost of 100 is not too dear. A disabled
    // card never counts as too dear, so its price stays uncoloured.
    return m_enabled && m_costType != TagEnum::CASH && Main::pm()->GetTotalStat(m_costType) < m_costAmount;
}

std::string MarketSlotController::PriceCaption(bool inInventory) const {
    // The order matters: cards with a text of their own come before the price. A disabled wonder
    // falls through and shows its cost.
    if (m_enabled && IsWonder()) return GetCostLabelForWonder();
    if (IsOfferWall()) return MiscMessageMgr::GetWithLoc("offer_wall_label");
    if (IsWatchVideo())
        return MiscMessageMgr::GetWithLoc("video_ad_remaining", PlayerModel::GetRemainingDailyVideoCount());
    if (m_enabled && inInventory) return MiscMessageMgr::GetWithLoc("inventory_button");
    if (m_enabled && IsTreasurePass())
        return Util::GetNumUnpurchasedTreasurePasses() > 0 ? MiscMessageMgr::GetWithLoc("treasure_pass_open_dock") : "";
    if (m_costType == TagEnum::CASH) return CashCaption();
    const std::string amount = NumericFormatter::ToDelimitedString(m_costAmount);
    return (IsTooDear() ? Extensions::Colorized(amount, UIMarkup::errorColor) : amount) +
           UIMarkup::GetResourceTextIcon(m_costType);
}

void MarketSlotController::ShowPrice(bool inInventory) {
    const std::string caption = PriceCaption(inInventory);
    costLabel->SetText(caption);
    Extensions::TrySetText(costDiscountLabel, caption);
    constexpr engine::Color DARK{0.42f, 0.4f, 0.42f, 1};  // red is hard to read on green
    // A building from the inventory shows no price, so its button stays bright even if the player
    // couldn't pay.
    buttonSprite->SetColor(IsTooDear() && !inInventory ? DARK : engine::Color{});
    const int discount = GetPercentDiscount();
    if (percentOffLabel)
        percentOffLabel->SetText(MiscMessageMgr::GetWithLoc("sale_event_discount_label", discount) + " " +
                                 UIMarkup::GetResourceTextIcon(m_costType));
    // Both labels carry the same caption, and an enabled card shows just one of them. Without
    // discountWin it is always the plain one.
    const bool isReduced = discountWin && discount >= 1;
    costLabel->Object().SetActive(m_enabled && !isReduced);
    Util::SetActive(costDiscount.Get(), m_enabled && isReduced);
}

int MarketSlotController::GetPercentDiscount() const {
    if (!GlobalVars::TimeCitizenConfigEnabled) return 0;
    // Ramping costs depend on the piece about to be bought: with 2 in the city, the discount of
    // the 3rd is asked for.
    if (MarketItemConfig::HasRampingCosts(m_type))
        return MarketItemConfig::GetRampingCost(m_type, MarketRules::GetNumberOnWorld(m_type) + 1)
            .GetAmountPercentDiscount();
    return m_marketItem ? m_marketItem->GetPercentDiscount() : 0;
}

}  // namespace game
