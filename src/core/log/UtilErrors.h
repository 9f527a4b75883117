#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

// Last-resort error handling.
namespace game::Util {

// Stops all saving, reports the error once, tells the player and ends the application. May be called on any thread.
void OnUnhandledException(const std::string& trace, const std::string& message = {});
void ResetUnhandledExceptionBool();

// A failure that the player can only answer with another try.
void ShowTryAgainPopup(const std::string& title, std::string body, const std::string& playerId,
                       std::function<void()> OnTryAgain);

// The connection to the server is lost: saving stops until the restart that the player is asked for.
// A refused save is recorded with its status, everything else as a time-out.
void ShowNetworkErrorPopup(const std::string& lastServerCall, const std::string& retryLog,
                           std::string_view bodyId = "error_connection_body", int32_t refusedSaveStatus = 0);

}  // namespace game::Util
