/*
 * Gives players back what they paid for attempts that the server refused, and settles late
 * battles. Describe or Pay makes the "spend" that goes out with an attempt. TakeFromSync hands
 * each returned record to GiveBack, which applies it, saves the player and then tells the server
 * that it is settled. Away from home the record goes to a waiting list instead, until
 * GiveBackWaiting tries again. That list and the set of settled ids are shared by these functions
 * and start empty at a first sync.
 */
#include "social/assistance/RefusedPayments.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleOutcome.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "progression/collections/Collectible.h"
#include "server/requests/ServerLaws.h"
#include "services/analytics/Analytics.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

constexpr const char *LOOT = "loot", *GOODS = "goods";  // of a battle

struct RefundState {
    std::set<std::string> settled;   // the reply to an attempt and a sync can both bring the same record
    std::vector<JsonValue> waiting;  // until the player is home
};
// Built on first use and never freed, so it doesn't depend on the order in which statics are made
// or destroyed.
RefundState& Refunds() {
    static auto* state = new RefundState;
    return *state;
}

// The first copy of a record stays and later ones are dropped. That keeps an amount which
// WithoutOwedLoot has already lowered.
void KeepWaiting(const JsonValue& record) {
    std::vector<JsonValue>& waiting = Refunds().waiting;
    const auto isSame = [&record](const JsonValue& other) { return other["id"] == record["id"]; };
    if (std::ranges::none_of(waiting, isSame)) waiting.push_back(record);
}

}  // namespace

JsonValue RefusedPayments::Describe(TagEnum resource, int32_t amount) {
    JsonValue spend = JsonValue::MakeMap({{"resource", ToText(resource)}, {"resourceAmount", amount}});
    if (resource != TagEnum::GEMS) return spend;
    const ClientModel::GemCosts parts = Main::pm()->GetIndividualGemCosts(amount);
    spend.Set("PAID_GEMS", parts.paid);
    spend.Set("PAID_JP_GEMS", parts.paidInJapan);
    spend.Set("GIFTED_GEMS", parts.gifted);
    return spend;
}

JsonValue RefusedPayments::Pay(TagEnum resource, int32_t amount) {
    // Comes before the subtraction, while the wallet still holds the crowns whose origin is worked
    // out.
    JsonValue spend = Describe(resource, amount);
    Main::pm()->SimSubtract(resource, amount);
    return spend;
}

void RefusedPayments::AddPaid(JsonValue& spend, TagEnum resource, int32_t amount) {
    spend.Set("also", JsonValue::MakeMap({{"resource", ToText(resource)}, {"amount", amount}}));
}

void RefusedPayments::AddGiven(JsonValue& spend, TagEnum resource, int32_t amount) {
    spend.Set("given", JsonValue::MakeMap({{"resource", ToText(resource)}, {"amount", amount}}));
}

void RefusedPayments::GiveBackUnsent(const JsonValue& spend, std::string_view category, std::string_view object,
                                     int32_t points) {
    PlayerModel& player = *Main::pm();
    // The max turns a negative amount into 0, so that taking goods back can't add any.
    if (const JsonValue& given = spend["given"]; given.IsMap())
        player.SimSubtract(Tag::GetTagFromString(given["resource"].ToText()), std::max(0, given["amount"].ToInt()));
    if (const JsonValue& also = spend["also"]; also.IsMap())
        player.SimAdd(Tag::GetTagFromString(also["resource"].ToText()), std::max(0, also["amount"].ToInt()));
    // "given" and "also" are settled by now, so a spend without a main price is finished here.
    if (!spend.Has("resource")) return;
    const TagEnum resource = Tag::GetTagFromString(spend["resource"].ToText());
    const int32_t amount = std::max(0, spend["resourceAmount"].ToInt());
    const bool isCrowns = resource == TagEnum::GEMS;
    // The origins are counted beside the total: for 100 crowns, 70 of them paid and 30 gifted,
    // those sorts get 70 and 30 here, and GEMS gets 100 at the end.
    if (isCrowns)
        for (const TagEnum sort : {TagEnum::PAID_GEMS, TagEnum::PAID_JP_GEMS, TagEnum::GIFTED_GEMS})
            player.SimAdd(sort, std::max(0, spend[ToText(sort)].ToInt()));
    Analytics::EarnEvent({.action = "refund",
                          .category = category,
                          .currency = resource,
                          .free_amount = isCrowns ? spend["GIFTED_GEMS"].ToInt() : amount,
                          .objectName = std::string(object),
                          .objectLevel = -1,
                          .paid_amount = isCrowns ? spend["PAID_GEMS"].ToInt() : 0,
                          .quantity = points,
                          .wallet_size = player.GetTotalStat(resource)});
    player.SimAdd(resource, amount);
}

