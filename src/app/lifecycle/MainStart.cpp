/*
 * Takes the program from launch to the point where the connection is being checked. StartInit
 * calls the steps one after another on the calling thread, and later steps read what earlier ones
 * have stored in the shared MainContext, in GlobalVars or in the local profile, so their order is
 * part of the logic. The local profile settles early whether the game logs in or plays a
 * development map from a file, and that choice steers the user id, the connection check and the
 * login. StartRepeatInit ends the chain and opens the part that can be run again after a failure.
 */
#include <fmt/format.h>

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/InstallationId.h"
#include "app/lifecycle/MainStart.h"
#include "app/lifecycle/MemoryMgr.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/loading/MainSplash.h"
#include "battle/paths/FloodSearchManager.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/LoggingSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/DataVersion.h"
#include "content/texts/LocMgr.h"
#include "content/texts/PreConfigLocMgr.h"
#include "core/UtilPlatform.h"
#include "core/flow/MainThreadQueue.h"
#include "core/io/BlobDesc.h"
#include "core/io/IOUtil.h"
#include "core/io/SaveDataUtil.h"
#include "core/log/DBG.h"
#include "core/log/KRBStopWatch.h"
#include "core/random/UtilRandom.h"
#include "engine/Camera.h"
#include "engine/Preferences.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "liveops/rails/FtueContent.h"
#include "liveops/store/AdMgr.h"
#include "player/session/Player.h"
#include "presentation/camera/CameraShake.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "services/platform/KiteHelper.h"
#include "ui/manager/WinMgr.h"

