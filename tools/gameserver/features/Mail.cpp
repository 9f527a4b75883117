#include "features/Mail.h"

#include "features/Loot.h"
#include "features/Stock.h"

namespace gameserver {
namespace {

constexpr int64_t MOST_MESSAGES = 50;

const Schema MAIL_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS mail (
    id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES players, data TEXT NOT NULL,
    changed INTEGER NOT NULL, deleted INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS mail_by_player ON mail (player);
)"};

JsonValue ReadInventoryMail(Call& call, int64_t player) {
    JsonValue items = JsonValue::MakeMap(), times = JsonValue::MakeMap();
    auto rows = call.database.Query("SELECT item, count, time FROM inventory WHERE player = ? AND count > 0", player);
    while (rows.Next()) {
        items.Set(rows.Text(0), InventoryValueOf(rows.Text(0), rows.Number(1)));
        times.Set(rows.Text(0), rows.Text(2));
    }
    return ToJson(JsonValue::MakeMap({{"id", "inventory"},
                                      {"type", "INVENTORY"},
                                      {"time", call.Seconds()},
                                      {"inventory", std::move(items)},
                                      {"inventoryTimes", std::move(times)}}));
}

void WelcomeOnce(Call& call, int64_t player) {
    if (ReadAmount(call.database, player, "welcomed") > 0) return;
    SetAmount(call.database, player, "welcomed", 1);
    SendMail(call, player, Rules()["welcomeMail"]);
}

Reply GetMail(Call& call) {
    return {.data = JsonValue::MakeMap({{"mailbox", ReadInventoryMailbox(call)}})};
}

Reply DeleteMail(Call& call) {
    call.database.Run("UPDATE mail SET deleted = 1, changed = ? WHERE player = ? AND id = ?", call.now, call.player,
                      call.body["id"].ToLong(-1));
    return {};
}

const RouteTable MAIL_ROUTES = {
    {"GET", "users/{player}/mail", GetMail},
    {"POST", "users/{player}/mail/delete", DeleteMail, Effect::Deferrable},
};

}  // namespace

void SendMail(Call& call, int64_t player, const JsonValue& mail) {
    JsonValue message = mail;
    message.Set("time", call.Seconds());
    call.database.Run("INSERT INTO mail (player, data, changed) VALUES (?, ?, ?)", player, ToJson(message), call.now);
    call.database.Run(
        "UPDATE mail SET deleted = 1, changed = ? WHERE id IN "
        "(SELECT id FROM mail WHERE player = ? AND NOT deleted ORDER BY id DESC LIMIT -1 OFFSET ?)",
        call.now, player, MOST_MESSAGES);
    // Deleted ones stay until the player's game has read that they are gone.
    call.database.Run(
        "DELETE FROM mail WHERE id IN (SELECT id FROM mail WHERE player = ? AND deleted ORDER BY id DESC LIMIT -1 "
        "OFFSET ?)",
        player, MOST_MESSAGES);
}

JsonValue ReadMailbox(Call& call, int64_t player, int64_t since) {
    if (since == 0) {
        WelcomeOnce(call, player);
        call.database.Run("DELETE FROM mail WHERE player = ? AND deleted", player);  // no client shows them now
    }
    JsonValue mail = JsonValue::MakeList({ReadInventoryMail(call, player)}), deleted = JsonValue::MakeList();
    auto rows = call.database.Query("SELECT id, data, deleted FROM mail WHERE player = ? AND changed >= ? ORDER BY id",
                                    player, since);
    while (rows.Next()) {
        const bool isDeleted = rows.Number(2) != 0;
        JsonValue message = isDeleted ? JsonValue::MakeMap() : FromJson(rows.Text(1));
        message.Set("id", rows.Text(0));
        (isDeleted ? deleted : mail).Append(ToJson(message));
    }
    return JsonValue::MakeMap({{"mail", std::move(mail)}, {"deletedMail", std::move(deleted)}});
}

JsonValue ReadInventoryMailbox(Call& call) {
    return JsonValue::MakeMap({{"mail", JsonValue::MakeList({ReadInventoryMail(call, call.player)})}});
}

}  // namespace gameserver
