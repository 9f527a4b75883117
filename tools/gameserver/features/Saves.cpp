#include "features/Saves.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "Log.h"
#include "ServerClock.h"
#include "Storage.h"
#include "features/Batch.h"
#include "features/accounts/Accounts.h"

namespace gameserver {
namespace {

const Schema SERVER_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS server (id INTEGER PRIMARY KEY, name TEXT NOT NULL)",
    "INSERT OR IGNORE INTO server VALUES (1, lower(hex(randomblob(8))))",
};

void ApplySave(const Call& login, const JsonValue& save) {
    Call call = login;
    std::string owner;
    const Route* route = FindRoute("POST", save["path"].ToText(), call.parts, owner);
    if (!route || route->effect != Effect::Saves || (!owner.empty() && owner != std::to_string(call.player))) {
        throw std::runtime_error("not a save of this player's");
    }
    call.body = FromJson(save["body"].ToText());
    const Reply reply = HandleWithinStorage(route->handler, call);
    if (reply.status != Status::OK) throw std::runtime_error(reply.error);
}

}  // namespace

std::string NewestSave(Database& database, int64_t player) {
    auto rows = database.Query("SELECT request FROM newest_saves WHERE player = ?", player);
    return rows.Next() ? rows.Text(0) : std::string();
}

void SetNewestSave(Database& database, int64_t player, std::string_view request) {
    database.Run("INSERT OR REPLACE INTO newest_saves VALUES (?, ?)", player,
                 request.empty() ? NewToken() : std::string(request));
}

std::string NameOfServer(Database& database) {
    auto rows = database.Query("SELECT name FROM server");
    return rows.Next() ? rows.Text(0) : std::string();
}

SavesOfLogin ApplySavesOfLogin(Call& login) {
    // Each save starts from a copy of the login, whose body is large: it holds all of them.
    JsonValue body = std::exchange(login.body, {});
    const Call withoutBody = login;
    login.body = std::move(body);
    const auto& saves = login.body["saves"].Items();
    const std::string newest = NewestSave(login.database, login.player);
    auto next = saves.begin();
    if (newest != login.body["newest_save"].ToText()) {
        const auto isNewest = [&newest](const JsonValue& save) { return save["request"] == JsonValue(newest); };
        next = std::find_if(saves.begin(), saves.end(), isNewest);
        if (next == saves.end()) return saves.empty() ? SavesOfLogin::Applied : SavesOfLogin::Outdated;
        ++next;
    }
    const double start = SecondsOfWork();
    for (; next != saves.end(); ++next) {
        if (SecondsOfWork() - start > Limits::TURN_SECONDS) return SavesOfLogin::Unfinished;
        // A save that can't be carried out must not lock the player out.
        const std::string error = login.database.Try([&] { ApplySave(withoutBody, *next); });
        if (!error.empty()) Log(fmt::format("A save of player {} is left out: {}", login.player, error));
        SetNewestSave(login.database, login.player, (*next)["request"].ToText());
    }
    return SavesOfLogin::Applied;
}

}  // namespace gameserver
