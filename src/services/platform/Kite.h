#pragma once

#include <functional>
#include <string>

#include "core/io/JsonValue.h"
#include "services/platform/ZelTypes.h"

namespace game {

struct ZelResult {
    ZelErrorCode errorCode = ZelErrorCode::Success;
    std::string errorText;
    ZelRequestTypeTag requestTag{};
    JsonValue result;

    bool IsGood() const { return errorCode == ZelErrorCode::Success; }
};

// The account platform: its server keeps the users, and this device the token of the one who is logged in here. Its
// screens are popups of the game. Without a game server everybody is a guest, and nothing leaves the device.
//
// Every result comes later than the call, on the main thread.
struct Kite {
    using Callback = std::function<void(const ZelResult& result)>;

    static bool IsAuthCrashError(ZelErrorCode code) { return code == ZelErrorCode::CODE_UNKNOWN_TOKEN; }
    static void EnterKite(Callback OnResult);
    static void Login(Callback OnResult);  // asks for a name and a password
    static void LoginAsGuest(Callback OnResult);
    static void ResolveAlreadyLoginedUser(Callback OnResult);  // logs in as the user who has the name typed last
    static void GetUserInfo(Callback OnResult);
    static void Logout(Callback OnResult);
    static ZelLoginType GetLoginType();
    static const std::string& Token();  // never in a log
    static void LoadLocatedCountry(Callback OnResult);
    static void ShowDataBackup(Callback OnResult);   // shows a code for another device
    static void ShowDataRestore(Callback OnResult);  // asks for one

    // Shows the group's message, if the server has one. The callback runs when it is closed, or at once if there is
    // none. Does nothing while another message is being requested.
    static void ShowBanner(int32_t group, std::function<void()> OnClosed);
    static void ShowWeb(const std::string& title, const std::string& url);
    static void ShowSettlementFund(const std::string& itemName, const std::string& price, Callback OnResult);

    // No game service can be connected here: the connection counts as canceled.
    static void ConnectGamePlatform(const Callback& OnResult);
    static void Reset();  // as at the start of the program, for tests
};

}  // namespace game
