/*
 * Builds packages from XML nodes, from server packages and from VIP store offers, and derives from
 * a finished package its store ids, token, featured tag and price text. The server readers fill
 * members through tables of field names, then handle by hand what doesn't fit a table. They report
 * the name of a bad field and give nothing, whereas the XML reader fills in defaults for what is
 * absent.
 */
#include "liveops/offers/SaleConfig.h"

#include "config/bxml/UtilBXml.h"
#include "config/settings/StoreSettings.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/OfferFields.h"
#include "liveops/store/CashPurchase.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

// The names in the record differ from the members in places: "saleId" fills packageSaleId, "id"
// fills packageId and "dataHash" fills packageHash. GetByServer reads oldAmount, resourceType and
// the items itself.
constexpr OfferField<SaleConfig> PACKAGE_FIELDS[] = {
    {"iTunes", &SaleConfig::iTunes},
    {"google", &SaleConfig::google},
    {"costAmount", &SaleConfig::costAmount},
    {"saleId", &SaleConfig::packageSaleId},
    {"nextSale", &SaleConfig::nextSale},
    {"saleName", &SaleConfig::saleName},
    {"subtitle", &SaleConfig::subtitle},
    {"id", &SaleConfig::packageId},
    {"dataHash", &SaleConfig::packageHash},
    {"purchaseLimit", &SaleConfig::purchaseLimitCount},
    {"token", &SaleConfig::storedToken},
    {"highlightedTag", &SaleConfig::highlightedTag},
    {"highlightedChest", &SaleConfig::highlightedChest},
    {"secondHighlightedTag", &SaleConfig::secondHighlightedTag},
    {"secondHighlightedChest", &SaleConfig::secondHighlightedChest},
    {"bannerText", &SaleConfig::bannerText},
    {"originalITunes", &SaleConfig::originalITunes},
    {"originalGoogle", &SaleConfig::originalGoogle},
};

// Here "id" is the sale id, unlike in PACKAGE_FIELDS, and the one "packageHash" fills both
// packageId and packageHash.
constexpr OfferField<SaleConfig> VIP_OFFER_FIELDS[] = {
    {"id", &SaleConfig::packageSaleId},
    {"packageHash", &SaleConfig::packageId},
    {"packageHash", &SaleConfig::packageHash},
    {"costAmount", &SaleConfig::costAmount},
    {"numPurch", &SaleConfig::purchaseLimitCount},
};

// Both product names are needed: if either is empty the result is -1 and nothing is added to
// PurchaseMgr.
int StoreIdOf(const std::string& google, const std::string& iTunes) {
    return google.empty() || iTunes.empty() ? -1 : PurchaseMgr::AddPurchasableItem({google, iTunes});
}

}  // namespace

SaleConfig SaleConfig::GetByXml(const BXmlNode& node) {
    SaleConfig package;
    // The first entry spells out std::pair so that the type of the list can be deduced; the braced
    // ones convert to it. "originalPrice" holds a name, not an amount, and goes to
    // strikePackageId.
    for (const auto& [attribute, field] : {std::pair("iTunes", &SaleConfig::iTunes),
                                           {"google", &SaleConfig::google},
                                           {"id", &SaleConfig::packageId},
                                           {"originalPrice", &SaleConfig::strikePackageId},
                                           {"token", &SaleConfig::storedToken},
                                           {"highlightedTag", &SaleConfig::highlightedTag},
                                           {"highlightedChest", &SaleConfig::highlightedChest},
                                           {"bannerText", &SaleConfig::bannerText}})
        package.*field = Util::BXmlString(node, attribute, "");
    package.costAmount = Util::BXmlInt(node, "costAmount", 0);
    package.resourceType = Util::BXmlTagEnum(node, "resourceType", TagEnum::CASH);
    package.packageSaleId = Util::BXmlInt(node, "saleId", 0);
    package.nextSale = Util::BXmlInt(node, "nextSale", -1);
    package.oldAmount = Util::BXmlInt(node, "oldAmount", 0);
    for (const BXmlNode& item : node.FindChildren("saleItem")) package.saleItems.push_back(SaleItem::GetFromXML(item));
    return package;
}

