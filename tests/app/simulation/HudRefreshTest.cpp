/*
 * Checks that Main::updateHud compares the player with what it showed last, and writes labels or
 * celebrates a level only on a difference. Main::ResetUI drops that memory, so the next update
 * writes everything and takes the level it finds as the starting point.
 */
#include <gtest/gtest.h>

#include "app/MainFixture.h"
#include "app/lifecycle/MainPause.h"
#include "config/settings/GlobalVars.h"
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
    // A planted text reveals any write, even one that would repeat the old value.
    label.SetText("untouched");
    Main::updateHud(Main::pm());
    EXPECT_EQ(label.Text(), "untouched");
    Main::ResetUI();
    Main::updateHud(Main::pm());
    EXPECT_EQ(label.Text(), shown);
}

TEST_F(HudRefreshTest, ANewLevelIsCelebratedButNotThatOfAnotherCity) {
    StartAlone();
    PlayerModel& player = *Main::pm();
    player.SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    GlobalVars::isWorldFinishedPopulating = true;
    const auto gainLevel = [&player] {
        player.SimAdd(TagEnum::XP, player.GetXPForNextLevel());
        Main::updateHud(&player);
    };
    // Makes the present level known to the HUD; the level gained next can then be seen as new.
    Main::updateHud(&player);
    gainLevel();
    EXPECT_TRUE(WinMgr::IsActive(WindowId::levelUpWin));
    WinMgr::Hide(WindowId::levelUpWin);
    Main::ResetUI();  // a restart may log in to another city
    gainLevel();
    EXPECT_FALSE(WinMgr::IsActive(WindowId::levelUpWin));
}

TEST_F(HudRefreshTest, NothingToShowIsReported) {
    StartAlone();
    Main::updateHud(nullptr);
    EXPECT_TRUE(HasLogged("[HUD ERROR] playerModel is null in updateHud"));
}

}  // namespace
}  // namespace game
