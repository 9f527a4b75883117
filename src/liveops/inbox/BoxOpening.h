#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "liveops/inbox/MysteryBox.h"
#include "world/items/LootTable.h"

namespace game {

// One box on its way to being opened: where it comes from, and who wants to know.
// The server takes the box, rolls and pays in one step; the client only shows what came.
struct BoxOpening {
    using Action = std::function<void()>;
    enum class Form : uint8_t { InfoOnly, Inventory, MuseumChest, Present, SupplyDrop, WonderChest };
    enum class Outcome : uint8_t { Failed, Opened, AlreadyTaken };

    Form form = Form::InfoOnly;
    MysteryBox box;
    std::string source{};    // the inventory key, the drop's id, the workshop's id, or the wonder's kind
    int32_t crownCost = 0;   // of a museum chest
    Action onClaim{};        // once, before the first request
    Action onFinishClaim{};  // the box is gone: it was opened, now or earlier
    Action onComplete{};     // the rewards have been looked at

    // Sends the claim. After a failure the box is still there, and Claim may be called again.
    void Claim(std::function<void(Outcome, std::vector<LootItem>)> onAnswer);
};

// Takes in a reply that has paid loot: the new inventory, and the currencies. Returns the items.
std::vector<LootItem> ReceiveLoot(const JsonValue& reply);

}  // namespace game
