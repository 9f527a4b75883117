#pragma once

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "engine/UiFixture.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/ToasterMessage.h"

namespace game {

// The window manager on a canvas, without the rest of the game. Nothing may be logged as an error.
class WindowsTest : public engine::UiTest {
  protected:
    void SetUp() override {
        UiTest::SetUp();
        Main::ResetContext();
        WinMgr::ResetState();
        GlobalMessage::Reset();
        ToasterMessage::Reset();
        GlobalVars::isInWorldInitialization = false;
        WinMgr::SetUIRoot(canvas->Object(), canvas->Object());
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity severity, const std::string& text) {
            if (severity >= DBG::ERROR) errors.push_back(text);
        });
    }
    void TearDown() override {
        EXPECT_TRUE(errors.empty()) << errors.front();
        EXPECT_TRUE(reports.empty()) << reports.front();
        DBG::Reset();
        UiTest::TearDown();
        WinMgr::ResetState();
    }

    static void Wait(double seconds) {  // in frames that the game's time keeps up with
        for (double passed = 0; passed < seconds; passed += 0.05) Frame(0.05);
    }

    std::vector<std::string> errors;
};

}  // namespace game
