/*
 * Reads special deals from XML and finds them again by id, store product or package tag. Mistakes
 * that would match or demand the wrong thing, such as a missing product or lists of unequal
 * length, throw ArgumentError while loading. The lookups scan the deals of the GameConfig in order
 * and return pointers into it, which are valid no longer than that config. Texts are kept as ids
 * and resolved when a getter is called, with Of choosing the variant for the player's nation
 * first.
 */
#include "liveops/offers/SpecialDealConfig.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/log/Errors.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "world/entity/EntityConfig.h"

namespace game {
namespace {

// Splits at commas and drops empty pieces: "a,,b," gives "a" and "b". Spaces are kept as part of a
// piece.
std::vector<std::string> SplitDealList(const std::string& text) {
    std::vector<std::string> pieces;
    for (size_t start = 0; start < text.size();) {
        // Without a further comma, find returns npos. Capping it at the size makes end + 1 finish
        // the loop; npos + 1 would wrap to 0 and start over.
        const size_t end = std::min(text.find(',', start), text.size());
        if (end > start) pieces.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return pieces;
}

std::vector<TagEnum> ReadDealTags(const BXmlNode& node, const char* attribute) {
    std::vector<TagEnum> tags;
    for (const std::string& name : SplitDealList(Util::BXmlString(node, attribute, "")))
        tags.push_back(Util::ParseTagEnumNoEdit(name));
    return tags;
}

LocID ReadDealText(const BXmlNode& node, const std::string& name) {
    return Util::BXmlLocID(node, name, name + "ID", true);
}

// Elements in braces are evaluated from left to right, so the usual text is read first, then Alt1
// to Alt3. The order of text ids in GetByXml depends on this too.
SpecialDealConfig::ByNation<LocID> ReadDealTexts(const BXmlNode& node, const std::string& name) {
    return {ReadDealText(node, name),
            {ReadDealText(node, name + "Alt1"), ReadDealText(node, name + "Alt2"), ReadDealText(node, name + "Alt3")}};
}

// Pairs the two lists by position: the second amount belongs to the second resource. Empty pieces
// are dropped before the counts are compared, so "500,,200" holds two amounts.
std::vector<std::pair<TagEnum, int32_t>> ReadRoomNeeds(const BXmlNode& node, int32_t id) {
    const std::vector<TagEnum> resources = ReadDealTags(node, "resourceCapKeyReq");
    const std::vector<std::string> amounts = SplitDealList(Util::BXmlString(node, "resourceCapAmountReq", ""));
    if (resources.size() != amounts.size())
        throw ArgumentError("special deal " + std::to_string(id) +
                            ": resourceCapAmountReq must have an amount for each of resourceCapKeyReq");
    std::vector<std::pair<TagEnum, int32_t>> needs;
    for (size_t i = 0; i < resources.size(); ++i) {
        // The fallback of -1 marks text that isn't a number, so a single test catches that and
        // negative amounts. 0 is accepted.
        const int32_t amount = Util::ParseInt(amounts[i], -1);
        if (amount < 0)
            throw ArgumentError("special deal " + std::to_string(id) + ": \"" + amounts[i] + "\" is no amount");
        needs.emplace_back(resources[i], amount);
    }
    return needs;
}

}  // namespace

SpecialDealConfig SpecialDealConfig::GetByXml(const BXmlNode& node) {
    SpecialDealConfig deal;
    // Read first so that the errors below can name the deal.
    deal.id = Util::BXmlInt(node, "id", 0);
    deal.productId = Util::BXmlString(node, "productId", "");
    if (deal.productId.empty())  // an empty prefix would match every purchase
        throw ArgumentError("special deal " + std::to_string(deal.id) + " has no productId");
    deal.packageKey = Util::BXmlTagEnumNoEdit(node, "packageKey");
    deal.killStat = Util::BXmlTagEnumNoEdit(node, "killStat");
    deal.hudIcon = Util::BXmlString(node, "hudIcon", "");
    // altNation1 to altNation3 fill the indices 0 to 2. The texts and sprites ending in Alt1 to
    // Alt3 use the same positions, and Of relies on that.
    for (size_t i = 0; i < deal.altNations.size(); ++i)
        deal.altNations[i] = Util::BXmlTagEnumNoEdit(node, "altNation" + std::to_string(i + 1));

    deal.ageReq = Util::BXmlInt(node, "ageReq", 0);
    deal.endAge = Util::BXmlInt(node, "endAge", 0);
    deal.startDate = Util::BXmlDateTime(node, "startDate");
    deal.endDate = Util::BXmlDateTime(node, "endDate");
    deal.durationInSeconds = Util::BXmlDouble(node, "durationInSeconds", 0);
    deal.cooldownInSeconds = Util::BXmlDouble(node, "cooldownInSeconds", 0);
    deal.troopCapReq = Util::BXmlInt(node, "troopCapReq", 0);
    deal.entityKeyReq = Util::BXmlTagEnumNoEdit(node, "entityKeyReq");
    deal.entityLessThanReq = Util::BXmlInt(node, "entityLessThanReq", 0);
    deal.hasEntityReq = Util::BXmlTagEnumNoEdit(node, "hasEntityReq");
    deal.notHasTech = SplitDealList(Util::BXmlString(node, "notHasTech", ""));
    deal.resourceCapReq = ReadRoomNeeds(node, deal.id);
    deal.purchasedStatReq = Util::BXmlTagEnumNoEdit(node, "purchasedStatReq");

    // Keep this order: it decides the ids of new texts.
    deal.buyButtonLabelID = ReadDealText(node, "buyButtonLabel");
    deal.titleLabelID = ReadDealText(node, "titleLabel");
    deal.bodyLabelID = ReadDealTexts(node, "bodyLabel");
    deal.slotOneTitleID = ReadDealTexts(node, "slotOneTitle");
    deal.slotOneAmountID = ReadDealText(node, "slotOneAmount");
    deal.slotOneDescID = ReadDealText(node, "slotOneDesc");
    deal.slotTwoTitleID = ReadDealText(node, "slotTwoTitle");
    deal.slotTwoDescID = ReadDealText(node, "slotTwoDesc");
    deal.messageID = ReadDealText(node, "message");

    deal.numSlots = Util::BXmlInt(node, "numSlots", 0);
    deal.slotOneResourceKey = ReadDealTags(node, "slotOneResourceKey");
    deal.slotOneSprite.usual = Util::BXmlString(node, "slotOneSprite", "");
    for (size_t i = 0; i < deal.slotOneSprite.others.size(); ++i)
        deal.slotOneSprite.others[i] = Util::BXmlString(node, "slotOneSpriteAlt" + std::to_string(i + 1), "");
    deal.slotTwoAmount = Util::BXmlString(node, "slotTwoAmount", "");
    deal.slotTwoResourceKey = ReadDealTags(node, "slotTwoResourceKey");
    deal.slotTwoSprite = Util::BXmlString(node, "slotTwoSprite", "");
    return deal;
}

// Keeps the order of the nodes. One faulty deal throws and so discards the whole list.
std::vector<SpecialDealConfig> SpecialDealConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<SpecialDealConfig> deals;
    for (const BXmlNode& node : nodes) deals.push_back(GetByXml(node));
    return deals;
}

const SpecialDealConfig* SpecialDealConfig::Get(int32_t id) {
    for (const auto& deal : Main::gameConfig().specialDeals)
        if (deal->id == id) return deal.get();
    return nullptr;
}

// Matches by prefix: a productId of "deal_a" also finds the product "deal_a_5". The first match
// wins, so where one productId begins another, the order of the deals decides.
const SpecialDealConfig* SpecialDealConfig::Get(std::string_view storeProduct) {
    for (const auto& deal : Main::gameConfig().specialDeals)
        if (storeProduct.starts_with(deal->productId)) return deal.get();
    return nullptr;
}

const SpecialDealConfig* SpecialDealConfig::GetByTag(TagEnum package) {
    for (const auto& deal : Main::gameConfig().specialDeals)
        if (deal->packageKey == package) return deal.get();
    return nullptr;
}

// Null if the kind is unknown or holds no package, so callers have to check.
const SpecialDealHelperConfig* SpecialDealConfig::Package() const {
    const EntityConfig* kind = EntityConfig::Get(packageKey);
    return kind ? kind->specialDealHelperConfig.Get() : nullptr;
}

// The -1 can also come from the package itself, when it lacks a product id for one of the stores.
int32_t SpecialDealConfig::GetStoreId() const {
    const SpecialDealHelperConfig* package = Package();
    return package ? package->GetStoreId() : -1;
}

// Finds the nation's index in altNations and takes the variant at the same index: a match at 1
// gives others[1]. NULL_TAG is excluded, since it could match a slot that names no nation. A
// listed nation gets its variant even if that is empty, so each altNation needs its own texts and
// sprite.
template <class T>
const T& SpecialDealConfig::Of(const ByNation<T>& variants, TagEnum nation) const {
    const auto found = std::ranges::find(altNations, nation);
    const bool isOther = nation != TagEnum::NULL_TAG && found != altNations.end();
    return isOther ? variants.others[static_cast<size_t>(found - altNations.begin())] : variants.usual;
}

std::string SpecialDealConfig::GetTitleLabel() const {
    return LocMgr::Get(titleLabelID);
}
std::string SpecialDealConfig::GetBuyButtonLabel() const {
    return LocMgr::Get(buyButtonLabelID);
}
std::string SpecialDealConfig::GetMessage() const {
    return LocMgr::Get(messageID);
}
std::string SpecialDealConfig::GetBodyLabel(TagEnum nation) const {
    return LocMgr::Get(Of(bodyLabelID, nation));
}
std::string SpecialDealConfig::GetSlotOneTitle(TagEnum nation) const {
    return LocMgr::Get(Of(slotOneTitleID, nation));
}
// Returns a reference into this deal, so a caller that outlives the config must copy it.
const std::string& SpecialDealConfig::GetSlotOneSprite(TagEnum nation) const {
    return Of(slotOneSprite, nation);
}

}  // namespace game
