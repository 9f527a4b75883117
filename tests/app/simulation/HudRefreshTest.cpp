#include <gtest/gtest.h>

#include "app/MainFixture.h"
#include "app/lifecycle/MainPause.h"
#include "engine/ui/Label.h"
#include "player/PlayerModel.h"
#include "ui/hud/HudWinController.h"
#include "ui/hud/MainHud.h"

namespace game {
namespace {

class HudRefreshTest : public MainTest {};

TEST_F(HudRefreshTest, LabelsAreWrittenOnlyWhenSomethingChanged) {
    StartAlone();
    Main::updateHud(Main::pm());
    engine::Label& label = *WinMgr::hudWin()->nationLabel;
    const std::string shown = label.Text();
    label.SetText("untouched");
    Main::updateHud(Main::pm());
    EXPECT_EQ(label.Text(), "untouched");
    Main::ResetUI();
    Main::updateHud(Main::pm());
    EXPECT_EQ(label.Text(), shown);
}

TEST_F(HudRefreshTest, NothingToShowIsReported) {
    StartAlone();
    Main::updateHud(nullptr);
    EXPECT_TRUE(HasLogged("[HUD ERROR] playerModel is null in updateHud"));
}

}  // namespace
}  // namespace game
