/*
 * Brings a card up to date with the player's age, stock, citizens and inventory. UpdateUI drives
 * it all: it first works out citizens, stock and price, then decides whether the card is enabled,
 * and only then writes the captions, which depend on that. Packages and treaties reuse the
 * ordinary labels, so their methods run after the general ones and overwrite them. The sale and
 * the badges come after that.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UtilUpgradeCosts.h"

// Refreshes a card from the player's current state.
namespace game {

namespace {

std::string WithLock(const std::string& text) {
    return "[lock]" + text;
}

}  // namespace

void MarketSlotController::UpdateUI() {
    // The methods called below use the player without asking again, so this check has to stay in
    // front of them.
    if (!marketItemConfig || !Main::pm()) return;
    ShowDescription(m_isFlipped);
    RefreshCitizens();
    // Counted once and handed on, so that price, availability and limit caption agree with each
    // other.
    const Stock stock = MarketRules::CountStock(m_type);
    // Must come before IsAvailable, which reads the cost type and, for fill packages, the amount.
    RefreshPrice(stock);
    SetEnabled(IsAvailable(stock));  // captions depend on it
    const bool inInventory = Util::IsBuildingInInventory(m_type);
    ShowPrice(inInventory);
    ShowTime(inInventory);
    ShowLimit(stock);
    ShowCitizens(inInventory);
    // From here on, special cards overwrite texts and visibility that ShowTime, ShowLimit and
    // ShowCitizens have just set. Moved further up, their changes would be lost.
    if (IsResourcePackage()) ShowPackage();
    if (IsTreaty()) ShowTreaty();
    if (IsOfferWall()) ToggleNoOfferText();
    if (IsWatchVideo()) ToggleNoVideosText();
    // Needs the amount from ShowPackage already in timeLabel, and has to set m_isOnSale before the
    // ribbon is chosen.
    CheckForSale();
    UpdateBestValueLabel();
    UpdateEventButton();

    // A wonder's card goes with the age whose wonder has been built, the gold mine's comes with its technology.
    const EntityController* standing = IsWonder() ? TagQuery::First(m_type).Get() : nullptr;
    // A standing wonder of this type keeps its card, as it may be exchanged, and loses it only
    // while upgrading. If none stands, the card goes once the age has its wonder.
    if (IsWonder() && (standing ? standing->IsUpgrading()
                                : MarketRules::HasWonderBeenBuiltForAge(Util::GetAgeRequirement(m_type, 0, true))))
        Object().SetActive(false);
    if (marketItemConfig->techPreReq == TagEnum::TECH_PURCHASE_GOLDMINE)
        Object().SetActive(Main::pm()->GetTotalStat(TagEnum::TECH_PURCHASE_GOLDMINE) >= 1);
}

// Keeps two numbers, which ShowCitizens compares to detect a reduction. With 10 required, an
// override of 6 and a discount of 2, the original is 8 and the current one 4. A discount above the
// requirement gives 0, not a negative number. With the time and citizen settings off, both are
// equal and no reduction shows.
void MarketSlotController::RefreshCitizens() {
    if (!m_marketItem || !m_marketItem->marketDataHelperConfig) return;
    const int discount = Util::GetCitizenDiscount(m_type);
    m_originalNumCitizensRequired = std::max(0, m_marketItem->GetNumRequiredCitizens() - discount);
    // As many as the job will take.
    m_numCitizensRequired = GlobalVars::TimeCitizenConfigEnabled
                                ? std::max(0, m_marketItem->GetOverrideNumCitizens() - discount)
                                : m_originalNumCitizensRequired;
}

// The order decides: a treaty is available even during its cooldown, which ShowTreaty merely
// displays, and the offer wall and videos have checks of their own that ignore age, stock and
// price.
bool MarketSlotController::IsAvailable(const Stock& stock) const {
    if (IsTreaty()) return true;
    if (IsOfferWall()) return CheckOfferWallRequirements();
    if (IsWatchVideo()) return CheckWatchVideoRequirements();
    if (m_category == "treasure" && Main::pm()->GetAge() <= 1) return false;
    if (m_costType == TagEnum::CASH && GlobalVars::purchasingUnavailable) return false;
    // Packages don't stand in the city: there is no limit to them.
    if (IsResourcePackage()) return m_fillResourceKey == TagEnum::NULL_TAG || m_costAmount > 0;
    // A maximum of 0 means that nothing of this kind may be built yet. A wonder stays enabled at
    // its limit, because TryWonder can offer to exchange it.
    return stock.max > 0 && MarketRules::IsUnlocked(*marketItemConfig) && (IsWonder() || !stock.IsFull());
}

int MarketSlotController::GetPercentFaster() const {
    const int percent = m_marketItem ? m_marketItem->GetPercentFaster() : 0;
    // A percentage set for the item itself takes precedence over the ramp.
    if (percent > 0 || !MarketItemConfig::HasRampingBuildTimes(m_type)) return percent;
    const double scale = MarketItemConfig::GetRampingTimeScale(m_type, MarketRules::GetNumberOnWorld(m_type));
    // A scale of 1.25 gives 25 percent, and 1.259 gives 25 as well, as fractions are dropped. A
    // scale below 1 gives a negative number, which the callers treat as no gain.
    return engine::RoundTowardZero((scale - 1) * 100);
}

// --- time, citizens and how many there may be

void MarketSlotController::ShowTime(bool inInventory) {
    const float seconds = m_marketItem ? MarketRules::GetBuildTime(*m_marketItem) : 0;
    const std::string time = std::string(UIMarkup::timeIcon) + (inInventory ? "0" : UIMarkup::GetTimeString(seconds));
    timeLabel->SetText(time);
    if (timeDiscountLabel) timeDiscountLabel->SetText(time);
    const bool isFaster = discountWin && GetPercentFaster() >= 1;
    // Only the first word on timeLabel: ShowPackage and ShowTreaty set its visibility again.
    timeLabel->Object().SetActive(m_enabled && !IsWonder() && !IsTreasure() && !isFaster);
    Util::SetActive(timeDiscount.Get(), m_enabled && isFaster);
}

std::string MarketSlotController::CitizenCaption(bool inInventory) const {
    const std::string icon(UIMarkup::buildersIcon);
    // A building from the inventory needs no citizens, and a card that brings citizens shows the
    // gain with a plus instead of a requirement.
    if (m_enabled && inInventory) return "0" + icon;
    if (m_enabled && m_numCitizensBonus >= 1) return "+" + std::to_string(m_numCitizensBonus) + icon;
    const std::string number = std::to_string(m_numCitizensRequired);
    // With 3 citizens free and 4 required, the number turns red. While the rails are enabled it
    // stays plain.
    const bool isShort =
        m_enabled && CitizenManager::GetNumCitizensAvailable() < m_numCitizensRequired && !RailsMgr::IsEnabled();
    return (isShort ? Extensions::Colorized(number, UIMarkup::errorColor) : number) + icon;
}

void MarketSlotController::ShowCitizens(bool inInventory) {
    citizenLabel->SetText(CitizenCaption(inInventory));
    Extensions::TrySetText(citizenDiscountLabel, citizenLabel->Text());
    Extensions::TrySetText(originalCitizenLabel, "(" + std::to_string(m_originalNumCitizensRequired) + ")");
    // A bonus is shown on any kind of enabled card; a requirement isn't shown for wonders,
    // treasures and packages.
    const bool needsCitizens =
        m_enabled && (m_numCitizensBonus >= 1 || (!IsWonder() && !IsTreasure() && !IsResourcePackage()));
    const bool isReduced = discountWin && m_numCitizensRequired != m_originalNumCitizensRequired;
    citizenLabel->Object().SetActive(needsCitizens && !isReduced);
    Util::SetActive(citizenDiscount.Get(), needsCitizens && isReduced);
    // One reduction among citizens, price and time is enough to open the discount display.
    Util::SetActive(discountWin.Get(), m_enabled && (isReduced || GetPercentDiscount() > 0 || GetPercentFaster() > 0));
}

void MarketSlotController::ShowLimit(const Stock& stock) {
    unlockMoreLabel->SetText(UnlockCaption(stock));
    limitLabel->SetText(LimitCaption(stock));
    limitLabel->Object().SetActive(!IsTreasurePass() && !IsOfferWall() && !IsWatchVideo() &&
                                   m_costType != TagEnum::CASH);
}

std::string MarketSlotController::LimitCaption(const Stock& stock) const {
    // Left empty when nothing may be built yet, as UnlockCaption then names the age.
    if (IsResourcePackage() || stock.max < 1) return {};
    // Wonders are limited to one for each age, so the age says more than a count.
    if (IsWonder()) return Age::GetAgeName(Util::GetAgeRequirement(m_type, 0, true));
    if (!marketItemConfig->IsBuildingRequirementMet())
        return WithLock(MiscMessageMgr::GetWithLoc("global_market_item_locked"));
    // With 2 of 3 built this reads 2\3.
    return std::to_string(stock.number) + "\\" + std::to_string(stock.max);
}

// The caption that replaces the button if the item can't be bought.
std::string MarketSlotController::UnlockCaption(const Stock& stock) const {
    // The same condition as in IsAvailable; the two must change together, or a disabled card would
    // give the wrong reason.
    if (m_category == "treasure" && Main::pm()->GetAge() <= 1)
        return MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(2));
    // Only fill packages can be refused for lack of room: their cost is 0 when there is nothing to
    // fill.
    if (IsResourcePackage())
        return m_fillResourceKey == TagEnum::NULL_TAG ? "" : MiscMessageMgr::GetWithLoc("market_storage_full");
    if (IsOfferWall() || IsWatchVideo()) return {};  // they have a label of their own
    if (stock.max < 1)
        return WithLock(Age::GetAgeName(Util::GetAgeRequirement(m_type, -Util::GetNumCountedApart(m_type), false)));
    if (IsWonder()) return {};
    if (!marketItemConfig->IsBuildingRequirementMet()) {
        const EntityConfig* needed = EntityConfig::Get(marketItemConfig->buildingPreReq);
        return MiscMessageMgr::GetWithLoc("global_market_requirement",
                                          needed ? needed->GetDisplayName() : std::string());
    }
    // Below the limit and with the building requirement met, the capstone technology is the one
    // obstacle that still gets a text.
    if (!stock.IsFull())
        return marketItemConfig->techPreReq == CAPSTONE_TECH ? MarketRules::CapstoneRequirement() : std::string();
    // From here on the limit has been reached. The caption names the age that raises it, else the
    // technology, and if there is neither, says that the limit is final.
    const int age = Util::GetAgeRequirement(m_type, 0, false);
    if (age >= 0) return MiscMessageMgr::GetWithLoc("market_treaty_display_unlock_more", Age::GetAgeName(age));
    const std::string tech = Util::GetTechRequirement(m_type, 0);
    return tech.empty() ? MiscMessageMgr::GetWithLoc("global_object_limit")
                        : MiscMessageMgr::GetWithLoc("market_unlock_at_library", tech);
}

// --- packages and treaties

std::string MarketSlotController::TreatyLengthText(const PeaceTreatyConfig& treaty) {
    return UIMarkup::GetTimeString(treaty.GetTreatyLength(*Main::pm(), true));
}

void MarketSlotController::ShowPackage() {
    const bool isFill = m_fillResourceKey != TagEnum::NULL_TAG;
    // RefreshPrice has already worked out the fill amount; other packages have a fixed one in
    // their configuration.
    const int amount = isFill ? m_resourceAmount : m_marketItem->GetResourceAmount();
    const TagEnum resource = isFill ? m_fillResourceKey : m_marketItem->GetResourceKey();
    timeLabel->SetText("+" + Util::AmountWithIcon(amount, resource));
    // Shows the amount even on a disabled card, where ShowTime has hidden the label. A full
    // storage leaves 0 and hides it.
    timeLabel->Object().SetActive(amount > 0);
}

// Puts the labels to other uses: the title gets a general text, limitLabel the treaty's name, and
// citizenLabel the remaining cooldown or else the treaty's length.
void MarketSlotController::ShowTreaty() {
    const PeaceTreatyConfig* treaty = PeaceTreatyConfig::Get(m_type);
    titleLabel->SetText(MiscMessageMgr::GetWithLoc("market_treaty_name_display"));
    limitLabel->SetText(m_displayName);
    const double left = MarketRules::TreatyCooldownLeft(m_type);
    Extensions::TrySetText(cooldownLabel, MiscMessageMgr::GetWithLoc("market_treaty_again"));
    Util::SetActive(cooldownLabel.Get(), left > 0);
    // A running cooldown comes first, in red. The length appears only when the treaty can be
    // bought again, and the text is empty if no configuration is found.
    citizenLabel->SetText(left > 0 ? Extensions::Colorized(UIMarkup::GetTimeString(left), UIMarkup::errorColor)
                          : treaty ? MiscMessageMgr::GetWithLoc("market_treaty_length", TreatyLengthText(*treaty))
                                   : std::string());
    // Overrides ShowCitizens and ShowTime, whose rules would hide the one label or show the other.
    citizenLabel->Object().SetActive(true);
    timeLabel->Object().SetActive(false);
}

}  // namespace game
