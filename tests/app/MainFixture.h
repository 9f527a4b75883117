/*
 * Gives each test a game whose surroundings it controls. SetUp points the game at a temporary
 * folder and gathers its warnings in log; StartAlone then creates the game and runs frames until
 * the simulation is ready. Much of the game's state is static and outlives the fixture, so
 * TearDown puts it back by hand. A further static that a test changes needs its reset there too,
 * or it leaks into the next test of the same process.
 */
#pragma once

#include <filesystem>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MemoryMgr.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsHooks.h"
#include "content/bundles/BundleMgr.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/PreConfigLocMgr.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Assets.h"
#include "engine/Device.h"
#include "engine/NativeAlert.h"
#include "engine/UiFixture.h"
#include "engine/net/Http.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "ui/manager/WinMgr.h"

namespace game {

// The real application object in a scene of its own, with a fresh data folder, no server and time by hand.
class MainTest : public engine::UiTest {
  protected:
    void SetUp() override {
        UiTest::SetUp();
        char name[] = "/tmp/citygame-test-XXXXXX";
        // mkdtemp replaces the X's in place, so the name has to be a writable array and not a
        // literal.
        folder = ::mkdtemp(name);
        engine::Device::SetDataFolder(folder);
        engine::Assets::AddRoot(SOURCE_DIR "/data");
        DBG::Reset();
        // Lines below WARN are dropped, so HasLogged can't find them.
        DBG::SetConsole([this](DBG::LogSeverity severity, const std::string& text) {
            if (severity >= DBG::WARN) log.push_back(text);
        });
        engine::Clock::Advance(1'700'000'000);  // long after 1970
    }
    // Alerts and network requests end first, then the scene, and only then is the static state
    // reset. The folder goes last, after the local profile has been closed.
    void TearDown() override {
        while (const auto* alert = engine::NativeAlert::Current()) engine::NativeAlert::Dismiss(alert->id);
        engine::Http::Stop();
        UiTest::TearDown();
        Main::ResetSoftResetBools();
        GlobalVars::restartPhase = RestartPhase::None;
        GlobalVars::isInRequiresAppUpdate = false;
        GlobalVars::isPossiblyIdle = GlobalVars::isPossiblyAFK = GlobalVars::isWaitingForAttackToComplete = false;
        GlobalVars::firstConnectedLoginTime = 0;
        BundleMgr::Reset();
        LocMgr::Reset();
        PreConfigLocMgr::Reset();
        Main::ResetContext();
        WinMgr::ResetState();
        // StartAlone puts a callback here that captures the fixture, so it must not outlive the
        // test.
        Application() = ApplicationHooks();
        SettingsHooks() = GlobalVarsHooks();
        ServerLayer() = ServerHooks();
        ScalabilityMgr::Reset();
        Util::SetDeveloperTools(false);
        engine::Assets::RemoveRoots();
        IOUtil::CloseLocalProfile();
        DBG::Reset();
        std::filesystem::remove_all(folder);
    }
    // The game by itself, as far as its running city.
    void StartAlone() {
        RailsMgr::skipAll = true;
        Main::Create({});
        // The hook is set after Create, so the list holds only popups asked for from here on.
        popups.clear();
        Application().ShowConfirmPopup = [this](const std::string& title, const std::string& body, const std::string&,
                                                const ApplicationHooks::Action& onButton) {
            popups.push_back({title, body, onButton});
        };
        // The limit of 200 frames ends the loop even if the start never completes, so a test can't
        // hang here.
        for (int i = 0; i < 200 && !Main::Context().initSimulationComplete; ++i) Frame();
    }
    bool HasLogged(std::string_view part) const {
        return std::ranges::any_of(log, [&](const auto& line) { return line.find(part) != std::string::npos; });
    }

    // The action is kept with the texts, so a test can press the button by calling onButton.
    struct Popup {
        std::string title, body;
        std::function<void()> onButton;
    };
    std::string folder;
    std::vector<std::string> log;
    std::vector<Popup> popups;
};

}  // namespace game
