#include "features/Messages.h"

#include "Storage.h"
#include "features/Batch.h"

namespace gameserver {

HttpAnswer OpenSocket(const HttpRequest& request) {
    const std::string key = request.Header("sec-websocket-key");
    if (key.empty()) return {.status = 400};
    return {.status = 101,
            .headers = {
                {"Upgrade", "websocket"}, {"Connection", "Upgrade"}, {"Sec-WebSocket-Accept", AcceptSocketKey(key)}}};
}

void ApplyMessage(Call& call, const JsonValue& message) {
    static constexpr const char* VERBS[] = {"", "insert", "update", "delete"};
    const int32_t action = message["action"].ToInt();
    if (action < 1 || action >= std::ssize(VERBS)) return;
    JsonValue record = JsonValue::MakeMap({{"type", "genericObject"},
                                           {"action", VERBS[action]},
                                           {"key", message["data"]["key"]},
                                           {"data", message["data"]}});
    call.body = JsonValue::MakeMap({{"actions", JsonValue::MakeList({std::move(record)})}});
    Database::Transaction transaction(call.database);
    if (HandleWithinStorage(ApplyBatch, call).status == Status::OK) transaction.Commit();
}

}  // namespace gameserver
