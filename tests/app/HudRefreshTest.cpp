/*
 * Checks that updateHud leaves the labels alone while the player's data stays the same, and that
 * it logs an error when there is no player.
 */
#include <gtest/gtest.h>

#include "MainFixture.h"
#include "engine/ui/Label.h"
#include "player/PlayerModel.h"
#include "ui/HudWinController.h"

namespace game {
namespace {

class HudRefreshTest : public MainTest {};

TEST_F(HudRefreshTest, LabelsAreWrittenOnlyWhenSomethingChanged) {
    StartAlone();
    const auto texts = [] {
        const HudWinController& hud = *WinMgr::hudWin();
        return hud.usernameLabel->Text() + "|" + hud.nationLabel->Text();
    };
    Main::updateHud(Main::pm());
    const std::string shown = texts();
    // A marker text reveals any write: it survives the second update, and gives way to the first
    // text only after ResetUI has forced a new one.
    WinMgr::hudWin()->usernameLabel->SetText("untouched");
    WinMgr::hudWin()->nationLabel->SetText("untouched");
    Main::updateHud(Main::pm());
    EXPECT_EQ(texts(), "untouched|untouched");
    Main::ResetUI();
    Main::updateHud(Main::pm());
    EXPECT_EQ(texts(), shown);
}

TEST_F(HudRefreshTest, NothingToShowIsReported) {
    StartAlone();
    Main::updateHud(nullptr);
    EXPECT_TRUE(HasLogged("[HUD ERROR] playerModel is null in updateHud"));
}

}  // namespace
}  // namespace game
