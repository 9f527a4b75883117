/*
 * Turns the server's mail into the lists that the inbox shows. AddPlayerMail and
 * UpdatePlayerMailInventory parse the texts; ordinary messages are collected in m_mail, while a
 * mail with items replaces the whole inventory through RebuildInventory. That calls
 * CreateInventoryMail for each item, which first subtracts the claims in flight and then sends the
 * item to the troop tactics, the archive or m_inventory. The entries are sorted by the callers
 * once everything is in, and the server model's tactic levels are updated after the rebuild. The
 * remaining methods look entries up or change them locally between two mails.
 */
#include "player/session/PlayerInventory.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/windows/WinMgrArchive.h"
#include "world/rules/UtilItemKinds.h"

namespace game {

// The result of converting one mail with items.
struct PlayerInventory::Rebuild {
    // Refers to the parsed message of the caller, so a Rebuild must not outlive it.
    const JsonValue& mail;
    bool hasStronghold = false;
    // Goes up for skipped items too, so the numbers in the ids of the shown entries can have gaps.
    int32_t position = 0;
    Entries troopTactics;  // shown among the other items while no stronghold stands
};

namespace {

constexpr const char* INVENTORY_MAIL = "INVENTORY";  // among the names of MailType

bool HasStronghold() {
    return TagQuery::First(TagEnum::stronghold) != nullptr;
}

bool IsTroopTactic(TagEnum item) {
    return Util::IsStrongholdSpell(item) || Util::IsStrongholdAirMerc(item);
}

// Whether the item is stored as a record instead of a count.
bool IsItemRecord(std::string_view key) {
    return Util::IsMysteryBox(key) || Util::IsGhostMysteryBox(key) || Util::IsGlobalExpiration(key) ||
           Util::IsArtifact(key);
}

// The mail doesn't list tactics that are used up, so all counts are reset before it is read.
void ForgetTacticCounts() {
    if (!Main::pm()) return;
    ServerModel& server = Main::pm()->sm;
    for (const ServerModel::TroopTacticLevelCount& tactic : server.GetTroopTacticLevels())
        server.ProcessTroopTacticLevelCount(tactic.inventoryKey, tactic.spellType, 0);
}

std::string BaseOfItem(const std::string& itemKey) {
    std::string base;
    Util::ParseInventoryKey(itemKey, base);
    return base;
}

// Gives a single item the same form as a message. TakeFromInventory later finds the entry by this
// id together with the item's key.
JsonValue MakeItemEntry(const std::string& itemKey, JsonValue value, double time, int32_t position) {
    JsonValue item = JsonValue::MakeMap();
    item.Set(itemKey, std::move(value));
    return JsonValue::MakeMap({{"sprite", ""},
                               {"time", time},
                               {"type", INVENTORY_MAIL},
                               {"fromUsername", ""},
                               {"allianceName", ""},
                               {"id", "inventory_" + std::to_string(position)},
                               {"inventory", std::move(item)}});
}

// Oldest first. The sort is stable, so entries with the same time keep the order in which they
// were added.
void SortByTime(PlayerInventory::Entries& entries) {
    std::stable_sort(entries.begin(), entries.end(), [](const JsonValue& a, const JsonValue& b) {
        return a["time"].ToDouble() < b["time"].ToDouble();
    });
}

// The server's list already reflects opened boxes. Other claims stay until their own replies, because the list may be
// older.
void ForgetOpenedBoxes(SmallerDictionary<std::string, int32_t>& claims) {
    // The keys are collected first, because removing claims inside the loop would change the map
    // while it is being walked.
    std::vector<std::string> boxes;
    for (const auto& [key, count] : claims)
        if (Util::IsMysteryBox(key) || Util::IsGhostMysteryBox(key)) boxes.push_back(key);
    for (const std::string& key : boxes) claims.Remove(key);
}

}  // namespace

// An entry holds a single item, so its first key is the item's. The result refers into the entry
// and is valid only as long as that isn't changed or moved; NONE is static so that a reference to
// it can be returned too.
const std::string& PlayerInventory::ItemKeyOf(const JsonValue& entry) {
    static const std::string NONE;
    for (const auto& [key, value] : entry["inventory"].Entries()) return key;
    return NONE;
}

// Also drops the claims in flight, the badge counts and the unseen flags, since the whole object
// is replaced by a new one.
void PlayerInventory::ResetInventory() {
    *this = {};
}

int32_t PlayerInventory::ClaimsInFlight(std::string_view key) const {
    const int32_t* claims = m_claimedInventory.Find(key);
    return claims ? *claims : 0;
}

// False while a request is open: an item that the server doesn't know to be used would reappear.
bool PlayerInventory::IsInventoryUpdateOpen() const {
    return !GlobalVars::requestingInventoryUpdate && GlobalVars::SpeedUpInFlight <= 0 &&
           GlobalVars::ManualsInFlight <= 0;
}

// Handles new texts before deleted ones, so a message that is in both lists ends up removed. A
// mail with items that comes while the update is closed is dropped, not kept for later.
void PlayerInventory::AddPlayerMail(const JsonValue& mail, const JsonValue& deletedMail) {
    // Without a player model the limit is 0, so any new message with a positive time counts as
    // unseen.
    const double lastSeen = Main::pm() ? Main::pm()->GetLastMailSeenTime() : 0;
    for (const JsonValue& text : mail.Items()) {
        if (text.ToText().empty()) continue;
        JsonValue message = Util::JsonDeserialize(text.ToText());
        if (!message["type"].IsText()) {
            DBG::Log("[AddPlayerMail] Unable to parse type for message: {0}", DBG::WARN, DBG::Player, text.ToText());
        } else if (*message["type"].AsText() == INVENTORY_MAIL) {
            if (IsInventoryUpdateOpen()) RebuildInventory(message);
        } else if (std::ranges::none_of(m_mail, [&](const JsonValue& known) { return known["id"] == message["id"]; })) {
            if (message["time"].ToDouble() > lastSeen) ++unseenMailCount;
            m_mail.push_back(std::move(message));
        }
    }
    // Comes after the loop, because a rebuild in there resets the tactic counts and reports them
    // anew.
    if (mail.IsList() && IsInventoryUpdateOpen() && Main::pm()) Main::pm()->sm.UpdateTroopTacticLevels();
    for (const JsonValue& text : deletedMail.Items()) {
        const JsonValue message = Util::JsonDeserialize(text.ToText());
        if (const std::string* id = message["id"].AsText()) DeleteMail(*id);
    }
    if (mail.Count() + deletedMail.Count() > 0) AttackHistoryWinController::SetInboxDirty();
    SortByTime(m_mail);
    SortByTime(m_inventory);
}

// Uses only the mails with items and ignores other messages. It doesn't ask IsInventoryUpdateOpen,
// so here the inventory is rebuilt even while claims are open.
void PlayerInventory::UpdatePlayerMailInventory(const JsonValue& mail) {
    if (!mail.IsList()) return;
    for (const JsonValue& text : mail.Items()) {
        const JsonValue message = Util::JsonDeserialize(text.ToText());
        if (message["type"].ToText() != INVENTORY_MAIL) continue;
        // Must come before the rebuild, which subtracts the claims. With 3 boxes and one opened,
        // the server's list says 2; the old claim would lower that to 1.
        if (GlobalVars::SpeedUpInFlight < 1 && GlobalVars::ManualsInFlight < 1) ForgetOpenedBoxes(m_claimedInventory);
        RebuildInventory(message);
    }
    if (Main::pm()) Main::pm()->sm.UpdateTroopTacticLevels();
    if (mail.Count() > 0) AttackHistoryWinController::SetInboxDirty();
    SortByTime(m_inventory);
}

// Builds everything from the mail again, so whatever isn't listed there disappears. The times in
// m_troopSpellTimes are the exception and stay.
void PlayerInventory::RebuildInventory(const JsonValue& mail) {
    m_inventory.clear();
    m_troopSpellInventory.Clear();
    // The old archive is set aside for the comparison at the end, and m_archiveInventory starts
    // empty.
    const Archive known = std::exchange(m_archiveInventory, {});
    ForgetTacticCounts();
    // The stronghold is looked up once, so all items of this mail are treated alike.
    Rebuild rebuild{mail, HasStronghold(), 0, {}};
    for (const auto& [key, amount] : mail["inventory"].Entries()) {
        CreateInventoryMail(key, amount, rebuild);
        ++rebuild.position;
    }
    // Without a stronghold, the tactics join the other items at the end of the list, and the
    // caller's sort puts them in their place. With one, CreateInventoryMail has made no entries
    // for them, and the stronghold is told to update its own.
    if (!rebuild.hasStronghold)
        std::move(rebuild.troopTactics.begin(), rebuild.troopTactics.end(), std::back_inserter(m_inventory));
    else
        TagQuery::First(TagEnum::stronghold)->UpdateTroopSpellsInStronghold();
    inventoryCount = static_cast<int32_t>(m_inventory.size());
    // Equal sizes aren't enough: if {A: 2, B: 1} becomes {A: 2, C: 1}, both have two pairs, but
    // the known ones lack C. The window is refreshed only after a real change.
    bool isArchiveChanged = known.Count() != m_archiveInventory.Count();
    for (const auto& [item, count] : m_archiveInventory) isArchiveChanged |= !known.ContainsKeyValuePair(item, count);
    if (isArchiveChanged) WinMgr::RefreshArchiveWin();
}

// Sends one item of the mail to where it belongs. Archive items, and tactics while a stronghold
// stands, are only counted and get no entry.
void PlayerInventory::CreateInventoryMail(const std::string& key, const JsonValue& amount, Rebuild& rebuild) {
    const bool isRecord = IsItemRecord(key);
    // A record is kept as it came, since turning it into a number would lose its contents.
    JsonValue value = isRecord ? amount : JsonValue(amount.ToInt());
    // The server's amount still includes what has been claimed without an answer. With 5 items and
    // 2 claims, 3 are left; with 2 and 2 nothing is left, and the item is skipped.
    if (!TakeFromItem(key, value, ClaimsInFlight(key))) return;
    int32_t count = isRecord ? 0 : value.ToInt();
    // Records count as 0 here, but an event item with open claims reports the quantity that is
    // left in its record. This has to be read before the value is moved into the entry.
    if (Util::IsGlobalExpiration(key) && ClaimsInFlight(key) != 0) count = RecordOfItem(value)["quantity"].ToInt();
    const double time = rebuild.mail["inventoryTimes"][key].ToDouble();
    JsonValue entry = MakeItemEntry(key, std::move(value), time, rebuild.position);
    const std::string base = BaseOfItem(key);
    // The tactic is looked up by the base key, while the archive needs the full key to get the
    // level from it.
    const bool isKept = ProcessTroopSpellInventory(base, count, time, key);
    if (!ProcessArchiveInventory(key, count) || (!isKept && rebuild.hasStronghold)) return;

    const auto tab = AttackHistoryWinController::GetInventoryCategory(base);
    entry.Set("subTab", static_cast<int32_t>(tab));
    const std::string_view tabName = AttackHistoryWinController::GetSubTabName(tab);
    // Only items newer than the player's last look at their tab are marked. A time equal to that
    // look counts as seen.
    if (time > (Main::pm() ? Main::pm()->GetLastInventorySubTabSeenTime(tabName) : 0)) {
        entry.Set("new", true);
        if (Util::IsGhostMysteryBox(base)) ++unseenMailCount;
        UnseenFlagOf(tab) = true;
    }
    if (!isKept) {
        // Held back until all items are read; RebuildInventory then adds them behind the others.
        rebuild.troopTactics.push_back(std::move(entry));
        return;
    }
    m_inventory.push_back(std::move(entry));
    if (Main::pm()) Main::pm()->sm.RemovePurchasedObject(key, count);  // it has arrived
}

// Returns true if the item is no troop tactic and so stays an ordinary item. For a tactic it
// records the time and the count and returns false.
bool PlayerInventory::ProcessTroopSpellInventory(const std::string& key, int32_t count, double time,
                                                 const std::string& fullItemKey) {
    if (IsItemRecord(key)) return true;
    const TagEnum tactic = Tag::GetTagFromString(key, true);
    if (!IsTroopTactic(tactic)) return true;
    double& newest = m_troopSpellTimes.GetOrAdd(tactic);
    // Several levels of a tactic share one time, the latest: 50 and then 80 give 80, and a later
    // 60 changes nothing.
    newest = std::max(newest, time);
    // The count that the server model returns replaces the count of this single item.
    if (Main::pm()) count = Main::pm()->sm.ProcessTroopTacticLevelCount(fullItemKey, tactic, count);
    m_troopSpellInventory.Set(tactic, count);
    return false;
}

// Returns false for every archive item, even if its tag is unknown and it isn't counted, so it
// doesn't show up among the other items. Levels are counted separately, because the level is part
// of the Consumable.
bool PlayerInventory::ProcessArchiveInventory(const std::string& key, int32_t amount) {
    if (!Util::IsArchiveItem(key)) return true;
    std::string base;
    const int32_t level = Util::ParseInventoryKey(key, base);
    const TagEnum item = Tag::GetTagFromString(base);
    if (item != TagEnum::NULL_TAG) m_archiveInventory.Set(Consumable{item, level}, amount);
    return false;
}

void PlayerInventory::ForceSpellInventoryUpdate(bool showMsg) {
    // The condition does the work as well: it hands each tactic over to the counts and thereby
    // marks its entry for removal. This relies on being called exactly once for each entry.
    // Entries without an item are removed too.
    std::erase_if(m_inventory, [&](const JsonValue& entry) {
        const std::string& key = ItemKeyOf(entry);
        const std::string base = BaseOfItem(key);
        if (key.empty()) return true;
        return !ProcessTroopSpellInventory(base, entry["inventory"][key].ToInt(),
                                           entry["time"].ToDouble(Main::getUnwarpedTime()), key);
    });
    inventoryCount = static_cast<int32_t>(m_inventory.size());
    AttackHistoryWinController::SetInboxDirty();
    if (WinMgr::IsActive(WindowId::ArchiveInventoryWin)) WinMgr::ShowArchiveWin();
    if (showMsg && m_troopSpellInventory.Count() > 0)
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("inventory_troop_spell_transfer_complete"));
}

