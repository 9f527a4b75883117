/*
 * Reads what a special deal's package contains, and under which product ids the stores sell it,
 * from a node of XML. SpecialDealConfig reaches this data through the entity kind, and GetStoreId
 * registers the product with PurchaseMgr when asked.
 */
#include "liveops/offers/SpecialDealHelper.h"

#include <string_view>

#include "config/bxml/UtilBXml.h"
#include "liveops/store/PurchaseMgr.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

// <troops troopKey="…" troopAmount="3" />
SpecialDealHelperConfig::Amounts ReadDealAmounts(const BXmlNode& node, std::string_view child,
                                                 const std::string& prefix) {
    // The prefix forms the attribute names and may differ from the child's name, as with "troops"
    // and "troop". A missing amount counts as 0, and repeated keys stay separate entries.
    SpecialDealHelperConfig::Amounts amounts;
    for (const BXmlNode& entry : node.FindChildren(child))
        amounts.emplace_back(Util::BXmlTagEnumNoEdit(entry, prefix + "Key"),
                             Util::BXmlInt(entry, prefix + "Amount", 0));
    return amounts;
}

}  // namespace

SpecialDealHelperConfig::SpecialDealHelperConfig(const BXmlNode& node)
    : resources(ReadDealAmounts(node, "resource", "resource")),
      troops(ReadDealAmounts(node, "troops", "troop")),
      spells(ReadDealAmounts(node, "spell", "spell")),
      stats(ReadDealAmounts(node, "stat", "stat")),
      entities(ReadDealAmounts(node, "entity", "entity")) {
    for (const BXmlNode& tech : node.FindChildren("tech")) techs.push_back(Util::BXmlString(tech, "techKey", ""));
    ftue = Util::BXmlString(node.FindChild("ftue"), "id", "");
    const BXmlNode store = node.FindChild("store");
    costAmount = Util::BXmlDouble(store, "costAmount", 0);
    iTunes = Util::BXmlString(store, "iTunes", "");
    google = Util::BXmlString(store, "google", "");
}

int SpecialDealHelperConfig::GetStoreId() const {
    // Both product ids are required, whichever store the game runs on. If either is missing,
    // nothing is registered.
    return iTunes.empty() || google.empty() ? -1 : PurchaseMgr::AddPurchasableItem({google, iTunes});
}

// Must be called only for an entity whose kind has this config, as it is dereferenced without a
// check.
const SpecialDealHelperConfig& SpecialDealHelper::Config() const {
    return *ec.c->specialDealHelperConfig;
}

REGISTER_HELPER(SpecialDealHelper, SpecialDealHelperConfig);

}  // namespace game
