/*
 * Links devices by a code, on one of two pages that OnEnable picks by the login type. A guest's
 * choice closes the window and goes on in KiteHelper, to give a code or to enter one, and the
 * callbacks there no longer touch the window. A player with an account types the code here, and
 * OnInputConfirm sends it to the server with the user id and the account.
 */
#include "services/platform/windows/LinkDeviceWinController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "services/platform/Kite.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/ServerAccounts.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/platform/ZelTypes.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

void LinkDeviceWinController::Init() {
    WindowController::Init();
    Util::OnTap(activeConfirmButton, "link_device_old", [this] { SetGiveCode(); });
    Util::OnTap(activeDenyButton, "link_device_new", [this] { SetEnterCode(); });
    Util::OnTap(inputConfirmButton, "link_device_code", [this] { OnInputConfirm(); });
}

// Guests choose whether to give or to enter a code, which assigns the device to another user. Players with an account
// enter a code here: they keep the account, and take over the other device's city.
void LinkDeviceWinController::OnEnable() {
    WindowController::OnEnable();
    const bool isGuest = Kite::GetLoginType() == ZelLoginType::ZelLoginTypeGuest;
    activeWin->SetActive(isGuest);
    inputWin->SetActive(!isGuest);
    // Clears a code left from an earlier opening.
    inputInput->SetValue({});
}

void LinkDeviceWinController::OnInputConfirm() {
    constexpr double COOLDOWN_SECONDS = 2;
    // The limit itself still refuses: after a tap accepted at 100, one at 102 gets the message and
    // one at 102.5 goes through. A refused tap leaves the stored time alone, so tapping on doesn't
    // lengthen the wait.
    if (Main::getTime() <= m_lastConfirmClick + COOLDOWN_SECONDS)
        return GlobalMessage::Add(
            Extensions::Colorized(MiscMessageMgr::GetWithLoc("link_cooldown"), UIMarkup::errorColor));
    m_lastConfirmClick = Main::getTime();
    // Trimmed before the test for emptiness, so a code of blanks alone isn't sent.
    const std::string code(TrimBlanks(inputInput->Value()));
    constexpr SocialNetwork PLATFORM = SocialNetwork::HVKITE;
    const std::string account = SocialNetworkMgr::GetNetwork(PLATFORM);
    if (!code.empty() && !account.empty()) ServerHVMREST::GetDeviceLinkUser(Main::GetUserId(), PLATFORM, account, code);
}

void LinkDeviceWinController::SetGiveCode() {
    Close();
    // Both callbacks are empty: nothing here depends on how it ends.
    KiteHelper::setGiveCode([] {}, [](const std::string&, const std::string&) {});
}

void LinkDeviceWinController::SetEnterCode() {
    Close();
    // Neither callback captures the window, which is closed by then. The user id is read when the
    // success arrives, not at the tap.
    KiteHelper::setEnterCode(
        [] {
            DBG::Log("Device link successful");
            constexpr SocialNetwork PLATFORM = SocialNetwork::HVKITE;
            ServerHVMREST::NetworkLoginPlayer(Main::GetUserId(), PLATFORM, SocialNetworkMgr::GetNetwork(PLATFORM), {});
        },
        [](const std::string& status, const std::string&) {
            // Giving up is the player's own choice and needs no message. The status is a text, so
            // it is compared with the texts of the codes; one that isn't listed gets the general
            // link_error.
            if (status == ToText(ZelErrorCode::CODE_LOGIN_USER_CANCELED)) return;
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
                status == ToText(ZelErrorCode::NO_ANSWER)             ? "platform_login_failed"
                : status == ToText(ZelErrorCode::SERVER_DISK_FULL)    ? "platform_disk_full"
                : status == ToText(ZelErrorCode::CODE_TOO_MANY_TRIES) ? "platform_login_tries"
                                                                      : "link_error"));
        });
}

REGISTER_WINDOW(LinkDeviceWinController);

}  // namespace game
