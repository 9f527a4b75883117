#include "services/platform/windows/LinkDeviceWinController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/ServerAccounts.h"
#include "services/platform/SocialNetworkMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

void LinkDeviceWinController::Init() {
    WindowController::Init();
    Util::OnTap(activeConfirmButton, "link_device_old", [this] { SetGiveCode(); });
    Util::OnTap(activeDenyButton, "link_device_new", [this] { SetEnterCode(); });
}

void LinkDeviceWinController::SetGiveCode() {
    Close();
    KiteHelper::setGiveCode([] {}, [](const std::string&, const std::string&) {});
}

void LinkDeviceWinController::SetEnterCode() {
    Close();
    KiteHelper::setEnterCode(
        [] {
            DBG::Log("Device link successful");
            constexpr SocialNetwork PLATFORM = SocialNetwork::HVKITE;
            ServerHVMREST::NetworkLoginPlayer(Main::GetUserId(), PLATFORM, SocialNetworkMgr::GetNetwork(PLATFORM), {});
        },
        [](const std::string&, const std::string&) { GlobalMessage::Add(MiscMessageMgr::GetWithLoc("link_error")); });
}

REGISTER_WINDOW(LinkDeviceWinController);

}  // namespace game
