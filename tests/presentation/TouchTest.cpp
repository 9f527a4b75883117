/*
 * Plays taps, drags, pinches and wheel turns against a small city and checks what is selected,
 * moved, zoomed or left alone. Touches go in one per frame through the fixture's helpers, or
 * several at once before a long frame to act like a slow device. Results are read from the
 * arbitrator's selection, the camera and the finger observers. Selection and camera carry over
 * from step to step within a test, so the order of its steps matters.
 */
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/PresentationSettings.h"
#include "engine/ui/WorldWidgets.h"
#include "presentation/TouchFixture.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/camera/CameraShake.h"
#include "presentation/input/InputFilter.h"
#include "presentation/input/InputHandlerHelper.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrState.h"

namespace game {
namespace {

using engine::TouchPhase;
using engine::Vector2;
using engine::Vector3;

struct TouchTest : TouchFixture {};

TEST_F(TouchTest, ATapSelectsAndADragMovesWhatIsSelected) {
    EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    // The house has to be selected first, since a drag that starts on nothing selected moves the
    // camera.
    Tap(Pixel({2.5f, 2.5f, 0}));
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house);
    const Vector2 before = CameraHelper::Position();

    // The finger lifts at -1.4, 3.3 and the house settles on -1.5, 3.5.
    Drag(Pixel({2.5f, 2.5f, 0}), Pixel({-1.4f, 3.3f, 0}));
    EXPECT_EQ(house.isobody->position(), Vector3(-1.5f, 3.5f, 0)) << "on the grid";
    EXPECT_EQ(CameraHelper::Position(), before);
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), nullptr) << "a good place ends the selection";
    // The move must fill the new cells and also free the old ones, or nothing could be built there
    // again.
    EXPECT_EQ(World::GetBuildingAt(World::GameXToWorldPosX(-1), World::GameYToWorldPosY(3)), &house);
    EXPECT_EQ(World::GetBuildingAt(World::GameXToWorldPosX(2), World::GameYToWorldPosY(2)), nullptr);

    Drag(Pixel({5, -2, 0}), Pixel({3, -2, 0}));
    EXPECT_NE(CameraHelper::Position(), before) << "elsewhere a drag moves the camera";
}

TEST_F(TouchTest, AnInvalidPlaceSendsTheBuildingBack) {
    EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    Place(TagEnum::market, {-1.5f, 2.5f, 0});
    Tap(Pixel({2.5f, 2.5f, 0}));
    // The centres end up 1 apart in x while both buildings are 2 wide, so they overlap and the
    // place is invalid.
    Drag(Pixel({2.5f, 2.5f, 0}), Pixel({-0.5f, 2.5f, 0}));
    EXPECT_EQ(house.isobody->position(), Vector3(-0.5f, 2.5f, 0)) << "it stays until the selection ends";
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house);
    // A tap on empty ground ends the selection, and that is the moment the house returns to where
    // it came from.
    Tap(Pixel({2.5f, -3, 0}));
    EXPECT_EQ(house.isobody->position(), Vector3(2.5f, 2.5f, 0));
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), nullptr);
}

TEST_F(TouchTest, LocksKeepTheSelection) {
    EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    EntityController& market = Place(TagEnum::market, {-2.5f, 2.5f, 0});
    // While the lock holds, a tap on the market changes nothing.
    GameInputArbitrator::LockSelection(house);
    Tap(Pixel({-2.5f, 2.5f, 0}));
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house);
    GameInputArbitrator::UnlockSelection(false);
    // The lock is gone but the house is still selected, so it is dropped by hand before the market
    // is tapped.
    GameInputArbitrator::DoUnselect(false);
    Tap(Pixel({-2.5f, 2.5f, 0}));
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &market);
    // This lock also outlasts an opening window. A drop on a good place, which ends a normal
    // selection, keeps it too.
    GameInputArbitrator::FTUELockSelection(house);
    GameInputArbitrator::OnOpenWindow();
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house);
    Drag(Pixel({2.5f, 2.5f, 0}), Pixel({3.5f, 5.5f, 0}));
    EXPECT_EQ(house.isobody->position(), Vector3(3.5f, 5.5f, 0)) << "it can still be moved";
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house);
}

