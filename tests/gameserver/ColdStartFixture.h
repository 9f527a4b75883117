/*
 * Runs the game's client and a GameServer in one process, the server on a thread of its own and
 * the client frame by frame on the test's thread. SetUp prepares the folders and the server,
 * StartGame brings the client up to its city, and EndGame takes it down again without touching the
 * client's folder. A test can therefore call them in turn and see what a second start finds on the
 * disk. Warnings, errors and popups gather in log, which the tests print when a start fails.
 */
#pragma once

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "GameServer.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "config/settings/GlobalVarsHooks.h"
#include "content/texts/LocMgr.h"
#include "core/ApplicationHooks.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Assets.h"
#include "engine/Device.h"
#include "engine/UiFixture.h"
#include "engine/net/Http.h"
#include "liveops/rails/RailsMgr.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "services/platform/GameReviewRatingMgr.h"
#include "services/platform/windows/TermsOfServiceWinController.h"

namespace gameserver {

namespace fs = std::filesystem;
namespace Main = game::Main;

// The whole client against the real server, from its start to its city, with the configuration that the build made.
class ColdStartTest : public engine::UiTest {
  protected:
    void SetUp() override {
        UiTest::SetUp();
        // The process number keeps test programs that run side by side out of each other's files.
        folder = fs::temp_directory_path() / ("cold-start-" + std::to_string(::getpid()));
        fs::remove_all(folder);
        fs::create_directories(folder / "server");
        fs::create_directories(folder / "files");
        // The server works on copies, so a test may damage them and leave the build's own data
        // intact.
        for (const char* part : {"configs", "Bundles", "Loc", "EventSystem"})
            fs::copy(fs::path(BUILD_DIR "/data") / part, folder / "files" / part, fs::copy_options::recursive);
        // With a clock of its own the server would fall behind, and the game restart after two minutes.
        server = std::make_unique<GameServer>(
            ServerOptions{.dataFolder = folder / "server", .filesFolder = folder / "files", .drivenClock = true});
        running = std::thread([this] { server->Run(); });
        engine::Clock::UseManualTime(1'800'000'000'000);
        engine::Device::SetDataFolder(folder / "client");
        engine::Device::SetLocalServer(true);
        Main::OpenFiles(BUILD_DIR "/data");
        game::DBG::Reset();
        game::DBG::SetConsole([this](game::DBG::LogSeverity severity, const std::string& text) {
            if (severity != game::DBG::INFO) log += text + "\n";
        });
    }
    void TearDown() override {
        EndGame();
        // The thread uses the server, so it has to be stopped and joined before the object goes.
        // The game ends before that, while its server still answers.
        server->Stop();
        running.join();
        server.reset();
        engine::Assets::RemoveRoots();
        game::DBG::Reset();
        engine::Device::SetLocalServer(false);
        UiTest::TearDown();
        fs::remove_all(folder);
    }
    // True once the city runs; false when the player is told that it can't.
    bool StartGame() {
        // A test may start the game more than once, and a canvas that is still there is used
        // again.
        if (!engine::Canvas::Main()) engine::Canvas::Create();
        game::MainSettings settings;
        settings.mobileDebug = true;
        settings.serverAddress = "http://127.0.0.1:" + std::to_string(server->Port());
        game::RailsMgr::skipAll = true;
        game::GameReviewRatingMgr::isAsking = false;
        game::TermsOfServiceWinController::areAccepted = true;
        Main::Create(settings);
        bool isRefused = false;
        // Ends the waiting below as soon as the player sees a popup, rather than after all the
        // rounds.
        game::Application().ShowConfirmPopup = [&](const std::string& title, const std::string& body, const auto&...) {
            log += title + ": " + body;
            isRefused = true;
        };
        RunUntil([&] { return isRefused || Main::Context().initSimulationComplete; });
        // The handler above refers to the local isRefused, so it must be replaced before this
        // function returns.
        game::Application().ShowConfirmPopup = [](const auto&...) {};
        return Main::Context().initSimulationComplete;
    }
    static bool RunUntil(const std::function<bool()>& isDone) {
        // Gives up after 3000 frames of 1/30 second, 100 seconds of game time. The condition is
        // checked once more after the loop, so it counts even if the last frame fulfils it.
        for (int i = 0; i < 3000 && !isDone(); ++i) {
            engine::Http::Wait(0.02);
            engine::Http::Update();
            Frame(1.0 / 30);
        }
        return isDone();
    }
    void EndGame() {
        // Lets TearDown call this whether or not a game is running.
        if (!Main::GetInstance()) return;
        Main::GetInstance()->OnApplicationQuit();
        engine::Scene::Clear();
        engine::Http::Stop();
        Main::ResetSoftResetBools();
        Main::ResetContext();
        game::LocMgr::Reset();
        // Fresh hooks keep handlers of the ended game from reaching the next one.
        game::Application() = game::ApplicationHooks();
        game::SettingsHooks() = game::GlobalVarsHooks();
        game::ServerLayer() = game::ServerHooks();
    }
    // Overwrites two bytes in the middle: in a file of 100 bytes, those at 50 and 51. Opening it
    // for reading as well keeps the rest, which writing alone would cut off.
    static void Damage(const fs::path& file) {
        const auto size = fs::file_size(file);
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(static_cast<int64_t>(size / 2))
            << "?!";
    }

    fs::path folder;
    std::string log;
    std::unique_ptr<GameServer> server;
    std::thread running;
};

}  // namespace gameserver
