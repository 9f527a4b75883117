#include "social/assistance/RefusedPayments.h"

#include <set>
#include <string>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "server/requests/ServerLaws.h"
#include "services/analytics/Analytics.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

// The reply to an attempt and a sync can both bring the same record.
std::set<std::string>& SettledPayments() {
    static auto* ids = new std::set<std::string>;
    return *ids;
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

void RefusedPayments::AddGiven(JsonValue& spend, TagEnum resource, int32_t amount) {
    spend.Set("given", JsonValue::MakeMap({{"resource", ToText(resource)}, {"amount", amount}}));
}

void RefusedPayments::GiveBackUnsent(const JsonValue& spend, std::string_view category, std::string_view object,
                                     int32_t points) {
    PlayerModel& player = *Main::pm();
    if (const JsonValue& given = spend["given"]; given.IsMap())
        player.SimSubtract(Tag::GetTagFromString(given["resource"].ToText()), std::max(0, given["amount"].ToInt()));
    if (!spend.Has("resource")) return;
    const TagEnum resource = Tag::GetTagFromString(spend["resource"].ToText());
    const int32_t amount = std::max(0, spend["resourceAmount"].ToInt());
    const bool isCrowns = resource == TagEnum::GEMS;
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

std::function<void()> RefusedPayments::Pay(TagEnum resource, int32_t amount, std::string category, std::string object) {
    JsonValue spend = Describe(resource, amount);
    Main::pm()->SimSubtract(resource, amount);
    return [spend = std::move(spend), category = std::move(category), object = std::move(object)] {
        if (!Main::pm()) return;
        GiveBackUnsent(spend, category, object, 0);
        Main::SavePlayerModelImmediate();
    };
}

void RefusedPayments::GiveBack(const JsonValue& record) {
    // The storages can be filled and saved only at home, and may be full. A later sync brings the record again.
    if (!Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating || !Main::ShouldPersist()) return;
    const JsonValue& spend = record["spend"];
    if (!Util::HasRoomFor(Tag::GetTagFromString(spend["resource"].ToText(), true), spend["resourceAmount"].ToInt()))
        return;
    const std::string id = record["id"].ToText();
    if (id.empty() || !SettledPayments().insert(id).second) return;
    GiveBackUnsent(spend, record["kind"].ToText(), record["object"].ToText(), record["points"].ToInt());
    Main::SavePlayerModelImmediate();
    Main::SavePlayerState();
    ServerHVMREST::SettleRefusedPayment(Main::pm()->id(), id);
}

void RefusedPayments::TakeFromSync(const JsonValue& records, bool isFirstSync) {
    if (isFirstSync) SettledPayments().clear();  // a login loads the city as it was saved
    for (const JsonValue& record : records.Items()) GiveBack(record);
}

SYNC_READER(REFUSED_PAYMENTS, [](const SyncReply& reply) {
    RefusedPayments::TakeFromSync(reply.data["refusedPayments"], reply.isFirst);
});

}  // namespace game
