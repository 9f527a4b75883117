#include "features/progression/Wonders.h"

#include <algorithm>

#include "features/Stock.h"
#include "features/Sync.h"

// docs/protocol/wonders.md
namespace gameserver {
namespace {

// The amounts that hold when a power or a chest was last used, in seconds.
std::string LastPower(std::string_view kind) {
    return "paid " + std::string(kind);
}

std::string LastChest(std::string_view kind) {
    return "chest " + std::string(kind);
}

// The amount that is 1 while another wonder has made it ready.
std::string Readied(const std::string& lastUse) {
    return "readied " + lastUse;
}

void ReadyAllOthers(Call& call, std::string_view kind) {
    for (const auto& [other, power] : Rules()["wonderPowers"].Entries())
        if (other != kind) SetAmount(call.database, call.player, Readied(LastPower(other)), 1);
    for (const auto& [other, chest] : Rules()["chests"].Entries())
        SetAmount(call.database, call.player, Readied(LastChest(other)), 1);
}

// Earlier versions only noted when another wonder had last made all of them ready.
bool IsReadied(Call& call, const std::string& lastUse) {
    return ReadAmount(call.database, call.player, Readied(lastUse)) > 0 ||
           ReadAmount(call.database, call.player, "wonders readied") > ReadAmount(call.database, call.player, lastUse);
}

// The client's technologies may shorten a cooldown, but not to less than half.
bool Use(Call& call, const std::string& lastUse, int64_t time, int64_t cooldown) {
    const bool isRested = time - ReadAmount(call.database, call.player, lastUse) >= cooldown / 2;
    if (!isRested && !IsReadied(call, lastUse)) return false;
    SetAmount(call.database, call.player, lastUse, time);
    SetAmount(call.database, call.player, Readied(lastUse), 0);
    return true;
}

// A save may arrive long after the collection, but what the player does now can't have happened before the last sync.
int64_t TimeOfCollection(Call& call, int64_t milliseconds) {
    return std::clamp(milliseconds, std::min(ReadLastSync(call), call.now), call.now) / 1000;
}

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

bool UseWonderChest(Call& call, std::string_view kind, int64_t cooldown) {
    return Use(call, LastChest(kind), call.Seconds(), cooldown);
}

void PayWonderPower(Call& call, const JsonValue& save) {
    const std::string kind = save["entityId"].ToText();
    const JsonValue& power = Rules()["wonderPowers"][kind];
    if (!power.IsMap()) return;
    const JsonValue& wonder = FindWonder(save);
    const auto collected = static_cast<int64_t>(wonder["m_bonusStartTime"].ToDouble() * 1000);
    const std::string lastCollected = "collected " + kind;
    if (collected <= ReadAmount(call.database, call.player, lastCollected)) return;
    if (!Use(call, LastPower(kind), TimeOfCollection(call, collected), power["cooldown"].ToLong())) return;
    SetAmount(call.database, call.player, lastCollected, collected);
    if (power["resets"].ToBool())
        ReadyAllOthers(call, kind);
    else
        Pay(call, power, wonder["m_rewardAmount"].ToLong());
}

}  // namespace gameserver