TEST_F(TouchTest, TheBestOfSeveralIsPicked) {
    EntityController& house = Place(TagEnum::house, {2, 2, 0});
    EntityController& market = Place(TagEnum::market, {3, 2, 0});
    // The point is 0.4 from the centre of the house and 0.6 from that of the market, and lies
    // inside both.
    const Vector2 overlap = Pixel({2.4f, 2, 0});
    const auto pick = [&](EntityController* selected) { return InputHandlerHelper::pickObject(overlap, selected); };
    EXPECT_EQ(pick(nullptr), &house) << "the touch is deeper inside";
    EXPECT_EQ(pick(&house), &market) << "not again what is selected";
    // Speed outweighs depth: the market wins although the touch is nearer to its edge.
    market.isobody->speed = 1;
    EXPECT_EQ(pick(nullptr), &market) << "what moves is harder to touch";
    // The deer's centre is also 0.4 away, but it is half as wide. The market stands still again,
    // so size decides alone.
    EntityController& deer = Place(TagEnum::deer, {2.8f, 2, 0});
    market.isobody->speed = 0;
    EXPECT_EQ(pick(nullptr), &deer) << "and so is what is small";
    // Once inactive and hidden, the deer no longer competes and the house wins as at first.
    deer.Object().SetActive(false);
    deer.display->Hide();
    EXPECT_EQ(pick(nullptr), &house);
    EXPECT_EQ(InputHandlerHelper::pickObject(Pixel({8, 8, 0}), nullptr), nullptr);
}

TEST_F(TouchTest, ATouchThatBeginsOnTheHudIsNoneOfTheCity) {
    // The panel covers the middle of the screen: pixel 640, 360 hits it and 100, 100 doesn't.
    engine::Templates::BuildFromText("image panel 200x200 touch", "test", &canvas->Object());
    Frame();
    int placed = 0;
    FingerObserver::FingerPlaced.Add(FingerEventHandler([&placed](game::Finger&) { ++placed; }));
    Finger(TouchPhase::Began, {640, 360});
    Finger(TouchPhase::Began, {100, 100}, 2);
    EXPECT_EQ(placed, 0) << "nor any other until all are up";
    // Both fingers must be up before a new gesture can belong to the city. Then the order is
    // reversed: the first finger touches the city and the second the panel, and both count.
    Finger(TouchPhase::Ended, {640, 360});
    Finger(TouchPhase::Ended, {100, 100}, 2);
    Frame();
    Finger(TouchPhase::Began, {100, 100});
    Finger(TouchPhase::Began, {640, 360}, 2);
    EXPECT_EQ(placed, 2) << "a second finger may be anywhere";
}

TEST_F(TouchTest, EveryQuickClickCountsHoweverLongTheFrames) {
    const EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    const EntityController& market = Place(TagEnum::market, {-2.5f, 2.5f, 0});
    engine::SceneObject* hud =
        engine::Templates::BuildFromText("image panel left=0 bottom=0 200x100 touch", "test", &canvas->Object());
    Frame();
    int clicks = 0;
    engine::TouchEvents::Of(*hud).AddOnClick({hud, [&clicks](engine::SceneObject*) { ++clicks; }});
    std::vector<const EntityController*> selected;
    // Four clicks, by turns on the panel and on a building, are queued before any frame runs. None
    // may be lost or merged with its neighbour.
    for (const Vector2 pixel : {Vector2{50, 50}, Pixel({2.5f, 2.5f, 0}), Vector2{50, 50}, Pixel({-2.5f, 2.5f, 0})}) {
        engine::Input::InjectTouch(0, TouchPhase::Began, pixel);
        engine::Input::InjectTouch(0, TouchPhase::Ended, pixel);
    }
    // Eight frames leave two for each click. A selection is noted when it changes, so the list
    // shows the order and not the duration.
    for (int i = 0; i < 8; ++i) {
        Frame(0.4);
        const EntityController* now = GameInputArbitrator::SelectedObject();
        if (now && (selected.empty() || selected.back() != now)) selected.push_back(now);
    }
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(selected, (std::vector<const EntityController*>{&house, &market}));
}

TEST_F(TouchTest, ADragWithinOneLongFrameIsNoTap) {
    Place(TagEnum::house, {2.5f, 2.5f, 0});
    const Vector2 before = CameraHelper::Position(), to = Pixel({2.5f, 2.5f, 0});
    // The finger starts 100 pixels beside the house and ends on it. Judged by its last position
    // alone, it would look like a tap on the house.
    engine::Input::InjectTouch(0, TouchPhase::Began, to - Vector2{100, 0});
    engine::Input::InjectTouch(0, TouchPhase::Moved, to);
    engine::Input::InjectTouch(0, TouchPhase::Ended, to);
    engine::Input::InjectTouch(0, TouchPhase::Began, {100, 100});
    engine::Input::InjectTouch(0, TouchPhase::Ended, {100, 100});
    int lifted = 0;
    // The observer is added after the touches are injected and still hears them, because they wait
    // for the next frame.
    FingerObserver::FingerLifted.Add(FingerEventHandler([&lifted](game::Finger&) { ++lifted; }));
    Frame(0.4);
    Frame(0.4);
    EXPECT_NE(CameraHelper::Position(), before) << "it moves the camera";
    Frame(0.4);
    Frame(0.4);
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), nullptr);
    EXPECT_EQ(lifted, 2) << "the next click is one of its own";
}

