#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/io/JsonValue.h"

namespace game {

class EntityController;

enum class MessageAction : int32_t { Insert = 1, Update = 2, Delete = 3 };

// A change of an object that may be sent over the game server's web socket instead of in a batch.
struct MessageData {
    EntityController* entityController = nullptr;
    int32_t activePlayer = -1;
    std::string source;
};

namespace Message {

// Offers the change to the message types. True when one took it, so that nothing else needs to be sent.
bool Send(MessageAction action, const MessageData& data);

// A kind of object whose changes go this way. `write` returns null for what it doesn't take. The game registers none:
// in a batch, an object's change arrives together with its price.
using Writer = std::function<JsonValue(MessageAction action, const MessageData& data)>;
void Register(const std::string& type, Writer write);

}  // namespace Message
}  // namespace game
