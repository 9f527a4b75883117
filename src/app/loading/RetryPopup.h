#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace game {

// Tells the player what went wrong, with the server's address and the id that the support asks for. Its one button
// tries again.
void ShowRetryPopup(std::string_view titleId, std::string_view bodyId, const std::string& playerId,
                    std::function<void()> OnTryAgain);

}  // namespace game
