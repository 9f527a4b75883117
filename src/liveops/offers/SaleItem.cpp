/*
 * Turns XML nodes and several shapes of server record into items, and passes items on as loot for
 * display. Plain kinds get a tag from their key; boxes, artifacts and items with a global
 * expiration carry a description instead, which is decoded according to the key. The key therefore
 * has to be split from its level before the kind is decided. Readers that can fail log the record
 * through DeclineSaleItem.
 */
#include "liveops/offers/SaleItem.h"

#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/inbox/MysteryBox.h"
#include "progression/museum/Artifact.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilItemKeys.h"

namespace game {
namespace {

// For a key with "!", ParseInventoryKey returns the level and writes the bare key over item.key.
// Without "!", the key stays whole and the level 0.
SaleItem SplitSaleKey(const std::string& key, int32_t amount) {
    SaleItem item{.key = key, .amount = amount};
    if (key.find('!') != std::string::npos) item.level = Util::ParseInventoryKey(key, item.key);
    return item;
}

// Returns the empty result itself, so that a reader can log and give up in one statement.
std::optional<SaleItem> DeclineSaleItem(const JsonValue& record) {
    DBG::Log("[Offers] An item makes no sense: {0}", DBG::ERROR, DBG::Player, Util::JsonSerialize(record));
    return std::nullopt;
}

// <extraData key="…" sprite="…" lootTable="…"><languageConfig language="en-us" displayName="…" description="…"/></…>
JsonValue DescribeBoxOfXml(const BXmlNode& node) {
    // Rebuilds the XML as the JSON that MysteryBox::LoadObject reads, with titles and descriptions
    // as maps by language. Absent attributes become empty strings.
    JsonValue titles = JsonValue::MakeMap(), descriptions = JsonValue::MakeMap();
    for (const BXmlNode& text : node.FindChildren("languageConfig")) {
        const std::string language = Util::BXmlString(text, "language", "");
        titles.Set(language, Util::BXmlString(text, "displayName", ""));
        descriptions.Set(language, Util::BXmlString(text, "description", ""));
    }
    return JsonValue::MakeMap({{"id", Util::BXmlString(node, "key", "")},
                               {"boxTitle", std::move(titles)},
                               {"boxDesc", std::move(descriptions)},
                               {"spriteTagEnum", Util::BXmlString(node, "sprite", "")},
                               {"spriteBase", Util::BXmlString(node, "spriteBase", "")},
                               {"spriteTopClosed", Util::BXmlString(node, "spriteTopClosed", "")},
                               {"spriteTopOpen", Util::BXmlString(node, "spriteTopOpen", "")},
                               {"lootTableId", Util::BXmlString(node, "lootTable", "")}});
}

// False: it lacks its description.
bool TakePayload(SaleItem& item, const JsonValue& payload) {
    // Only a payload that isn't text fails. If a box can't be made from the text, the item is
    // still accepted and mysteryBox stays null, so check it before use.
    if (!payload.IsText()) return false;
    item.payload = *payload.AsText();
    if (Util::IsMysteryBox(item.key)) {
        if (const auto box = MysteryBox::GetFromPayload(item.payload))
            item.mysteryBox = std::make_shared<const MysteryBox>(*box);
    } else if (Util::IsArtifact(item.key)) {
        item.artifact = Artifact::GetFromPayload(item.payload);
    } else {
        // GetFromServer calls this for three kinds only, so what remains here is an item with a
        // global expiration. Its end date is the one value taken from the payload.
        const double end = ReadPayload(item.payload)["expirationDate"].ToDouble();
        item.globalExpirationData =
            std::make_shared<const GlobalExpirationData>(GlobalExpirationData{end, item.key, 1});
    }
    return true;
}

}  // namespace

SaleItem SaleItem::GetFromXML(const BXmlNode& node) {
    // An absent level means 1 here, but 0 in GetFromServer.
    SaleItem item{.key = Util::BXmlString(node, "key", ""),
                  .level = Util::BXmlInt(node, "level", 1),
                  .amount = Util::BXmlInt(node, "amount", 0)};
    // An empty key has no kind to look up, so the item is returned with its default tag.
    if (item.key.empty()) return item;
    if (Util::IsMysteryBox(item.key))
        item.mysteryBox =
            std::make_shared<const MysteryBox>(MysteryBox::LoadObject(DescribeBoxOfXml(node.FindChild("extraData"))));
    else
        item.tag = Tag::GetTagFromString(item.key);
    return item;
}

std::optional<SaleItem> SaleItem::GetFromServer(const JsonValue& record) {
    const auto amount = record["amount"].To<int32_t>();
    // A record may leave out the level, which then is 0. A level that is there but isn't a number
    // declines the record.
    const auto level = record.Has("level") ? record["level"].To<int32_t>() : std::optional<int32_t>(0);
    const std::string* key = record["key"].AsText();
    if (!key || !amount || !level) return DeclineSaleItem(record);
    SaleItem item = SplitSaleKey(*key, *amount);
    // An unchanged key means that no level was split off, so the record's own level applies. If
    // the key brought level 3 and the record says 5, the item keeps 3.
    if (item.key == *key) item.level = *level;
    // The kind is tested on item.key, after the split, and TakePayload relies on that same key.
    // Only the three kinds with a description need a payload; for others it is ignored.
    if (!Util::IsMysteryBox(item.key) && !Util::IsArtifact(item.key) && !Util::IsGlobalExpiration(item.key))
        item.tag = Tag::GetTagFromString(item.key);
    else if (!TakePayload(item, record["payload"]))
        return DeclineSaleItem(record);
    return item;
}

// One bad item discards the list, and GetByServer then rejects the package, so no package is
// offered with part of its contents.
std::optional<std::vector<SaleItem>> SaleItem::GetManyFromServer(const JsonValue& records) {
    std::vector<SaleItem> items;
    for (const JsonValue& record : records.Items()) {
        auto item = GetFromServer(record);
        if (!item) return std::nullopt;
        items.push_back(std::move(*item));
    }
    return items;
}

// Unlike GetFromServer, this requires a level and takes the key as it stands, without splitting
// off a level or reading a payload.
std::optional<SaleItem> SaleItem::GetAUDRewardFromServer(const JsonValue& record) {
    const auto amount = record["quantity"].To<int32_t>(), level = record["level"].To<int32_t>();
    const std::string* key = record["entityId"].AsText();
    if (!key || !amount || !level) return DeclineSaleItem(record);
    return SaleItem{.key = *key, .tag = Tag::GetTagFromString(*key), .level = *level, .amount = *amount};
}

std::vector<SaleItem> SaleItem::GetConditionalRewardsFromServer(const JsonValue& itemQuantities) {
    std::vector<SaleItem> items;
    for (const auto& [key, amount] : itemQuantities.Entries()) {
        // The reference stays valid for this pass only, since the next emplace_back may move the
        // items. The level can come only from the key.
        SaleItem& item = items.emplace_back(SplitSaleKey(key, amount.ToInt()));
        item.tag = Tag::GetTagFromString(item.key);
    }
    return items;
}

std::optional<SaleItem> SaleItem::GetConditionalRewardFromServer(const JsonValue& sale) {
    const std::string* key = sale["itemTag"].AsText();
    // Only a missing itemTag declines the sale; the quantity goes through ToInt without a check.
    if (!key) return DeclineSaleItem(sale);
    SaleItem item = SplitSaleKey(*key, sale["quantity"].ToInt());
    item.tag = Tag::GetTagFromString(item.key);
    return item;
}

// The payload travels as text in extraData; the tag and the decoded descriptions are not passed
// on.
LootItem SaleItem::AsLoot() const {
    return {.key = key, .amount = amount, .level = level, .extraData = payload};
}

std::string SaleItem::GetSpriteName() const {
    return AsLoot().GetSpriteName();
}

}  // namespace game
