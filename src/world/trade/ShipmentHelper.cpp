/*
 * Lets storage buildings and the market sell shipments: the player pays a good or crowns and
 * places a reward entity with contents of a roughly known amount. Offers come from the config,
 * filtered by level, and become action icons. A tap leads to a confirmation popup, or to an offer
 * to buy missing goods with crowns, then to the placement, which calls Pay once a place is
 * confirmed. Callbacks keep references to shipments in the shared config, so that list must not
 * change while popups or placements are open.
 */
#include "world/trade/ShipmentHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/FindConfig.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/Ref.h"
#include "liveops/quests/QuestMgr.h"
#include "progression/collections/Collectible.h"
#include "progression/collections/CollectibleConfig.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilBuildingLimits.h"
#include "world/trade/UtilRecipes.h"

namespace game {
namespace {

Shipment::Amount ReadShipmentAmount(const BXmlNode& node, const char* tagAttribute) {
    return {Util::BXmlTagEnum(node, tagAttribute, TagEnum::NULL_TAG), Util::BXmlInt(node, "amount", 0)};
}

// The first matching tag wins, and a building with none of these storage tags is treated as a
// market.
TagEnum ShipmentLevelStat(const EntityController& building) {
    return building.HasTag(TagEnum::food_storage)         ? TagEnum::mill_level
           : building.HasTag(TagEnum::oil_storage)        ? TagEnum::oilrefinery_level
           : building.HasTag(TagEnum::trade_good_storage) ? TagEnum::storehouse_level
                                                          : TagEnum::market_level;
}

std::string ListGoodIcons(bool national) {
    std::string icons;
    for (const TagEnum good : CollectibleConfig::GetTags(national)) icons += UIMarkup::GetResourceTextIcon(good);
    return icons;
}

std::string DescribeShipment(const Shipment& shipment) {
    const auto [currency, price] = shipment.cost;
    const auto [contents, amount] = shipment.contents;
    const std::string cost = NumericFormatter::ToDelimitedString(price), icon = UIMarkup::GetResourceTextIcon(currency);
    const std::string name = LocMgr::Get(shipment.displayNameID);
    // Goods bought with crowns get their own text, with the exact amount and the icons of the
    // goods in question, national ones for a coalition shipment. The other shipments show an
    // estimated range instead.
    if (currency == TagEnum::GEMS && (contents == TagEnum::COLLECTIBLE || contents == TagEnum::COALITION))
        return MiscMessageMgr::GetWithLoc("popup_shipment_body_resource", cost, icon, name,
                                          NumericFormatter::ToDelimitedString(amount),
                                          ListGoodIcons(contents == TagEnum::COALITION));

    const CollectibleConfig* good = CollectibleConfig::Get(currency);
    const std::string hint = currency == TagEnum::GEMS ? MiscMessageMgr::GetWithLoc("crown_purchase_description")
                             : good                    ? good->GetDescription()
                                                       : std::string();
    const auto [low, high] = shipment.GetEstimate();
    return MiscMessageMgr::GetWithLoc("popup_shipment_body", cost, icon, name, hint, low, high,
                                      UIMarkup::GetResourceTextIcon(contents));
}

}  // namespace

Shipment Shipment::GetByXml(const BXmlNode& node) {
    // The name is also the key for lookups and part of the icon id: a shipment called small gets
    // action_shipment_small.
    const std::string name(node.FindAttributeValue("name"));
    return {.name = name,
            .iconId = InternedText("action_shipment_" + name),
            .displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true),
            .minLevel = Util::BXmlInt(node, "minLevel", 0),
            .maxLevel = Util::BXmlInt(node, "maxLevel", 0),
            .cost = ReadShipmentAmount(node.FindChild("cost"), "name"),
            .reward = ReadShipmentAmount(node.FindChild("reward"), "name"),
            .contents = ReadShipmentAmount(node.FindChild("contents"), "type")};
}

// The contents vary by a percentage to both sides. With a randomness of 20 and contents of 1000,
// the pair is 800 and 1200. Each end is rounded to a whole number before it is formatted.
std::pair<std::string, std::string> Shipment::GetEstimate() const {
    const auto share = [this](int32_t percent) {
        const float amount = static_cast<float>(percent) * static_cast<float>(contents.second) / 100.0f;
        return NumericFormatter::ToDelimitedString(engine::RoundHalfAway(amount));
    };
    return {share(100 - GlobalVars::SHIPMENT_RANDOMNESS), share(100 + GlobalVars::SHIPMENT_RANDOMNESS)};
}

