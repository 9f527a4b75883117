#pragma once

#include <memory>

namespace game {

struct ChallengeMessage;

// What a member does with a challenge in the chat.
namespace Challenges {

void Attack(const std::shared_ptr<ChallengeMessage>& challenge);  // once, and only before it ends
void ShowResults(const ChallengeMessage& challenge);

}  // namespace Challenges
}  // namespace game
