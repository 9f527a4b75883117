#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "liveops/offers/SaleItem.h"

namespace game {

// A package that can be bought: its products in the stores or its price, its limit, and what it holds.
// A record of the server that makes no sense gives nothing, logged.
struct SaleConfig {
    std::string iTunes, google;
    int32_t costAmount = 0;                // in cents of a US dollar, or in units of `resourceType`
    TagEnum resourceType = TagEnum::CASH;  // CASH: it is sold in the store
    int32_t packageSaleId = 0;
    std::string packageId, packageHash;
    std::string saleName, subtitle;
    int32_t purchaseLimitCount = 0;  // below 1: none
    int32_t nextSale = 0;            // index of the package that follows it; -1: none
    int32_t oldAmount = 0;           // shown struck through, from 1 on
    // The keys of the featured items. A box has priority over an item.
    std::string highlightedTag, highlightedChest, secondHighlightedTag, secondHighlightedChest;
    std::string bannerText;
    std::vector<SaleItem> saleItems;
    std::string originalITunes, originalGoogle, strikePackageId;  // the product at the full price
    std::string storedToken;

    static SaleConfig GetByXml(const BXmlNode& node);
    static std::vector<SaleConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static std::optional<SaleConfig> GetByServer(const JsonValue& record);
    static std::optional<std::vector<SaleConfig>> GetManyByServer(const JsonValue& records);  // all, or nothing
    // An offer of the store for valued customers. Those that make no sense are left out.
    static std::optional<SaleConfig> GetVipStoreConfigByServer(const JsonValue& record);
    static std::vector<SaleConfig> GetManyVipStoreConfigByServer(const JsonValue& records);

    int GetStoreId() const;          // -1: the store doesn't sell it
    int GetOriginalPriceId() const;  // likewise, of the product at the full price
    std::string GetToken() const;    // for the purchase; empty while the newer kind of purchase is off
    const std::string& GetFeaturedTag(bool first) const;
    std::string GetPriceText(bool largeIcon) const;  // the configured price, not the store's
};

}  // namespace game
