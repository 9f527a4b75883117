/*
 * Gets the configuration document and reads it over several frames, so that the loading screen
 * keeps moving. InitConfigs either assembles the document from local XML or lets a ConfigSearch
 * load or download a signed one on another thread, and then awaits ReadConfig. A missing document
 * and an exception both end in ReportConfigFailure, whose popup offers a soft reset. The version
 * and the flags that mark success are set at the very end, after everything has been read.
 */
#include <chrono>
#include <future>
#include <pugixml.hpp>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/BXmlDocument.h"
#include "config/GlobalVars.h"
#include "config/UtilAssembleXML.h"
#include "content/BuildVersion.h"
#include "content/DataVersion.h"
#include "content/DevelopmentKey.h"
#include "content/GameConfig.h"
#include "content/GameConfigLoad.h"
#include "content/KRBTransferUtility.h"
#include "content/LocMgr.h"
#include "content/SignedConfig.h"
#include "core/ApplicationHooks.h"
#include "core/DBG.h"
#include "core/UtilPlatform.h"
#include "engine/Clock.h"
#include "engine/Task.h"
#include "ui/WinMgrLoading.h"

// Gets the configuration and reads it.
namespace game {
namespace {

using ConfigDocument = std::shared_ptr<BXmlDocument>;

// How long RunSteps is asked to work before the next frame gets its turn.
constexpr double CONFIG_MILLISECONDS_PER_FRAME = 8;

ConfigDocument AssembleConfig() {
    DBG::Log("[Configs] ConfigAssembleToBXml");
    auto document = std::make_shared<BXmlDocument>();
    document->Load(Util::assembleXML("config/xmlAssemblyConfig", Util::IsShipBuild()));
    return document;
}

// Looks for a configuration on a thread of its own, since the network may take its time. Going away, it stops the
// transfer and waits for the thread.
class ConfigSearch {
  public:
    explicit ConfigSearch(std::optional<int32_t> newMinorVersion) {
        // A given version means that a particular configuration is wanted, so the cache isn't
        // consulted. Without one, the cache comes first and the download is the fallback.
        const bool mayUseCache = !newMinorVersion;
        // Major version 3 and minor version 42 on a branch "Live" give "configs/Live/3_42".
        const std::string remotePath = "configs/" + BuildVersion::AssetBundlesBranch + "/" +
                                       std::to_string(BuildVersion::VersionMajor) + "_" +
                                       std::to_string(newMinorVersion.value_or(DataVersion::VersionMinor()));
        // The thread gets copies of all it uses, and the cache's files are determined here, on the
        // calling thread. The future of std::async waits in its destructor, which runs after the
        // stop request in ~ConfigSearch.
        m_result = std::async(std::launch::async,
                              [=, cache = SignedConfig::CacheFiles(), stop = m_stop.get_token()]() -> ConfigDocument {
                                  ConfigDocument cached = mayUseCache ? SignedConfig::LoadCached(cache) : nullptr;
                                  return cached ? cached : SignedConfig::DownloadConfig(remotePath, cache, stop);
                              });
    }
    ~ConfigSearch() { m_stop.request_stop(); }

    bool IsDone() const {
        // Time that passes by itself must not run away from a server that answers in real time.
        const std::chrono::milliseconds wait(engine::Clock::IsManual() ? 20 : 0);
        // A wait of 0 merely polls, so a frame isn't held up.
        return m_result.wait_for(wait) == std::future_status::ready;
    }
    // Can be called once. An exception from the thread comes out here, and so reaches the catch in
    // InitConfigs.
    ConfigDocument Take() { return m_result.get(); }

  private:
    std::stop_source m_stop;
    std::future<ConfigDocument> m_result;
};

void ReportConfigFailure() {
    const auto text = [](std::string_view id) { return Application().GetMessageText(id); };
    Application().ShowConfirmPopup(text("error_connection_title"),
                                   text("error_connection_body") + "\n" + text("settings_win_player_id") + Main::pid(),
                                   text("action_try_again"), [] { Main::SoftReset(); });
    GlobalVars::inPersistenceError = true;
}

bool UsesSignedConfig() {
    // An automated build on a mobile device ignores disableXMLConfigDownload.
    return Util::IsMobileDevice() && (GlobalVars::isAutomatedBuild || !Main::Context().disableXMLConfigDownload);
}

// Takes the pointer by value: the coroutine keeps the document alive across frames while the load
// refers to it.
engine::Task ReadConfig(ConfigDocument document) {
    LocMgr::BeginTextHandoff();
    // The global settings are read before the rest of the configuration; failing here skips
    // everything after them.
    if (!GlobalVars::Init(document->Root().FindChild("globalVars")))
        throw ArgumentError("the global settings can't be read");
    co_await engine::NextFrame();
    GameConfigLoad load(std::make_shared<GameConfig>(), *document);
    while (!load.IsDone()) {
        load.RunSteps(CONFIG_MILLISECONDS_PER_FRAME);
        co_await engine::NextFrame();
    }
    Main::InitIAP(document->Root());
    Main::RememberReportingSetting();
    LocMgr::EndTextHandoff();
}

}  // namespace

GameConfig& Main::gameConfig() {
    // Makes an empty configuration at the first use, so callers get a valid reference even before
    // anything is loaded.
    std::shared_ptr<GameConfig>& config = Context().gameConfig;
    if (!config) config = std::make_shared<GameConfig>();
    return *config;
}

void Main::PrepareToInitConfigs() {
    const MainContext& main = Context();
    // An empty key in the context selects the development key.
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
            // Lives in this block only. If the task is destroyed while it waits, the destructor
            // stops the transfer.
            ConfigSearch search(newMinorVersion);
            co_await engine::Until([&search] { return search.IsDone(); });
            document = search.Take();
        } else {
            document = AssembleConfig();
        }
        // The search found nothing but didn't throw, so the cache isn't dropped here.
        if (!document) {
            ReportConfigFailure();
            co_return;
        }
        co_await ReadConfig(document);
    } catch (const std::exception& error) {
        DBG::Log("[Configs] {0}", DBG::SEVERE, DBG::Main, error.what());
        // Otherwise a cached document that can't be read would be loaded again at every new
        // attempt.
        if (isSigned) SignedConfig::DropCache();
        ReportConfigFailure();
        co_return;
    }
    // Only now: after a failure the next login must ask for the configuration again.
    if (newMinorVersion) DataVersion::VersionMinor(*newMinorVersion);
    main.initConfigsComplete = main.m_configLoaded = main.m_configsHaveBeenInitOnce = true;
    WinMgr::FinishLoadingBarStep("initConfigs");
}

}  // namespace game
