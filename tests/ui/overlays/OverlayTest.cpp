/*
 * Drives what hangs above an entity: progress bars, icons, the panel of the selected one, arrows
 * and rising texts. The tests share a house and its overlay, made anew for each test, and use Run
 * where something fades or rises with time. Bars, icons and arrows are pooled, so several tests
 * release one and check that a second house gets the same object, now bound to that house.
 */
#include "ui/overlays/Overlay.h"

#include "engine/Camera.h"
#include "engine/ui/Widgets.h"
#include "presentation/PresentationFixture.h"
#include "presentation/display/IsoTransform.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/CommandManager.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/MovableArrows.h"
#include "ui/overlays/ProgressBarController.h"
#include "ui/overlays/SelectedInfoWinController.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Vector3;

struct OverlayTest : PresentationFixture {
    // Small steps with a frame after each let fades and timers pass through their stages instead
    // of jumping over them. The sum of tenths isn't exact: Run(0.8) takes nine steps, as the sum
    // after eight is still just below 0.8.
    static void Run(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) {
            engine::Clock::Advance(0.1);
            engine::Scene::RunFrame();
        }
    }

    // Members are set up in the order they are declared, so the house must stay above the overlay
    // that is taken from it.
    EntityController& house = Create(TagEnum::house);
    Overlay& overlay = *house.GetOverlayComponent();
};

TEST_F(OverlayTest, ABarCanBeAskedForBeforeItShows) {
    // Asking with false makes the bar but leaves it hidden, so callers can reach it before it
    // shows.
    overlay.SetProgressBarActive(false, TagEnum::progress_bar_troop);
    ASSERT_NE(overlay.progressBar(), nullptr);
    EXPECT_FALSE(overlay.progressBar()->IsActiveSelf());
    overlay.UpdateProgressBarSlider(0.25f);  // not while it is hidden
    overlay.SetProgressBarActive(true, TagEnum::progress_bar_troop);
    overlay.UpdateProgressBarSlider(0.5f);
    overlay.UpdateProgressBarText("3m");
    const auto* fill = overlay.progressBar()->FindDescendant("Foreground")->GetComponent<engine::Image>();
    EXPECT_EQ(fill->FillAmount(), 0.5f);
    EXPECT_EQ(overlay.progressBar()->FindDescendant("Label")->GetComponent<engine::Label>()->Text(), "3m");
}

TEST_F(OverlayTest, OnlyAShownBarTakesThePlaceOfAnother) {
    overlay.SetProgressBarActive(true);
    const engine::Ref<SceneObject> plain = overlay.progressBar();
    // A request for a hidden bar of another kind changes nothing while one is shown. The shown
    // request below swaps them, and the old bar is hidden rather than destroyed.
    overlay.SetProgressBarActive(false, TagEnum::progress_bar_wonder);
    EXPECT_EQ(overlay.progressBar(), plain.Get());
    EXPECT_TRUE(plain->IsActiveSelf());
    overlay.SetProgressBarActive(true, TagEnum::deploy_timer);
    EXPECT_NE(overlay.progressBar(), plain.Get());
    EXPECT_FALSE(plain->IsActiveSelf());
    EXPECT_EQ(overlay.progressBar()->LocalPosition().y, 25);

    // The first one waits in its pool for whoever wants such a bar next.
    EntityController& other = Create(TagEnum::house);
    other.GetOverlayComponent()->SetProgressBarActive(true);
    EXPECT_EQ(other.GetOverlayComponent()->progressBar(), plain.Get());
}

