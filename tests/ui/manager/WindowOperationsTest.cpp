/*
 * Checks the calls that open particular windows or lay out the screen for a replay, including what
 * they do over time and to windows already open. The fixture adds a local player and an
 * application object to WindowsTest, and takes both away again afterwards. Tests move the clock
 * with Frame and Wait, tap widgets by name, and read the result from WinMgr or from the scene.
 */
#include "battle/replay/windows/ReplayHudController.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/windows/BattleWinController.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ReplaySettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/ApplicationHooks.h"
#include "engine/Camera.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "services/platform/windows/WinMgrPlatform.h"
#include "ui/WindowsFixture.h"
#include "ui/info/BuffsListController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/upgrades/windows/LevelUpWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

// The ways to open windows, and to lay the screen out for a battle.
class WindowOperationsTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        Main::Context().pm = home;
        engine::Component* application = engine::SceneObject::Create("Main")->AddComponent<engine::Component>();
        // The lambda holds a plain pointer to a component in the scene, so it must be replaced
        // before that scene is torn down.
        Application().GetInstance = [application] { return application; };
    }
    void TearDown() override {
        // Comes before the base class clears up, so that nobody is handed the old component during
        // or after it.
        Application().GetInstance = [] { return nullptr; };
        WindowsTest::TearDown();
        Main::ResetContext();
    }
    // A widget that can't be found counts as not shown, just like one that is inactive.
    static bool Shows(const char* widget) {
        const engine::SceneObject* object = engine::FindWidget(widget);
        return object && object->IsActive();
    }

    // Created with the test object itself, so it exists before SetUp puts it into the context.
    std::shared_ptr<PlayerModel> home = PlayerModel::CreateForLocalPlayer();
};

TEST_F(WindowOperationsTest, ANewLibraryWindowShowsTwoStepsLater) {
    const auto* camera = engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
    int setUps = 0;
    // Adds 1 only if the window is already active when the callback runs, so the count also proves
    // the order.
    const auto setUp = [&] { setUps += WinMgr::IsLibraryWinActive(); };
    WinMgr::ShowLibraryWin(setUp);
    // Slightly more than one fixed step: the window is loaded but not yet active. The next full
    // step brings the total to 2.1 and shows it.
    Frame(engine::Clock::FixedStep() * 1.1);
    EXPECT_TRUE(WinMgr::IsLoaded(WindowId::libraryWin));
    EXPECT_FALSE(WinMgr::IsLibraryWinActive());
    Frame(engine::Clock::FixedStep());
    EXPECT_EQ(setUps, 1);
    EXPECT_NE(camera->CullingMask(), 0u) << "the window leaves room around it for the city";
    WinMgr::HideLibraryWin();
    WinMgr::ShowLibraryWin(setUp);
    // No frame has passed since the call: a window that is already loaded shows, and runs its
    // callback, at once.
    EXPECT_EQ(setUps, 2);

    WinMgr::HideLibraryWin();
    WinMgr::Show(WindowId::infoWin);
    WinMgr::ShowLibraryWinReadOnly(3, {}, "Ann");
    EXPECT_TRUE(WinMgr::IsLibraryWinActive() && WinMgr::IsActive(WindowId::infoWin));
}

TEST_F(WindowOperationsTest, TheListOfBonusesLeadsAwayFromTheWindowThatIsOpen) {
    WinMgr::GetWindow(WindowId::masteryWin, Load::IfNeeded);  // it was visited before
    // Pairs each window with both buttons. It stays open only where the button leads to that same
    // window, so libraryButton keeps libraryWin and universityButton keeps masteryWin.
    const struct {
        WindowId from;
        const char* button;
        bool stays;
    } cases[] = {{WindowId::libraryWin, "universityButton", false},
                 {WindowId::libraryWin, "libraryButton", true},
                 {WindowId::masteryWin, "universityButton", true},
                 {WindowId::masteryWin, "libraryButton", false}};
    for (const auto& [from, button, stays] : cases) {
        WinMgr::Show(from);
        WinMgr::ShowBuffsWin();
        // This name belongs to neither of the two buttons; the list is still needed for the tap
        // that follows.
        WinMgr::LeaveBuffsWin("harbour");
        Frame();
        Tap(button);
        EXPECT_FALSE(WinMgr::IsActive(WindowId::buffsWin)) << button;
        EXPECT_EQ(WinMgr::IsActive(from), stays) << button;
        // Closes the window in the cases where it stayed, so that the next one starts without it.
        WinMgr::Hide(from);
    }
}

TEST_F(WindowOperationsTest, TheTermsWaitForTheirWindow) {
    int accepted = 0;
    WinMgr::ShowTOSWin([&accepted] { ++accepted; });
    // Opening the window must not count as accepting.
    EXPECT_EQ(accepted, 0);
    EXPECT_TRUE(WinMgr::IsActive(WindowId::tosWin));
}

