#pragma once

#include <memory>
#include <string>
#include <vector>

namespace game {

struct ChatMessage;

// The player's own messages until the chat service has them. They are kept on the device, so that neither a line nor a
// request that was paid for is lost when the game ends.
namespace ChatOutbox {

void Keep(const ChatMessage& message);
void Drop(const std::string& id);
// Returns the messages that the service hasn't received, the oldest first. Those too old for it get a new time; those
// of another player or alliance are dropped.
std::vector<std::shared_ptr<ChatMessage>> Read();

}  // namespace ChatOutbox
}  // namespace game
