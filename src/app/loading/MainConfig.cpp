/*
 * Brings the configuration from its source into the game's settings, spread over frames so that
 * the screen keeps moving. InitConfigs takes a signed document found by SearchConfig in the
 * background, or one assembled here, and gives it to ReadConfig, which fills the global settings
 * first and the game configuration after them. A missing document and an exception both end in
 * ReportConfigFailure, and the flags that mark the configuration as loaded are set only after
 * success.
 */
#include <pugixml.hpp>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/loading/MainContent.h"
#include "app/loading/RetryPopup.h"
#include "app/loading/WinMgrLoading.h"
#include "config/bxml/BXmlDocument.h"
#include "config/bxml/UtilAssembleXML.h"
#include "config/settings/GlobalVars.h"
#include "content/bundles/Background.h"
#include "content/bundles/KRBTransferUtility.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/DataVersion.h"
#include "content/gameconfig/DevelopmentKey.h"
#include "content/gameconfig/GameConfig.h"
#include "content/gameconfig/GameConfigLoad.h"
#include "content/gameconfig/SignedConfig.h"
#include "content/texts/LocMgr.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/Task.h"

// Gets the configuration and reads it.
namespace game {
namespace {

using ConfigDocument = std::shared_ptr<BXmlDocument>;

// Leaves a little of the 16.7 milliseconds that a frame has at 60 per second.
constexpr double CONFIG_MILLISECONDS_PER_FRAME = 14;

ConfigDocument AssembleConfig() {
    DBG::Log("[Configs] ConfigAssembleToBXml");
    auto document = std::make_shared<BXmlDocument>();
    document->Load(Util::assembleXML("config/xmlAssemblyConfig", false));
    return document;
}

// From this device or from the network, which may take its time.
Background<ConfigDocument> SearchConfig(std::optional<int32_t> newMinorVersion) {
    // Major version 3 and minor version 12 on a branch named main give configs/main/3_12. Without
    // a new version the minor one already in DataVersion is used.
    const std::string remotePath = "configs/" + BuildVersion::AssetBundlesBranch + "/" +
                                   std::to_string(BuildVersion::VersionMajor) + "_" +
                                   std::to_string(newMinorVersion.value_or(DataVersion::VersionMinor()));
    return Background<ConfigDocument>(
        [=, mayUseCache = !newMinorVersion, cache = SignedConfig::CacheFiles()](std::stop_token stop) {
            // A given minor version skips the cache, whose copy may be of another one. CacheFiles
            // is called when the lambda is made, not in the background.
            const ConfigDocument cached = mayUseCache ? SignedConfig::LoadCached(cache) : nullptr;
            return cached ? cached : SignedConfig::DownloadConfig(remotePath, cache, std::move(stop));
        });
}

void ReportConfigFailure() {
    ShowRetryPopup("error_connection_title", "error_connection_body", Main::pid(), [] { Main::SoftReset(); });
    GlobalVars::inPersistenceError = true;
}

// On mobile, automated builds use the signed configuration even when the context disables the
// download. On other devices it is always assembled.
bool UsesSignedConfig() {
    return Util::IsMobileDevice() && (GlobalVars::isAutomatedBuild || !Main::Context().disableXMLConfigDownload);
}

// Takes the document by value, since it must live through the waits between frames. What this
// throws is caught by InitConfigs.
engine::Task ReadConfig(ConfigDocument document) {
    LocMgr::BeginTextHandoff();
    if (!GlobalVars::Init(document->Root().FindChild("globalVars")))
        throw ArgumentError("the global settings can't be read");
    co_await engine::NextFrame();
    GameConfigLoad load(std::make_shared<GameConfig>(), *document);
    while (!load.IsDone()) {
        // With a manual clock the result mustn't depend on the machine's speed, so all steps run in one frame.
        load.RunSteps(engine::Clock::IsManual() ? 1e9 : CONFIG_MILLISECONDS_PER_FRAME);
        co_await engine::NextFrame();
    }
    Main::InitIAP(document->Root());
    Main::RememberReportingSetting();
    LocMgr::EndTextHandoff();
}

}  // namespace

// Creates an empty configuration when none is there yet, so a caller gets a valid reference even
// before loading.
GameConfig& Main::gameConfig() {
    std::shared_ptr<GameConfig>& config = Context().gameConfig;
    if (!config) config = std::make_shared<GameConfig>();
    return *config;
}

// InitConfigs sets neither the key nor the hosts, so this belongs before it.
void Main::PrepareToInitConfigs() {
    const MainContext& main = Context();
    SignedConfig::SetPublicKey(main.configPublicKey.empty() ? DEVELOPMENT_PUBLIC_KEY : main.configPublicKey);
    KRBTransferUtility::SetHosts({{main.serverAddress, main.serverAddress}, main.serverAddress});
}

engine::Task Main::InitConfigs(std::optional<int32_t> newMinorVersion) {
    MainContext& main = Context();
    WinMgr::StartLoadingBarStep("initConfigs", LOADING_ESTIMATE_CONFIG_TIME);
    const bool isSigned = UsesSignedConfig();
    try {
        ConfigDocument document;
        if (isSigned) {
            Background<ConfigDocument> search = SearchConfig(newMinorVersion);
            co_await engine::Until([&search] { return search.IsDone(); });
            document = search.Take();
        } else {
            document = AssembleConfig();
        }
        if (!document) {
            // Nothing was read, so the cached files stay, unlike after an exception.
            ReportConfigFailure();
            co_return;
        }
        co_await ReadConfig(document);
    } catch (const std::exception& error) {
        DBG::Log("[Configs] {0}", DBG::SEVERE, DBG::Main, error.what());
        // The cached copy may be what failed, and would be found again on each retry. Without it
        // the next search downloads.
        if (isSigned) SignedConfig::DropCache(SignedConfig::CacheFiles());
        ReportConfigFailure();
        co_return;
    }
    // Only now: after a failure the next login must ask for the configuration again.
    if (newMinorVersion) DataVersion::VersionMinor(*newMinorVersion);
    main.initConfigsComplete = main.configLoaded = main.configsHaveBeenInitOnce = true;
    WinMgr::FinishLoadingBarStep("initConfigs");
}

}  // namespace game
