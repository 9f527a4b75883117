#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "world/items/LootTable.h"

namespace game {

class JsonValue;

// An entry of the player's inventory as it is now, and the rules of claiming it. The list is rebuilt with every
// reply, so whoever acts later finds the entry again by its key.
struct InventoryItem {
    std::string key;      // with its level: "house!2"
    std::string claimId;  // of the entry
    LootItem loot;        // name, level, amount, and the payload of a box
    TagEnum tag{};        // NULL_TAG for boxes and artifacts
    bool isNew = false;
    double expirationTime = 0;  // of an item that ends for everybody; else 0

    static InventoryItem Of(const JsonValue& entry);
    static std::optional<InventoryItem> Find(const std::string& key);
    // Those of a sub-tab: new ones first, then by name. A ghost box goes by its name alone.
    static std::vector<InventoryItem> Sorted(int32_t subTab);
    static int32_t SubTabOf(const JsonValue& entry);
    static bool IsServerCurrency(TagEnum tag);

    bool IsBox() const;
    std::string ClaimLabel() const;  // a message id
    // Opens the box, begins the placing of the building, or gives the item. Tells the player why not.
    void Claim() const;

    static void CancelPlacing();
    // Moves the resources among these from the inventory to the storages, as far as there is room.
    static void CollectResources(std::span<const LootItem> items);
    // For a gift that the server has just put into the inventory, which the reply's "mailbox" lists: a resource moves
    // on to the storages, as far as there is room. Returns how much has moved.
    static int32_t Receive(const std::string& key, int32_t amount, const JsonValue& mailbox);
    static void SayWhereItWaits(const std::string& key, int32_t amount);  // nothing for an amount of 0
};

}  // namespace game