TEST_F(TouchTest, ASwipeThrowsTheMapAsFarWhateverTheFrames) {
    const auto throwMap = [](double frame) {
        // Each throw starts from the origin, so the limits of the map affect them alike.
        CameraHelper::Pan(engine::Vector3(-CameraHelper::Position()));
        constexpr double SWIPE = 0.2;
        // The swipe takes 0.2 s at any frame rate: 12 moves at 60 frames a second, 4 at 0.05 s and
        // a single one at 0.2 s.
        const int moves = static_cast<int>(std::lround(SWIPE / frame));
        Frame(frame);
        engine::Input::InjectTouch(0, TouchPhase::Began, {700, 300});
        Frame(frame);
        for (int i = 1; i <= moves; ++i) {
            engine::Input::InjectTouch(0, TouchPhase::Moved, {700 - 200 * static_cast<float>(i) / moves, 300});
            Frame(frame);
        }
        // Read before the finger lifts, so the result is the distance of the throw without the
        // drag itself.
        const float lifted = CameraHelper::Position().x;
        engine::Input::InjectTouch(0, TouchPhase::Ended, {500, 300});
        for (double time = 0; time < 2; time += frame) Frame(frame);
        return CameraHelper::Position().x - lifted;
    };
    // The throw at 60 frames a second is the measure. The slower ones may differ from it by a
    // tenth.
    const float usual = throwMap(1.0 / 60);
    EXPECT_GT(usual, 50);
    for (const double frame : {0.05, 0.2}) EXPECT_NEAR(throwMap(frame), usual, usual * 0.1f) << frame;
}

TEST_F(TouchTest, TwoTapsOnABuildingAreADoubleTapByTheirOwnTimes) {
    const EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    const auto secondsBetweenTaps = [&](double frame) {
        // Ends the selection of an earlier round, so that the first tap really selects.
        Tap(Pixel({2.5f, -3, 0}));
        double times[2];
        // Both taps are queued before a frame runs and so fall into the same one.
        for (int tap = 0; tap < 2; ++tap)
            for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended})
                engine::Input::InjectTouch(0, phase, Pixel({2.5f, 2.5f, 0}));
        // Two frames are run for each tap, and its time is read before the next tap replaces it.
        for (double& time : times) {
            Frame(frame);
            Frame(frame);
            EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house);
            time = GameInputArbitrator::State().m_lastSelectedTime;
        }
        return times[1] - times[0];
    };
    // Two taps within a frame of 0.4 s count as half of it apart, 0.2 s. That is the gap a double
    // tap has to be judged by.
    EXPECT_NEAR(secondsBetweenTaps(0.4), 0.2, 0.01) << "both within one frame, shown 0.8 s apart";
}