std::vector<SaleConfig> SaleConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<SaleConfig> packages;
    for (const BXmlNode& node : nodes) packages.push_back(GetByXml(node));
    return packages;
}

std::optional<SaleConfig> SaleConfig::GetByServer(const JsonValue& record) {
    SaleConfig package;
    const char* fault = ReadOfferFields<SaleConfig>(record, PACKAGE_FIELDS, package);
    // A null oldAmount is accepted and leaves 0, so nothing is shown struck through. One that is
    // there but can't be read rejects the package.
    if (!record["oldAmount"].IsNull() && !ReadOfferValue(record["oldAmount"], package.oldAmount)) fault = "oldAmount";
    auto items = SaleItem::GetManyFromServer(record["saleItemsV2"]);
    // A bad field is named in the log in preference to bad items, so "saleItemsV2" appears only
    // when the fields were read.
    if (fault || !items) {
        LogBadOffer(record, fault ? fault : "saleItemsV2");
        return std::nullopt;
    }
    package.saleItems = std::move(*items);
    package.resourceType = Util::ParseTagEnum(record["resourceType"].ToText(), TagEnum::CASH);
    return package;
}

// One bad package discards the list. nextSale is an index into it, so leaving out package 1 would
// make a nextSale of 2 point at what used to be package 3.
std::optional<std::vector<SaleConfig>> SaleConfig::GetManyByServer(const JsonValue& records) {
    std::vector<SaleConfig> packages;
    for (const JsonValue& record : records.Items()) {
        auto package = GetByServer(record);
        if (!package) return std::nullopt;
        packages.push_back(std::move(*package));
    }
    return packages;
}

std::optional<SaleConfig> SaleConfig::GetVipStoreConfigByServer(const JsonValue& record) {
    SaleConfig offer;
    const char* fault = ReadOfferFields<SaleConfig>(record, VIP_OFFER_FIELDS, offer);
    // An offer without "item" is accepted and holds no items; only an item that is there and can't
    // be read rejects it.
    if (record.Has("item")) {
        if (auto item = SaleItem::GetFromServer(record["item"]))
            offer.saleItems.push_back(std::move(*item));
        else
            fault = "item";
    }
    // Any costType that isn't text leaves the default, CASH.
    if (record["costType"].IsText()) offer.resourceType = Tag::GetTagFromString(*record["costType"].AsText());
    if (!fault) return offer;
    LogBadOffer(record, fault);
    return std::nullopt;
}

// Each offer stands by itself here, so a bad one is dropped and the rest are kept, unlike in
// GetManyByServer.
std::vector<SaleConfig> SaleConfig::GetManyVipStoreConfigByServer(const JsonValue& records) {
    std::vector<SaleConfig> offers;
    for (const JsonValue& record : records.Items())
        if (auto offer = GetVipStoreConfigByServer(record)) offers.push_back(std::move(*offer));
    return offers;
}

int SaleConfig::GetStoreId() const {
    return StoreIdOf(google, iTunes);
}

int SaleConfig::GetOriginalPriceId() const {
    return StoreIdOf(originalGoogle, originalITunes);
}

std::string SaleConfig::GetToken() const {
    return GlobalVars::PurchasingV2 ? storedToken : std::string();
}

// The box is checked first, and the item's key is the fallback, which may itself be empty. The
// reference is to a member, so it lasts only as long as this package.
const std::string& SaleConfig::GetFeaturedTag(bool first) const {
    const std::string& chest = first ? highlightedChest : secondHighlightedChest;
    if (!chest.empty()) return chest;
    return first ? highlightedTag : secondHighlightedTag;
}

// For CASH, costAmount is in cents and is formatted as money. Otherwise it is a count, written
// with delimiters and followed by the icon of the resource; only GEMS has a large icon, so
// largeIcon changes nothing for other resources.
std::string SaleConfig::GetPriceText(bool largeIcon) const {
    if (resourceType == TagEnum::CASH) return CashPurchase::FormatCents(costAmount);
    const TagEnum icon = largeIcon && resourceType == TagEnum::GEMS ? TagEnum::GEMSLARGE : resourceType;
    return NumericFormatter::ToDelimitedString(costAmount) + " " + UIMarkup::GetResourceTextIcon(icon);
}

}  // namespace game
