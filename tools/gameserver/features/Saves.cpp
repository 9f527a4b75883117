#include "features/Saves.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>
#include <stdexcept>
#include <utility>

#include "KeptAnswers.h"
#include "Log.h"
#include "ServerClock.h"
#include "Storage.h"
#include "features/Batch.h"
#include "features/accounts/Accounts.h"
#include "features/alliances/Laws.h"
#include "features/attacks/LateReports.h"

namespace gameserver {
namespace {

const Schema SERVER_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS server (id INTEGER PRIMARY KEY, name TEXT NOT NULL)",
    "INSERT OR IGNORE INTO server VALUES (1, lower(hex(randomblob(8))))",
};

// Once an attack has overtaken the player's saves, the newest one is named "attacked/TOKEN/OWN", where OWN is the
// player's own newest. So a login finds out which of its saves are missing. "reported" instead: it has brought some.
constexpr std::string_view ATTACKED = "attacked/", REPORTED = "reported/";

bool IsAttack(std::string_view save) {
    return save.starts_with(ATTACKED) || save.starts_with(REPORTED);
}

std::string_view OwnPart(std::string_view save) {
    return IsAttack(save) ? save.substr(save.find('/', ATTACKED.size()) + 1) : save;
}

void SetOvertakenSave(Database& database, int64_t player, std::string_view kind, std::string_view own) {
    SetNewestSave(database, player, fmt::format("{}{}/{}", kind, NewToken(), own));
}

const Route* RouteOf(const JsonValue& save, std::vector<std::string>& parts, std::string& owner) {
    return FindRoute("POST", save["path"].ToText(), parts, owner);
}

// A change that isn't a save is carried out whoever has saved since, except from another device.
bool IsDeferrable(const JsonValue& save) {
    std::vector<std::string> parts;
    std::string owner;
    const Route* route = RouteOf(save, parts, owner);
    return route && route->effect == Effect::Deferrable;
}

// The game also saves twice a minute that it is running. Nobody misses that.
bool HoldSteps(const JsonValue::List& saves) {
    constexpr size_t MOST_SIGNS = 100, LONGEST_SIGN = 4096;  // a login can bring megabytes
    const auto isStep = [](const JsonValue& action) { return action["type"].ToText() != "playerStatusModel"; };
    return saves.size() > MOST_SIGNS || std::ranges::any_of(saves, [&](const JsonValue& save) {
               const std::string text = save["body"].ToText();
               const JsonValue body = text.size() > LONGEST_SIGN ? JsonValue() : FromJson(text);
               return body.Has("actions") ? std::ranges::any_of(body["actions"].Items(), isStep) : !IsDeferrable(save);
           });
}

void ApplySave(const Call& login, const JsonValue& save, bool isOvertaken) {
    Call call = login;
    std::string owner;
    const Route* route = RouteOf(save, call.parts, owner);
    const bool isDeferrable = route && route->effect == Effect::Deferrable;
    if (!route || (!isDeferrable && route->effect != Effect::Saves) ||
        (!owner.empty() && owner != std::to_string(call.player))) {
        throw std::runtime_error("not a save of this player's");
    }
    const std::string request = save["request"].ToText();
    if (isDeferrable && FindAnswer(call.database, call.player, request)) return;
    call.body = FromJson(save["body"].ToText());
    if (isOvertaken && !isDeferrable && !KeepOnlyBattleReports(call, route->path)) return;
    const Reply reply = isDeferrable ? HandleWithinStorage(route->handler, call) : HandleSave(route->handler, call);
    if (reply.status != Status::OK) throw std::runtime_error(reply.error);
    if (isDeferrable) KeepAnswer(call.database, call.player, request, WriteAnswer(reply, call.now));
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

void OvertakeSaves(Database& database, int64_t player) {
    const std::string newest = NewestSave(database, player);
    SetOvertakenSave(database, player, newest.starts_with(REPORTED) ? REPORTED : ATTACKED, OwnPart(newest));
}

Reply HandleSave(Handler handler, Call& call) {
    const JsonValue spend = call.body["spend"];
    if (!IsPayment(spend)) return HandleWithinStorage(handler, call);
    Reply reply;
    const std::string refusal = call.database.Try([&] {
        reply = HandleWithinStorage(handler, call);
        if (reply.status != Status::OK) throw std::runtime_error(reply.error);
    });
    if (refusal.empty()) return reply;
    Reply saved = SaveBlob(call, {"model", "update", "", call.body});
    if (saved.status != Status::OK) return saved;
    return {.data = JsonValue::MakeMap({{"refusedPayment", OweRefund(call, "purchase", "", 1, spend)}}),
            .error = refusal};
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
    const std::string newest = NewestSave(login.database, login.player), known = login.body["newest_save"].ToText();
    const bool isOvertaken = IsAttack(newest) && newest != known;
    const auto unlessNothingIsMissing = [&saves](SavesOfLogin result) {
        return HoldSteps(saves) ? result : SavesOfLogin::Applied;
    };
    auto next = saves.begin();
    if (OwnPart(newest) != OwnPart(known)) {
        const auto isNewest = [own = JsonValue(OwnPart(newest))](const JsonValue& save) {
            return save["request"] == own;
        };
        // The last of that name: a login whose saves all have the same one must come to an end, too.
        const auto found = std::find_if(saves.rbegin(), saves.rend(), isNewest);
        if (found == saves.rend()) return unlessNothingIsMissing(SavesOfLogin::Outdated);
        next = found.base();
    }
    // The answer to the login that brought them may have been lost.
    if (next == saves.end() && !newest.starts_with(REPORTED)) return SavesOfLogin::Applied;
    const double start = SecondsOfWork();
    for (; next != saves.end(); ++next) {
        if (SecondsOfWork() - start > Limits::TURN_SECONDS) return SavesOfLogin::Unfinished;
        // A save that can't be carried out must not lock the player out.
        const std::string error = login.database.Try([&] { ApplySave(withoutBody, *next, isOvertaken); });
        if (!error.empty()) Log(fmt::format("A save of player {} is left out: {}", login.player, error));
        const std::string request = (*next)["request"].ToText();
        isOvertaken ? SetOvertakenSave(login.database, login.player, REPORTED, request)
                    : SetNewestSave(login.database, login.player, request);
    }
    return isOvertaken ? unlessNothingIsMissing(SavesOfLogin::Overtaken) : SavesOfLogin::Applied;
}

JsonValue FindDone(Call& login) {
    JsonValue done = JsonValue::MakeList();
    const auto& unanswered = login.body["unanswered"].Items();
    for (const JsonValue& request : unanswered | std::views::take(Limits::KEPT_ANSWERS))
        if (FindAnswer(login.database, login.player, request.ToText())) done.Append(request);
    return done;
}

}  // namespace gameserver
