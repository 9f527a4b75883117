/*
 * Turns a kind's name into a card with its texts and its price. init looks up the two configs, and
 * InitKind then picks the set-up by purchase type; the cost fields filled there are what the
 * checks and the purchase read later. AddCopy makes further cards from an existing one and runs
 * init on them. The last part works out the badge that compares a crown package with the smallest
 * one.
 */
#include "world/market/windows/MarketSlotController.h"

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widget.h"
#include "liveops/events/passes/TreasurePasses.h"
#include "player/PlayerModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/PurchasedResourceHelper.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilItemKinds.h"

// The item that a card offers.
namespace game {

namespace {

const engine::TemplateComponent<MarketSlotController> s_marketSlot("MarketSlotController");

// The number of citizens that come with an offer's house.
int CitizensOfOffer(const EntityConfig& package) {
    // Only offers listed in HouseBuyWinSpecialDeals bring citizens; every other package gives 0.
    if (std::ranges::count(GlobalVars::HouseBuyWinSpecialDeals, package.tag) == 0) return 0;
    const auto* offer = package.purchasedResourceHelperConfig.Get();
    const EntityConfig* house = offer ? EntityConfig::Get(offer->building) : nullptr;
    const auto* home = house ? house->citizenHomeHelperConfig.Get() : nullptr;
    // An override of 0 means that none is set: 8 gives 8, while 0 or a missing house config gives
    // CITIZENS_PER_HOME.
    return home && home->citizenOverrideAmount != 0 ? home->citizenOverrideAmount
                                                    : CitizenHomeHelper::CITIZENS_PER_HOME;
}

}  // namespace

bool MarketSlotController::IsBoughtAs(const char* purchaseType) const {
    return marketItemConfig && marketItemConfig->purchaseType == purchaseType;
}

bool MarketSlotController::IsWonder() const {
    return m_category == "wonders";
}

bool MarketSlotController::IsTreasure() const {
    return m_category == "treasure" || m_category == "crowns";
}

bool MarketSlotController::IsExistingWonderSlot() const {
    return IsWonder() && TagQuery::First(m_type);
}

int MarketSlotController::GetMinimumAgeReq() const {
    return marketItemConfig ? marketItemConfig->displaySlotAgeReq : 0;
}

MarketSlotController& MarketSlotController::AddCopy(ItemPurchaser& itemPurchaser,
                                                    std::shared_ptr<const MarketItemConfig> item, int order) const {
    engine::SceneObject* object = engine::AddChild(*Object().Parent(), Object());
    // Named before init, which gets the kind from this name.
    object->SetName(Tag::GetStringFromTag(item->tag));
    auto& slot = *object->GetComponent<MarketSlotController>();
    slot.init(itemPurchaser, object->Name(), item->category);
    slot.order = order;
    slot.marketItemConfig = std::move(item);  // init chose the kind's first entry, which may be of another category
    return slot;
}

void MarketSlotController::init(ItemPurchaser& itemPurchaser, const std::string& name, const std::string& category) {
    m_name = name;
    m_itemPurchaser = &itemPurchaser;
    m_type = Tag::GetTagFromString(name);
    m_category = category;
    // Cleared first, since not every set-up sets them; a wonder's card, for example, stays at 0.
    m_costAmount = m_resourceAmount = 0;
    // Must be set before InitKind, whose IsBoughtAs tests are all false without it.
    marketItemConfig = MarketItemConfig::Share(m_type);
    m_marketItem = EntityConfig::Share(m_type);
    InitKind();
    Util::SetOnClick(&Object(), engine::Callback<>(this, [this] { OnClickHandler(); }));
    Util::SetOnClick(infoButton, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory("flip_card_click:" + titleLabel->Text());
                         FlipCard();
                     }));
}

void MarketSlotController::InitKind() {
    // Treaties come before the test of m_marketItem because they have none.
    if (IsTreaty()) return InitTreatySlot();
    if (!m_marketItem) return;
    if (IsTreasurePass()) return InitTreasurePass();
    if (IsResourcePackage()) return InitResourcePackageSlot();
    if (IsOfferWall()) return InitOfferWall();
    if (IsWatchVideo()) return InitWatchVideo();
    if (IsBoughtAs(WONDER)) return InitWonder();
    InitUpgradeableBuildingSlot();
}

void MarketSlotController::ShowKind() {
    m_displayName = m_marketItem->GetMarketDisplayName();
    titleLabel->SetText(m_displayName);
    descriptionLabel->SetText(m_marketItem->GetDescription(nullptr));
    RefreshImage();
}

void MarketSlotController::RefreshImage() {
    Extensions::SetUISpriteNameUsingXmlId(frontSprite, IsTreasurePass() ? "crown_pass_store"
                                                       : IsWatchVideo() ? "video"
                                                                        : m_name);
}

