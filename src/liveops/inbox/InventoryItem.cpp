/*
 * Reads the player's inventory entries into items, sorts them for display and claims them. Claim
 * checks the place and the expiry, then the first of the RULES that applies picks the function for
 * that kind, which tests whether the player can take the item now. Direct claims go through
 * TakeAndGive, which removes the entry, gives the gain and saves both. Boxes and placed objects
 * instead pass the item's key to a window or overlay, because the entry may have changed by the
 * time the player answers. CollectResources and Receive use the same taking step for resources
 * outside a claim.
 */
#include "liveops/inbox/InventoryItem.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/training/TroopBucket.h"
#include "config/settings/EventsSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilJson.h"
#include "core/text/CultureInfo.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/events/buildings/EventBuildingHelper.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/collections/Collectible.h"
#include "progression/collections/EmbassyHelper.h"
#include "progression/museum/UtilArtifactItems.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/ItemUtil.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/rules/UtilResources.h"

namespace game {
namespace ItemClaims {
namespace {

using Item = const InventoryItem&;

void Refuse(std::string_view messageId) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(messageId));
}

// The entry and what it becomes are saved in one batch, which leaves at once.
template <class Give>
void TakeAndGive(Item item, int32_t count, const Give& give) {
    // If the inventory refuses the claim, nothing is given, so a gain can't be had without its
    // entry. The give step has to come before the save, or the saved state would lack what the
    // entry became.
    if (!Main::player()->InventoryClaim(item.claimId, item.key, count)) return;
    give();
    Main::SavePlayerState();
    ServerHVMREST::FlushAllBatches();
    AttackHistoryWinController::SetInboxDirty();
}

void Announce(Item item, int32_t count) {
    // A single piece is named without a number; three are announced as "3 " and the name.
    const std::string amount = count > 1 ? NumericFormatter::ToDelimitedString(count) + " " : std::string();
    GlobalMessage::Add(
        MiscMessageMgr::GetWithLoc("trade_received", amount + UIMarkup::Escape(item.loot.GetDisplayName())));
    AudioMgr::Play(TagEnum::ui_claim_quest);
}

// Can be zero or negative when the stock is at or over its limit, so callers have to test the
// result. Crowns have no storage, only the range of the integer: with 2,147,483,000 held, 647 more
// fit before the sum would overflow.
int32_t RoomFor(TagEnum resource) {
    const PlayerModel& player = *Main::pm();
    if (resource == TagEnum::GEMS) return INT32_MAX - player.GetTotalStat(resource);
    return player.GetTotalMaxStat(resource) - player.GetTotalStat(resource);
}

void TakeResource(Item item, int32_t count) {
    PlayerModel& player = *Main::pm();
    TakeAndGive(item, count, [&] {
        // The event is recorded before SimAdd, so wallet_size is the stock without this claim.
        Analytics::EarnEvent({.action = "claim",
                              .category = "inventory",
                              .currency = item.tag,
                              .free_amount = count,
                              .base_amount = count,
                              .wallet_size = player.GetTotalStat(item.tag),
                              .cap = player.GetTotalMaxStat(item.tag)});
        player.SimAdd(item.tag, count);
    });
}

// The amount that doesn't fit into the storages stays in the inventory.
void ClaimResource(Item item) {
    if (item.tag == TagEnum::OIL && !Util::ShouldShowOil()) return Refuse("refinery_required");
    // An entry of 5000 with room for 1200 gives 1200 and leaves 3800 for a later claim. Full
    // storages make the count zero or less, and the claim ends with a message.
    const int32_t count = std::min(item.loot.amount, RoomFor(item.tag));
    if (count < 1) return Util::ShowCantHoldResourceMessage(item.tag);
    TakeResource(item, count);
    Announce(item, count);
}

void ClaimCurrency(Item item) {
    // No room is asked for: the whole amount is taken at once.
    TakeAndGive(item, item.loot.amount, [&] { Main::pm()->sm.SimAdd(item.tag, item.loot.amount); });
    Announce(item, item.loot.amount);
}

void ClaimTradeGood(Item item) {
    // The limit is read from the common COLLECTIBLES tag but compared with the stock of this one
    // good. With a limit of 10 and 7 in stock, 3 are taken. The count is already cut to the room,
    // which is why the gift below may ignore the cap.
    const int32_t room = Main::pm()->GetTotalMaxStat(TagEnum::COLLECTIBLES) - Main::pm()->GetTotalStat(item.tag);
    const int32_t count = std::min(item.loot.amount, room);
    if (count < 1) return Collectible::CapacityErrorMessage(item.tag);
    TakeAndGive(item, count, [&] { Collectible::GiveCollectible(item.tag, {.amount = count, .ignoreCap = true}); });
}

void UseItem(Item item) {
    // Tested before the entry is touched, so a refused item stays where it is. One piece is used
    // per claim.
    if (!ItemUtil::CanClaimItem(item.tag, item.loot.level))
        return ItemUtil::ShowCannotClaimMessage(item.tag, item.loot.level);
    TakeAndGive(item, 1, [&] {
        ItemUtil::ClaimItem(item.tag, item.loot.level);
        ItemUtil::ShowClaimMessage(item.tag);
    });
}

void ClaimTroop(Item item) {
    // The factory supplies the cap for the room test, so without one there is nothing to measure
    // against and the claim is refused.
    const EntityController* factory = Util::GetInstantFactory(item.tag);
    if (!factory) return Refuse("inventory_no_building");
    TroopMgr::GatherTroops();
    // The bucket holds just the one unit being claimed; that one has to fit or the item is kept.
    if (!TroopMgr::HasRoomFor(TroopBucket{{item.tag, 1}}, factory->CapStat())) return Refuse("inventory_no_room");
    TakeAndGive(item, 1, [&] {
        Util::InstantAddTroopToHomeBase(item.tag);
        Main::pm()->TryToRemoveFromRetrainArmy(item.tag);  // there may be no room left to retrain a lost one
    });
    Announce(item, 1);
}

void ClaimTactic(Item item) {
    // Spells of the stronghold are refused here whether or not that building stands; others need a
    // finished spell factory.
    const TagEnum home = Util::IsStrongholdSpell(item.tag) ? TagEnum::stronghold : TagEnum::spell_factory;
    if (home == TagEnum::stronghold || !Util::PlayerHasConstructedBuilding(home))
        return Refuse("inventory_no_building");
    TakeAndGive(item, 1, [&] {
        Main::pm()->AddToSpellInventory(item.tag);
        Main::pm()->TryToRemoveFromRetrainSpells(item.tag);
    });
    Announce(item, 1);
}

void ClaimUnitUpgrade(Item item) {
    // The unit is derived from the item's key and not its tag, and the key's ending tells an
    // unlock from a level.
    const TagEnum unit = Util::GetUpgradedUnit(item.loot.key);
    const bool unlocks = item.loot.key.ends_with("_unlocked"), isTroop = Util::IsTroop(unit);
    PlayerModel& player = *Main::pm();
    // An unlock is done once the unit is unlocked, whatever its level. A spell at level 4 of 4
    // allowed is done, while one at 3 can still rise. Testing this first keeps the item from being
    // spent for nothing.
    const bool isDone = unlocks   ? player.IsTroopUnlocked(unit)
                        : isTroop ? TroopConfig::UnitAtMaxLevel(unit)
                                  : player.GetSpellLevel(unit) >= player.GetSpellLevelAllowed(unit);
    if (isDone) return Refuse("inventory_at_max");
    TakeAndGive(item, 1, [&] {
        unlocks ? player.UnlockTroop(unit) : isTroop ? player.UpgradeTroopLevel(unit) : player.UpgradeSpell(unit);
    });
    Announce(item, 1);
}

// --- buildings and blessings: the item stays in the inventory until the place is confirmed

struct Placing {
    engine::Ref<EntityController> building;
    engine::Ref<ConfirmationOverlay> overlay;
};
// Holds the one placing in progress; both members are empty when there is none.
Placing s_placing;

void EndPlacing(bool dismiss) {
    // Emptied before the building is ended, so if that leads back here, the second call finds
    // nothing to do. With no placing open this function has no effect, and CancelPlacing can be
    // called freely.
    const Placing placing = std::exchange(s_placing, {});
    if (placing.building) Util::EndClaimBuilding(placing.overlay.Get(), placing.building.Get(), dismiss);
}

// Finds a living event building of the same category as the new one. Null means that nothing
// stands in the way: the one-at-a-time setting is off, the kind isn't an event building, or its
// category is free.
EventBuildingHelper* FindRivalEventBuilding(TagEnum kind) {
    const EntityConfig* definition = GlobalVars::OneEventBuildingAtATime ? EntityConfig::Get(kind) : nullptr;
    if (!definition || !definition->eventBuildingHelperConfig) return nullptr;
    for (const auto& building : TagQuery::AllAlive(TagEnum::event_building)) {
        auto* rival = building->Get<EventBuildingHelper>();
        if (rival && rival->Config().category == definition->eventBuildingHelperConfig->category) return rival;
    }
    return nullptr;
}

void AskToReplace(EventBuildingHelper& old, Item item) {
    old.DisplayDestroyPopup(
        MiscMessageMgr::GetWithLoc("destroy_building"),
        MiscMessageMgr::GetWithLoc("replace_event_building", old.Entity().GetDisplayName(), item.loot.GetDisplayName(),
                                   UIMarkup::GetTimeString(old.GetDuration())),
        MiscMessageMgr::GetWithLoc("destroy"), [key = item.key] {
            // The item is a reference that may be gone when the player answers, so it is found
            // again by key. Claim then repeats the checks: if the old building still stands, the
            // question comes up once more.
            if (const auto waiting = InventoryItem::Find(key)) waiting->Claim();
        });
}

void BeginPlacing(Item item) {
    if (EventBuildingHelper* rival = FindRivalEventBuilding(item.tag)) return AskToReplace(*rival, item);
    // Only buildings from the store have a limit on how many can be built; other placeable objects
    // skip this test.
    const bool isLimited = Util::IsBuilding(item.tag) && !Util::NonStoreBuilding(item.tag);
    if (isLimited && Util::GetNumAvailableToBuild(item.tag) < 1) return Refuse("inventory_at_limit");
    if (Util::IsBlessing(item.tag) && TagQuery::FirstOfKind(item.tag)) return Refuse("inventory_at_limit");
    WinMgr::CloseUIs();
    // A placing still open must end first, as s_placing has room for one and its building would be
    // lost from view.
    InventoryItem::CancelPlacing();
    EntityController* building = nullptr;
    // Seconds become minutes here: 7200 seconds left are passed as 120. An item without an expiry
    // passes 0.
    const double minutesLeft = item.expirationTime > 0 ? (item.expirationTime - Main::getTime()) / 60 : 0;
    // StartClaimBuilding hands back the building through the third argument, which is null until
    // then. Without an overlay no placing is recorded.
    ConfirmationOverlay* overlay = Util::StartClaimBuilding(item.tag, item.loot.level, building, true, minutesLeft);
    if (!overlay) return;
    s_placing = {building, overlay};
    overlay->SetConfirmationAction([key = item.key] {
        // If the building can't be completed, the placing stays open and the player can try again.
        // Only a success ends it, without dismissing the building.
        if (s_placing.building && Util::CompleteClaimBuilding(*s_placing.building, key)) EndPlacing(false);
    });
    overlay->SetCancelAction([] { EndPlacing(true); });
}

void OpenBox(Item item) {
    // Nothing is taken from the inventory here; the window gets the key for that. A payload that
    // can't be read opens no window.
    if (const auto box = MysteryBox::GetFromPayload(item.loot.extraData)) WinMgr::ShowMysteryBoxWin(*box, item.key);
}

void ClaimArtifact(Item item) {
    if (!Util::HasActiveMuseum()) return Refuse("artifact_needs_museum");
    if (const char* reason = Util::GetArtifactTokenRefusal()) return Refuse(reason);
    // Works from the item's key and not its tag, as the rule that leads here does.
    TakeAndGive(item, 1, [&] { Util::TakeLegendOfItem(item.key); });
}

// Coalitions from battles and boxes cost no trade goods.
void ClaimCoalition(Item item) {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    auto* coalitions = embassy ? embassy->Get<EmbassyHelper>() : nullptr;
    // The tests run from the building to the single coalition, and the first that fails picks the
    // message. The entry is touched only after the last one.
    if (!coalitions || !Util::HasActiveEmbassy()) return Refuse("inventory_no_building");
    if (coalitions->HasCoalition(item.tag))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("coalition_already_has", item.loot.GetDisplayName()));
    // At 3 active of 3 allowed the claim is refused. The message depends on whether the embassy
    // still has levels to gain.
    if (coalitions->GetNumActiveCoalitions() >= coalitions->GetMaxActiveCoalitions())
        return Refuse(embassy->GetLevel() < embassy->GetMaxLevel() ? "coalition_too_many" : "coalition_too_many_max");
    if (!ItemUtil::CanClaimCoalition(item.tag)) return Refuse("coalition_no_purchase_title");
    TakeAndGive(item, 1, [&] { coalitions->AddCoalition(item.tag, Main::pm()->GetCoalitionLevel(item.tag)); });
    Announce(item, 1);
}

