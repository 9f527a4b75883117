/*
 * Works out how much of a resource a package gives and what it costs, then delivers it. The amount
 * is fixed, a share of the free storage, or chosen by the buyer, and GetAmount and GetCostAmount
 * decide between these cases. GiveResource takes crowns through BuyWithCrowns where they are the
 * currency, adds the resource and tells the player what arrived.
 */
#include "world/market/PurchasedResourceHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/market/windows/ResourceNeed.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {

PurchasedResourceHelperConfig::PurchasedResourceHelperConfig(const BXmlNode& node) {
    const BXmlNode resource = node.FindChild("resource"), store = node.FindChild("store");
    resourceKey = Util::BXmlTagEnumNoEdit(resource, "resourceKey");
    amount = Util::BXmlInt(resource, "amount", 0);
    paidCrownAmount = Util::BXmlInt(resource, "paidCrownAmount", 0);
    costType = Util::BXmlTagEnumNoEdit(resource, "costType");
    costAmount = Util::BXmlInt(resource, "costAmount", 0);
    isFill = Util::BXmlBool(resource, "fillResource", false);
    fillPercent = Util::BXmlFloat(resource, "fillPercent", 0);
    building = Util::BXmlTagEnumNoEdit(resource, "building");
    const std::string google = Util::BXmlString(store, "google", ""), iTunes = Util::BXmlString(store, "iTunes", "");
    // The package gets a store id only when both stores list it; one name alone isn't enough.
    if (!google.empty() && !iTunes.empty()) storeId = PurchaseMgr::AddPurchasableItem({google, iTunes});
}

const PurchasedResourceHelperConfig& PurchasedResourceHelper::Config() const {
    return *ec.c->purchasedResourceHelperConfig;
}

int PurchasedResourceHelper::GetFillAmount(TagEnum resource, float percent) {
    const PlayerModel* player = Main::pm();
    if (!player) return 0;
    const int room = player->GetMaxResourceQuantity(resource) - player->GetTotalStat(resource);
    return std::max(0, engine::RoundTowardZero(percent * static_cast<float>(room)));
}

int PurchasedResourceHelper::GetAmount() const {
    // Comes before the configuration, because the buyer's choice sets the amount of a variable
    // package.
    if (Util::IsVariablePackage(ec.entityId)) return m_buyRemaining;
    return Config().isFill ? GetFillAmount(Config().resourceKey, Config().fillPercent) : Config().amount;
}

int PurchasedResourceHelper::GetCostAmount() const {
    // Only fixed packages use the configured price. The others are converted from their current
    // amount into crowns, so the price follows the storage or the choice, and an amount of 0 costs
    // nothing.
    if (!Config().isFill && !Util::IsVariablePackage(ec.entityId)) return Config().costAmount;
    return GetAmount() > 0 ? BuyoutCalculator::ConvertResourcesToGems(GetAmount(), Config().resourceKey) : 0;
}

TagEnum PurchasedResourceHelper::GetBuildingType() const {
    return Config().building;
}

bool PurchasedResourceHelper::BuyWithCrowns(int amount) const {
    // Read once before any crowns are deducted, so the check, the deduction and the records use
    // the same price.
    const int price = GetCostAmount();
    if (!HasCrowns(price)) return false;
    Main::IncrementPaidResourceTotal(Config().resourceKey, price, amount);
    ec.pm->DeductCrowns(Config().resourceKey, amount, price);
    Analytics::SpendEvent(Analytics::SpendOf(
        ec, {.action = "buy", .category = "resource_package", .currency = TagEnum::GEMS, .cost = price}));
    return true;
}

bool PurchasedResourceHelper::GiveResource() {
    const TagEnum resource = Config().resourceKey;
    // Kept from before the delivery, because a fill package would compute a smaller amount once
    // the storage has filled up.
    const int amount = GetAmount();
    // Precedes the payment, so a fill package costs nothing when the storage is already full.
    if (!ec.pm || amount < 1 || resource == TagEnum::NULL_TAG) return false;
    // Fill packages are paid in crowns whatever cost type is configured. For any currency other
    // than crowns, nothing is deducted here.
    const TagEnum currency = Config().isFill ? TagEnum::GEMS : Config().costType;
    if (currency == TagEnum::GEMS && !BuyWithCrowns(amount)) return false;
    // SimAdd returns what didn't fit. If 100 of 500 are left over, the event progress and the
    // message both count 400.
    const int unplaced = ec.pm->SimAdd(resource, amount);
    Util::UpdateResourceEventProgress(resource, amount - unplaced);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
        "purchasedresource_purchased",
        NumericFormatter::ToDelimitedString(amount - unplaced) + UIMarkup::GetResourceTextIcon(resource)));
    return true;
}

REGISTER_HELPER(PurchasedResourceHelper, PurchasedResourceHelperConfig);

}  // namespace game