void MarketSlotController::InitUpgradeableBuildingSlot() {
    ShowKind();
    m_costType = m_marketItem->GetCostType();
    m_costAmount = m_marketItem->GetMarketCostAmount();
    // The mere presence of this config makes the building one that is bought as a line.
    m_draggablePurchase = static_cast<bool>(m_marketItem->draggablePurchaseHelperConfig);
    // ShowKind has put the market name there; the card shows the plain name, while m_displayName
    // keeps the market one for messages.
    titleLabel->SetText(m_marketItem->GetDisplayName());
}

void MarketSlotController::InitResourcePackageSlot() {
    ShowKind();
    m_numCitizensBonus = CitizensOfOffer(*m_marketItem);
    m_costType = m_marketItem->GetCostType();
    m_costAmount = m_marketItem->GetMarketCostAmount();
    if (m_marketItem->IsFillResource() || Util::IsVariablePackage(m_type)) {
        m_fillResourceKey = m_marketItem->GetResourceKey();
        m_fillResourcePercent = m_marketItem->GetFillResourcePercent();
        // Overrides the config's currency: such packages are paid in GEMS, which also makes
        // OnClickHandler ask before buying. For a variable package, SetBuyRemaining later replaces
        // the price as well.
        m_costType = TagEnum::GEMS;
    }
}

void MarketSlotController::InitTreatySlot() {
    const PeaceTreatyConfig* treaty = PeaceTreatyConfig::Get(m_type);
    if (!treaty) return;
    m_displayName = marketItemConfig->GetDisplayName();
    m_costType = treaty->costKey;
    m_costAmount = treaty->GetCostAmount();
    titleLabel->SetText(m_displayName);
    descriptionLabel->SetText(treaty->GetTreatyDescription());
    RefreshImage();
}

// A wonder's card shows a caption instead of a price.
void MarketSlotController::InitWonder() {
    ShowKind();
    m_costType = TagEnum::GOLD;
}

void MarketSlotController::InitOfferWall() {
    ShowKind();
    ToggleNoOfferText();
}

void MarketSlotController::InitWatchVideo() {
    ShowKind();
    ToggleNoVideosText();
}

void MarketSlotController::InitTreasurePass() {
    // Needs a crown dock in the world and a pass still to be bought. A tap opens that dock's
    // window, so without a dock the card would lead nowhere.
    showInMarket = m_marketItem && TagQuery::First(TagEnum::crown_dock) && Util::GetNumUnpurchasedTreasurePasses() > 0;
    if (showInMarket) ShowKind();
}

void MarketSlotController::SetBuyRemaining(int amount) {
    // Only packages sold by the unit follow the amount; the rest keep the price from init.
    if (!Util::IsVariablePackage(m_type)) return;
    m_resourceAmount = amount;
    // With nothing left to buy the price is 0, and the calculator isn't asked.
    m_costAmount = amount > 0 ? BuyoutCalculator::ConvertResourcesToGems(amount, m_fillResourceKey) : 0;
}

void MarketSlotController::FlipCard() {
    m_isFlipped = !m_isFlipped;
    UpdateUI();
}

void MarketSlotController::ShowDescription(bool isShown) {
    descriptionLabel->Object().SetActive(isShown);
    descriptionSprite->Object().SetActive(isShown);
}

void MarketSlotController::OnEnable() {
    UpdateUI();
}

// --- packages of crowns

bool MarketSlotController::IsCrownPackage() const {
    // Real money for GEMS, in one of the two treasure categories. The listed house offers are left
    // out, so they get no percentage badge.
    return m_marketItem && IsResourcePackage() && IsTreasure() && m_marketItem->purchasedResourceHelperConfig &&
           std::ranges::count(GlobalVars::HouseBuyWinSpecialDeals, m_type) == 0 &&
           m_marketItem->GetResourceKey() == TagEnum::GEMS && m_marketItem->GetCostType() == TagEnum::CASH;
}

std::string MarketSlotController::GetSpriteNameForCrownPackage() const {
    const int baseCost = GlobalVars::BaseCrownPackageCost, baseCrowns = GlobalVars::BaseCrownPackageGems;
    // The base package is the yardstick and gets no badge itself; a base cost of 0 would divide by
    // zero below.
    if (!IsCrownPackage() || baseCost == 0 || m_costAmount == baseCost) return {};
    // The amount that the same money buys in smallest packages; a cheaper package has nothing to be compared with.
    const int64_t usual = int64_t{m_costAmount / baseCost} * baseCrowns;
    const int crowns = m_marketItem->GetResourceAmount();
    if (usual < 1 || crowns == 0) return {};
    // With a base of 100 crowns for 500 cents, a package of 500 crowns for 2000 cents is compared
    // with 4 x 100 = 400, which gives 25. A price of 2400 would count as 4 base packages too, as
    // the remainder is dropped. Halves go to the even number, so 12.5 becomes 12.
    const int percent = engine::RoundHalfEven(static_cast<double>(crowns - usual) / static_cast<double>(usual) * 100);
    // One digit is padded to two: 5 becomes "percent_05".
    return (percent < 10 ? "percent_0" : "percent_") + std::to_string(percent);
}

}  // namespace game
