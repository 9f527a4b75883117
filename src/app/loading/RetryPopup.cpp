#include "app/loading/RetryPopup.h"

#include "core/ApplicationHooks.h"

namespace game {

void ShowRetryPopup(std::string_view titleId, std::string_view bodyId, const std::string& playerId,
                    std::function<void()> OnTryAgain) {
    const auto& text = Application().GetMessageText;
    Application().ShowConfirmPopup(text(titleId), text(bodyId) + "\n" + text("settings_win_player_id") + playerId,
                                   text("action_try_again"), std::move(OnTryAgain));
}

}  // namespace game
