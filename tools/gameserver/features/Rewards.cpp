#include "features/Rewards.h"

#include "engine/Pending.h"
#include "features/Batch.h"
#include "features/Stock.h"

namespace gameserver {

Reply ActivateSale(Call& call) {
    const std::string hash = call.body["hash"].ToText();
    if (!Rules()["sales"].Has(hash)) return Reply::Decline("no such sale");
    SetRecord(call.database, call.player, "sale", hash, JsonValue::MakeMap({{"activated", call.Seconds()}}));
    return {};
}

Reply BuyVipOffer(Call& call) {
    const JsonValue& offer = Rules()["vipOffers"][call.body["offer"].ToText()];
    const int64_t price = offer["vipPoints"].ToLong();
    if (!offer.IsMap()) return Reply::Decline("no such offer");
    if (price > ReadAmount(call.database, call.player, "vipPoints")) return Reply::Decline("not enough points");
    Reply saved = SaveBlob(call, {"model", "update", "", call.body});
    if (saved.status != Status::OK) return saved;
    AddAmount(call.database, call.player, "vipPoints", -price);
    GiveItem(call, offer["item"].ToText(), offer["count"].ToLong(1));
    return {.data = JsonValue::MakeMap({{"vipPoints", ReadAmount(call.database, call.player, "vipPoints")}})};
}

Reply RetrainForVip(Call& call) {
    PENDING("valued customers: nothing raises a player's vipLevel yet");
    if (ReadAmount(call.database, call.player, "vipLevel") < Rules()["vipRetrainLevel"].ToLong())
        return Reply::Decline("the VIP level is too low");
    if (ReadAmount(call.database, call.player, "vipRetrainTime") >= call.Seconds() / DAY_SECONDS * DAY_SECONDS)
        return Reply::Decline("already retrained today");
    SetAmount(call.database, call.player, "vipRetrainTime", call.Seconds());
    return {};
}

static const RouteTable REWARDS_ROUTES = {
    {"POST", "sales/{player}/activate", ActivateSale, Effect::Changes},
    {"POST", "vipstore/{player}", BuyVipOffer, Effect::Saves},
    {"POST", "vipretrain/{player}", RetrainForVip, Effect::Changes},
};

}  // namespace gameserver