TEST_F(OverlayTest, AnIconStandsOnTheBarAndGoesBackToItsPool) {
    GuitarPickController* pick = Util::AttachGuitarpickToGameObject(house, GuitarPick::Icon::Gold);
    ASSERT_NE(pick, nullptr);
    pick->Object().SetActive(true);
    EXPECT_EQ(pick->Object().LocalPosition().y, 0);
    // The icon makes room for a bar by itself: it moves from 0 to 80 for the plain bar and to 60
    // for the next kind, without being attached again.
    overlay.SetProgressBarActive(true);
    EXPECT_EQ(pick->Object().LocalPosition().y, 80);
    overlay.SetProgressBarActive(true, TagEnum::progress_bar_hire);
    EXPECT_EQ(pick->Object().LocalPosition().y, 60);

    // The second icon hides the first but doesn't release it; Reset gives both back.
    GuitarPickController* better = Util::AttachGuitarpickToGameObject(house, GuitarPick::Icon::Treasure);
    better->Object().SetActive(true);
    EXPECT_FALSE(pick->Object().IsActiveSelf());
    overlay.Reset();
    // Both are free now, and nobody's.
    EXPECT_FALSE(pick->IsOf(house));
    EXPECT_FALSE(better->IsOf(house));
    EntityController& other = Create(TagEnum::house);
    // What comes back from the pool has to match the icon that is asked for, so each request gets
    // the object that showed that icon before.
    EXPECT_EQ(Util::AttachGuitarpickToGameObject(other, GuitarPick::Icon::Gold), pick);
    EXPECT_EQ(Util::AttachGuitarpickToGameObject(other, GuitarPick::Icon::Treasure), better);
    EXPECT_TRUE(pick->IsOf(other));
}

TEST_F(OverlayTest, AMoveHidesOnlyWhatWasShown) {
    GuitarPickController* pick = Util::AttachGuitarpickToGameObject(house, GuitarPick::Icon::Food);
    pick->Object().SetActive(true);
    overlay.SetProgressBarActive(false);
    // Hiding has to note what was visible, because showing again must bring back the icon but not
    // the bar that was hidden all along.
    overlay.HideForMovement();
    EXPECT_FALSE(pick->Object().IsActiveSelf());
    overlay.ShowForMovement();
    EXPECT_TRUE(pick->Object().IsActiveSelf());
    EXPECT_FALSE(overlay.progressBar()->IsActiveSelf());
}

TEST_F(OverlayTest, ThePanelStaysReadableAtTheEdgesOfTheScreen) {
    auto* camera = engine::Camera::Main();
    if (!camera) camera = SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
    // The size is half the height of the view, so the view reaches from -720 to 720 around the
    // camera.
    camera->SetOrthographicSize(720);  // two units of the world for each of the canvas
    overlay.ShowSelectedInfoWin(house);
    SceneObject& panel = overlay.GetSelectedInfoWin()->Object();
    overlay.GetSelectedInfoWin()->titleBacking->Object().SetActive(true);  // the house has no name here
    const Vector3 place = panel.LocalPosition(), anchor = overlay.GetOverlayTopAnchor()->Position();
    // Moves the camera rather than the house, so that the anchor lies this far above the middle of
    // the view. The frame lets the panel adjust, and the result is its height above that middle.
    const auto lookSoThatAnchorIs = [&](float fromMiddle) {
        camera->Object().SetPosition({anchor.x, anchor.y - fromMiddle, 0});
        engine::Scene::RunFrame();
        return panel.Position().y - camera->Object().Position().y;
    };
    lookSoThatAnchorIs(0);
    EXPECT_EQ(panel.LocalPosition(), place);
    // The panel may stand no higher than 492 here, since 492 + 68 is 560, and no lower than -292
    // in the next check, since -292 - 68 is -360.
    EXPECT_LE(lookSoThatAnchorIs(600) + 68, 720 - 160) << "below the counters";
    EXPECT_GE(lookSoThatAnchorIs(-560) - 68, -720 + 360) << "above the action bar";
    // At 2000 the anchor is far outside the view. The panel must drop its shift there, or it would
    // stick to the edge of the screen for a house that nobody sees.
    lookSoThatAnchorIs(2000);
    EXPECT_EQ(panel.LocalPosition(), place) << "it stays with its house, out of view";
}

TEST_F(OverlayTest, EveryIconHasItsTemplate) {
    // This counts on icons numbered from 0 without gaps and on Kavrel being the last; one added
    // behind it is tested only if the bound moves too.
    for (int i = 0; i <= static_cast<int>(GuitarPick::Icon::Kavrel); ++i)
        EXPECT_NE(GuitarPickController::InstantiateGuitarPick(house, static_cast<GuitarPick::Icon>(i)), nullptr) << i;
    EXPECT_EQ(GuitarPickController::InstantiateGuitarPick(house, static_cast<GuitarPick::Icon>(43)), nullptr);
}

