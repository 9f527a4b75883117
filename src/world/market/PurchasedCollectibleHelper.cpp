/*
 * Sells a random collectible for the price in the package's configuration. GiveCollectible checks
 * the funds, gives the good, records the spending, takes the price and saves, in that order. If
 * the funds don't suffice or no good comes back, it ends without a charge or a save.
 */
#include "world/market/PurchasedCollectibleHelper.h"

#include "app/saving/MainSaving.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

PurchasedCollectibleHelperConfig::PurchasedCollectibleHelperConfig(const BXmlNode& node)
    : costType(Util::BXmlTagEnumNoEdit(node.FindChild("resource"), "costType")),
      costAmount(Util::BXmlInt(node.FindChild("resource"), "costAmount", 0)) {}

// Gives the good before it takes the price, because a guided sequence gives none and costs nothing.
void PurchasedCollectibleHelper::GiveCollectible() {
    const PurchasedCollectibleHelperConfig& price = *ec.c->purchasedCollectibleHelperConfig;
    // Has to come first, because the good is handed over before the price is taken; a total equal
    // to the price is enough.
    if (OwnerTotal(price.costType) < price.costAmount) return;
    const TagEnum good = Collectible::GiveRandomCollectible(true, nullptr, false);
    if (good == TagEnum::NULL_TAG) return;
    SpendRecord spend = Analytics::SpendOf(ec, {.action = "buy",
                                                .category = "rare",
                                                .classification = Tag::GetStringFromTag(good),
                                                .currency = price.costType,
                                                .cost = price.costAmount});
    spend.objectName = "store";
    Analytics::SpendEvent(spend);
    ec.pm->SimSubtract(price.costType, price.costAmount);
    // Saving comes after the subtraction, so the saved state includes the payment.
    Main::SavePlayerState();
}

REGISTER_HELPER(PurchasedCollectibleHelper, PurchasedCollectibleHelperConfig);

}  // namespace game
