#include "app/MainHooks.h"

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/ScalabilityMgr.h"
#include "config/GlobalVars.h"
#include "config/GlobalVarsHooks.h"
#include "content/BuildVersion.h"
#include "content/LocMgr.h"
#include "content/MiscMessageMgr.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "services/Analytics.h"
#include "ui/GlobalMessage.h"
#include "ui/WinMgr.h"

namespace game {
namespace {

std::optional<ApplicationHooks::State> DescribeMainState() {
    const MainContext& main = Main::Context();
    ApplicationHooks::State state;
    state.mobileDebug = main.mobileDebug;
    ApplicationHooks::PlayerState player{main.userId, {}, std::nullopt};
    if (main.pm) {
        player.name = main.pm->GetPlayerName();
        player.nation = ToText(main.pm->GetNation());
    }
    state.player = player;
    state.build = ApplicationHooks::BuildState{ToText(BuildVersion::Branch), Main::GetDataVersion(false)};
    return state;
}

void InstallCoreHooks(ApplicationHooks& hooks) {
    hooks.IsMainThread = &Main::IsMainThread;
    hooks.DescribeState = DescribeMainState;
    hooks.GetInstance = [] { return static_cast<engine::Component*>(Main::GetInstance()); };
    hooks.GetStartupTaskRunner = [] { return Main::Context().initTasks.Get(); };
    hooks.GetTime = &Main::getTime;
    hooks.GetFixedStepCount = &Main::GetFixedUpdateCount;
    hooks.CountObjectsInSimulation = [] { return static_cast<int32_t>(Main::Context().m_entitiesInSimulation.size()); };
    hooks.DisablePersistence = &Main::DisablePersistence;
    hooks.OnWriteTextFileFailed = &Main::OnWriteTextFileFailed;
    hooks.SoftReset = [] { Main::SoftReset(); };
    hooks.GetPlayerAccountCode = &Main::pid;
    hooks.GetMessageText = [](std::string_view id) { return MiscMessageMgr::GetWithLoc(id); };
    hooks.ShowConfirmPopup = [](const std::string& title, const std::string& body, const std::string& button,
                                const ApplicationHooks::Action& onButton) {
        WinMgr::ShowConfirmPopup(title, body, onButton, button);
    };
    hooks.RecordErrorEvent = [](const std::string& error, const std::string& source, const std::string& detail) {
        Analytics::ErrorEvent(error, source, detail);
    };
    hooks.GetServerBaseUrl = &ServerHVMREST::GetBaseURL;
}

void InstallSettingsHooks(GlobalVarsHooks& hooks) {
    hooks.IsLowEndDevice = &ScalabilityMgr::IsLowEndDevice;
    hooks.ResetScreenTimeout = &Main::ResetScreenTimeout;
    hooks.IsAtPeacefulHome = &Main::IsAtPeacefulHome;
    hooks.GetHomePlayer = [] { return static_cast<const PlayerModel*>(Main::pm()); };
    hooks.GetAge = [](const PlayerModel& model) { return model.GetAge(); };
    hooks.GetTotalStat = [](const PlayerModel& model, TagEnum stat) { return model.GetTotalStat(stat); };
}

void InstallServerHooks(ServerHooks& hooks) {
    hooks.GetLanguage = &LocMgr::GetLanguage;
    hooks.GetDeviceGuid = &Main::GetDeviceId;
    hooks.IsMobileDevice = &Util::IsMobileDevice;
    hooks.ShowServerMaintenanceScreen = &Main::ShowServerMaintenanceScreen;
    hooks.IsBattleForReal = [] { return Main::IsInRealMultiplayerPlayerAttack() || Main::IsInFriendlyBattle(); };
    hooks.ShowBanner = [](const std::string& id) { GlobalMessage::Add(MiscMessageMgr::GetWithLoc(id)); };
    hooks.SetLoadingTooltip = [](const std::string& id) { WinMgr::SetLoadingTip(MiscMessageMgr::GetWithLoc(id)); };
}

}  // namespace

void InstallMainHooks() {
    InstallServerHooks(ServerLayer());
    InstallCoreHooks(Application());
    InstallSettingsHooks(SettingsHooks());
}

}  // namespace game