TEST_F(OverlayTest, ATapRunsThePicksCommandForItsEntity) {
    EntityController* told = nullptr;
    const auto type = CommandManager::CommandType::SELECT_ENTITY;
    // A later command for the same type takes the place of the earlier one, which would fail the
    // test if it still ran.
    CommandManager::Instance().RegisterCommand(type, [](EntityController&) { FAIL(); });
    CommandManager::Instance().RegisterCommand(type, [&told](EntityController& entity) { told = &entity; });
    GuitarPickControllerV2* pick = Util::AttachGuitarpickV2ToGameObject(house, type, "");
    ASSERT_NE(pick, nullptr);
    engine::TouchEvents::Of(pick->Object()).RunOnClick();
    EXPECT_EQ(told, &house);
    overlay.Reset();
    EntityController& other = Create(TagEnum::house);
    EXPECT_EQ(Util::AttachGuitarpickV2ToGameObject(other, type, ""), pick);
    // The reused pick must name its new owner; if it kept the old one, the tap would still report
    // the first house.
    engine::TouchEvents::Of(pick->Object()).RunOnClick();
    EXPECT_EQ(told, &other);
}

TEST_F(OverlayTest, ArrowsComeBackWhileTheyFadeAndThenServeTheNextEntity) {
    const auto arrowOf = [](const EntityController& entity) {
        return entity.GetComponent<MovableArrows>()->GetArrow(MovableArrows::Direction::NW);
    };
    MovableArrows::ShowArrows(house);
    Run(0.5);
    const MovableArrows::MovableArrow* arrow = arrowOf(house);
    ASSERT_TRUE(arrow && arrow->GetArrow());
    // After half a second the arrow has arrived at its place, two units along x in the city's
    // axes, turned into those of the screen.
    EXPECT_EQ(arrow->GetArrow()->LocalPosition().XY(), IsoTransform::iso2Screen({2, 0, 0}).XY());
    MovableArrows::HideArrows(house);
    // A tenth of a second is short enough to catch the arrows still fading, so showing them again
    // keeps the same ones. After half a second they have left the house and are free for another.
    Run(0.1);
    MovableArrows::ShowArrows(house);
    Run(0.5);
    EXPECT_EQ(arrowOf(house), arrow);
    MovableArrows::HideArrows(house);
    Run(0.5);
    EXPECT_EQ(arrowOf(house), nullptr);
    EntityController& other = Create(TagEnum::house);
    MovableArrows::ShowArrows(other);
    EXPECT_EQ(arrowOf(other), arrow);
    // The pool is static and outlives this test, so it is emptied here.
    MovableArrows::FlushPool();
}

TEST_F(OverlayTest, BubblesRiseAndEnd) {
    BubbleText::Fire("+5", Vector3{10, 20, 0}, {1, 0, 0, 1}, 49.9f);
    BubbleText::Fire("+6", Vector3{10, 20, 0});
    ASSERT_EQ(BubbleText::controllers.size(), 2u);
    const engine::Ref<SceneObject> bubble = BubbleText::controllers[0];
    // The bubble starts 200 above the place it was fired at and at a depth of 100, whatever z was
    // given.
    EXPECT_EQ(bubble->Position(), (Vector3{10, 220, 100}));
    // The size is cut to a whole number, not rounded: 49.9 gives 49.
    EXPECT_EQ(bubble->GetComponentInChildren<engine::Label>()->FontSize(), 49);
    // The bubble is still rising after this and gone after the next run, so its life ends
    // somewhere between the two.
    Run(2.5);
    EXPECT_GT(bubble->Position().y, 280);
    Run(0.8);
    EXPECT_TRUE(BubbleText::controllers.empty());
    EXPECT_FALSE(bubble);
}

}  // namespace
}  // namespace game
