/*
 * Carries out the actions a player sends in one request. ApplyBatch passes each to Apply, which
 * finds the handler for its type in a table; the handler changes the database for the calling
 * player and returns a Reply, which becomes the entry at the same place in the results. A declined
 * action doesn't stop the ones after it, while an exception from a handler ends the whole batch.
 */
#include "Batch.h"

#include <utility>

#include "Consumables.h"
#include "Stock.h"
#include "Sync.h"

namespace gameserver {
namespace {

using ActionHandler = Reply (*)(Call& call, const Action& action);

// A save is kept word for word. One that can't be read again would lock the player out.
bool IsSave(const JsonValue& data) {
    const std::string* text = data["blobData"].AsText();
    return text && !FromJson(*text).IsNull();
}

// Keeps one blob for each player and type, so a new save replaces the last. Any verb but deleteAll
// counts as a save, and deleteAll removes the player's blobs of all types.
Reply SaveBlob(Call& call, const Action& action) {
    if (action.verb == "deleteAll") {
        call.database.Run("DELETE FROM blobs WHERE player = ?", call.player);
        return {};
    }
    // Also makes sure that blobData is text, which the dereference below relies on.
    if (!IsSave(action.data)) return Reply::Decline("no save");
    call.database.Run("INSERT OR REPLACE INTO blobs VALUES (?, ?, ?, ?)", call.player, action.type,
                      *action.data["blobData"].AsText(), action.data["boostData"].ToLong());
    return {};
}

// Others see when a player can be attacked, and the rating, which is the server's own.
Reply HandleStatusRecord(Call& call, const Action& action) {
    // Only "get" looks at another player, the one whose id is the key; all else changes the
    // caller's own blob.
    if (action.verb != "get") return SaveBlob(call, action);
    // The LEFT JOIN keeps a player who has saved no status: the data is then null and the answer
    // holds just the rating and the rules. No row at all means that there is no such player.
    auto rows = call.database.Query(
        "SELECT players.rating, blobs.data FROM players LEFT JOIN blobs ON blobs.player = players.id AND "
        "blobs.type = 'playerStatusModel' WHERE players.id = ?",
        action.Id());
    if (!rows.Next()) return Reply::Decline("no such player");
    JsonValue record = rows.IsNull(1) ? JsonValue::MakeMap() : FromJson(rows.Text(1));
    // Set after the save is read, so a rating that the player's own save contains is replaced.
    record.Set("rating", rows.Number(0));
    record.Set("ELO", Rules()["ratingDeltas"]);
    record.Set("LossELO", Rules()["lossDelta"]);
    return {.data = ToJson(record)};
}

Reply SaveObject(Call& call, const Action& action) {
    Database& database = call.database;
    if (action.verb == "deleteAll") {
        database.Run("DELETE FROM objects WHERE player = ?", call.player);
        return {};
    }
    if (action.verb == "getAll") return {.data = ReadObjects(database, call.player)};
    // Action::Id gives -1 for a key that is no number. The two verbs above need no id and so come
    // first.
    if (action.Id() == -1) return Reply::Decline("no object id");
    if (action.verb == "delete") {
        database.Run("DELETE FROM objects WHERE player = ? AND id = ?", call.player, action.Id());
        return {};
    }
    if (!IsSave(action.data)) return Reply::Decline("no save");
    const std::string& save = *action.data["blobData"].AsText();
    // Updates the row in place. INSERT OR REPLACE would delete it and give the object a new
    // `place`.
    database.Run(
        "INSERT INTO objects (player, id, data) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET data = excluded.data",
        call.player, action.Id(), save);
    if (!action.data["answer"].ToBool()) return {};
    return {.data = DescribeJob(action.key, FromJson(save))};
}

// The type is part of the name, so "walletCrowns x" and "convertedCrowns x" are counted apart.
Reply CountAmounts(Call& call, const Action& action) {
    for (const auto& [name, amount] : action.data.Entries())
        AddAmount(call.database, call.player, action.type + ' ' + name, amount.ToInt());
    return {};
}

// Makes a list of one item, such as 3 of one kind, for TakeItems; if that refuses, the claim is
// declined.
Reply ClaimMail(Call& call, const Action& action) {
    const JsonValue items = JsonValue::MakeMap({{action.data["item"].ToText(), action.data["count"]}});
    return TakeItems(call, items) ? Reply{} : Reply::Decline("not in the inventory");
}

Reply SaveServerData(Call& call, const Action& action) {
    const std::string topic = action.data["subType"].ToText();
    if (topic != "stronghold") return Reply::Decline("unknown topic");
    SetRecord(call.database, call.player, topic, "", action.data[topic]);
    return {};
}

Reply AddAttackEvent(Call& call, const Action& action) {
    AddRecord(call.database, call.player, "attackEvent", action.key, action.data);
    return {};
}

Reply Apply(Call& call, const JsonValue& record) {
    static constexpr std::pair<std::string_view, ActionHandler> HANDLERS[] = {
        {"model", SaveBlob},
        {"achievement", SaveBlob},
        {"campaign", SaveBlob},
        {"leaderboard", SaveBlob},
        {"quest", SaveBlob},
        {"playerStatusModel", HandleStatusRecord},
        {"genericObject", SaveObject},
        {"convertedCrowns", CountAmounts},
        {"walletCrowns", CountAmounts},
        {"mailClaim", ClaimMail},
        {"consumable", UseConsumables},
        {"serverDataModel", SaveServerData},
        {"attackHistoryData", AddAttackEvent},
    };
    // Holds a reference to the record's data, so a handler must not keep the action beyond the
    // call.
    const Action action{record["type"].ToText(), record["action"].ToText(), record["key"].ToText(), record["data"]};
    for (const auto& [type, handler] : HANDLERS)
        if (type == action.type) return handler(call, action);
    return Reply::Decline("unknown type");
}

}  // namespace

// The results have the order and number of the actions, so the caller can match them by place. A
// refusal shows only in its own entry, and `data` and `error` are left out when empty. An empty
// list is fine, but a body without a list is declined as a whole.
Reply ApplyBatch(Call& call) {
    const JsonValue& actions = call.body["actions"];
    if (!actions.IsList()) return Reply::Decline("no actions");
    JsonValue results = JsonValue::MakeList();
    for (const JsonValue& action : actions.Items()) {
        Reply reply = Apply(call, action);
        JsonValue result = JsonValue::MakeMap({{"status_code", reply.status}});
        if (!reply.data.IsNull()) result.Set("data", std::move(reply.data));
        if (!reply.error.empty()) result.Set("error", std::move(reply.error));
        results.Append(std::move(result));
    }
    return {.data = JsonValue::MakeMap({{"results", std::move(results)}})};
}

}  // namespace gameserver
