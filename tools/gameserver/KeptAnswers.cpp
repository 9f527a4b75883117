/*
 * Writes replies as JSON and keeps such texts in a table, numbered upwards for each player, from
 * which the oldest are removed as new ones come.
 */
#include "KeptAnswers.h"

namespace gameserver {

std::string WriteAnswer(const Reply& reply, int64_t now) {
    JsonValue envelope = JsonValue::MakeMap({{"status_code", reply.status}, {"server_time", now}});
    if (!reply.data.IsNull()) envelope.Set("data", reply.data);
    if (!reply.error.empty()) envelope.Set("error", reply.error);
    if (!reply.message.empty()) envelope.Set("message", reply.message);
    return ToJson(envelope);
}

// An empty `request` can't be told from another, so it never finds an answer.
std::optional<std::string> FindAnswer(Database& database, int64_t player, const std::string& request) {
    if (request.empty()) return std::nullopt;
    auto rows = database.Query("SELECT answer FROM answers WHERE player = ? AND request = ?", player, request);
    return rows.Next() ? std::optional(rows.Text(0)) : std::nullopt;
}

// With 100 kept, storing number 150 removes those up to 50 and leaves 51 to 150.
void KeepAnswer(Database& database, int64_t player, const std::string& request, const std::string& answer) {
    int64_t number = 1;
    if (auto rows = database.Query("SELECT max(number) FROM answers WHERE player = ?", player); rows.Next())
        number += rows.Number(0);
    database.Run("INSERT INTO answers VALUES (?, ?, ?, ?)", player, request, number, answer);
    // A client repeats only what it has just sent.
    database.Run("DELETE FROM answers WHERE player = ? AND number <= ?", player, number - Limits::KEPT_ANSWERS);
    // Summing up is left out for answers up to 1,048,576 / 100 = 10,485 bytes. An answer goes when
    // it and the newer ones together exceed the limit; the newest stays, whatever its size.
    if (std::ssize(answer) > Limits::KEPT_ANSWER_BYTES / Limits::KEPT_ANSWERS)
        database.Run(
            "DELETE FROM answers WHERE player = ?1 AND number < ?2 AND (SELECT sum(length(newer.answer)) FROM answers "
            "AS newer WHERE newer.player = ?1 AND newer.number >= answers.number) > ?3",
            player, number, Limits::KEPT_ANSWER_BYTES);
}

}  // namespace gameserver