// Nothing that the game knows.
void ClaimOther(Item) {
    Refuse("inventory_no_building");
}

// Pairs the test for a kind of item with its claim and the text of its button, so both follow from
// the same choice.
struct Rule {
    bool (*applies)(Item);
    void (*claim)(Item);
    std::string_view label = "inventory_claim";
};

// The first that applies decides.
constexpr Rule RULES[] = {
    {[](Item item) { return item.IsBox(); }, OpenBox, "action_open"},
    {[](Item item) { return Util::IsArtifact(item.key); }, ClaimArtifact},
    {[](Item item) { return Util::IsResource(item.tag); }, ClaimResource},
    {[](Item item) { return InventoryItem::IsServerCurrency(item.tag); }, ClaimCurrency},
    {[](Item item) { return Util::IsCollectible(item.tag); }, ClaimTradeGood},
    {[](Item item) { return Util::IsItem(item.tag); }, UseItem, "inventory_use"},
    {[](Item item) { return Util::IsPlaceableObject(item.tag) || Util::IsBlessing(item.tag); }, BeginPlacing,
     "inventory_place"},
    {[](Item item) { return Util::IsTroop(item.tag); }, ClaimTroop},
    {[](Item item) { return Util::IsSpell(item.tag); }, ClaimTactic},
    {[](Item item) { return Util::IsCoalition(item.tag); }, ClaimCoalition, "inventory_use"},
    {[](Item item) { return Util::IsBlacksmithUpgrade(item.tag); }, ClaimUnitUpgrade, "inventory_use"},
    {[](Item) { return true; }, ClaimOther},
};