// Changes only the local list, without telling the server. A known item gets a higher count, so 3
// and an amount of 2 give 5, and keeps its time and place.
void PlayerInventory::AddToPlayerInventory(const std::string& itemName, int32_t amount) {
    const TagEnum item = Tag::GetTagFromString(BaseOfItem(itemName), true);
    const auto known = std::find_if(m_inventory.begin(), m_inventory.end(),
                                    [&](const JsonValue& entry) { return ItemKeyOf(entry) == itemName; });
    if (known != m_inventory.end()) {
        JsonValue& count = known->Entry("inventory").Entry(itemName);
        // Rubies get no new entry, and neither do tactics while a stronghold stands.
        count = count.ToInt() + amount;
    } else if (item != TagEnum::RUBIES && !(IsTroopTactic(item) && HasStronghold())) {
        m_inventory.push_back(
            MakeItemEntry(itemName, amount, Main::getTime(), static_cast<int32_t>(m_inventory.size())));
        ++inventoryCount;
        SortByTime(m_inventory);
        return;
    }
    if (item == TagEnum::RUBIES && GlobalVars::EnableAllianceCurrency && Main::pm())
        Main::pm()->sm.SimAdd(item, amount);
}

// The tab's value is the index into FLAGS, so their order must match that of INVENTORY_SUB_TABS,
// and a new tab needs its flag here.
bool& PlayerInventory::UnseenFlagOf(AttackHistoryWinController::INVENTORY_SUB_TABS tab) {
    static constexpr bool PlayerInventory::*FLAGS[] = {&PlayerInventory::unseenChest, &PlayerInventory::unseenResource,
                                                       &PlayerInventory::unseenBuilding, &PlayerInventory::unseenCombat,
                                                       &PlayerInventory::unseenMisc};
    return this->*FLAGS[static_cast<size_t>(tab)];
}

