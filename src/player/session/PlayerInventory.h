#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "battle/replay/windows/AttackHistoryWinController.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"
#include "world/items/Consumable.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class EntityController;

// The player's inbox: messages, and items that wait to be claimed. Troop tactics among the items belong to
// the stronghold as soon as one stands; archive items are counted apart.
//
// Entries are maps as the server sends them. That of an item holds "inventory", a map of its key to its value.
class PlayerInventory {
  public:
    using Entries = std::vector<JsonValue>;
    enum class MailType : int32_t {  // as the server names them
        ALLIANCE_LEADER,
        ALLIANCE_KICKED,
        ALLIANCE_REJECTED,
        ALLIANCE_INVITE,
        SYSTEM,
        INVENTORY,
        SALE
    };

    const Entries& GetMail() const { return m_mail; }
    const Entries& GetInventory() const { return m_inventory; }
    const TagCounts& GetTroopSpellInventory() const { return m_troopSpellInventory; }
    using Archive = SmallerDictionary<Consumable, int32_t>;
    const Archive& GetArchiveInventory() const { return m_archiveInventory; }
    int32_t GetArchiveInventoryCountForType(TagEnum item) const;  // of the first of its levels in the archive

    int32_t unseenMailCount = 0, inventoryCount = 0;
    bool unseenResource = false, unseenChest = false, unseenBuilding = false, unseenCombat = false, unseenMisc = false;
    void SetInventoryBadge(int32_t count) { inventoryCount = count; }

    // Lists of JSON texts, or null.
    void AddPlayerMail(const JsonValue& mail, const JsonValue& deletedMail);
    void UpdatePlayerMailInventory(const JsonValue& mail);
    void ForceSpellInventoryUpdate(bool showMsg);  // a stronghold stands now
    void AddToPlayerInventory(const std::string& itemName, int32_t amount);
    void DeleteMail(const std::string& id);
    void ResetMailCount();  // the inbox has been looked at

    const JsonValue* GetInventoryMail(std::string_view baseKey, int32_t& level) const;  // null: none
    const JsonValue* GetInventoryMail(std::string_view itemKey) const;                  // among the messages
    static const std::string& ItemKeyOf(const JsonValue& entry);                        // empty for a message

    // Removes `count` items from the entry, here at once and also on the server; onComplete runs after its reply.
    // Returns false and sends nothing if there is no such entry or it holds fewer.
    bool InventoryClaim(const std::string& claimID, const std::string& key, int32_t count,
                        std::function<void()> onComplete = {});
    void FinishMailClaim(const std::string& item, int32_t count, const std::function<void()>& onComplete = {});
    // The same for items of the archive. The caller tells the server.
    void ClaimConsumables(const Archive& consumables);
    void FinishConsumableClaim(const Archive& consumables);

    void DoDonateTroopSpell(TagEnum type) { ChangeTroopSpellCount(type, -1); }
    void UndoDonateTroopSpell(TagEnum type) { ChangeTroopSpellCount(type, 1); }
    int32_t GetInventoryCountByTroopSpellType(TagEnum type) const;
    double GetInventoryTimeByTroopSpellType(TagEnum type) const;

  protected:
    void ResetInventory();
    SmallerDictionary<std::string, int32_t> m_claimedInventory;  // claims whose answer isn't there yet, by item key

  private:
    struct Rebuild;

    bool TakeFromInventory(const std::string& claimID, const std::string& key, int32_t count);
    bool IsInventoryUpdateOpen() const;
    void RebuildInventory(const JsonValue& mail);
    void CreateInventoryMail(const std::string& key, const JsonValue& amount, Rebuild& rebuild);
    static JsonValue RecordOfItem(const JsonValue& held);
    static bool TakeFromItem(std::string_view key, JsonValue& held, int32_t count);
    bool ProcessTroopSpellInventory(const std::string& key, int32_t count, double time, const std::string& fullItemKey);
    bool ProcessArchiveInventory(const std::string& key, int32_t amount);
    int32_t ClaimsInFlight(std::string_view key) const;
    void EndClaim(const std::string& key, int32_t count);
    void ChangeTroopSpellCount(TagEnum type, int32_t change);
    bool& UnseenFlagOf(AttackHistoryWinController::INVENTORY_SUB_TABS tab);

    Entries m_mail, m_inventory;
    TagCounts m_troopSpellInventory;
    SmallerDictionary<TagEnum, double> m_troopSpellTimes;
    Archive m_archiveInventory;
};

}  // namespace game
