#include "features/progression/Wonders.h"

#include <algorithm>

#include "features/Stock.h"

// docs/protocol/wonders.md
namespace gameserver {
namespace {

constexpr std::string_view READIED = "wonders readied";  // when another wonder last made all powers ready

const JsonValue& FindWonder(const JsonValue& save) {
    for (const JsonValue& component : save["components"].Items())
        if (component["componentType"].ToText() == "EntityController") return component["data"]["wonderHelper"];
    return JsonValue::Null();
}

void Pay(Call& call, const JsonValue& power, int64_t rewardAmount) {
    if (const std::string currency = power["currency"].ToText(); !currency.empty()) {
        const int64_t least = power["least"].ToLong(), below = power["below"].ToLong();
        AddAmount(call.database, call.player, currency, std::clamp(rewardAmount, least, std::max(least, below - 1)));
    } else if (const std::string item = power["item"].ToText(); !item.empty()) {
        GiveItem(call, item, power["amount"].ToLong(1));
    }
}

}  // namespace

bool HasFinishedWonder(Call& call, int64_t player, std::string_view kind) {
    auto rows = call.database.Query(
        "SELECT data FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') = ?",
        player, kind);
    while (rows.Next()) {
        const JsonValue save = FromJson(rows.Text(0));
        if (FindWonder(save)["nextState"].ToText() == "state_finished") return true;
    }
    return false;
}

bool IsWonderPowerReady(Call& call, const std::string& lastPaid, int64_t cooldown) {
    const int64_t last = ReadAmount(call.database, call.player, lastPaid);
    return call.Seconds() - last >= cooldown / 2 || ReadAmount(call.database, call.player, READIED) > last;
}

void PayWonderPower(Call& call, const JsonValue& save) {
    const std::string kind = save["entityId"].ToText();
    const JsonValue& power = Rules()["wonderPowers"][kind];
    if (!power.IsMap()) return;
    const JsonValue& wonder = FindWonder(save);
    const auto collected = static_cast<int64_t>(wonder["m_bonusStartTime"].ToDouble() * 1000);
    const std::string lastCollected = "collected " + kind, lastPaid = "paid " + kind;
    if (collected <= ReadAmount(call.database, call.player, lastCollected)) return;
    if (!IsWonderPowerReady(call, lastPaid, power["cooldown"].ToLong())) return;
    SetAmount(call.database, call.player, lastCollected, collected);
    SetAmount(call.database, call.player, lastPaid, call.Seconds());
    if (power["resets"].ToBool())
        SetAmount(call.database, call.player, READIED, call.Seconds());
    else
        Pay(call, power, wonder["m_rewardAmount"].ToLong());
}

}  // namespace gameserver
