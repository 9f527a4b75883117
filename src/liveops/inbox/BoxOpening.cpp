/*
 * Sends the claim for one box and turns the answer into an outcome and a list of items.
 * BoxOpening::Claim picks the request by the box's form, but the forms share one reply handler:
 * null means failure, and other replies are taken in by ReceiveLoot before the callbacks run. Loot
 * is therefore already with the player when a window hears of it.
 */
#include "liveops/inbox/BoxOpening.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "liveops/inbox/InventoryItem.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/requests/ServerItems.h"
#include "server/requests/ServerRewards.h"
#include "services/analytics/Analytics.h"
#include "social/assistance/RefusedPayments.h"

namespace game {
namespace {

using ServerHVMREST::DataAction;

void ClaimBoxOfInventory(const std::string& key, const DataAction& onReply) {
    const std::optional<InventoryItem> item = InventoryItem::Find(key);
    // The entry is claimed locally before the request. If it is gone or can't be claimed, nothing
    // is sent and the null reply becomes Outcome::Failed.
    if (!item || !Main::player()->InventoryClaim(item->claimId, key, 1)) return onReply(JsonValue::Null());
    ServerHVMREST::ClaimInventoryBox(key, [key, onReply](const JsonValue& data) {
        // Runs after a failure too, since it closes the claim begun by InventoryClaim above.
        Main::player()->FinishMailClaim(key, 1);
        // The server knows whether the box is still there.
        if (data.IsNull()) ServerHVMREST::GetPlayerMailInventory(Main::GetUserId());
        onReply(data);
    });
}

void BuyChestOfMuseum(int32_t crowns, const DataAction& onReply) {
    Analytics::SpendEvent("buy", "museum_chest", TagEnum::GEMS, crowns);
    ServerHVMREST::BuyMuseumChest(RefusedPayments::Pay(TagEnum::GEMS, crowns),
                                  [onReply](const JsonValue& data, bool) { onReply(data); });
}

}  // namespace

std::vector<LootItem> ReceiveLoot(const JsonValue& reply) {
    Main::player()->AddPlayerMail(reply["mailbox"]["mail"], JsonValue::Null());
    std::vector<LootItem> items;
    for (const JsonValue& record : reply["items"].Items()) {
        const LootItem& item = items.emplace_back(LootItem::GetFromServer(record));
        const TagEnum tag = Tag::GetTagFromString(item.key, true);
        // Only currencies kept by the server are added here. Other items are just listed for the
        // caller; adding them here as well would count them apart from the inventory taken in
        // above.
        if (InventoryItem::IsServerCurrency(tag)) Main::pm()->sm.SimAdd(tag, item.amount);
    }
    return items;
}

void BoxOpening::Claim(std::function<void(Outcome, std::vector<LootItem>)> onAnswer) {
    // The exchange empties onClaim before it runs, so a second try after a failure doesn't run it
    // again.
    if (const Action first = std::exchange(onClaim, nullptr)) first();
    // The handler holds copies of the callbacks and not the BoxOpening itself, which needn't
    // outlive the request.
    const auto onReply = [finish = onFinishClaim, onAnswer = std::move(onAnswer)](const JsonValue& data) {
        if (data.IsNull()) return onAnswer(Outcome::Failed, {});
        std::vector<LootItem> items = ReceiveLoot(data);
        // Also runs for a box that was already taken, as it is gone in both cases. It comes before
        // onAnswer, so whoever gets the answer finds this done.
        if (finish) finish();
        onAnswer(data["alreadyTaken"].ToBool() ? Outcome::AlreadyTaken : Outcome::Opened, std::move(items));
    };
    switch (form) {
        case Form::InfoOnly:
            // No request is sent: a box that is only looked at answers as failed.
            return onReply(JsonValue::Null());
        case Form::Inventory:
            return ClaimBoxOfInventory(source, onReply);
        case Form::MuseumChest:
            return BuyChestOfMuseum(crownCost, onReply);
        case Form::Present:
            return ServerHVMREST::ClaimPresent(JsonValue(source).ToInt(-1), onReply);
        case Form::SupplyDrop:
            return ServerHVMREST::ClaimDrop(source, onReply);
        case Form::WonderChest:
            return ServerHVMREST::ClaimWonderChest(source, onReply);
    }
}

}  // namespace game
