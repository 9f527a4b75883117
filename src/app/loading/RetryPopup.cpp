/*
 * Puts the translated title and body, the server's address and the player's id into the popup for
 * trying again.
 */
#include "app/loading/RetryPopup.h"

#include "core/ApplicationHooks.h"
#include "core/log/UtilErrors.h"
#include "server/ServerHVMREST.h"
#include "server/transport/ServerUrl.h"

namespace game {

void ShowRetryPopup(std::string_view titleId, std::string_view bodyId, const std::string& playerId,
                    std::function<void()> OnTryAgain) {
    const auto& text = Application().GetMessageText;
    const std::string& address = ServerHVMREST::GetBaseURL();
    // An empty address skips the check. One that fails it replaces the caller's message, but is
    // still shown below it.
    const bool canUse = address.empty() || IsSafeServerAddress(address);
    Util::ShowTryAgainPopup(text(titleId), text(canUse ? bodyId : "error_address_unsafe") + "\n" + address, playerId,
                            std::move(OnTryAgain));
}

}  // namespace game
