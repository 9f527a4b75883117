#include "features/Rewards.h"

#include "features/Stock.h"

namespace gameserver {

Reply ActivateSale(Call& call) {
    const std::string hash = call.body["hash"].ToText();
    if (!Rules()["sales"].Has(hash)) return Reply::Decline("no such sale");
    SetRecord(call.database, call.player, "sale", hash, JsonValue::MakeMap({{"activated", call.Seconds()}}));
    return {};
}

static const RouteTable REWARDS_ROUTES = {
    {"POST", "sales/{player}/activate", ActivateSale, Effect::Changes},
};

}  // namespace gameserver
