/*
 * Turns offers and a player's state into the JSON records that clients get, and a package's items
 * into goods to pay. The three public functions that describe offers share one signature, so a
 * sync can pass any of them to the same loop. Each starts from the translated rules and adds the
 * hash by which the client later names the offer. Records and goods use the same age filter and
 * AmountAtAge, so what is shown matches what is paid as long as the age stays the same.
 */
#include "features/offers/OfferRecords.h"

#include <fmt/format.h>

#include "features/store/Store.h"

namespace gameserver {
namespace {

// Some items are only for the ages that can use them.
bool IsForAge(const JsonValue& item, int64_t age) {
    // Both ends are included, and a missing one leaves that side open: an item with only
    // "firstAge" 5 is for age 5 and every later one.
    return age >= item["firstAge"].ToLong(1) && age <= item["lastAge"].ToLong(INT32_MAX);
}

JsonValue DescribeItems(const JsonValue& items, int64_t age) {
    JsonValue list = JsonValue::MakeList();
    for (const JsonValue& rules : items.Items()) {
        if (!IsForAge(rules, age)) continue;
        JsonValue item = JsonValue::MakeMap(
            {{"key", rules["key"]}, {"amount", AmountAtAge(rules, age)}, {"level", rules["level"].ToInt()}});
        // If the key names a box, the box's rules go along as JSON text, not as a nested object.
        const JsonValue& box = Rules()["boxes"][rules["key"].ToText()];
        if (box.IsMap()) item.Set("payload", ToJson(box));
        list.Append(std::move(item));
    }
    return list;
}

// The package's hash serves as "token", by which FindProduct later finds this very package of this
// run. "nextSale" is the following index, or -1 at the end: of three packages, 0 gives 1, 1 gives
// 2 and 2 gives -1.
JsonValue DescribePackage(Call& call, int64_t player, const Offer& offer, int32_t index, int64_t age) {
    const JsonValue& rules = offer.Package(index);
    JsonValue package = Translate(call.database, player, rules);
    package.Set("id", PackageIdOf(offer, index));
    package.Set("dataHash", offer.PackageHash(index));
    package.Set("token", offer.PackageHash(index));
    package.Set("saleId", index);
    package.Set("nextSale", index + 1 < offer.CountPackages() ? index + 1 : -1);
    package.Set("saleItemsV2", DescribeItems(rules["items"], age));
    for (const char* store : {"iTunes", "google"}) package.Set(store, rules["product"].ToText());
    for (const char* store : {"originalITunes", "originalGoogle"})
        package.Set(store, rules["originalProduct"].ToText());
    return package;
}

JsonValue DescribeOfferItself(Call& call, int64_t player, const Offer& offer) {
    JsonValue record = Translate(call.database, player, *offer.rules);
    record.Set("dataHash", offer.hash);
    record.Set("start", offer.start);
    record.Set("end", offer.end);
    return record;
}

}  // namespace

// Without an id of its own a package is numbered from 1: package 0 of "spring" is "spring_1". That
// isn't the hash of a run, though it looks like one.
std::string PackageIdOf(const Offer& offer, int32_t index) {
    return offer.Package(index)["id"].ToText(fmt::format("{}_{}", offer.id, index + 1));
}

JsonValue GoodsOf(const JsonValue& items, int64_t age) {
    JsonValue goods = JsonValue::MakeList();
    for (const JsonValue& rules : items.Items())
        if (IsForAge(rules, age))
            goods.Append(JsonValue::MakeMap(
                {{"tag", rules["key"]}, {"level", rules["level"].ToInt()}, {"quantity", AmountAtAge(rules, age)}}));
    return goods;
}

// Without saved state the points are 0. Any type but "FREQUENCY" counts as PERCENT. The result is
// a copy, so points changed in it are lost unless they are stored with OfferState::Set.
game::ChargeUpConfig ReadCharge(const Offer& offer, const OfferState& state) {
    const JsonValue& rules = *offer.rules;
    return {.currentPoints = state["points"].ToInt(),
            .pointsGoal = rules["pointGoal"].ToInt(),
            .mod = rules["pointModifier"].ToInt(),
            .pointsLastModifiedMs = state["charged"].ToLong(),
            .frequencyCooldownMs = rules["frequencyCooldownMillis"].ToLong(),
            .typeOfSale = rules["chargeUpType"].ToText() == "FREQUENCY" ? game::ChargeUpType::FREQUENCY
                                                                        : game::ChargeUpType::PERCENT};
}

JsonValue DescribePromotion(Call& call, int64_t player, const Offer& offer, const OfferState& state, int64_t age) {
    JsonValue record = DescribeOfferItself(call, player, offer);
    if (record.Has("pointGoal")) {
        record.Set("currentPoints", state["points"].ToInt());
        record.Set("pointsLastModified", state["charged"].ToLong());
    }
    JsonValue packages = JsonValue::MakeList();
    // All packages are sent, also those already sold; "curSaleIdx" tells which one is on offer.
    for (int32_t index = 0; index < offer.CountPackages(); ++index)
        packages.Append(DescribePackage(call, player, offer, index, age));
    record.Set("packages", std::move(packages));
    record.Set("curSaleIdx", state.Step());
    return record;
}

// Tells only the first package. Its items become a map whose keys carry the level: "sword!3" for
// level 3, plain "sword" for level 0.
JsonValue DescribeConditional(Call& call, int64_t player, const Offer& offer, const OfferState& state, int64_t age) {
    const JsonValue& package = offer.Package(0);
    JsonValue items = JsonValue::MakeMap();
    for (const JsonValue& item : package["items"].Items()) {
        if (!IsForAge(item, age)) continue;
        const int32_t level = item["level"].ToInt();
        const std::string key = item["key"].ToText();
        items.Set(level > 0 ? fmt::format("{}!{}", key, level) : key, AmountAtAge(item, age));
    }
    JsonValue record = Translate(call.database, player, *offer.rules);
    record.Set("dataHash", offer.hash);
    // Stays -1 until ActivateSale has started the offer's time.
    record.Set("endDate", state["end"].ToLong(-1));
    record.Set("packageID", PackageIdOf(offer, 0));
    record.Set("token", offer.PackageHash(0));
    for (const char* store : {"iapIOS", "iapAndroid"}) record.Set(store, package["product"].ToText());
    record.Set("purchaseCost", package["costAmount"]);
    record.Set("costType", package["resourceType"].ToText());
    record.Set("itemQuantities", std::move(items));
    return record;
}

// Offer and package are one record.
JsonValue DescribeAdvancement(Call& call, int64_t player, const Offer& offer, const OfferState&, int64_t age) {
    JsonValue record = DescribeOfferItself(call, player, offer);
    const JsonValue package = DescribePackage(call, player, offer, 0, age);
    // The offer keeps its own id and hash. OfferUpdate compares the hashes a client knows with the
    // offer's hash, so with the package's hash in "dataHash" the offer would look unknown in each
    // sync.
    for (const auto& [name, value] : package.Entries())
        if (name != "id" && name != "dataHash" && name != "saleId") record.Set(name, value);
    record.Set("age", age);
    return record;
}

}  // namespace gameserver