// The steps from the program's start to the connectivity check, in one call.
namespace game {
namespace {

// Carries start-up tasks and ticks, so that stopping the tasks of Main leaves them alone.
class InitTasks : public engine::Component {};

bool IsQABranch(BuildBranch branch) {
    using enum BuildBranch;
    constexpr BuildBranch OLDER[] = {Design, QA, QAAsia, QAAsiaADK, QAFacebook};
    // The second half relies on the order of the enumerators: whatever is declared from SixZero to
    // SixThreeAsiaADK counts as QA, so the place where a new branch is inserted decides its
    // result.
    return std::ranges::count(OLDER, branch) > 0 || (branch >= SixZero && branch <= SixThreeAsiaADK);
}

// A save's version shows which kind of build wrote it.
void MarkSavesOfBranch(BuildBranch branch) {
    // The live test goes by the text of the branch and comes first, so a branch whose text starts
    // with "Live" is marked as live even if IsQABranch would accept it too.
    const bool isLive = ToText(branch).starts_with("Live");
    if (!isLive && !IsQABranch(branch)) return;
    DBG::Log("Executing client from {0} branch", DBG::INFO, DBG::System, isLive ? "LIVE" : "QA");
    // Reads the version and sets it raised, so this must run once per start: a version of 5
    // becomes 30005 for a live build and 20005 for a QA build, and a second call would add the
    // amount again.
    SaveDataUtil::NEW_DEV_SAVE_VERSION(SaveDataUtil::NEW_DEV_SAVE_VERSION() + (isLive ? 30000 : 20000));
}

// Shows the world; the canvas draws the interface by itself.
void CreateMainCamera() {
    auto* camera = engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
    // Sets every bit but that of the canvas layer. If the layer were 5, only bit 5 (value 32)
    // would be cleared, and the interface would not be drawn a second time by this camera.
    camera->SetCullingMask(~(1u << engine::Canvas::LAYER));
    // A window that is too tall or too wide for the interface shows dark bars, beside the world as well.
    camera->SetClearColor({0.07f, 0.09f, 0.08f, 1});
    auto* shape = camera->Object().AddComponent<CameraRatioControl>();
    // Both limits are written as a width for a height of 1, narrowest first.
    shape->TargetMinAspect = {engine::Canvas::NARROWEST, 1};
    shape->TargetMaxAspect = {engine::Canvas::WIDEST, 1};
}

}  // namespace

// The order matters: InitCore makes the component on which the later tasks run, LoadLocalProfile
// picks the profile that the reporting setting is read from, and InitServer comes before
// LoadUserId, which asks for the server's name.
void Main::StartInit() {
    GlobalVars::gameInitStopwatch.Start();
    InitDebug();
    InitCore();
    FtueLoc::Sync();
    LoadLocalProfile();
    PrepareToInitConfigs();
    InitializeReportingSetting();
    InitScalabilitySystem();
    InitServer();
    KiteHelper::init();
    InitPathing();
    Context().uniqueDeviceId = InstallationId();
    LoadUserId();
    InitEarlyUI();
    PlaySplashFromHard();
    // False, because the first splash has just been started on the line before; a retry uses the
    // default and plays the soft one.
    StartRepeatInit(false);
    RegisterCommands();
}

void Main::InitDebug() {
    MemoryMgr::StaticInit();
    DBG::StaticInit();
    DBG::RegisterCallback();
    constexpr DBG::DebugLogSettings LOCAL{true, true, false};
    for (const auto category : {DBG::Main, DBG::Temp, DBG::System, DBG::Localization, DBG::Omniata})
        DBG::AddLogSetting(category, LOCAL, LOCAL, LOCAL);
    // Comes before the log preferences are read from the profile root. LoadLocalProfile may switch
    // to another profile later.
    IOUtil::CreateOrLoadLocalProfile("default");
    DBG::SetShowInfo(IOUtil::ReadValueFromLocalProfileRoot("showInfoLogsPref", "NORMAL"));
    DBG::SetShowWarn(IOUtil::ReadValueFromLocalProfileRoot("showWarningLogsPref", "NORMAL"));
    DBG::SetShowError(IOUtil::ReadValueFromLocalProfileRoot("showErrorLogsPref", "NORMAL"));
    DBG::SetFileLogger(&IOUtil::WriteToLogFile, &IOUtil::IsLogOpen);
}

void Main::InitCore() {
    BuildVersion::Init();
    DataVersion::Init();
    // Data with a lower major version is lifted to that of the program, and its minor version
    // becomes -1: data 6.12 under program 7 turns into 7 and -1. Equal or newer data keeps both
    // numbers.
    if (DataVersion::VersionMajor() < BuildVersion::VersionMajor) {
        DataVersion::VersionMajor(BuildVersion::VersionMajor);
        DataVersion::VersionMinor(-1);
    }
    BlobDesc::StaticInit(SaveDataUtil::NEW_DEV_SAVE_VERSION());
    Tag::StaticInit();
    MainThreadQueue::Initialize();
    Util::InitPRNG();
    GameInputArbitrator::Init();
    MainContext& main = Context();
    main.initTasks = engine::SceneObject::Create("InitTasks")->AddComponent<InitTasks>();
    // Shares the scene object of the start-up tasks, so destroying that object would take the
    // memory manager along with them.
    main.initTasks->Object().AddComponent<MemoryMgr>();
    main.configsHaveBeenInitOnce = false;
    serverTimeAtLogin(-1);
}

void Main::LoadLocalProfile() {
    // A mobile device logs in whatever the stored setting says; elsewhere the setting decides, and
    // without one the game doesn't log in.
    const bool logsIn = IOUtil::ReadBoolFromLocalProfileRoot("auto_login", false) || Util::IsMobileDevice();
    if (logsIn) {
        // Read while the profile from InitDebug is still the current one, since the next call
        // changes which profile later reads refer to.
        const std::string last = IOUtil::ReadValueFromLocalProfile("last_profile", Player::NO_PLAYER_NAME);
        // The value becomes a file name, and comes from a file that anyone can edit.
        IOUtil::CreateOrLoadLocalProfile(IOUtil::IsPlainFileName(last) ? last : Player::NO_PLAYER_NAME);
    }
    // This flag makes CheckConnection answer yes without asking, leaves the user id at -1 in
    // LoadUserId and makes InitAutoLoginDetect load its map from a file.
    Context().loadDevStartingMap = !logsIn;
    if (!logsIn) Context().disableAssetBundles = true;  // there is no server to fetch them from
    // Comes last because the language is stored in the profile that was chosen above; without a
    // stored one the device's language is used.
    SetLanguage();
}

void Main::SetLanguage() {
    const std::string language = IOUtil::ReadValueFromLocalProfile("language", LocMgr::GetDeviceLanguage());
    LocMgr::SetLanguage(language);
    PreConfigLocMgr::Load(LocMgr::GetCurrentLanguage());  // differs from `language` if that one isn't available
}

void Main::InitializeReportingSetting() {
    const bool reports = Util::ParseBool(IOUtil::ReadValueFromLocalProfile("useSplunk", "false"), false);
    // Both copies start equal, so RememberReportingSetting writes nothing until the global one is
    // changed.
    Context().splunkConfigSetting = GlobalVars::WriteToSplunk = reports;
}

// Compares the global switch with the copy last stored and writes the profile only on a
// difference, so calling it repeatedly is cheap.
void Main::RememberReportingSetting() {
    bool& stored = Context().splunkConfigSetting;
    if (stored == GlobalVars::WriteToSplunk) return;
    stored = GlobalVars::WriteToSplunk;
    IOUtil::WriteValueToLocalProfile("useSplunk", stored ? "True" : "False");
}

void Main::InitScalabilitySystem() {
    ScalabilityMgr::Init(GlobalVars::ApplicationMinSystemMemory, GlobalVars::ApplicationMinGPUMemory);
}

// Marks the saves in either case, then stops if no address is set. With an address, the other
// service addresses are derived from it by appending a path.
void Main::InitServer() {
    MarkSavesOfBranch(BuildVersion::Branch);
    DBG::Log("Using HVM login");
    const std::string& address = Context().serverAddress;
    if (address.empty()) return;  // the game runs by itself
    // The application version of a ship build is joined as text, not added up: major version 7
    // gives "710000".
    ServerHVMREST::Init({.apiVersion = HVM_SERVER_VERSION,
                         .applicationVersion = Util::IsShipBuild()
                                                   ? std::to_string(BuildVersion::VersionMajor) + "10000"
                                                   : HVM_APP_VERSION,
                         .configVersion = HVM_CONFIG_VERSION,
                         .buildHash = HVM_BUILD_HASH,
                         .pathPrefix = std::string(HVM_GAME_NAME_KRB) + "/",
                         .baseAddress = address + "/",
                         .chatAddress = address + "/",
                         .contentAddress = address + "/",
                         .worldWarAddress = address + "/ww",
                         .replayLogAddress = address + "/replaylog",
                         .savesFile = IOUtil::GetLocalFilePath("unsent.txt", "Saves")});
}

void Main::InitPathing() {
    if (!ScalabilityMgr::IsLowEndDevice()) FloodSearchManager::InitPool(GlobalVars::MAX_PATHING_REQUESTS_PER_FRAME);
}

// Finds the user id stored under the server's name, so each server name has its own id on one
// device. The id stays -1 when a development map is played or nothing is stored.
void Main::LoadUserId() {
    MainContext& main = Context();
    main.userId = -1;
    if (!main.loadDevStartingMap) {
        const std::string key = ServerHVMREST::GetServerName();
        // An id found in the plain form is first copied to the second form, from which the read
        // below takes it. If there is none, that read still finds what an earlier start has
        // stored.
        if (IOUtil::HasIntValueInLocalProfile(key)) {
            const int32_t old = IOUtil::ReadIntValueFromLocalProfile(key, -1);
            IOUtil::WriteIntValueToLocalProfile2(key, GetShaderMaxValue(), old);
        }
        main.userId = IOUtil::ReadIntValueFromLocalProfile2(key, GetShaderMaxValue(), -1);
        AdMgr::InitPlayer(main.userId);
    }
    if (!Util::IsShipBuild()) DBG::Log("[LoadUserId] User ID was set to {0}", main.userId);
}

// Uses a camera and a canvas that exist already and creates just what is absent, so a second call
// adds no duplicates.
void Main::InitEarlyUI() {
    if (!engine::Camera::Main()) CreateMainCamera();
    engine::Canvas* canvas = engine::Canvas::Main();
    if (!canvas) canvas = engine::Canvas::Create();
    // Both roots are the same canvas object here, and WinMgr is given that object for both as
    // well.
    Context().uiRoot = Context().safeUIRoot = &canvas->Object();
    WinMgr::SetUIRoot(canvas->Object(), canvas->Object());
}

}  // namespace game
