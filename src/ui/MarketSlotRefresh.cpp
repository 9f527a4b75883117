/*
 * Works out what a market card shows and whether it can be tapped, anew on each UpdateUI. The
 * figures come first: citizens, stock and price are refreshed, then IsAvailable decides on
 * m_enabled, and only then are the captions written, because they read these fields. Many values
 * have two places, a plain label and one for a reduced value, and the Show methods choose between
 * them. Packages and treaties come after the general captions and write over some of the same
 * labels with their own meaning.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "config/TagQuery.h"
#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "liveops/PurchaseMgr.h"
#include "liveops/TreasurePasses.h"
#include "player/PlayerModel.h"
#include "progression/RailsMgr.h"
#include "ui/MarketSlotController.h"
#include "ui/UIMarkup.h"
#include "ui/UtilWidgets.h"
#include "world/Age.h"
#include "world/BuyoutCalculator.h"
#include "world/CitizenManager.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"
#include "world/MarketItemConfig.h"
#include "world/PeaceTreatyConfig.h"
#include "world/PurchasedResourceHelper.h"
#include "world/UtilInventoryBuildings.h"
#include "world/UtilItemKinds.h"
#include "world/UtilUnlocks.h"
#include "world/UtilUpgradeCosts.h"

// What a card shows: everything follows from the player's state at the moment.
namespace game {

namespace {

std::string AmountAndIcon(int64_t amount, TagEnum resource) {
    return NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource);
}

std::string InErrorColor(const std::string& text) {
    return std::string(UIMarkup::errorColor) + text + std::string(UIMarkup::endMarkup);
}

std::string WithLock(const std::string& text) {
    return "[lock]" + text;
}

int TotalOf(TagEnum stat) {
    // Without a player each stat counts as 0, so the callers needn't test for one.
    return Main::pm() ? Main::pm()->GetTotalStat(stat) : 0;
}

void SetTexts(std::initializer_list<engine::Label*> labels, const std::string& text) {
    // Labels may be null, since not every card has those for discounts.
    for (engine::Label* label : labels)
        if (label) label->SetText(text);
}

}  // namespace

void MarketSlotController::UpdateUI() {
    // Without a configuration or a player the card stays as it was.
    if (!marketItemConfig || !Main::pm()) return;
    ShowDescription(m_isFlipped);
    RefreshCitizens();
    const Stock stock = CountStock();
    // The price must be known before IsAvailable runs, because a package that fills a resource is
    // unavailable at a cost of 0.
    RefreshPrice(stock);
    SetEnabled(IsAvailable(stock));  // captions depend on it
    const bool inInventory = Util::IsBuildingInInventory(m_type);
    ShowPrice(inInventory);
    ShowTime(stock, inInventory);
    ShowLimit(stock);
    ShowCitizens(inInventory);
    // These come after ShowTime, ShowLimit and ShowCitizens, whose labels they reuse. Run earlier,
    // their texts would be written over.
    if (IsResourcePackage()) ShowPackage();
    if (IsTreaty()) ShowTreaty();
    if (IsOfferWall()) ToggleNoOfferText();
    if (IsWatchVideo()) ToggleNoVideosText();
    CheckForSale();
    UpdateBestValueLabel();
    UpdateEventButton();

    // A wonder's card goes with the age whose wonder has been built, the gold mine's comes with its technology.
    const EntityController* standing = IsWonder() ? TagQuery::First(m_type).Get() : nullptr;
    // If a wonder of this type stands, its card goes only while that wonder is upgrading; if none
    // stands, the card goes when the age already has its wonder. This only hides the card, it
    // never shows it again.
    if (IsWonder() && (standing ? standing->IsUpgrading()
                                : HasWonderBeenBuiltForAge(Util::GetAgeRequirement(m_type, stock.modifier, true))))
        Object().SetActive(false);
    if (marketItemConfig->techPreReq == TagEnum::TECH_PURCHASE_GOLDMINE)
        Object().SetActive(TotalOf(TagEnum::TECH_PURCHASE_GOLDMINE) >= 1);
}

void MarketSlotController::RefreshCitizens() {
    if (!m_marketItem || !m_marketItem->marketDataHelperConfig) return;
    const int discount = Util::GetCitizenDiscount(m_type);
    // The discount lowers both figures, so a difference between them comes from the override
    // alone. With 6 required, an override of 3 and a discount of 2, they become 4 and 1; a
    // discount of 7 would leave both at 0.
    m_originalNumCitizensRequired = std::max(0, m_marketItem->GetNumRequiredCitizens() - discount);
    m_numCitizensRequired = std::max(0, m_marketItem->GetOverrideNumCitizens() - discount);
}

// Settles the price in steps, where a later one replaces an earlier one: the market's reduced
// cost, then the ramping cost, then the cost in crowns of filling a resource.
void MarketSlotController::RefreshPrice(const Stock& stock) {
    if (m_marketItem && m_marketItem->HasMarketReductionCost()) m_costAmount = m_marketItem->GetMarketCostAmount();
    if (!marketItemConfig->rampingCosts.empty()) {
        // The price is that of the next piece: with 2 counted, it is the cost of the third. The
        // currency may change from step to step as well.
        const DeltaConfig next = MarketItemConfig::GetRampingCost(m_type, stock.number + 1);
        m_costType = next.tag;
        m_costAmount = next.GetAmount();
    }
    if (m_fillResourceKey == TagEnum::NULL_TAG) return;
    // A variable package keeps the amount it was given; for others it is worked out from the
    // resource and the percentage to fill.
    if (!Util::IsVariablePackage(m_type))
        m_resourceAmount = PurchasedResourceHelper::GetFillAmount(m_fillResourceKey, m_fillResourcePercent);
    // With nothing to fill the cost is 0, and IsAvailable takes that as a reason to disable the
    // card.
    m_costAmount =
        m_resourceAmount > 0 ? BuyoutCalculator::ConvertResourcesToGems(m_resourceAmount, m_fillResourceKey) : 0;
}

bool MarketSlotController::IsAvailable(const Stock& stock) const {
    // The order matters: kinds with rules of their own answer first, so that the tests for
    // technology and stock below don't apply to them. A treaty stays available even during its
    // cooldown.
    if (IsTreaty()) return true;
    if (IsOfferWall()) return CheckOfferWallRequirements();
    if (IsWatchVideo()) return CheckWatchVideoRequirements();
    if (m_category == "treasure" && Main::pm()->GetAge() <= 1) return false;
    if (m_costType == TagEnum::CASH && GlobalVars::purchasingUnavailable) return false;
    // Packages don't stand in the city: there is no limit to them.
    if (IsResourcePackage()) return m_fillResourceKey == TagEnum::NULL_TAG || m_costAmount > 0;
    const TagEnum tech = marketItemConfig->techPreReq;
    if (tech != TagEnum::NULL_TAG && TotalOf(tech) < 1) return false;
    // A wonder's card may be full and still be available, because a tap on it then leads to
    // replacing the wonder.
    return stock.max > 0 && marketItemConfig->IsBuildingRequirementMet() && (IsWonder() || !stock.IsFull());
}

// --- price

std::string MarketSlotController::CashCaption() const {
    const int storeId = m_marketItem ? m_marketItem->GetStoreId() : -1;
    const PurchaseMgr::ItemDescription* item = storeId == -1 ? nullptr : PurchaseMgr::GetItemDescription(storeId);
    // The store's own text comes first, as it is already formatted for the player.
    if (item && !item->formattedPrice.empty()) return item->formattedPrice;
    // The fallback takes the amount as cents. 1205 leaves the single digit 5, which gets a zero in
    // front and gives $12.05; 499 gives $4.99.
    const std::string cents = std::to_string(m_costAmount % 100);
    return "$" + NumericFormatter::ToDelimitedString(m_costAmount / 100) + (cents.size() < 2 ? ".0" : ".") + cents;
}

// None while a wonder of its age stands elsewhere.
std::string MarketSlotController::GetCostLabelForWonder() const {
    if (!HasWonderBeenBuiltForAge(Util::GetAgeRequirement(m_type, 0, true)))
        return MiscMessageMgr::GetWithLoc("market_wonder_place");
    const EntityController* wonder = TagQuery::First(m_type).Get();
    if (!wonder) return {};
    // The wonder of this card stands: once it is constructed the caption speaks of replacing,
    // before that of changing.
    return MiscMessageMgr::GetWithLoc(wonder->IsConstructed() ? "wonder_replace_action" : "wonder_change_action");
}

// The first case that fits gives the caption, so a wonder never shows an amount while its card is
// enabled, and a building in the inventory shows the button text instead of its price.
std::string MarketSlotController::PriceCaption(bool inInventory) const {
    if (m_enabled && IsWonder()) return GetCostLabelForWonder();
    if (IsOfferWall()) return MiscMessageMgr::GetWithLoc("offer_wall_label");
    if (IsWatchVideo())
        return MiscMessageMgr::GetWithLoc("video_ad_remaining", PlayerModel::GetRemainingDailyVideoCount());
    if (m_enabled && inInventory) return MiscMessageMgr::GetWithLoc("inventory_button");
    if (m_enabled && IsTreasurePass())
        return Util::GetNumUnpurchasedTreasurePasses() > 0 ? MiscMessageMgr::GetWithLoc("treasure_pass_open_dock") : "";
    if (m_costType == TagEnum::CASH) return CashCaption();
    const std::string amount = NumericFormatter::ToDelimitedString(m_costAmount);
    // Only an enabled card marks the amount as too high for the player, and only the number is
    // colored, not the icon.
    const bool isShort = m_enabled && TotalOf(m_costType) < m_costAmount;
    return (isShort ? InErrorColor(amount) : amount) + UIMarkup::GetResourceTextIcon(m_costType);
}

void MarketSlotController::ShowPrice(bool inInventory) {
    const std::string caption = PriceCaption(inInventory);
    SetTexts({costLabel, costDiscountLabel}, caption);
    const int discount = GetPercentDiscount();
    if (percentOffLabel)
        percentOffLabel->SetText(MiscMessageMgr::GetWithLoc("sale_event_discount_label", discount) + " " +
                                 UIMarkup::GetResourceTextIcon(m_costType));
    // Both labels hold the same caption, but only one is shown: the plain one, or the one for
    // discounts if the card has a discount panel and the reduction is at least 1 percent.
    const bool isReduced = discountWin && discount >= 1;
    costLabel->Object().SetActive(m_enabled && !isReduced);
    Util::SetActive(costDiscount.Get(), m_enabled && isReduced);
}

int MarketSlotController::GetPercentDiscount() const {
    if (!GlobalVars::TimeCitizenConfigEnabled) return 0;
    // With ramping costs the discount belongs to the next piece, like the price in RefreshPrice.
    if (MarketItemConfig::HasRampingCosts(m_type))
        return MarketItemConfig::GetRampingCost(m_type, GetNumberOnWorld(m_type, 0, 0) + 1).GetAmountPercentDiscount();
    return m_marketItem ? m_marketItem->GetPercentDiscount() : 0;
}

int MarketSlotController::GetPercentFaster() const {
    const int percent = m_marketItem ? m_marketItem->GetPercentFaster() : 0;
    // A percentage set in the market item wins; the ramping scale is asked only if there is none.
    if (percent > 0 || !MarketItemConfig::HasRampingBuildTimes(m_type)) return percent;
    const double scale = MarketItemConfig::GetRampingTimeScale(m_type, GetNumberOnWorld(m_type, 0, 0));
    // The fraction is cut off: a scale of 1.255 gives 25. A scale below 1 gives a negative number,
    // which the callers treat as not faster.
    return engine::RoundTowardZero((scale - 1) * 100);
}

// --- time, citizens and how many there may be

void MarketSlotController::ShowTime(const Stock& stock, bool inInventory) {
    if (!marketItemConfig->rampingTimes.empty())
        m_buildTime = static_cast<float>(MarketItemConfig::GetRampingBuildTime(m_type, stock.number + 1));
    // A building from the inventory is shown with no build time.
    const std::string time = inInventory ? "0" : UIMarkup::GetTimeString(m_buildTime);
    timeLabel->SetText(std::string(UIMarkup::timeIcon) + time);
    if (timeDiscountLabel) timeDiscountLabel->SetText(time);
    const bool isFaster = discountWin && GetPercentFaster() >= 1;
    // Wonders and treasures show no plain time. Where the build is faster, the time moves to the
    // discount label.
    timeLabel->Object().SetActive(m_enabled && !IsWonder() && !IsTreasure() && !isFaster);
    Util::SetActive(timeDiscount.Get(), m_enabled && isFaster);
}

std::string MarketSlotController::CitizenCaption(bool inInventory) const {
    const std::string icon(UIMarkup::buildersIcon);
    // The inventory is tested first, then the bonus: a building that brings citizens shows them
    // with a plus sign instead of what it needs.
    if (m_enabled && inInventory) return "0" + icon;
    if (m_enabled && m_numCitizensBonus >= 1) return "+" + std::to_string(m_numCitizensBonus) + icon;
    const std::string number = std::to_string(m_numCitizensRequired);
    // Too few free citizens turn the number to the error color: 3 needed with 2 free is marked.
    // While the rails are enabled it never is.
    const bool isShort =
        m_enabled && CitizenManager::GetNumCitizensAvailable() < m_numCitizensRequired && !RailsMgr::IsEnabled();
    return (isShort ? InErrorColor(number) : number) + icon;
}

void MarketSlotController::ShowCitizens(bool inInventory) {
    citizenLabel->SetText(CitizenCaption(inInventory));
    SetTexts({citizenDiscountLabel}, NumericFormatter::ToDelimitedString(m_numCitizensRequired));
    SetTexts({originalCitizenLabel}, NumericFormatter::ToDelimitedString(m_originalNumCitizensRequired));
    const bool needsCitizens =
        m_enabled && (m_numCitizensBonus >= 1 || (!IsWonder() && !IsTreasure() && !IsResourcePackage()));
    // Compares the two figures from RefreshCitizens, so a discount that lowers both alike doesn't
    // count as a reduction here.
    const bool isReduced = discountWin && m_numCitizensRequired != m_originalNumCitizensRequired;
    citizenLabel->Object().SetActive(needsCitizens && !isReduced);
    Util::SetActive(citizenDiscount.Get(), needsCitizens && isReduced);
    // The panel appears as soon as one of the three is better than usual: citizens, price or build
    // time.
    Util::SetActive(discountWin.Get(), m_enabled && (isReduced || GetPercentDiscount() > 0 || GetPercentFaster() > 0));
}

void MarketSlotController::ShowLimit(const Stock& stock) {
    const bool isMet = marketItemConfig->IsBuildingRequirementMet();
    unlockMoreLabel->SetText(UnlockCaption(stock));
    std::string limit;
    // A maximum below 1 means the player can't have one yet, so the age that is needed stands
    // behind a lock in place of the numbers. This comes before the wonder's case, so a locked
    // wonder shows the lock too.
    if (stock.max < 1)
        limit = WithLock(Age::GetAgeName(Util::GetAgeRequirement(m_type, -stock.countModifier, false)));
    else if (IsWonder())
        limit = Age::GetAgeName(Util::GetAgeRequirement(m_type, stock.modifier, true));
    else if (!isMet)
        limit = WithLock(MiscMessageMgr::GetWithLoc("global_market_item_locked"));
    else
        limit = std::to_string(stock.number) + "\\" + std::to_string(stock.max);
    limitLabel->SetText(limit);
    limitLabel->Object().SetActive(!IsTreasurePass() && !IsOfferWall() && !IsWatchVideo() &&
                                   m_costType != TagEnum::CASH);
}

// Names the nearest obstacle, in order: the age for treasures, the building that is required, and
// then, if the stock is full, the age or the technology that allows more. If neither exists, the
// text says that the limit is reached.
std::string MarketSlotController::UnlockCaption(const Stock& stock) const {
    if (m_category == "treasure" && Main::pm()->GetAge() <= 1)
        return MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(2));
    if (IsWonder() || IsResourcePackage() || stock.max < 1) return {};
    if (!marketItemConfig->IsBuildingRequirementMet()) {
        const EntityConfig* needed = EntityConfig::Get(marketItemConfig->buildingPreReq);
        return MiscMessageMgr::GetWithLoc("global_market_requirement",
                                          needed ? needed->GetDisplayName() : std::string());
    }
    // Below the limit there is nothing to unlock, except for items that hang on the capstone
    // technology.
    if (!stock.IsFull()) return marketItemConfig->techPreReq == CAPSTONE_TECH ? CapstoneRequirement() : std::string();
    const int age = Util::GetAgeRequirement(m_type, stock.modifier, IsWonder());
    // A negative age means that no age raises the limit, so the technology is asked for next.
    if (age >= 0) return MiscMessageMgr::GetWithLoc("market_treaty_display_unlock_more", Age::GetAgeName(age));
    const std::string tech = Util::GetTechRequirement(m_type, stock.modifier);
    return tech.empty() ? MiscMessageMgr::GetWithLoc("global_object_limit")
                        : MiscMessageMgr::GetWithLoc("market_unlock_at_library", tech);
}

// --- packages and treaties

void MarketSlotController::ShowPackage() {
    const bool isFill = m_fillResourceKey != TagEnum::NULL_TAG;
    const int amount = isFill ? m_resourceAmount : m_marketItem->GetResourceAmount();
    const TagEnum resource = isFill ? m_fillResourceKey : m_marketItem->GetResourceKey();
    timeLabel->SetText("+" + AmountAndIcon(amount, resource));
    timeLabel->Object().SetActive(amount > 0);
    limitLabel->SetText(amount > 0 ? std::string() : MiscMessageMgr::GetWithLoc("market_storage_full"));
}

double MarketSlotController::TreatyCooldownLeft() const {
    const PeaceTreatyConfig* treaty = PeaceTreatyConfig::Get(m_type);
    const int start = TotalOf(Tag::GetTagFromString(m_name + "_cooldown_start"));
    // A start at 1000 with a cooldown of 600 leaves 400 at the time 1200. Zero or less means that
    // the cooldown is over. Without a player the start counts as 0.
    return treaty ? treaty->cooldown + start - Main::getTime() : 0;
}

void MarketSlotController::ShowTreaty() {
    const PeaceTreatyConfig* treaty = PeaceTreatyConfig::Get(m_type);
    titleLabel->SetText(MiscMessageMgr::GetWithLoc("market_treaty_name_display"));
    // The labels change their meaning for treaties: the title is the same for all of them, and the
    // treaty's own name goes where other cards show the limit.
    limitLabel->SetText(m_displayName);
    if (cooldownLabel) cooldownLabel->SetText(MiscMessageMgr::GetWithLoc("market_treaty_on_cooldown"));
    const double left = TreatyCooldownLeft();
    // While the cooldown runs, the time left is shown in the error color; otherwise the full
    // length appears as plain information, or 0 without a configuration.
    citizenLabel->SetText(left > 0 ? InErrorColor(UIMarkup::GetTimeString(left))
                                   : UIMarkup::GetTimeString(treaty ? treaty->cooldown : 0));
    // ShowCitizens may have hidden this label, so it is turned on again for the cooldown.
    citizenLabel->Object().SetActive(true);
    timeLabel->Object().SetActive(false);
}

}  // namespace game
