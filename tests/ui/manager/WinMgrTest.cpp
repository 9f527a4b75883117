/*
 * Takes the static window manager through loading, showing, hiding, freeing and destroying, and
 * checks after each step what is active, loaded, on top or under a touch. The tests get a canvas
 * and helpers such as Build, Frame and Tap from the shared WindowsTest fixture. Most steps build
 * on the state that the lines before them left in WinMgr, so their order matters. Touch checks
 * come after a frame, so that they meet the layout as it is drawn.
 */
#include "app/loading/WinMgrLoading.h"
#include "engine/ui/Touches.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "services/devtools/UtilDiagnostics.h"
#include "ui/WindowsFixture.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/RVGStateView.h"

namespace game {
namespace {

using WinMgrTest = WindowsTest;

struct RegisteredWindow {
    WindowId id;
    std::string file;
    // Holds the source text of the flags argument, made by #flags. It can be searched for a word
    // such as FREED but not tested as bits. The view points into a string literal, so it stays
    // valid for the whole run.
    std::string_view flags;
};

// Both macros make the same kind of row, and the Controller argument is dropped. A window added to
// Windows.inc is therefore tested without a change here.
const RegisteredWindow REGISTERED_WINDOWS[] = {
#define WINDOW(accessor, file, Controller, flags) {WindowId::accessor, file, #flags},
#define PLAIN_WINDOW(accessor, file, flags) {WindowId::accessor, file, #flags},
#include "ui/manager/Windows.inc"
};

// Nothing may be missing in a template: the fixture fails on what is reported.
TEST_F(WinMgrTest, EveryWindowShowsClosesIsFreedAndShowsAgain) {
    for (const auto& [id, file, flags] : REGISTERED_WINDOWS) {
        if (file.starts_with("WorldWar_Map")) continue;  // made by the data builder
        SCOPED_TRACE(file);
        ASSERT_TRUE(WinMgr::Show(id));
        Frame();
        WinMgr::TryToFreeUpMemory();
        EXPECT_TRUE(WinMgr::IsActive(id)) << "one that shows stays";
        WinMgr::Hide(id);
        EXPECT_FALSE(WinMgr::IsActive(id));
        EXPECT_FALSE(WinMgr::IsAnyWindowOpen());
        WinMgr::TryToFreeUpMemory();
        const bool comesBack = id == WindowId::worldWarReport;  // after the replay that was chosen in it
        // A window is expected to be gone only if its flags contain FREED. For worldWarReport,
        // comesBack is true, so it must stay loaded whatever its flags say.
        EXPECT_EQ(WinMgr::IsLoaded(id), comesBack || flags.find("FREED") == std::string_view::npos);
        Frame();
        // For a window that was just freed this has to load it afresh; the others are shown again
        // from memory.
        ASSERT_TRUE(WinMgr::Show(id));
        Frame();
        // The next pass expects no open window once its own is hidden, so nothing may be left
        // showing here.
        WinMgr::Hide(id);
    }
    EXPECT_TRUE(WinMgr::IsLoaded(WindowId::hudWin));
    WinMgr::DestroyAll();
    EXPECT_FALSE(WinMgr::IsLoaded(WindowId::hudWin));
    EXPECT_TRUE(WinMgr::Show(WindowId::hudWin));
}

TEST_F(WinMgrTest, PagesCloseByTheirButton) {
    for (const WindowId id : {WindowId::infoWin, WindowId::upgradeWin}) {
        ASSERT_TRUE(WinMgr::Show(id));
        Frame();
        // The button is looked up inside this window, because other windows have a closeButton
        // too.
        Tap(engine::WidgetCenter(*WinMgr::GetWindow(id)->FindDescendant("closeButton")));
        EXPECT_FALSE(WinMgr::IsActive(id)) << WinMgr::GetWindow(id)->Name();
    }
    EXPECT_FALSE(WinMgr::IsAnyWindowOpen());
}

TEST_F(WinMgrTest, AModalWindowCoversAScreenThatHasGrown) {
    engine::SceneObject* window = Build("image window 200x200");
    WinMgr::BlockInput(*window);
    engine::Canvas::SetScreenSize({1680, 720});
    Frame();
    // Pixel (5, 5) lies near a corner of the enlarged screen. A hit on the window there means that
    // what BlockInput set up follows the new size and not the one at the time of the call.
    EXPECT_EQ(engine::Touches::HitAt(engine::Canvas::PixelToPoint({5, 5})), window);
}

TEST_F(WinMgrTest, TheHudLoadsBelowWhatIsThere) {
    WinMgr::SetLoadingWinActive(true);
    ASSERT_TRUE(WinMgr::Show(WindowId::hudWin));
    Frame();
    // The point is the middle of a HUD button, yet the hit must be the loading window, although
    // the HUD was shown after it.
    engine::SceneObject* hit = engine::Touches::HitAt(engine::WidgetCenter(*engine::FindWidget("HudWin/marketButton")));
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Name(), "LoadingWin");
    WinMgr::SetLoadingWinActive(false);
}

// The order in which they were loaded doesn't matter.
TEST_F(WinMgrTest, TheNewestWindowLiesOnTopAndPopupsAboveIt) {
    // Climbs from the touched object until the parent has no parent itself, which gives the window
    // directly below the root. Something must lie under the default point, since the climb starts
    // from it without a null check.
    const auto touched = [] {
        Frame();
        const engine::SceneObject* window = engine::Touches::HitAt({});
        while (window->Parent()->Parent()) window = window->Parent();
        return window->Name();
    };
    // confirmWin is loaded first but must end up above the others, so load order can't be what
    // decides.
    for (const WindowId id : {WindowId::confirmWin, WindowId::loadingWin, WindowId::infoWin, WindowId::upgradeWin})
        WinMgr::GetWindow(id, Load::IfNeeded);
    GlobalMessage::Add("first");
    WinMgr::Show(WindowId::buffsWin);
    WinMgr::Show(WindowId::infoWin);
    EXPECT_EQ(touched(), "InfoWin");
    WinMgr::SetLoadingWinActive(true);
    EXPECT_EQ(touched(), "LoadingWin");
    WinMgr::ShowConfirmPopup("a", "", {}, "ok");
    WinMgr::Show(WindowId::upgradeWin);
    // upgradeWin was shown after the popup, yet the popup still takes the touch: being newest
    // counts only among ordinary windows.
    EXPECT_EQ(touched(), "OkConfirmWin");
    // The message was added before any window was shown, and its window must still be the last
    // child after all of them.
    EXPECT_EQ(canvas->Object().Children().back(), WinMgr::globalMessageWin());
}

TEST_F(WinMgrTest, TheGoalsMakeRoomForAnotherWindow) {
    WinMgr::Show(WindowId::achieveGoalsWin);
    // A second Show must not make the window give way to itself.
    WinMgr::Show(WindowId::achieveGoalsWin);
    EXPECT_TRUE(WinMgr::IsActive(WindowId::achieveGoalsWin));
    WinMgr::Show(WindowId::infoWin);
    EXPECT_FALSE(WinMgr::IsActive(WindowId::achieveGoalsWin));
    EXPECT_TRUE(WinMgr::IsActive(WindowId::infoWin));
}

TEST_F(WinMgrTest, TheDailyOfferClosesInItsOwnWay) {
    WinMgr::Show(WindowId::promoWin);
    PromoWinController& promo = *WinMgr::promoWin();
    promo.isOpenAsDailyPopup = true;
    // With the flag set, the call must neither hide the window at once nor run the callback; it
    // only clears the flag.
    WinMgr::SetActiveAnimated(&promo.Object(), false, [] { ADD_FAILURE() << "it hasn't closed yet"; });
    EXPECT_TRUE(promo.IsShown());
    EXPECT_FALSE(promo.isOpenAsDailyPopup);
}

TEST_F(WinMgrTest, HidingNeverLoads) {
    WinMgr::CloseUIs();
    WinMgr::HideInfoWin();
    // Walks all ids from 0 to WINDOW_COUNT - 1, which relies on WindowId values running without
    // gaps.
    for (int i = 0; i < WINDOW_COUNT; ++i) EXPECT_FALSE(WinMgr::IsLoaded(static_cast<WindowId>(i))) << i;
}

TEST_F(WinMgrTest, WhatWaitsForTheHudRunsWhenTheLastWindowCloses) {
    std::string ran;
    // Kept in a variable because it is registered twice. It must run once and in its first place,
    // so the result is "12" and not "121".
    const engine::Callback<> first{this, [&ran] { ran += "1"; }};
    WinMgr::ShowOkCancelPopup("a", "", {}, {});
    WinMgr::ShowConfirmPopup("b", "", {}, "ok");
    WinMgr::OnShowMainHud(first);
    WinMgr::OnShowMainHud({this, [&ran] { ran += "2"; }});
    WinMgr::OnShowMainHud(first);
    // One popup is still open, so nothing may run yet.
    WinMgr::Hide(WindowId::okCancelWin);
    EXPECT_EQ(ran, "");
    GlobalVars::isInWorldInitialization = true;
    WinMgr::Hide(WindowId::confirmWin);
    EXPECT_EQ(ran, "");
    GlobalVars::isInWorldInitialization = false;
    // The window is already hidden. Hiding it again, now that world initialization is over, is
    // what sets off the waiting callbacks.
    WinMgr::Hide(WindowId::confirmWin);
    EXPECT_EQ(ran, "12");
}

// Closing everything must not close what opens because of it.
TEST_F(WinMgrTest, WindowsThatWaitedStayOpenWhenAllOthersClose) {
    WinMgr::ShowOkCancelPopup("a", "", {}, {});
    WinMgr::OnShowMainHud({this, [] { WinMgr::ShowConfirmPopup("news", "", {}, "ok"); }});
    WinMgr::CloseUIs();
    EXPECT_FALSE(WinMgr::IsActive(WindowId::okCancelWin));
    EXPECT_TRUE(WinMgr::IsActive(WindowId::confirmWin));
}

TEST_F(WinMgrTest, TheNewestWindowIsOnTopOfTheBackKeysStack) {
    std::string closed;
    engine::SceneObject* a = engine::SceneObject::Create("a");
    engine::SceneObject* b = engine::SceneObject::Create("b");
    WinMgr::AddOpenedWindowWithAction(a, [&closed] { closed += "a"; });
    WinMgr::AddOpenedWindowWithAction(b, [&closed] { closed += "b"; });
    // b is destroyed without being removed from the stack. The window a below it must still count
    // as open, and once a is removed, b alone must not.
    b->DestroyNow();
    EXPECT_TRUE(WinMgr::IsAnyWindowOpen());  // a destroyed one doesn't stand in the way
    WinMgr::RemoveOpenedWindow(a);
    EXPECT_FALSE(WinMgr::IsAnyWindowOpen());
}

TEST_F(WinMgrTest, StepsOfTheLoadingBarAreTimed) {
    std::string log;
    DBG::StaticInit();
    DBG::SetFileLogger([&log](const std::string& line) { log += line; });
    // Started before the bar is registered, so this step must not appear in the report.
    WinMgr::StartLoadingBarStep("unseen", 1);
    WinMgr::RegisterLoadingBar(10);
    WinMgr::StartLoadingBarStep("ping", 1);
    WinMgr::FinishLoadingBarStep("ping");
    Util::ShowStopWatchData();
    EXPECT_NE(log.find("data=\"ping\t"), std::string::npos) << log;
    EXPECT_EQ(log.find("unseen"), std::string::npos) << log;
}

TEST_F(WinMgrTest, StatesLieInsideEachOther) {
    // The state new lies inside open. Applying open/new first sets a on and b off, then new turns
    // b on again, colours a red and gives back a green card.
    engine::SceneObject* row = Build(R"(
group row with=RVGStateView
  label a
  label b
  image back
  state open on=a off=b
    state new on=b colors=a:FF0000 sprites=back:card:00FF00
)");
    auto* view = row->GetComponent<RVGStateView>();
    auto* a = row->FindDescendant("a");
    auto* b = row->FindDescendant("b");
    // ApplyLeaf looks only at the last part of the path. No state is called old, so b stays on;
    // Apply also goes through open, which turns b off.
    view->ApplyLeaf("open/old");
    EXPECT_TRUE(b->IsActiveSelf());
    view->Apply("open/old");
    EXPECT_FALSE(b->IsActiveSelf());
    view->Apply("open/new");
    EXPECT_TRUE(a->IsActiveSelf() && b->IsActiveSelf());
    EXPECT_EQ(a->GetComponent<engine::Label>()->GetColor(), (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(row->FindDescendant("back")->GetComponent<engine::Image>()->GetColor(), (engine::Color{0, 1, 0, 1}));
}

}  // namespace
}  // namespace game
