/*
 * Registers a terminal command that sends a new cooldown for one charge-up sale to the server, and
 * updates the local sale once the server has answered.
 */
#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/offers/PromoConfig.h"
#include "server/requests/ServerOffers.h"
#include "services/devtools/Terminal.h"

// Developer commands for charge-up sales: they change the cooldown between purchases that count.
namespace game {
namespace {

void SetChargeUpCooldown(Terminal& /*terminal*/, const std::vector<std::string>& words) {
    if (words.size() < 3) return;
    const int64_t cooldown = Util::ParseLong(words[2], 0);
    // The callback copies the id and the cooldown, so it doesn't depend on `words` when the reply
    // comes.
    ServerHVMREST::DEBUG_SetChargeUpCooldown(words[1], cooldown, [id = words[1], cooldown](const JsonValue& data) {
        const auto lastModified = data["pointsLastModified"].To<int64_t>();
        if (!lastModified) return DBG::Log("PointsLastModifiedMs not sent down from server", DBG::WARN, DBG::Server);
        // The sale is looked up only now, because a sync may have replaced or removed it since the
        // request.
        PromoConfig* sale = PromoConfig::GetChargeUpSaleByEventID(id);
        if (!sale) return;
        sale->chargeUpConfig->pointsLastModifiedMs = *lastModified;
        sale->chargeUpConfig->frequencyCooldownMs = cooldown;
    });
}

const TerminalCommands OFFER_COMMANDS = {
    {"chargeupcooldown", "chargeupcooldown <sale> <milliseconds>", "set the pause between purchases that count",
     SetChargeUpCooldown},
};

}  // namespace
}  // namespace game
