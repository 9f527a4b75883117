/*
 * Builds a PromoConfig from each kind of server record and from the configuration's XML. Tables
 * tie record keys to members, and ReadOfferFields fills the members from them; categories,
 * charge-up data, packages and items need steps of their own. The small helpers return the key
 * that failed, or null if all went well, and the public readers hand that key to LeaveOut, which
 * logs it and drops the whole offer. The XML reader has no such path and falls back to defaults.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/offers/ConditionalTemplateConfig.h"
#include "liveops/offers/OfferFields.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "progression/university/MasterConfig.h"

// How offers come from the server's records and from the configuration.
namespace game {
namespace {

using Field = OfferField<PromoConfig>;

// Some fields have two names in the records. If both are there, the later one in this table counts.
constexpr Field PROMO_FIELDS[] = {
    {"id", &PromoConfig::saleId},
    {"saleId", &PromoConfig::saleId},
    {"splashURL", &PromoConfig::splashURL},
    {"bundleSize", &PromoConfig::bundleSize},
    {"iconURL", &PromoConfig::iconURL},
    {"buttonURL", &PromoConfig::linkURL},
    {"buttonText", &PromoConfig::linkName},
    {"title", &PromoConfig::title},
    {"description", &PromoConfig::description},
    {"start", &PromoConfig::startDate},
    {"end", &PromoConfig::endDate},
    {"configEventRef", &PromoConfig::configEventId},
    {"priority", &PromoConfig::priority},
    {"slotSprite", &PromoConfig::slotSprite},
    {"moreInfoTitle", &PromoConfig::moreInfoTitle},
    {"moreInfoDescription", &PromoConfig::moreInfoBody},
    {"moreInfoBody", &PromoConfig::moreInfoBody},
    {"showLinkButton", &PromoConfig::showLinkButton},
    {"messageTitle", &PromoConfig::h1Title},
    {"h1Title", &PromoConfig::h1Title},
    {"messageSubtitle", &PromoConfig::h2Subtitle},
    {"h2Subtitle", &PromoConfig::h2Subtitle},
    {"showDates", &PromoConfig::showDates},
    {"battleTipTitle", &PromoConfig::battleTipTitle},
    {"battleTipBody", &PromoConfig::battleTipBody},
    {"curSaleIdx", &PromoConfig::curSaleIdx},
    {"showVIPCollection", &PromoConfig::showVIPCollection},
};

// The end date isn't in this table because GetConditionalSaleByServer reads and clamps it itself.
// No title or picture is read either: those come from the template.
constexpr Field CONDITIONAL_SALE_FIELDS[] = {
    {"id", &PromoConfig::saleId},
    {"length", &PromoConfig::targetDuration},
    {"priority", &PromoConfig::priority},
};

// productId stands here and in AGE_UP_PACKAGE_FIELDS, so the deal and its one package get the same
// id.
constexpr Field AGE_UP_DEAL_FIELDS[] = {
    {"productId", &PromoConfig::saleId},    {"endDate", &PromoConfig::endDate},
    {"title", &PromoConfig::title},         {"discount", &PromoConfig::discount},
    {"iconAge", &PromoConfig::iconAge},     {"targetDuration", &PromoConfig::targetDuration},
    {"splashURL", &PromoConfig::splashURL},
};

// Has no id among its keys, so saleId stays empty for these offers.
constexpr Field SUPPLY_DROP_FIELDS[] = {
    {"splashURL", &PromoConfig::splashURL},
    {"bundleSize", &PromoConfig::bundleSize},
    {"hudIcon", &PromoConfig::iconURL},
    {"popupTitle", &PromoConfig::title},
    {"popupBodyText", &PromoConfig::description},
    {"start", &PromoConfig::startDate},
    {"end", &PromoConfig::endDate},
    {"priority", &PromoConfig::priority},
    {"slotSprite", &PromoConfig::slotSprite},
};

// costType is missing here since it is a word that must be turned into a TagEnum, which the reader
// does after this table.
constexpr OfferField<SaleConfig> CONDITIONAL_PACKAGE_FIELDS[] = {
    {"packageID", &SaleConfig::packageId}, {"iapAndroid", &SaleConfig::google},       {"iapIOS", &SaleConfig::iTunes},
    {"token", &SaleConfig::storedToken},   {"purchaseCost", &SaleConfig::costAmount},
};

constexpr OfferField<SaleConfig> AGE_UP_PACKAGE_FIELDS[] = {
    {"productId", &SaleConfig::packageId},
    {"token", &SaleConfig::storedToken},
    {"iTunes", &SaleConfig::iTunes},
    {"google", &SaleConfig::google},
    {"costAmount", &SaleConfig::costAmount},
    {"strikeProductId", &SaleConfig::strikePackageId},
    {"strikeITunes", &SaleConfig::originalITunes},
    {"strikeGoogle", &SaleConfig::originalGoogle},
};

// chargeUpType is read by ReadChargeUp, which has to check the word and give it a default.
constexpr OfferField<ChargeUpConfig> CHARGE_UP_FIELDS[] = {
    {"pointGoal", &ChargeUpConfig::pointsGoal},
    {"currentPoints", &ChargeUpConfig::currentPoints},
    {"pointModifier", &ChargeUpConfig::mod},
    {"pointsLastModified", &ChargeUpConfig::pointsLastModifiedMs},
    {"frequencyCooldownMillis", &ChargeUpConfig::frequencyCooldownMs},
};

// The fields, and the category. Returns the key that makes no sense.
const char* ReadPromoFields(const JsonValue& record, std::span<const Field> fields, PromoConfig& offer) {
    int32_t category = 0;
    // A record without a category counts as 0, which is CONFIG. The number isn't checked against
    // the enum, so one that the enum lacks is kept as it is.
    if (record.Has("category") && !ReadOfferValue(record["category"], category)) return "category";
    offer.category = static_cast<PopupCategory>(category);
    return ReadOfferFields(record, fields, offer);
}

const char* ReadChargeUp(const JsonValue& record, PromoConfig& offer) {
    // The goal's key decides whether the sale is charged at all. Without it chargeUpConfig stays
    // empty, and the other charge-up keys are ignored.
    if (!record.Has("pointGoal")) return nullptr;
    // Set before the type is checked, so after a fault the offer is half filled. The caller has to
    // drop it.
    ChargeUpConfig& charge = offer.chargeUpConfig.emplace();
    const std::string type = record["chargeUpType"].ToText("PERCENT");
    if (type != "PERCENT" && type != "FREQUENCY") return "chargeUpType";
    charge.typeOfSale = type == "PERCENT" ? ChargeUpType::PERCENT : ChargeUpType::FREQUENCY;
    return ReadOfferFields<ChargeUpConfig>(record, CHARGE_UP_FIELDS, charge);
}

const char* ReadPackages(const JsonValue& record, PromoConfig& offer) {
    auto packages = SaleConfig::GetManyByServer(record["packages"]);
    if (!packages) return "packages";
    offer.packages = std::move(*packages);
    // This single package goes behind those of the list: after two in "packages" it gets index 2,
    // which curSaleIdx and nextSale must take into account.
    if (!record["packageClient"].IsMap()) return nullptr;
    auto package = SaleConfig::GetByServer(record["packageClient"]);
    if (!package) return "packageClient";
    offer.packages.push_back(std::move(*package));
    return nullptr;
}

void AddSuggestion(PromoConfig& offer, const std::string& item) {
    const SuggestedType type = PromoConfig::ClassifySuggestion(item);
    // An item named twice keeps its first place in the list, so the window doesn't suggest it
    // again.
    const auto known = std::ranges::find(offer.recommendations, item, &std::pair<std::string, SuggestedType>::first);
    if (known == offer.recommendations.end())
        offer.recommendations.emplace_back(item, type);
    else
        known->second = type;
}

// Sales without a "more info" text use their title and description.
void FillMissingTexts(PromoConfig& offer) {
    // Needs the packages to be read already, since their presence is what marks a sale. An offer
    // that sells nothing loses its icon instead.
    if (offer.packages.empty()) {
        offer.iconURL.clear();
        return;
    }
    if (offer.moreInfoBody.empty()) offer.moreInfoBody = offer.description;
    if (offer.moreInfoTitle.empty()) offer.moreInfoTitle = offer.title;
}

std::shared_ptr<PromoConfig> LeaveOut(const JsonValue& record, const char* key) {
    LogBadOffer(record, key);
    return nullptr;
}

}  // namespace

// The first test that fits wins, so their order matters: "merc_boost" would be a Blessing, not a
// Merc. The techs, masteries and nations are looked up in the configuration, which must hold them
// before offers are read. Whatever fits nowhere is an Upgrade.
SuggestedType PromoConfig::ClassifySuggestion(const std::string& item) {
    const auto has = [&item](const char* part) { return item.find(part) != std::string::npos; };
    if (has("boost")) return SuggestedType::Blessing;
    if (has("merc_")) return SuggestedType::Merc;
    if (Main::gameConfig().techs.ContainsKey(item)) return SuggestedType::Tech;
    if (has("purchased") || has("treaty")) return SuggestedType::Treasure;
    if (has("coalition_")) return SuggestedType::Coalition;
    if (has("wonder_")) return SuggestedType::Wonder;
    if (MasterConfig::Get(item)) return SuggestedType::Mastery;
    const TagEnum tag = Tag::GetTagFromString(item, true);
    return tag != TagEnum::NULL_TAG && NationConfig::Get(tag) ? SuggestedType::Nation : SuggestedType::Upgrade;
}

std::shared_ptr<PromoConfig> PromoConfig::GetByServer(const JsonValue& record) {
    auto offer = std::make_shared<PromoConfig>();
    // The list is built before the loop starts, so all three readers run, in this order, even if
    // the first one fails. Only the first fault is logged.
    for (const char* fault :
         {ReadPromoFields(record, PROMO_FIELDS, *offer), ReadChargeUp(record, *offer), ReadPackages(record, *offer)})
        if (fault) return LeaveOut(record, fault);
    for (const JsonValue& item : record["suggestedItems"].Items()) AddSuggestion(*offer, item.ToText());
    // Here the suggestions themselves switch the display on; GetByXml has an attribute for it.
    offer->showRecommended = !offer->recommendations.empty();
    FillMissingTexts(*offer);
    return offer;
}

std::shared_ptr<PromoConfig> PromoConfig::GetConditionalSaleByServer(const JsonValue& record, const std::string& hash) {
    auto offer = std::make_shared<PromoConfig>();
    SaleConfig package;
    if (const char* fault = ReadPromoFields(record, CONDITIONAL_SALE_FIELDS, *offer)) return LeaveOut(record, fault);
    if (const char* fault = ReadOfferFields<SaleConfig>(record, CONDITIONAL_PACKAGE_FIELDS, package))
        return LeaveOut(record, fault);
    // With another costType, or none, the package keeps its default resource.
    if (record["costType"].ToText() == "GEMS") package.resourceType = TagEnum::GEMS;
    if (record["itemQuantities"].IsMap()) {
        package.saleItems = SaleItem::GetConditionalRewardsFromServer(record["itemQuantities"]);
    } else {
        // Without a map of quantities, the record itself describes the one item.
        auto item = SaleItem::GetConditionalRewardFromServer(record);
        if (!item) return LeaveOut(record, "itemTag");
        package.saleItems.push_back(std::move(*item));
    }
    offer->packages.push_back(std::move(package));
    // A negative end becomes 0, the start of 1970, so IsRunning is false for it. This is how a
    // conditional sale that hasn't begun looks.
    offer->endDate = FromEpochMilliseconds(std::max<int64_t>(0, record["endDate"].ToLong()));
    // Done after the checks above, so that a record they reject leaves the player's
    // ConditionalInfo alone.
    if (!Main::pm()->AddConditionalInfo(hash).SetFromServer(record)) return LeaveOut(record, "conditions");
    // A template that isn't found is no fault. The sale is kept, but its getters then fall back to
    // its own title and pictures, which this reader leaves empty.
    offer->conditionalTemplate = ConditionalTemplateConfig::GetById(record["templateID"].ToInt(-1));
    if (offer->conditionalTemplate) {
        // Only the icon and the size are copied. GetTitle, GetSplashURL and GetSlotSprite ask the
        // template each time.
        offer->iconURL = offer->conditionalTemplate->splashURL;
        offer->bundleSize = offer->conditionalTemplate->bundleSize;
    }
    return offer;
}

// An iconAge sent as 0 is worked out from the player's age, and endDate must be read before that.
// At age 5 the icon is that of age 5 while the deal runs, and of age 6 once less than a second is
// left. If the key is missing, iconAge stays 0.
std::shared_ptr<PromoConfig> PromoConfig::GetAgeUpDealByServer(const JsonValue& record) {
    auto offer = std::make_shared<PromoConfig>();
    SaleConfig package;
    if (const char* fault = ReadPromoFields(record, AGE_UP_DEAL_FIELDS, *offer)) return LeaveOut(record, fault);
    if (const char* fault = ReadOfferFields<SaleConfig>(record, AGE_UP_PACKAGE_FIELDS, package))
        return LeaveOut(record, fault);
    for (const JsonValue& reward : record["rewards"].Items()) {
        auto item = SaleItem::GetAUDRewardFromServer(reward);
        // One bad reward drops the whole deal, so the player isn't offered a package with a part
        // missing.
        if (!item) return LeaveOut(record, "rewards");
        package.saleItems.push_back(std::move(*item));
    }
    offer->packages.push_back(std::move(package));
    // If the deal has ended, the icon is that of the next age.
    if (record.Has("iconAge") && offer->iconAge == 0)
        offer->iconAge = Main::pm()->GetAge() + (offer->GetSecondsLeft() < 1 ? 1 : 0);
    return offer;
}

// Reads no packages, so CurrentPackage is null for this offer and the package getters return their
// neutral values.
std::shared_ptr<PromoConfig> PromoConfig::GetSupplyDropFromServer(const JsonValue& record) {
    auto offer = std::make_shared<PromoConfig>();
    const char* fault = ReadPromoFields(record, SUPPLY_DROP_FIELDS, *offer);
    return fault ? LeaveOut(record, fault) : offer;
}

std::shared_ptr<PromoConfig> PromoConfig::GetAdvancementRewardsFromServer(const JsonValue& record) {
    auto offer = std::make_shared<PromoConfig>();
    if (const char* fault = ReadPromoFields(record, PROMO_FIELDS, *offer)) return LeaveOut(record, fault);
    // The same flat record describes both the offer and its one package, so it is read a second
    // time here.
    auto package = SaleConfig::GetByServer(record);
    if (!package) return nullptr;
    offer->packages.push_back(std::move(*package));
    // Setting this, whatever the age, is what makes IsAdvancementRewards true.
    offer->eventTargetAge = record["age"].ToInt();
    return offer;
}

// Doesn't return null: a missing text becomes empty and a missing number 0. It doesn't call
// FillMissingTexts either, so an offer without packages keeps its icon, and empty "more info"
// texts stay empty. curSaleIdx isn't read, so a series begins with its first package.
std::shared_ptr<PromoConfig> PromoConfig::GetByXml(const BXmlNode& node) {
    auto offer = std::make_shared<PromoConfig>();
    for (const auto& [attribute, field] : {std::pair("saleId", &PromoConfig::saleId),
                                           {"imageURL", &PromoConfig::splashURL},
                                           {"iconURL", &PromoConfig::iconURL},
                                           {"linkURL", &PromoConfig::linkURL},
                                           {"linkName", &PromoConfig::linkName},
                                           {"title", &PromoConfig::title},
                                           {"description", &PromoConfig::description},
                                           {"slotSprite", &PromoConfig::slotSprite},
                                           {"configEventId", &PromoConfig::configEventId},
                                           {"moreInfoTitle", &PromoConfig::moreInfoTitle},
                                           {"moreInfoBody", &PromoConfig::moreInfoBody}})
        (*offer).*field = Util::BXmlString(node, attribute, "");
    offer->bundleSize = Util::BXmlLong(node, "bundleSize", 0);
    offer->startDate = Util::BXmlDateTime(node, "startDate");
    offer->endDate = Util::BXmlDateTime(node, "endDate");
    // As with the server's records, a number outside the enum is kept.
    offer->category = static_cast<PopupCategory>(Util::BXmlInt(node, "category", 0));
    offer->priority = Util::BXmlInt(node, "priority", 0);
    offer->targetDuration = Util::BXmlInt(node, "targetDuration", 0);
    for (const BXmlNode& item : node.FindChildren("recommended"))
        AddSuggestion(*offer, Util::BXmlString(item, "key", ""));
    offer->showRecommended = Util::BXmlBool(node, "showRecommended", false);
    offer->packages = SaleConfig::GetManyByXml(node.FindChildren("package"));
    return offer;
}

}  // namespace game