const Rule& RuleOf(Item item) {
    // The result is used without a check for the end of the list. That holds because the last rule
    // applies to everything; it has to stay last, and a new rule must go before it.
    return *std::ranges::find_if(RULES, [&](const Rule& rule) { return rule.applies(item); });
}

}  // namespace
}  // namespace ItemClaims

InventoryItem InventoryItem::Of(const JsonValue& entry) {
    InventoryItem item;
    item.key = PlayerInventory::ItemKeyOf(entry);
    item.claimId = entry["id"].ToText();
    item.isNew = entry["new"].ToBool();
    // Splits the key: the level is returned and the bare name is written to loot.key.
    item.loot.level = Util::ParseInventoryKey(item.key, item.loot.key);
    const JsonValue& value = entry["inventory"][item.key];
    // The plain reading, right for ordinary entries. The kinds below store a structure instead and
    // overwrite the amount.
    item.loot.amount = value.ToInt();
    if (item.IsBox()) {
        const MysteryBox box = MysteryBox::GetFromInventory(value);
        // Stored as text so that OpenBox can rebuild the box from the item alone.
        item.loot.extraData = Util::JsonSerialize(box.GetSaveObject());
        item.loot.amount = box.amount;
    } else if (Util::IsArtifact(item.key)) {
        const JsonValue artifact = ReadPayload(value.ToText());
        item.loot.extraData = artifact["payload"].ToText();
        item.loot.amount = artifact["quantity"].ToInt();
    } else if (Util::IsGlobalExpiration(item.key)) {
        const auto data = GlobalExpirationData::GetFromInventory(value, item.loot.key);
        // The entry's key wraps the real one. From here on loot.key names the thing itself, while
        // item.key keeps the wrapped form by which the entry is found and claimed.
        item.loot.key = data.key;
        item.loot.amount = data.quantity;
        item.expirationTime = data.expirationTimeSeconds;
    }
    // Must come after the branches, since the one for expiring items replaces loot.key.
    item.tag = Tag::GetTagFromString(item.loot.key, true);
    return item;
}

