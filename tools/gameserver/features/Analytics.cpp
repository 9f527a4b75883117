/*
 * Stores analytics records and attribution events that clients send, and keeps only the newest of
 * them. Both handlers check sizes, insert with the server's time and then delete old rows by their
 * id. Nothing here reads the stored rows again, and neither handler looks at which player is
 * calling.
 */
#include "Service.h"
#include "core/io/RVGUtil.h"

namespace gameserver {
namespace {

constexpr int MOST_RECORDS = 500;  // in a request
constexpr size_t LONGEST_WORD = 100, LONGEST_RECORD = 4096;
constexpr int64_t KEPT_RECORDS = 10'000;

const Schema ANALYTICS_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS analytics (id INTEGER PRIMARY KEY, stream TEXT, time INTEGER, data TEXT)",
    "CREATE TABLE IF NOT EXISTS attribution (id INTEGER PRIMARY KEY, time INTEGER, token TEXT, user_code TEXT, "
    "data TEXT)",
};

// The records of one stream, each as Base64 of a JSON object.
Reply KeepRecords(Call& call) {
    const std::string stream = call.body["DeliveryStreamName"].ToText();
    const JsonValue& records = call.body["Records"];
    if (stream.empty() || stream.size() > LONGEST_WORD) return Reply::Decline("no such stream");
    if (records.Count() > MOST_RECORDS) return Reply::Decline("too many records");
    // One damaged record declines the request, which also undoes the records inserted before it.
    for (const JsonValue& record : records.Items()) {
        const auto bytes = game::RVGUtil::Base64_EncodedStringToByteArray(record["Data"].ToText());
        const std::string text = bytes ? std::string(bytes->begin(), bytes->end()) : std::string();
        // The limit applies to the decoded text. Data that isn't Base64 becomes an empty text and
        // fails as it isn't a map.
        if (text.size() > LONGEST_RECORD || !FromJson(text).IsMap()) return Reply::Decline("a damaged record");
        call.database.Run("INSERT INTO analytics (stream, time, data) VALUES (?, ?, ?)", stream, call.now, text);
    }
    // Ids grow with each insert, so this keeps the last KEPT_RECORDS of all streams together:
    // after id 10500, those up to 500 go. With fewer rows the bound is below the first id and
    // nothing is deleted.
    call.database.Run("DELETE FROM analytics WHERE id <= ?", call.database.LastId() - KEPT_RECORDS);
    return {};
}

Reply KeepAttribution(Call& call) {
    const std::string token = call.body["token"].ToText(), user = call.body["user_code"].ToText(),
                      data = ToJson(call.body);
    // The whole body is stored as data, so its length is checked along with the two fields taken
    // from it.
    if (token.empty() || token.size() > LONGEST_WORD || user.size() > LONGEST_WORD || data.size() > LONGEST_RECORD)
        return Reply::Decline("no attribution event");
    call.database.Run("INSERT INTO attribution (time, token, user_code, data) VALUES (?, ?, ?, ?)", call.now, token,
                      user, data);
    call.database.Run("DELETE FROM attribution WHERE id <= ?", call.database.LastId() - KEPT_RECORDS);
    return {};
}

const OpenRoutes ANALYTICS_ROUTES = {
    {{"POST", "/firehose", KeepRecords}, Limits::LONG_STRANGER_BYTES},
    {{"POST", "/attribution", KeepAttribution}},
};

}  // namespace
}  // namespace gameserver
