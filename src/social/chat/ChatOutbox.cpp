/*
 * Stores unsent messages in the device's preferences as one JSON map from message id to record,
 * written with ChatMessages::Write and read back with ChatMessages::Read. Each change reads the
 * whole map, alters it and saves it again. Read needs the player model and a list that ChatMgr has
 * already filled.
 */
#include "social/chat/ChatOutbox.h"

#include <utility>

#include "app/Main.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "engine/Preferences.h"
#include "player/PlayerModel.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatMgr.h"

namespace game {
namespace {

constexpr const char* OUTBOX_KEY = "ChatOutbox";

// Returns the stored messages by id, in the format in which they are sent.
JsonValue ReadOutbox() {
    JsonValue kept = Util::JsonDeserialize(engine::Preferences::GetText(OUTBOX_KEY, "{}"));
    // Text that isn't a map counts as an empty outbox.
    return kept.IsMap() ? std::move(kept) : JsonValue::MakeMap();
}

void WriteOutbox(const JsonValue& kept) {
    engine::Preferences::SetText(OUTBOX_KEY, Util::JsonSerialize(kept));
    engine::Preferences::Save();
}

}  // namespace

void ChatOutbox::Keep(const ChatMessage& message) {
    // Write names the sender userId, but ChatMessages::Read looks for user and rejects a record
    // without it.
    JsonValue record = JsonValue::MakeMap({{"user", message.userId}});
    for (const auto& [name, value] : ChatMessages::Write(message)) record.Set(name, value);
    JsonValue kept = ReadOutbox();
    kept.Set(message.id, std::move(record));
    WriteOutbox(kept);
}

void ChatOutbox::Drop(const std::string& id) {
    JsonValue kept = ReadOutbox();
    if (!kept.Has(id)) return;
    kept.Remove(id);
    WriteOutbox(kept);
}

std::vector<std::shared_ptr<ChatMessage>> ChatOutbox::Read() {
    constexpr double MOST_SECONDS_OLD = 3000;  // the service takes no message that is an hour old
    std::vector<std::shared_ptr<ChatMessage>> messages;
    const JsonValue kept = ReadOutbox();
    // The loop runs over its own copy, so Drop can change the stored map meanwhile.
    for (const auto& [id, record] : kept.Entries()) {
        if (record["user"].ToInt(-1) != Main::pm()->id()) continue;  // of another city on this device
        const auto message = ChatMessages::Read(record);
        const bool isMissing = message && message->allianceId == Main::pm()->GetClanId2() && !ChatMgr::FindMessage(id);
        const bool isTooOld = isMissing && Main::getTime() - message->time > MOST_SECONDS_OLD;
        // A message 3100 seconds old loses its entry here, because its new time gives it a new id,
        // under which SendNow stores it again. One of 2900 seconds keeps its entry until it is
        // delivered.
        if (!isMissing || isTooOld) Drop(id);
        if (isTooOld) ChatMessages::SetTimeToNow(*message);
        if (isMissing) messages.push_back(message);
    }
    return messages;
}

}  // namespace game