TEST_F(TouchTest, APinchZoomsAboutTheFingersAndSpringsBack) {
    // The reach is half the distance between the fingers. The first finger is just injected and
    // the second one runs the frame, so both move at once.
    const auto pinch = [](float from, float to) {
        const Vector2 center{800, 300};
        for (const auto& [phase, reach] :
             {std::pair{TouchPhase::Began, from}, std::pair{TouchPhase::Moved, to}, std::pair{TouchPhase::Moved, to}}) {
            engine::Input::InjectTouch(1, phase, center - Vector2{reach, 0});
            Finger(phase, center + Vector2{reach, 0}, 2);
        }
    };
    CameraHelper::OrthographicSize(600);
    // The world point under the middle of the fingers is kept, to show that the zoom holds it in
    // place.
    const Vector3 under = engine::Camera::Main()->ScreenToWorld({800, 300});
    pinch(100, 120);
    // From 100 to 120 the reach grows by a fifth, which takes a fifth off the size: 600 becomes
    // 480, not the 500 of a plain division.
    EXPECT_NEAR(CameraHelper::OrthographicSize(), 480, 0.1f);
    EXPECT_LT(Vector3::Distance(engine::Camera::Main()->ScreenToWorld({800, 300}), under), 0.5f);
    // Both fingers lift where they ended, 120 to each side of 800, so that no pinch is left to
    // hold the zoom during the next checks.
    engine::Input::InjectTouch(1, TouchPhase::Ended, {680, 300});
    Finger(TouchPhase::Ended, {920, 300}, 2);

    // The hard limit holds at once. The soft one is reached over the following frames, here within
    // half a second.
    CameraHelper::OrthographicSize(100);
    EXPECT_EQ(CameraHelper::OrthographicSize(), 300) << "the hard limit";
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_NEAR(CameraHelper::OrthographicSize(), 360, 15) << "the soft one";
    CameraHelper::OrthographicSize(1e6f);
    EXPECT_EQ(CameraHelper::OrthographicSize(), GlobalVars::CAMERA_HARD_FAR_ZOOM);
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_NEAR(CameraHelper::OrthographicSize(), GlobalVars::CAMERA_SOFT_FAR_ZOOM, 15);

    // The starting distance is zero, so growth relative to it can't be computed. One bad value
    // would stay in the camera's position or size.
    pinch(0, 50);  // from one spot: no number
    EXPECT_TRUE(std::isfinite(CameraHelper::Position().x) && std::isfinite(CameraHelper::OrthographicSize()));
}

TEST_F(TouchTest, TheLastFingerOfAPinchSelectsNothing) {
    const EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    for (const float spread : {5.0f, 80.0f}) {  // less and more than what counts as a drag
        const Vector2 resting = Pixel({2.5f, 2.5f, 0}), moving = resting + Vector2{300, 0};
        Finger(TouchPhase::Began, resting);
        Finger(TouchPhase::Began, moving, 2);
        // Just the second finger moves and it lifts first. The resting one then ends where it
        // began, which alone would look like a tap.
        Finger(TouchPhase::Moved, moving + Vector2{spread, 0}, 2);
        Finger(TouchPhase::Ended, moving + Vector2{spread, 0}, 2);
        Finger(TouchPhase::Ended, resting);
        EXPECT_EQ(GameInputArbitrator::SelectedObject(), nullptr) << spread;
    }
    Tap(Pixel({2.5f, 2.5f, 0}));
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house) << "the next tap counts";
}

TEST_F(TouchTest, TheViewStaysOnTheMap) {
    // The limits hold for the edges of the view and not for its centre, so what is visible never
    // leaves the map.
    CameraHelper::Pan({1e6f, -1e6f, 0});
    EXPECT_NEAR(engine::Camera::Main()->View().XMax(), GlobalVars::CAMERA_MAX_PAN_X, 0.5f);
    EXPECT_NEAR(engine::Camera::Main()->View().y, -GlobalVars::CAMERA_MAX_PAN_Y, 0.5f);
    CameraHelper::OrthographicSize(600);
    // Two steps of the wheel take 20 percent off together: 600 becomes 480. Applied one after the
    // other they would give 486.
    engine::Input::InjectWheel(2);
    // No time passes in this frame, so nothing but the wheel changes the size.
    Frame(0);
    EXPECT_NEAR(CameraHelper::OrthographicSize(), 480, 0.1f);
}

TEST_F(TouchTest, BetweenBarsATapStillFindsItsBuilding) {
    const EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    auto* shape = engine::Camera::Main()->Object().AddComponent<CameraRatioControl>();
    // At most 3:2 on a window 720 high leaves a picture 1080 wide, with a bar of 100 pixels on
    // each side.
    shape->TargetMaxAspect = {3, 2};
    Frame();
    EXPECT_NEAR(engine::Camera::Main()->Aspect(), 1.5f, 1e-5f);
    EXPECT_NEAR(CameraRatioControl::CurrentWindowSize.x, 1080, 0.01f);
    // A window of 1250 x 1000 is too narrow instead. The view takes 15/16 of its height, 937.5,
    // which makes it 4:3 with bars above and below.
    EXPECT_NEAR(shape->FitView({1250, 1000}).height, 15.0f / 16, 1e-5f);
    // The pixel is computed after the bars appear, so the way to the screen and the way back must
    // both allow for them.
    Tap(Pixel({2.5f, 2.5f, 0}));
    EXPECT_EQ(GameInputArbitrator::SelectedObject(), &house);
}

