#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;
struct Artifact;
struct BXmlNode;
struct BXmlNodeIterator;
struct GlobalExpirationData;
struct LootItem;
struct MysteryBox;

// Something that an offer, an event or a pass gives: a kind by its inventory key, with a level, or a box, an artifact
// or an item that ends for everybody, which bring their description along.
//
// The server's readers give nothing, logged, for a record that makes no sense.
struct SaleItem {
    std::string key;  // without its level
    TagEnum tag{};    // NULL_TAG for boxes, artifacts and items that end for everybody
    int32_t level = 0, amount = 0;
    std::string payload{};  // the description, as JSON; it is read into one of these
    std::shared_ptr<const MysteryBox> mysteryBox;
    std::shared_ptr<Artifact> artifact;
    std::shared_ptr<const GlobalExpirationData> globalExpirationData;

    static SaleItem GetFromXML(const BXmlNode& node);
    // {"key", "amount", "level", "payload"}; a level after "!" in the key counts more.
    static std::optional<SaleItem> GetFromServer(const JsonValue& record);
    static std::optional<std::vector<SaleItem>> GetManyFromServer(const JsonValue& records);  // all, or nothing
    static std::optional<SaleItem> GetAUDRewardFromServer(const JsonValue& record);           // of the age-up deal
    // For conditional sales: a map of amounts by key, or the single item in the sale's own record.
    static std::vector<SaleItem> GetConditionalRewardsFromServer(const JsonValue& itemQuantities);
    static std::optional<SaleItem> GetConditionalRewardFromServer(const JsonValue& sale);

    LootItem AsLoot() const;  // for those that show or explain any item
    std::string GetSpriteName() const;
};

}  // namespace game