// Returns a copy made from the entry as it is now; a later change to the inventory doesn't reach
// it.
std::optional<InventoryItem> InventoryItem::Find(const std::string& key) {
    const PlayerInventory::Entries& entries = Main::player()->GetInventory();
    const auto found = std::ranges::find(entries, key, &PlayerInventory::ItemKeyOf);
    return found == entries.end() ? std::nullopt : std::optional(Of(*found));
}

int32_t InventoryItem::SubTabOf(const JsonValue& entry) {
    // A tab given by the entry wins over the one worked out from its key.
    if (entry.Has("subTab")) return entry["subTab"].ToInt();
    return static_cast<int32_t>(AttackHistoryWinController::GetInventoryCategory(Of(entry).loot.key));
}

std::vector<InventoryItem> InventoryItem::Sorted(int32_t subTab) {
    using Named = std::pair<std::string, InventoryItem>;
    // Ghost boxes are kept apart, because the order of new items before old ones doesn't apply to
    // them.
    std::vector<Named> rows, ghosts;
    for (const JsonValue& entry : Main::player()->GetInventory()) {
        if (SubTabOf(entry) != subTab) continue;
        const InventoryItem item = Of(entry);
        (Util::IsGhostMysteryBox(item.key) ? ghosts : rows)
            .emplace_back(CultureInfo::Current().SortKey(item.loot.GetDisplayName()), item);
    }
    std::ranges::stable_sort(rows, [](const Named& a, const Named& b) {
        return a.second.isNew != b.second.isNew ? a.second.isNew : a.first < b.first;
    });
    for (Named& ghost : ghosts) {
        // A ghost goes before the first row whose name sorts after its own, new or not. With the
        // rows Oil (new), Axe, Zinc, a ghost named Pear passes Oil and Axe and lands before Zinc.
        // If no row sorts after it, it goes to the end.
        const auto behind = std::ranges::find_if(rows, [&](const Named& row) { return ghost.first < row.first; });
        rows.insert(behind, std::move(ghost));
    }
    std::vector<InventoryItem> items;
    for (Named& row : rows) items.push_back(std::move(row.second));
    return items;
}