TEST_F(TouchTest, SwipesAreHeardOnceWhateverIsLocked) {
    const auto listeners = [] { return GestureObserver::Swiped.Count(); };
    // With the camera locked, enabling input must not start listening for swipes.
    GameInputArbitrator::LockCamera();
    GameInputArbitrator::EnableInput();
    EXPECT_EQ(listeners(), 0u);
    GameInputArbitrator::UnlockCamera();
    GameInputArbitrator::EnableInput();
    // Exactly one listener may remain after unlocking and enabling. A second one would handle each
    // swipe twice.
    EXPECT_EQ(listeners(), 1u);
    GameInputArbitrator::DisableInput();
    // Unlocking the camera doesn't turn listening on again while input is disabled.
    GameInputArbitrator::UnlockCamera();
    EXPECT_EQ(listeners(), 0u);
}

TEST_F(TouchTest, AHeldFingerStopsRepeatingOverAPick) {
    engine::SceneObject* overlay = engine::SceneObject::Create("overlay");
    // The pick lies in the world and not on the canvas, so it doesn't keep fingers from the city
    // as a HUD panel does.
    overlay->AddComponent<engine::WorldWidgets>();
    engine::Templates::BuildFromText("image pick 100x100 touch", "test", overlay);
    Main::SetCurrentPlayState(GamePlayState::Attack_Single_Player);
    Finger(TouchPhase::Began, {100, 100});
    // Together with the first frame the finger is held for 0.75 s, enough for the repeat to begin.
    for (int i = 0; i < 14; ++i) Frame();
    EXPECT_TRUE(GameInputArbitrator::State().m_enableRepeatHoldTap);
    // The finger lifts over the pick in the middle of the screen, and the repeat has to stop there
    // as well.
    Finger(TouchPhase::Ended, {640, 360});
    EXPECT_FALSE(GameInputArbitrator::State().m_enableRepeatHoldTap);

    // Makes sure that the pick is really hit, or the drag below would prove nothing.
    EXPECT_TRUE(engine::Touches::HitAt({0, 0}));
    Main::SetCurrentPlayState(GamePlayState::Home);
    const Vector2 before = CameraHelper::Position();
    Drag({640, 360}, {700, 360});
    EXPECT_NE(CameraHelper::Position(), before) << "a drag that begins on it moves the camera";
}

TEST_F(TouchTest, AGuidedStepLeavesItsWidgetAndWhatIsAllowedOnTop) {
    engine::SceneObject* window = engine::Templates::BuildFromText(
        "group window 400x400\n  image Target 200x200 touch\n  image cover 200x200 touch\n  image top 100x100 touch",
        "test", &canvas->Object());
    Frame();
    // Takes the real hits at the centre, lets the filter cut them down and gives the name of the
    // frontmost left, or an empty text if none is.
    const auto touched = [](std::string_view name) {
        auto hits = engine::Touches::HitsAt({0, 0});
        InputFilter::RestrictTo([&](const engine::SceneObject& object) { return object.Name() == name; }, hits);
        return hits.empty() ? std::string() : hits.front().object->Name();
    };
    const auto area = [&](int child) { return window->Child(child)->GetComponent<engine::TouchArea>(); };
    // The widget of the step is reached even though two others cover it.
    EXPECT_EQ(touched("Target"), "Target");
    EXPECT_EQ(touched("other"), "");
    // An allowed widget counts when it is the topmost hit, as the third child is here. The first
    // child, allowed below, stays out of reach under the others.
    InputFilter::Whitelist(area(2));
    EXPECT_EQ(touched("other"), "top");
    InputFilter::Clear();
    InputFilter::Whitelist(area(0));
    EXPECT_EQ(touched("other"), "") << "what is allowed lies below others";
    // The list is static and would otherwise still hold an area of this window.
    InputFilter::Clear();
}

TEST_F(TouchTest, AWindowCoversTheCityAlsoWhileAGuidedStepTakesItsTouches) {
    engine::Templates::BuildFromText("image window 400x400 touch", "test", &canvas->Object());
    // With no hits left, the window can't hold back the drag by being touched. What counts is
    // whether the window manager says that one is open.
    engine::Touches::SetHitFilter([](std::vector<engine::Touches::Hit>& hits) { hits.clear(); });
    Frame();
    const Vector2 before = CameraHelper::Position();
    WinMgr::State().isAttackHistoryShown = true;
    Drag({640, 360}, {700, 360});
    EXPECT_EQ(CameraHelper::Position(), before);
    // The image is still there and the filter still set. Just the manager's state has changed, and
    // the same drag now moves the camera.
    WinMgr::ResetState();
    Drag({640, 360}, {700, 360});
    EXPECT_NE(CameraHelper::Position(), before) << "no window is open";
}

}  // namespace
}  // namespace game
