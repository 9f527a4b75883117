#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/io/UtilJson.h"
#include "player/session/Player.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerItems.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"

// Items that the player takes out of the inventory. What the server hasn't confirmed yet is remembered: else an older
// list of it would bring the item back.
namespace game {

JsonValue PlayerInventory::RecordOfItem(const JsonValue& held) {
    return held.AsText() ? Util::JsonDeserialize(*held.AsText()) : held;
}

// A plain item is stored as a count. Boxes, artifacts and event items are records (maps or their JSON texts)
// that hold their own count. Returns false when nothing is left.
bool PlayerInventory::TakeFromItem(std::string_view key, JsonValue& held, int32_t count) {
    if (count == 0) return true;
    if (held.IsNumber()) {
        held = held.ToInt() - count;
        return held.ToInt() > 0;
    }
    if (Util::IsGhostMysteryBox(key)) return false;  // there is only ever one
    const char* counter = Util::IsMysteryBox(key) ? "amount" : "quantity";
    JsonValue record = RecordOfItem(held);
    const int32_t left = record[counter].ToInt() - count;
    record.Set(counter, left);
    held = held.IsText() ? JsonValue(Util::JsonSerialize(record)) : std::move(record);
    return left > 0;
}

bool PlayerInventory::TakeFromInventory(const std::string& claimID, const std::string& key, int32_t count) {
    std::string base;
    Util::ParseInventoryKey(key, base);
    const auto entry = std::ranges::find_if(m_inventory, [&](const JsonValue& item) {
        return item["id"].ToText() == claimID && item["inventory"].Entries().Find(key);
    });
    if (entry == m_inventory.end() || count < 1) return false;
    const JsonValue& held = (*entry)["inventory"][key];
    const JsonValue record = held.IsNumber() ? JsonValue() : RecordOfItem(held);
    if (count > held.ToInt(record["amount"].ToInt(record["quantity"].ToInt(1)))) return false;
    if (!Util::IsCoalition(Tag::GetTagFromString(base, true))) m_claimedInventory.GetOrAdd(key) += count;
    if (TakeFromItem(key, entry->Entry("inventory").Entry(key), count)) return true;
    m_inventory.erase(entry);
    --inventoryCount;
    return true;
}

bool PlayerInventory::InventoryClaim(const std::string& claimID, const std::string& key, int32_t count,
                                     std::function<void()> onComplete) {
    if (!TakeFromInventory(claimID, key, count)) return false;
    if (Util::IsMysteryBox(key) || Util::IsGhostMysteryBox(key)) return true;  // its opening tells the server
    ServerHVMREST::MailClaim(Main::GetUserId(), key, count, [key, count, onComplete = std::move(onComplete)] {
        if (Player* player = Main::player()) player->FinishMailClaim(key, count, onComplete);
    });
    return true;
}

void PlayerInventory::FinishMailClaim(const std::string& item, int32_t count, const std::function<void()>& onComplete) {
    EndClaim(item, count);
    if (onComplete) onComplete();
}

void PlayerInventory::EndClaim(const std::string& key, int32_t count) {
    int32_t* claims = m_claimedInventory.Find(key);
    if (claims && (*claims -= count) < 1) m_claimedInventory.Remove(key);
}

void PlayerInventory::ClaimConsumables(const Archive& consumables) {
    for (const auto& [consumable, count] : consumables) {
        m_claimedInventory.GetOrAdd(consumable.GetSaveObject()) += count;
        int32_t* held = m_archiveInventory.Find(consumable);
        if (held && (*held -= count) < 1) m_archiveInventory.Remove(consumable);
    }
}

void PlayerInventory::FinishConsumableClaim(const Archive& consumables) {
    for (const auto& [consumable, count] : consumables) EndClaim(consumable.GetSaveObject(), count);
}

}  // namespace game
