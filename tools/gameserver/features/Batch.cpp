/*
 * Applies the list of actions that a client sends in one request, and answers each of them.
 * ApplyBatch first finds the saves that a later one makes needless, then ApplyActions passes the
 * others to ApplyOwn, which looks up the handler by type and owes a refund if a paid action is
 * refused. Most handlers store a player's records or objects; others change amounts that the
 * server keeps. A refused action becomes one result and the batch goes on, while a breach of the
 * batch's limits refuses the whole request.
 */
#include "features/Batch.h"

#include <fmt/format.h>

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "Limits.h"
#include "ServerClock.h"
#include "core/io/UtilEncoding.h"
#include "core/text/Utf8.h"
#include "features/Consumables.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/TypedText.h"
#include "features/alliances/Laws.h"
#include "features/offers/AgeOffers.h"
#include "features/progression/Museum.h"
#include "features/progression/Wonders.h"

namespace gameserver {
namespace {

constexpr std::string_view BLUEPRINTS = "ARTIFACT_LEVELUP1";

// Returns null if the save can't be read. It is stored word for word, so an unreadable one would lock the player out.
JsonValue ReadSave(const Action& action) {
    const std::string* text = action.data["blobData"].AsText();
    return text ? FromJson(*text) : JsonValue();
}

// Searches for opponents and the leaderboards read some records of all players, so these stay small.
size_t MostBytesOf(const std::string& type) {
    // SIZE_MAX means that the type has no limit of its own. DeleteTooLargeRecords names the
    // limited types again, so a new one belongs in both places.
    if (type == "model") return Limits::MODEL_BYTES;
    return type == "playerStatusModel" || type == "leaderboard" ? Limits::PUBLIC_RECORD_BYTES : SIZE_MAX;
}

// For a name that visitors see. Returns whether that changed it.
bool PutInOneLine(JsonValue& record, const char* key) {
    if (!record[key].IsText()) return false;
    const std::string typed = game::Util::TotallyUnEscape(game::Util::Base64Decode(record[key].ToText()));
    const std::string line = NameInOneLine(typed);
    // False leaves the caller free to store the client's text word for word instead of writing the
    // JSON anew.
    if (line == typed) return false;
    record.Set(key, game::Util::Base64Encode(line));
    return true;
}

// Others see when a player can be attacked, and the rating, which is the server's own.
Reply HandleStatusRecord(Call& call, const Action& action) {
    if (action.verb != "get") return SaveBlob(call, action);
    // The key names the player who is looked at, not the caller. The left join finds players
    // without a status record, too: they get a map with just the fields set below. Two players
    // outside any alliance both have -1, so that value is excluded before comparing, or they would
    // pass as allies.
    auto rows = call.database.Query(
        "SELECT players.rating, blobs.data, alliance <> -1 AND alliance = (SELECT alliance FROM players WHERE id = ?) "
        "FROM players LEFT JOIN blobs ON blobs.player = players.id AND blobs.type = 'playerStatusModel' WHERE "
        "players.id = ?",
        call.player, action.Id());
    if (!rows.Next()) return Reply::Decline("no such player");
    JsonValue record = rows.IsNull(1) ? JsonValue::MakeMap() : FromJson(rows.Text(1));
    record.Set("rating", rows.Number(0));
    record.Set("ELO", Rules()["ratingDeltas"]);
    record.Set("LossELO", Rules()["lossDelta"]);
    record.Set("is_ally", rows.Number(2) != 0);
    return {.data = ToJson(record)};
}

Reply SaveObject(Call& call, const Action& action) {
    Database& database = call.database;
    // The verbs for all objects come before the check of the id, as they need none. Whatever isn't
    // a known verb further down counts as a save.
    if (action.verb == "deleteAll") {
        database.Run("DELETE FROM objects WHERE player = ?", call.player);
        ForgetItemEffects(call, {});
        return {};
    }
    if (action.verb == "getAll") return {.data = ReadObjects(database, call.player)};
    if (action.Id() == -1) return Reply::Decline("no object id");
    if (action.verb == "delete") {
        database.Run("DELETE FROM objects WHERE player = ? AND id = ?", call.player, action.Id());
        ForgetItemEffects(call, action.Id());
        return {};
    }
    JsonValue save = ReadSave(action);
    if (save.IsNull()) return Reply::Decline("no save");
    // The JSON is written anew only if KeepItemEffects reports a change; otherwise the client's
    // text is stored as it came.
    const std::string text =
        KeepItemEffects(call, action.Id(), save) ? ToJson(save) : *action.data["blobData"].AsText();
    database.Run(
        "INSERT INTO objects (player, id, data) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET data = excluded.data",
        call.player, action.Id(), text);
    PayWonderPower(call, save);
    // Only a new object can pay for a visitor, so an update must not be sent as an insert.
    // RecordOf keeps the two verbs apart for this reason. An answer from here takes precedence
    // over that of a new job.
    if (action.verb == "insert")
        if (JsonValue answer = PayForVisitor(call, save); !answer.IsNull()) return {.data = std::move(answer)};
    if (!action.data["answer"].ToBool()) return {};
    return {.data = AnswerNewJob(call, action, std::move(save))};
}

// The crowns themselves are in the player's own record.
Reply CountConversion(Call& call, const Action& action) {
    // Entries without a positive amount or with too long a name are passed over, and the others
    // still count. The amount's name joins type and entry, such as "convertedCrowns gold".
    for (const auto& [name, amount] : action.data.Entries())
        if (amount.ToInt() > 0 && name.size() <= Limits::NAME_LENGTH)
            AddAmount(call.database, call.player, action.type + ' ' + name, amount.ToInt());
    return {};
}

Reply BuyBlueprints(Call& call, const Action& action) {
    const int32_t amount = action.data[BLUEPRINTS].ToInt();
    if (amount <= 0) return Reply::Decline("not for sale");
    AddAmount(call.database, call.player, BLUEPRINTS, amount);
    return {};
}

Reply ClaimMail(Call& call, const Action& action) {
    const JsonValue items = JsonValue::MakeMap({{action.data["item"].ToText(), action.data["count"]}});
    // The items must be taken before anything is credited, as declining later wouldn't undo the
    // credit.
    if (!TakeItems(call, items)) return Reply::Decline("not in the inventory");
    const std::string item = action.data["item"].ToText();
    const int64_t count = action.data["count"].ToLong();
    if (IsServerCurrency(item)) AddAmount(call.database, call.player, item, count);
    CreditFoundArtifacts(call, item, count);
    return {};
}

Reply ChangeServerData(Call& call, const Action& action) {
    for (const auto& [subType, handler] : DataTopicTable::Rows())
        if (action.data["subType"] == JsonValue(subType)) return handler(call, action);
    return Reply::Decline("unknown topic");
}

const ActionTable BATCH_ACTIONS = {
    {"model", SaveBlob},
    {"achievement", SaveBlob},
    {"campaign", SaveBlob},
    {"leaderboard", SaveBlob},
    {"quest", SaveBlob},
    {"playerStatusModel", HandleStatusRecord},
    {"genericObject", SaveObject},
    {"convertedCrowns", CountConversion},
    {"walletCrowns", BuyBlueprints},
    {"mailClaim", ClaimMail},
    {"consumable", UseConsumables},
    {"serverDataModel", ChangeServerData},
};

// The action only refers to the record's data, so the record must outlive it. Those in the
// request's body do.
Action ReadAction(const JsonValue& record) {
    return {record["type"].ToText(), record["action"].ToText(), record["key"].ToText(), record["data"]};
}

// What the action writes, if the next action that writes the same makes it needless. Otherwise empty.
std::string RecordOf(const Action& action) {
    // A type that isn't listed here gives an empty name and so acts as a barrier in
    // FindReplacedRecords. Objects that want an answer do the same, since leaving one out would
    // lose its answer.
    constexpr std::string_view BLOBS[] = {"model", "achievement", "campaign", "leaderboard", "quest"};
    if (action.verb != "insert" && action.verb != "update") return {};
    if (std::ranges::count(BLOBS, action.type) > 0) return action.type;
    const bool isObject = action.type == "genericObject" && !action.data["answer"].ToBool();
    return isObject ? fmt::format("{} {}", action.verb, action.Id()) : std::string();
}

// Only the last version of a record is written, so that many cost like one. The game does the same: between two
// versions that it sends there is another action, which may need the first.
std::vector<bool> FindReplacedRecords(const JsonValue& actions) {
    std::vector<bool> isReplaced(static_cast<size_t>(actions.Count()));
    std::unordered_set<std::string> later;
    // Goes backwards and remembers what is written later. Of the updates to objects 7, 8 and 7,
    // the first is replaced. With a purchase between them, the set is emptied there and both
    // updates of 7 are kept.
    for (int i = actions.Count() - 1; i >= 0; --i) {
        std::string record = RecordOf(ReadAction(actions[i]));
        if (record.empty())
            later.clear();
        else
            isReplaced[static_cast<size_t>(i)] = !later.insert(std::move(record)).second;
    }
    return isReplaced;
}

Reply Apply(Call& call, const Action& action, std::string_view topic) {
    // A refused name may be a type or a topic, so one topic can be refused while the others of its
    // type still work.
    if (!call.refused.empty() && (action.type == call.refused || topic == call.refused))
        return Reply::Decline("a scenario wants it");
    for (const auto& [type, handler] : ActionTable::Rows())
        if (type == action.type) return handler(call, action);
    return Reply::Decline("unknown type");
}

// What the player has paid for a refused action was saved in the same batch, and so was what the client has added.
Reply ApplyOwn(Call& call, const Action& action) {
    // Actions without a subType use their type as the topic, so the refund is always owed under
    // some name.
    const std::string topic = action.data["subType"].ToText(action.type);
    Reply reply = Apply(call, action, topic);
    // The status stays a failure, and the data tells the client which payment it gets back.
    if (reply.status != Status::OK && IsPayment(action.data["spend"]))
        reply.data = JsonValue::MakeMap({{"refusedPayment", OweRefund(call, topic, "", 1, action.data["spend"])}});
    return reply;
}

}  // namespace

Reply SaveBlob(Call& call, const Action& action) {
    if (action.verb == "deleteAll") {
        call.database.Run("DELETE FROM blobs WHERE player = ?", call.player);
        return {};
    }
    JsonValue save = ReadSave(action);
    if (save.IsNull()) return Reply::Decline("no save");
    std::string text = *action.data["blobData"].AsText();
    // Checked on the text as received, before the listeners and the player's row are touched,
    // because an action's changes aren't undone.
    if (text.size() > MostBytesOf(action.type)) return Reply::Decline("too large a record");
    if (action.type == "model") {
        // The operator |= evaluates its right side even if isChanged is already true, so each
        // correction runs. With || the later ones would be skipped.
        bool isChanged = KeepItemEffects(call, save);
        isChanged |= PutInOneLine(save, "name64");
        if (save["attribs"].IsMap()) isChanged |= PutInOneLine(save.Entry("attribs"), "allianceName64");
        if (isChanged) text = ToJson(save);
        // Listeners see the corrected record while the table still holds the old one, so they can
        // compare the two. The write below must stay after them.
        for (const SavedModelListener listener : SavedModelListeners::Rows()) listener(call, save);
        // The name is cut by UTF-16 units rather than bytes, so the cut can't fall inside a UTF-8
        // sequence of a letter such as é.
        const std::u16string name =
            game::ToUtf16(NameInOneLine(game::Util::RetrieveUserGeneratedData(save, "name64", "name")));
        // The last condition spares a write when the name is the same, as it is in most saves.
        call.database.Run("UPDATE players SET name = ?1 WHERE id = ?2 AND name <> ?1",
                          game::FromUtf16(name.substr(0, Limits::NAME_LENGTH)), call.player);
    }
    call.database.Run("INSERT OR REPLACE INTO blobs VALUES (?, ?, ?, ?)", call.player, action.type, text,
                      action.data["boostData"].ToLong());
    return {};
}

Reply ApplyActions(Call& call, ActionHandler apply, const std::vector<bool>& isLeftOut) {
    const JsonValue& actions = call.body["actions"];
    if (!actions.IsList()) return Reply::Decline("no actions");
    if (actions.Count() > Limits::BATCH_ACTIONS) return Reply::Decline("too many actions");
    const double start = SecondsOfWork();
    size_t answerBytes = 0;
    JsonValue results = JsonValue::MakeList();
    for (int i = 0; i < actions.Count(); ++i) {
        // Time is checked between actions, so one slow action can still run past the limit before
        // the batch is declined.
        if (SecondsOfWork() - start > Limits::BATCH_SECONDS) return Reply::Decline("too much work in one batch");
        // An empty list leaves nothing out. Any other needs an entry for each action, as it is
        // read by the same index.
        const bool isReplaced = !isLeftOut.empty() && isLeftOut[static_cast<size_t>(i)];
        Reply reply = isReplaced ? Reply() : apply(call, ReadAction(actions[i]));
        if (const std::string* text = reply.data.AsText()) answerBytes += text->size();
        if (answerBytes > Limits::ANSWER_BYTES) return Reply::Decline("too long an answer");
        JsonValue result = JsonValue::MakeMap({{"status_code", reply.status}});
        if (!reply.data.IsNull()) result.Set("data", std::move(reply.data));
        if (!reply.error.empty()) result.Set("error", std::move(reply.error));
        // Actions that were left out or refused get a result, too, so results and actions match by
        // position.
        results.Append(std::move(result));
    }
    return {.data = JsonValue::MakeMap({{"results", std::move(results)}})};
}

// Allies' help ends once for all objects, as looking for the jobs takes longer than saving them.
Reply ApplyBatch(Call& call) {
    Reply reply = ApplyActions(call, ApplyOwn, FindReplacedRecords(call.body["actions"]));
    EndHelpWithoutJob(call);
    return reply;
}

void DeleteTooLargeRecords(Database& database) {
    // SQLite's length counts letters in a text but bytes in a blob. The limits are in bytes, hence
    // the cast.
    for (const std::string type : {"model", "playerStatusModel", "leaderboard"})
        database.Run("DELETE FROM blobs WHERE type = ? AND length(CAST(data AS BLOB)) > ?", type, MostBytesOf(type));
}

static const RouteTable BATCH_ROUTES = {
    {"POST", "users/{player}/batch", ApplyBatch, Effect::Saves},
};

}  // namespace gameserver
