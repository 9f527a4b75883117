#include "features/attacks/LateReports.h"

#include <algorithm>

namespace gameserver {
namespace {

constexpr const char* LOOT[] = {"goldStolen", "foodStolen", "oilStolen", "tradeGoodsStolen"};

bool IsWarBattle(Call& call, const std::string& key) {
    return call.database
        .Query("SELECT 1 FROM battles JOIN war_attacks ON battle = battles.id WHERE battles.attacker = ? AND key = ?",
               call.player, key)
        .Next();
}

// The loot of a raid is part of the refused save, so neither city's owner may read of it. The server itself keeps a
// war's.
bool IsReport(Call& call, const JsonValue& action) {
    const std::string verb = action["action"].ToText();
    if (action["type"].ToText() != "attackHistoryData" || (verb != "insert" && verb != "update")) return false;
    const JsonValue& event = action["data"];
    return std::ranges::none_of(LOOT, [&](const char* key) { return event.Has(key); }) ||
           IsWarBattle(call, action["key"].ToText());
}

// The opponent's status record says when the battle began and ended. A battle without a beginning isn't ranked.
bool IsMark(const JsonValue& action) {
    return action["type"].ToText() == "playerStatusModel";
}

}  // namespace

bool KeepOnlyBattleReports(Call& call, std::string_view path) {
    if (path == "users/{player}/attacks") {
        JsonValue& result = call.body.Entry("record");
        // What is missing stays as the battle's events have it.
        if (!IsWarBattle(call, result["uniqueId"].ToText()))
            for (const char* key : LOOT) result.Remove(key);
        return true;
    }
    const bool isOfOpponent = path == "attacked/{}/batch";
    if (!isOfOpponent && path != "users/{player}/batch") return false;
    JsonValue reports = JsonValue::MakeList();
    for (const JsonValue& action : call.body["actions"].Items())
        if (isOfOpponent ? IsMark(action) : IsReport(call, action)) reports.Append(action);
    const bool hasReports = reports.Count() > 0;
    call.body = JsonValue::MakeMap({{"actions", std::move(reports)}});
    return hasReports;
}

}  // namespace gameserver
