/*
 * Handles failures after which the game cannot simply go on: unhandled errors and a lost server
 * connection. Both stop saving, record an event, report to the log collector and show a popup
 * whose button starts a soft reset. Unhandled errors may come from any thread, so their work on
 * the application goes through RunOnMainThread, while the report is sent on the failing thread.
 * GlobalVars::inPersistenceError is shared by both paths and marks that saving has stopped.
 */
#include "core/log/UtilErrors.h"

#include <atomic>

#include "config/settings/GlobalVars.h"
#include "config/settings/LoggingSettings.h"
#include "core/ApplicationHooks.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"

namespace game::Util {
namespace {

std::atomic<bool> m_onUnhandledExceptionCalled = false;

// On the main thread the action has finished when this returns. From another thread it is only
// queued, so the caller goes on before it has run.
void RunOnMainThread(std::function<void()> action) {
    if (Application().IsMainThread()) {
        action();
    } else {
        MainThreadQueue::Enqueue(std::move(action));
    }
}

void ShowConnectionPopup(const std::string& titleSuffix, std::function<void()> onButton,
                         std::string_view bodyId = "error_connection_body") {
    const ApplicationHooks& application = Application();
    ShowTryAgainPopup(application.GetMessageText("error_connection_title") + titleSuffix,
                      application.GetMessageText(bodyId), application.GetPlayerAccountCode(), std::move(onButton));
}

void SendUnhandledExceptionReport(const std::string& trace, const std::string& message) {
    SplunkFields fields;
    if (!message.empty()) fields.emplace_back("exceptionMessage", message);
    fields.emplace_back("exceptionTrace", trace);
    // Returns the reason for a failure as text; it goes to the console only, so a failed send does
    // not cause another report.
    const std::string error =
        ForceBlockingSplunkLog("unhandled_exception", GlobalVars::ForceSplunkUnhandledExceptions, fields);
    if (!error.empty()) DBG::WriteToConsole(DBG::ERROR, "The error report was not sent: " + error);
}

}  // namespace

void ShowTryAgainPopup(const std::string& title, std::string body, const std::string& playerId,
                       std::function<void()> OnTryAgain) {
    const auto& text = Application().GetMessageText;
    if (playerId != "-1") body += "\n" + text("settings_win_player_id") + playerId;  // not before the first login
    Application().ShowConfirmPopup(title, body, text("action_try_again"), std::move(OnTryAgain));
}

void OnUnhandledException(const std::string& trace, const std::string& message) {
    // The exchange is atomic, so of several threads failing at once exactly one is first and sends
    // the report.
    const bool isFirst = !m_onUnhandledExceptionCalled.exchange(true);
    // If an error repeats in each frame, the popup stays open: reopened each time, it could never be tapped.
    const auto isAsking = [isFirst] { return !isFirst && Application().IsConfirmPopupOpen(); };
    // Saving ends first: sending the report may take its time, and fail.
    RunOnMainThread([message, isAsking] {
        Application().DisablePersistence();
        GlobalVars::inPersistenceError = true;
        // The event is named by the text before the first ": ", so "Exception: no file" gives
        // "Exception"; without one, the whole message is used.
        if (!isAsking()) Application().RecordErrorEvent("crash", message.substr(0, message.find(": ")), message);
    });
    if (isFirst) SendUnhandledExceptionReport(trace, message);
    RunOnMainThread([isAsking] {
        if (isAsking()) return;
        ShowConnectionPopup(" 14", [] {
            // Clears the flag before the restart, so that the next error counts as first and is
            // reported again.
            ResetUnhandledExceptionBool();
            Application().SoftReset();
        });
        Application().Quit();
    });
}

void ResetUnhandledExceptionBool() {
    m_onUnhandledExceptionCalled = false;
}

void ShowNetworkErrorPopup(const std::string& lastServerCall, const std::string& retryLog, std::string_view bodyId,
                           int32_t refusedSaveStatus) {
    if (GlobalVars::isInSoftReset()) return;
    // Once the city has been opened elsewhere, whatever else fails does so for that reason.
    constexpr std::string_view ELSEWHERE = "error_two_devices_body";
    static bool isPlayedElsewhere = false;
    // Once set, this holds as long as inPersistenceError does: a later call with the default body
    // still shows the two-devices text. When that flag has been cleared, bodyId decides again.
    isPlayedElsewhere = bodyId == ELSEWHERE || (isPlayedElsewhere && GlobalVars::inPersistenceError);
    ShowConnectionPopup(
        "", [] { Application().SoftReset(); }, isPlayedElsewhere ? ELSEWHERE : bodyId);
    // Must be tested before the next line sets the flag, so that changes are queued only for the
    // first failure.
    if (!GlobalVars::inPersistenceError) Application().QueueChanges();  // the city is sound: only the server is missing
    GlobalVars::inPersistenceError = true;
    if (refusedSaveStatus != 0)
        Application().RecordErrorEvent("oos", std::to_string(refusedSaveStatus), "");
    else
        Application().RecordErrorEvent("network_connection_error", lastServerCall, "Server call timeout with internet");
    ForceSplunkLog("Server Maintenance: Last server call: " + lastServerCall, false, DBG::SEVERE, DBG::System,
                   {{"retryLog", retryLog}});
}

}  // namespace game::Util
