#pragma once

#include <memory>
#include <string>
#include <vector>

namespace game {

struct ChatMessage;

// The player's own messages until the chat service has them. They outlive the program, so that neither a line nor a
// request that was paid for gets lost with it.
namespace ChatOutbox {

void Keep(const ChatMessage& message);
void Drop(const std::string& id);
// Those that the chat still lacks, the oldest first. What is too old for the service gets a new time; what belongs to
// another player or alliance goes.
std::vector<std::shared_ptr<ChatMessage>> Read();

}  // namespace ChatOutbox
}  // namespace game