void RefusedPayments::GiveBack(const JsonValue& record) {
    // The storages can be filled and saved only at home. If they are full, a later sync brings the record again.
    if (!Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating || !Main::ShouldPersist())
        return KeepWaiting(record);
    const JsonValue& spend = record["spend"];
    // Checked before the id is marked as settled, or the next sync's copy would be skipped and the
    // amount lost.
    if (!Util::HasRoomFor(Tag::GetTagFromString(spend["resource"].ToText(), true), spend["resourceAmount"].ToInt()))
        return;
    const std::string id = record["id"].ToText();
    // The insertion is the test as well: it fails for an id that was settled before. A record
    // without an id can't be reported as settled, so it is left alone.
    if (id.empty() || !Refunds().settled.insert(id).second) return;
    const std::string kind = record["kind"].ToText();
    if (kind == LOOT)
        BattleSession::TakeBackLoot(Tag::GetTagFromString(spend["given"]["resource"].ToText()),
                                    spend["given"]["amount"].ToInt());
    else if (kind == GOODS)
        Collectible::GiveCollectible(Tag::GetTagFromString(spend["resource"].ToText()),
                                     {.amount = spend["resourceAmount"].ToInt()});
    else
        GiveBackUnsent(spend, kind, record["object"].ToText(), record["points"].ToInt());
    // Both saves come before the report. Once the server counts the record as settled, only the
    // save still holds the refund.
    Main::SavePlayerModelImmediate();
    Main::SavePlayerState();
    ServerHVMREST::SettleRefusedPayment(Main::pm()->id(), id);
}

void RefusedPayments::GiveBackWaiting() {
    // The list is emptied before the loop, because GiveBack may put a record back into it, which
    // would disturb a loop over the list itself.
    for (const JsonValue& record : std::exchange(Refunds().waiting, {})) GiveBack(record);
}

int32_t RefusedPayments::WithoutOwedLoot(TagEnum resource, int32_t looted) {
    for (JsonValue& record : Refunds().waiting) {
        if (record["kind"].ToText() != LOOT || record["spend"]["given"]["resource"].ToText() != ToText(resource))
            continue;
        JsonValue& owed = record.Entry("spend").Entry("given").Entry("amount");
        // Loot not yet brought home pays the debt first. Of 100 looted with 30 owed, 70 are left
        // and the debt is 0. Of 20 looted with 30 owed, none are left, and the record goes on
        // waiting with 10.
        const int32_t left = std::min(looted, owed.ToInt());
        owed = owed.ToInt() - left;
        looted -= left;
    }
    return looted;
}

void RefusedPayments::TakeFromSync(const JsonValue& records, bool isFirstSync) {
    // Ids settled earlier would otherwise block a record that the server still sends, though the
    // loaded city may lack its refund.
    if (isFirstSync) Refunds() = {};  // a login loads the city as it was saved
    for (const JsonValue& record : records.Items()) GiveBack(record);
}

SYNC_READER(REFUSED_PAYMENTS, [](const SyncReply& reply) {
    RefusedPayments::TakeFromSync(reply.data["refusedPayments"], reply.isFirst);
});

}  // namespace game
