/*
 * Turns a server record into an offer and answers what the store needs to sell it. Unlike the
 * update of an owned pass, reading starts from nothing, so a reward list that can't be read
 * becomes an empty one.
 */
#include "liveops/events/passes/TreasurePassEventConfig.h"

#include "config/settings/StoreSettings.h"
#include "core/io/JsonValue.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/store/PurchaseMgr.h"

namespace game {

TreasurePassEventConfig TreasurePassEventConfig::GetByServer(const JsonValue& record) {
    return {.id = record["id"].ToText(),
            .title = TextInLanguage(record["title"]),
            .slotSprite = record["slotSprite"].ToText(),
            .passId = record["passId"].ToText(),
            .iapAndroid = record["iapAndroid"].ToText(),
            .iapIOS = record["iapIOS"].ToText(),
            .storedToken = record["token"].ToText(),
            .initialRewards = SaleItem::GetManyFromServer(record["initialItems"]).value_or(std::vector<SaleItem>()),
            .dailyRewards = SaleItem::GetManyFromServer(record["itemsPerDay"]).value_or(std::vector<SaleItem>()),
            .priority = record["priority"].ToInt(),
            .numDays = record["numDays"].ToInt(),
            .purchaseCost = record["purchaseCost"].ToInt(),
            .startDate = FromEpochMilliseconds(record["startDate"].ToLong()),
            .endDate = FromEpochMilliseconds(record["endDate"].ToLong()),
            .dataHash = record["dataHash"].ToText()};
}

int TreasurePassEventConfig::GetStoreId() const {
    // Both product ids are required, whatever the platform: an offer with just one of them counts
    // as not for sale. With both, the pair is handed to the store on each call.
    if (iapAndroid.empty() || iapIOS.empty()) return -1;
    return PurchaseMgr::AddPurchasableItem({.googleProductId = iapAndroid, .iTunesProductId = iapIOS});
}

std::string TreasurePassEventConfig::GetToken() const {
    // The switch is read at each call, not when the offer is loaded.
    return GlobalVars::PurchasingV2 ? storedToken : std::string();
}

}  // namespace game
