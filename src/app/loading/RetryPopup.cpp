#include "app/loading/RetryPopup.h"

#include "core/ApplicationHooks.h"
#include "server/ServerHVMREST.h"
#include "server/transport/ServerUrl.h"

namespace game {

void ShowRetryPopup(std::string_view titleId, std::string_view bodyId, const std::string& playerId,
                    std::function<void()> OnTryAgain) {
    const auto& text = Application().GetMessageText;
    const std::string& address = ServerHVMREST::GetBaseURL();
    const bool canUse = address.empty() || IsSafeServerAddress(address);
    std::string body = text(canUse ? bodyId : "error_address_unsafe") + "\n" + address;
    if (playerId != "-1") body += "\n" + text("settings_win_player_id") + playerId;  // not before the first login
    Application().ShowConfirmPopup(text(titleId), body, text("action_try_again"), std::move(OnTryAgain));
}

}  // namespace game