void PlayerInventory::DeleteMail(const std::string& id) {
    std::erase_if(m_mail, [&id](const JsonValue& message) { return message["id"].ToText() == id; });
}

// The time is set before the save, so that messages seen now don't count as unseen after the next
// start.
void PlayerInventory::ResetMailCount() {
    unseenMailCount = 0;
    if (Main::pm()) Main::pm()->SetLastMailSeenTime(Main::getTime());
    Main::SavePlayerModel();
}

// The first entry of any level matches. The pointer is valid only until m_inventory changes.
const JsonValue* PlayerInventory::GetInventoryMail(std::string_view baseKey, int32_t& level) const {
    for (const JsonValue& entry : m_inventory) {
        std::string base;
        level = Util::ParseInventoryKey(ItemKeyOf(entry), base);
        if (base == baseKey) return &entry;
    }
    // The loop has overwritten the level with that of the last entry it looked at, so it is set
    // back to 1 when none matches.
    level = 1;
    return nullptr;
}

const JsonValue* PlayerInventory::GetInventoryMail(std::string_view itemKey) const {
    for (const JsonValue& entry : m_mail)
        if (entry["type"].ToText() == INVENTORY_MAIL && ItemKeyOf(entry) == itemKey) return &entry;
    return nullptr;
}

int32_t PlayerInventory::GetArchiveInventoryCountForType(TagEnum item) const {
    for (const auto& [consumable, count] : m_archiveInventory)
        if (consumable.id == item) return count;
    return 0;
}

// A tactic without a count is left alone, so donating it and undoing that both do nothing. With a
// count of 4, a donation gives 3 and its undoing 4 again.
void PlayerInventory::ChangeTroopSpellCount(TagEnum type, int32_t change) {
    if (int32_t* count = m_troopSpellInventory.Find(type)) *count += change;
}

int32_t PlayerInventory::GetInventoryCountByTroopSpellType(TagEnum type) const {
    const int32_t* count = m_troopSpellInventory.Find(type);
    return count ? *count : 0;
}

double PlayerInventory::GetInventoryTimeByTroopSpellType(TagEnum type) const {
    const double* time = m_troopSpellTimes.Find(type);
    return time ? *time : 0;
}

}  // namespace game