bool InventoryItem::IsServerCurrency(TagEnum tag) {
    return tag == TagEnum::RUBIES || Util::IsMuseumCurrency(tag);
}

bool InventoryItem::IsBox() const {
    return Util::IsMysteryBox(key) || Util::IsGhostMysteryBox(key);
}

std::string InventoryItem::ClaimLabel() const {
    return std::string(ItemClaims::RuleOf(*this).label);
}

void InventoryItem::Claim() const {
    if (!Main::IsAtPeacefulHome()) return;
    // An expirationTime of 0 means that the item doesn't expire. One that ends exactly now counts
    // as expired.
    if (expirationTime > 0 && expirationTime <= Main::getTime()) return ItemClaims::Refuse("quest_expired");
    ItemClaims::RuleOf(*this).claim(*this);
}

void InventoryItem::CancelPlacing() {
    ItemClaims::EndPlacing(true);
}

void InventoryItem::CollectResources(std::span<const LootItem> items) {
    for (const LootItem& loot : items) {
        // Looked up anew for each loot item, as the one before may have changed the same entry.
        // Away from a peaceful home nothing is found, and the resources stay in the inventory.
        const std::optional<InventoryItem> item = Main::IsAtPeacefulHome() ? Find(loot.key) : std::nullopt;
        if (!item || !Util::IsResource(item->tag)) continue;
        // With 500 won, 800 in the entry and room for 300, it takes 300. The entry may hold more
        // than was just won, and that older part is left alone. A negative room ends at the test
        // below.
        const int32_t count = std::min({loot.amount, item->loot.amount, ItemClaims::RoomFor(item->tag)});
        if (count > 0) ItemClaims::TakeResource(*item, count);
    }
}

