/*
 * Checks how the game asks before it downloads: one question for everything that play needs,
 * permissions that last, and a window with a checkbox that decides how an answer counts. The tests
 * call Main or the window directly and tap the buttons. The callbacks write down their answers, so
 * the text shows their number and order.
 */
#include <gmock/gmock.h>

#include "app/MainFixture.h"
#include "app/loading/DownloadBundleWinController.h"
#include "app/loading/MainContent.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/DeviceSettings.h"
#include "ui/hud/HudWinController.h"
#include "ui/popups/PopupWinController.h"

namespace game {
namespace {

class DownloadPromptsTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        for (int i = 0; i < 20; ++i) Frame();
    }
};

TEST_F(DownloadPromptsTest, WhatPlayNeedsIsAskedForOnceWithItsWholeSize) {
    // Static, so the callbacks reach it without a capture. A repeated run would find the old text,
    // hence the clearing.
    static std::string granted;
    granted.clear();
    const auto texts = [] { granted += "texts "; };
    Main::HardPromptForDownload({{DownloadGate::install, 2'000'000}}, [] { granted += "pictures "; });
    Main::HardPromptForDownload({{DownloadGate::event_loc, 345'678}}, texts);
    Main::HardPromptForDownload({{DownloadGate::event_loc, 345'678}}, texts);
    Frame();
    // 2,000,000 and 345,678 make 2,345,678, shown as 2.3. Had the repeated request counted again,
    // it would be 2,691,356 and the text would say 2.7.
    EXPECT_THAT(WinMgr::okCancelWin()->bodyLabel->Text(), testing::HasSubstr("2.3"));
    Tap("doButton");
    EXPECT_EQ(granted, "pictures texts ");
    Main::HardPromptForDownload({{DownloadGate::event_loc, 345'678}}, texts);
    EXPECT_FALSE(WinMgr::IsPopupUp());
}

TEST_F(DownloadPromptsTest, ANewConfigurationMayGrantWhatWasNotAndTakesNothingBack) {
    const bool before = GlobalVars::BundlePromptHardAos;
    Main::Context().downloadPermissions.Clear();
    // The rounds build on each other. The first must ask and finds no permission, the second
    // grants it, and the third must ask again but keeps what was granted. That is why the
    // permissions are cleared beforehand.
    for (const auto& [mustAsk, isPermitted] : {std::pair{true, false}, {false, true}, {true, true}}) {
        GlobalVars::BundlePromptHardAos = mustAsk;
        Main::GatherPermissions();
        EXPECT_EQ(Main::HasPermission(DownloadGate::install), isPermitted);
    }
    GlobalVars::BundlePromptHardAos = before;
}

TEST_F(DownloadPromptsTest, NoCountsOnlyWithoutTheTick) {
    std::string said;
    const auto say = [&](std::string word) {
        return [&said, word](bool isChecked) { said += word + (isChecked ? " always, " : " once, "); };
    };
    WinMgr::ShowDownloadBundleWin()->SetupWithCheckbox("More?", "Always", say("yes"), say("no"),
                                                       DownloadGate::event_loc);
    Frame();
    // The box is ticked at first, so the first "no" does nothing and the first "yes" counts as
    // always. The third tap removes the tick, and from then on both answers count once.
    for (const char* widget : {"cancelButton", "confirmButton", "checkboxButton", "cancelButton", "confirmButton"})
        Tap((std::string("DownloadBundleWin/") + widget).c_str());
    EXPECT_EQ(said, "yes always, no once, yes once, ");
}

TEST_F(DownloadPromptsTest, TheQuestionMakesRoomForTheMarketsButton) {
    DownloadBundleWinController* window = WinMgr::ShowDownloadBundleWin();
    window->Setup("More?", {}, {}, DownloadGate::preload);
    const auto heightWith = [&](bool marketButton) {
        WinMgr::hudWin()->marketButton->SetActive(marketButton);
        // The window takes its new place in a frame, so it can't be measured before one has run.
        Frame();
        return engine::WidgetCenter(window->anchor->Object()).y;
    };
    const float above = heightWith(true);
    // The difference is 305 and its half 152.5. By that much the window's centre has to lie higher
    // while the button is shown.
    EXPECT_NEAR(above - heightWith(false), (420 - 115) / 2.0, 1);
}

}  // namespace
}  // namespace game