ShipmentHelperConfig::ShipmentHelperConfig(const BXmlNode& node)
    : shipments(ReadConfigs<Shipment>(node.FindChildren("recipe"))) {}

// --- queries

const std::vector<Shipment>& ShipmentHelper::Shipments() const {
    return ec.c->shipmentHelperConfig->shipments;
}

// The pointer leads into the config's list and is null for an unknown name.
const Shipment* ShipmentHelper::GetShipment(std::string_view name) const {
    const auto shipment = std::ranges::find(Shipments(), name, &Shipment::name);
    return shipment == Shipments().end() ? nullptr : &*shipment;
}

// Without a level stat the best building of this kind decides.
bool ShipmentHelper::IsCurrent(const Shipment& shipment) const {
    const int32_t stat = OwnerTotal(ShipmentLevelStat(ec));
    const int32_t level = stat != 0 ? stat : Util::GetMaxLevelBuilding(ec.entityId);
    // Both bounds are included: an offer for levels 2 to 4 is still shown at 4 and gone at 5.
    return shipment.minLevel <= level && level <= shipment.maxLevel;
}

std::vector<std::string> ShipmentHelper::GetCurrentRecipes() const {
    std::vector<std::string> names;
    for (const Shipment& shipment : Shipments())
        if (IsCurrent(shipment)) names.push_back(shipment.name);
    return names;
}

std::string ShipmentHelper::GetRecipeDisplayName(std::string_view name) const {
    const Shipment* shipment = GetShipment(name);
    return shipment ? LocMgr::Get(shipment->displayNameID) : std::string();
}

// Looks at the price alone; whether the offer suits the present level is up to the caller.
bool ShipmentHelper::CanAfford(const Shipment& shipment) const {
    return OwnerTotal(shipment.cost.first) >= shipment.cost.second;
}

bool ShipmentHelper::RecipeComponentCheck(std::string_view name) const {
    const Shipment* shipment = GetShipment(name);
    return shipment && CanAfford(*shipment);
}

// Despite its name, one offer that is both current and affordable is enough. With no offers the
// result is false.
bool ShipmentHelper::AllRecipeComponentCheck() const {
    return std::ranges::any_of(Shipments(),
                               [this](const Shipment& offer) { return IsCurrent(offer) && CanAfford(offer); });
}

// Ignores levels, so it can be true through an offer that isn't shown at present.
bool ShipmentHelper::CanAffordAnyRecipe() const {
    return std::ranges::any_of(Shipments(), [this](const Shipment& offer) { return CanAfford(offer); });
}

// Returns the shortfall of the one good that a shipment costs: a price of 500 with 350 in stock
// gives 150. The early return for affordable or unknown shipments keeps the amount above zero.
ShipmentHelper::Amounts ShipmentHelper::GetMissingComponents(std::string_view name) const {
    const Shipment* shipment = GetShipment(name);
    if (!shipment || CanAfford(*shipment)) return {};
    return {{shipment->cost.first, shipment->cost.second - OwnerTotal(shipment->cost.first)}};
}

// --- offering

// Only young cities are reminded.
void ShipmentHelper::SimTick() {
    constexpr int LAST_AGE = 5;
    // The reminder advances only if all of these conditions hold, so it stands still away from a
    // peaceful home, while the building is closed for trade and after age 5.
    if (!m_reminder.IsDue() || !Main::IsAtPeacefulHome() || !Util::IsOpenForTrade(ec) || ec.GetAge() > LAST_AGE) return;
    if (m_reminder.Advance(AllRecipeComponentCheck()))
        BubbleText::Fire(MiscMessageMgr::GetWithLoc("reminder_trade"), ec, Reminder::GREEN);
}

// The order matters: the market and oil tags are tested first, then everything without trade goods
// gets the food icon. Only trade good storages reach the last two lines, where the contents
// decide.
InternedText ShipmentHelper::GetIcon(const Shipment& shipment) const {
    if (ec.HasTag(TagEnum::market)) return "buyshipmentcoin";
    if (ec.HasTag(TagEnum::oil_storage)) return "buyshipmentoil";
    if (!ec.HasTag(TagEnum::trade_good_storage)) return "buyshipmentfood";
    if (shipment.contents.first == TagEnum::COALITION) return "buycoalitiontrade";
    return "buyshipmenttrade";
}

void ShipmentHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!Util::IsOpenForTrade(ec)) return;
    for (const Shipment& shipment : Shipments()) {
        // Coalition shipments also need an active embassy, so they can be missing from the icons
        // although GetCurrentRecipes lists them.
        if (!IsCurrent(shipment) || (shipment.contents.first == TagEnum::COALITION && !Util::HasActiveEmbassy()))
            continue;
        ActionIconData icon = ActionIconData::Make("action_shipment", GetIcon(shipment));
        icon.id = shipment.iconId;
        icon.costType = shipment.cost.first;
        icon.cost = static_cast<float>(shipment.cost.second);
        // The icon can outlast the building, so the action holds a checked reference to it. The
        // shipment may be captured by reference because it is an element of the config's list, not
        // a local of this loop.
        icon.action = [self = engine::Ref(&ec), &shipment] {
            if (self) self->Get<ShipmentHelper>()->OnOfferClicked(shipment);
        };
        list.push_back(std::move(icon));
    }
}

void ShipmentHelper::OnOfferClicked(const Shipment& shipment) {
    DBG::AddEventHistory("shipment_action_click");
    // Restarting comes before the price check, so a tap on an offer the player can't afford counts
    // as well.
    m_reminder.Restart();
    // A shortage of crowns leads to the crown popup, as they can't be bought with themselves; a
    // shortage of goods leads to an offer to fill the gap with crowns.
    if (!CanAfford(shipment))
        return shipment.cost.first == TagEnum::GEMS ? WinMgr::NotEnoughCrowns() : OfferMissingGoods(shipment);
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_shipment_title"), DescribeShipment(shipment),
                           [this, self = engine::Ref(&ec), &shipment] {
                               if (self) StartRecipeDelivery(shipment.name);
                           });
}

void ShipmentHelper::OfferMissingGoods(const Shipment& shipment) {
    const Amounts missing = GetMissingComponents(shipment.name);
    // If the missing goods can't be bought, the confirmation popup is not opened.
    if (!Collectible::CheckCanBuy(missing)) return;
    const auto [low, high] = shipment.GetEstimate();
    const std::string body =
        MiscMessageMgr::GetWithLoc("popup_goods_use_crowns_ship", UIMarkup::GetResourceTextIcon(shipment.cost.first),
                                   GetRecipeDisplayName(shipment.name), Collectible::GetTotalCrownValue(missing),
                                   UIMarkup::GetResourceTextIcon(TagEnum::GEMS), low, high,
                                   UIMarkup::GetResourceTextIcon(shipment.contents.first));
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_goods_insufficient"), body,
                           [this, self = engine::Ref(&ec), &shipment] {
                               if (self) StartRecipeDeliveryThroughGoods(shipment.name);
                           });
}

// --- buying

// The goods stay with the player if the placement is cancelled.
void ShipmentHelper::StartRecipeDeliveryThroughGoods(std::string_view name) {
    // The shortfall is worked out again here, as the stock may have changed while the popup was
    // open. Delivery starts only once the crowns have been accepted.
    if (GetShipment(name) && Collectible::BuyWithCrowns(GetMissingComponents(name), ec, name))
        StartRecipeDelivery(name);
}

void ShipmentHelper::StartRecipeDelivery(std::string_view name, bool, bool) {
    const Shipment* shipment = GetShipment(name);
    if (!shipment) return;
    // What gets placed is the reward, not the contents. Pay is only handed over here and runs when
    // the player confirms a place, so cancelling before that costs nothing. The lambdas capture
    // the pointer into the config, which stays valid after this method returns.
    m_placement.Start(
        ec, shipment->reward.first, [this, shipment] { return Pay(*shipment); },
        [shipment] {
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("trade_received", LocMgr::Get(shipment->displayNameID)));
        });
}

bool ShipmentHelper::Pay(const Shipment& shipment) {
    // Checked again because the stock can shrink between the popup and the confirmed place.
    // Returning false makes the placement cancel itself.
    if (!CanAfford(shipment)) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("popup_goods_insufficient"));
        return false;
    }
    // The trade and the lifetime stat are counted after the check, so a refused purchase leaves no
    // trace in them.
    Util::CountStorageTrade(ec);
    QuestMgr::AddLifetimeStat(TagEnum::purchased_shipments, 1);
    Util::PayForRecipe(ec, shipment.cost.first, shipment.cost.second, ToText(shipment.reward.first), 0);
    return true;
}

// A specialization has to be declared before the template is first used with this type, so it
// stands above the registration.
template <>
inline constexpr bool TICKS_AT_HOME_ONLY<ShipmentHelper> = true;
REGISTER_HELPER(ShipmentHelper, ShipmentHelperConfig);

}  // namespace game