// Returns how much of the amount reached the storages; the rest waits in the inventory or didn't
// fit.
int32_t InventoryItem::Receive(const std::string& key, int32_t amount, const JsonValue& mailbox) {
    // A server of an earlier version leaves it to the game to add gold, food and oil.
    const TagEnum resource = Tag::GetTagFromString(key, true);
    // What SimAdd returns is taken off the amount: if it gives back 30 of 100, the result is 70.
    if (!mailbox.IsMap() && Util::GetStorageTag(resource) != TagEnum::NULL_TAG)
        return amount - Main::pm()->SimAdd(resource, amount);
    Main::player()->AddPlayerMail(mailbox["mail"], JsonValue::Null());
    const std::optional<InventoryItem> item = Main::IsAtPeacefulHome() ? Find(key) : std::nullopt;
    int32_t taken = 0;
    if (item && Util::IsResource(item->tag)) {
        // The entry may hold older stock, so the result is held to the amount just received: of
        // 200 received, an entry of 500 and room for 1000, 200 are taken. The lower bound covers
        // storages that are over their limit. The amount must not be negative, as std::clamp needs
        // its bounds in order.
        taken = std::clamp(std::min(item->loot.amount, ItemClaims::RoomFor(item->tag)), 0, amount);
        if (taken > 0) ItemClaims::TakeAndGive(*item, taken, [&] { Main::pm()->SimAdd(item->tag, taken); });
    }
    return taken;
}

void InventoryItem::SayWhereItWaits(const std::string& key, int32_t amount) {
    // Nothing is said when nothing is left over, so a caller can pass the remainder without
    // testing it.
    if (amount < 1) return;
    if (Util::IsArchiveItem(key)) return ItemClaims::Refuse("reward_archive_wait_message");
    std::string name;
    const int32_t level = Util::ParseInventoryKey(key, name);
    const TagEnum tag = Tag::GetTagFromString(name, true);
    // The number is put directly before this text, so a name brings its own space, while a
    // resource's icon text is joined as it comes.
    const std::string what = Util::IsResource(tag)
                                 ? UIMarkup::GetResourceTextIcon(tag)
                                 : " " + UIMarkup::Escape(WinMgr::GetDisplayNameTextOnly(name, level));
    GlobalMessage::Add(
        MiscMessageMgr::GetWithLoc("inventory_waiting", NumericFormatter::ToDelimitedString(amount) + what));
}

}  // namespace game