TEST_F(WindowOperationsTest, ARowOfBoostsHidesWhenNothingIsAdded) {
    // Only these two pictures exist. buff_temple is left out on purpose, for the error checked
    // below.
    for (const std::string id : {"buff_library", "shared"})
        Main::gameConfig().uiImages.Set(id, std::make_shared<const UIImageConfig>(UIImageConfig{id, "", id, ""}));
    engine::SceneObject& table = *Build("row table 300x60");
    engine::SceneObject& slot = *Build("image slot 60x60 hidden with=InfoWinSimpleCoalitionController");
    const auto lastPicture = [&] { return table.Children().back()->GetComponent<engine::Image>()->SpriteName(); };

    WinMgr::ShowBuffs(table, slot, {TagEnum::temple}, {}, true, false);
    EXPECT_EQ(table.Children().size(), 1u);
    ASSERT_EQ(errors.size(), 1u);  // it has no picture, and stays
    EXPECT_NE(errors.front().find("buff_temple"), std::string::npos);
    // The error was expected and has been checked, so it is removed before the next steps.
    errors.clear();

    const std::vector<TagEnum> boosts{TagEnum::library};
    // With true, the picture name is made from the tag, as in buff_library. The row still has one
    // child, so the slot from the call before doesn't pile up.
    WinMgr::ShowBuffs(table, slot, boosts, {{TagEnum::library, 3}}, true, false);
    EXPECT_EQ(table.Children().size(), 1u);
    EXPECT_EQ(lastPicture(), "buff_library");
    // A string in place of true names the picture directly, and here the slot is added behind the
    // existing one.
    WinMgr::ShowBuffs(table, slot, boosts, {}, std::string("shared"), false);
    EXPECT_EQ(table.Children().size(), 2u);
    EXPECT_EQ(lastPicture(), "shared");
    EXPECT_TRUE(table.Children().back()->IsActive());
    // Without boosts the two slots stay in the table, and the table as a whole is hidden.
    WinMgr::ShowBuffs(table, slot, {}, {}, std::string("shared"), false);
    EXPECT_EQ(table.Children().size(), 2u);
    EXPECT_FALSE(table.IsActive());
}

TEST_F(WindowOperationsTest, BonusesHaveAPageForEachCategoryAndFoldOut) {
    WinMgr::ShowBuffsWin();
    Frame();
    EXPECT_TRUE(Shows("lootSlot") && !Shows("goldSlot"));
    const std::string marketTab = home->GetCurrentStoreTab();
    Tap("economyButton");
    EXPECT_TRUE(!Shows("lootSlot") && Shows("goldSlot"));
    EXPECT_EQ(home->GetCurrentStoreTab(), marketTab) << "the market keeps its own tab";
    Frame();
    Tap("goldSlot");
    Tap("oilSlot");
    // The second tap folds gold up again and must leave oil open. If opening oil had closed gold,
    // this tap would open it again and the check below would fail.
    Tap("goldSlot");
    EXPECT_TRUE(Shows("oilSlot/infoPanel") && !Shows("goldSlot/infoPanel"));
    Tap("closeButton");
    EXPECT_FALSE(WinMgr::IsAnyWindowOpen());
}

TEST_F(WindowOperationsTest, ANewLevelGoesByItselfAndTheNextOneTakesItsPlace) {
    WinMgr::ShowLevelUpWin("Level 2", "5 crowns");
    Wait(2);
    WinMgr::ShowLevelUpWin("Level 3", "6 crowns");
    // Four seconds have passed since the first message but only two since the second, so the
    // window is still there only if the second call started its time anew.
    Wait(2);
    EXPECT_TRUE(WinMgr::IsActive(WindowId::levelUpWin));
    EXPECT_EQ(WinMgr::levelUpWin()->messageLabel->Text(), "Level 3");
    // Nothing is hit at the default point, so the message lets touches through while it shows.
    EXPECT_FALSE(engine::Touches::HitAt({}));
    // Now 3.2 seconds after the second message, the window must have gone without a tap.
    Wait(1.2);
    EXPECT_FALSE(WinMgr::IsActive(WindowId::levelUpWin));
}

TEST_F(WindowOperationsTest, AReplayOffersAPauseWhereTheSettingsAllowIt) {
    // true comes first, so the second pass also proves that a pause button shown before is hidden
    // again.
    for (const bool mayPause : {true, false}) {
        GlobalVars::EnableReplayPause = mayPause;
        WinMgr::PrepareUIForReplay({});
        EXPECT_TRUE(WinMgr::replayHud()->playspeedButton->IsActive());
        EXPECT_EQ(WinMgr::replayHud()->pauseButton->IsActive(), mayPause);
    }
    // A global that outlives the test, so it is left switched off for those that follow.
    GlobalVars::FIGHT_SPEEDUP_ENABLED = false;
}

}  // namespace
}  // namespace game
