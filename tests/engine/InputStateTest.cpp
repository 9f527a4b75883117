/*
 * Feeds touches, keys and text into Input and checks what each frame shows of them. The Inject
 * calls only queue events, Update moves as many into Current as one frame can show without losing
 * any or changing their order, and IsWaiting tells whether some are left. The time given to Update
 * is the only clock, so the tests choose it freely, and events between two updates are given times
 * within that span.
 */
#include "engine/InputState.h"

#include <gtest/gtest.h>

#include "engine/InputTimes.h"

namespace engine {
namespace {

// Input is one state for the whole process, so events or a quit left by one test would show up in
// the next.
class InputTest : public testing::Test {
  protected:
    void SetUp() override { Input::Reset(); }
    void TearDown() override { Input::Reset(); }
};

TEST_F(InputTest, QuickTapShowsItsBeginningAndItsEndInFramesOfTheirOwn) {
    Input::InjectTouch(0, TouchPhase::Began, {10, 20});
    Input::InjectTouch(0, TouchPhase::Ended, {12, 20});
    // Both events are queued, but only the beginning is shown. If both went into one frame, a
    // widget would never see the finger down.
    Input::Update(1);
    ASSERT_EQ(Input::Current().touches.size(), 1u);
    EXPECT_EQ(Input::Current().touches[0].phase, TouchPhase::Began);
    Input::Update(1.01);
    ASSERT_EQ(Input::Current().touches.size(), 1u);
    EXPECT_EQ(Input::Current().touches[0].phase, TouchPhase::Ended);
    // The finger is lifted 2 to the right of where it came down, and that way is reported with the
    // end of the touch.
    EXPECT_EQ(Input::Current().touches[0].delta, (Vector2{2, 0}));
    Input::Update(1.02);
    EXPECT_TRUE(Input::Current().touches.empty());
}

TEST_F(InputTest, CountsTapsByTimeAndPlace) {
    // Three updates make one tap: finger down, finger up, and an empty frame, so that the next tap
    // begins with no touch left.
    const auto tap = [](Vector2 at, double time) {
        Input::InjectTouch(0, TouchPhase::Began, at);
        Input::Update(time);
        const int count = Input::Current().touches.at(0).tapCount;
        Input::InjectTouch(0, TouchPhase::Ended, at);
        Input::Update(time + 0.01);
        Input::Update(time + 0.02);
        return count;
    };
    // The second tap is 0.2 s later and 5 away, so it counts as a double tap. The third is 300
    // away and the fourth comes 1.1 s later, and both start again at one.
    EXPECT_EQ(tap({100, 100}, 1.0), 1);
    EXPECT_EQ(tap({105, 100}, 1.2), 2);
    EXPECT_EQ(tap({400, 100}, 1.4), 1);
    EXPECT_EQ(tap({400, 100}, 2.5), 1);
}

TEST_F(InputTest, FingersMoveApartAndRestBetweenMovements) {
    Input::InjectTouch(1, TouchPhase::Began, {0, 0});
    Input::InjectTouch(2, TouchPhase::Began, {50, 0});
    Input::Update(0);
    // Two movements in one frame are joined: from 50 through 60 to 70 gives a delta of 20, not the
    // last step of 10.
    Input::InjectTouch(2, TouchPhase::Moved, {60, 0});
    Input::InjectTouch(2, TouchPhase::Moved, {70, 5});
    Input::Update(0.1);
    const auto& touches = Input::Current().touches;
    EXPECT_EQ(touches[0].phase, TouchPhase::Stationary);
    EXPECT_EQ(touches[1].phase, TouchPhase::Moved);
    EXPECT_EQ(touches[1].delta, (Vector2{20, 5}));
}

TEST_F(InputTest, ClicksWithinOneLongFrameKeepTheirTimes) {
    const auto click = [](Vector2 at) {
        Input::InjectTouch(0, TouchPhase::Began, at);
        Input::InjectTouch(0, TouchPhase::Ended, at);
    };
    Input::Update(1);
    click({10, 10});
    click({10, 10});
    std::vector<int> tapCounts;
    std::vector<double> ages;
    for (const double now : {3.0, 3.01, 3.02, 3.03}) {  // the two are 1 s apart, though shown at once
        Input::Update(now);
        tapCounts.push_back(Input::Current().touches.at(0).tapCount);
        ages.push_back(Input::TouchAge(0));
        // Two clicks are four events and take four frames, so something waits until the last of
        // them.
        EXPECT_EQ(Input::IsWaiting(), now < 3.03);
    }
    EXPECT_EQ(tapCounts, (std::vector<int>{1, 1, 1, 1}));
    // Frame 1 still shows the first click and frame 3 the second. Their times lie 1 s apart and
    // the frames 0.02 s, which leaves a difference of 0.98 s.
    EXPECT_NEAR(ages[1] - ages[3], 1 - 0.02, 1e-6);
}

TEST_F(InputTest, AMovementTakesAsLongAsTheHandTook) {
    Input::Update(1);
    Input::InjectTouch(0, TouchPhase::Began, {0, 0});
    Input::InjectTouch(0, TouchPhase::Moved, {300, 0});
    Input::Update(1.4);
    EXPECT_EQ(Input::SecondsOfMovement(), 0);
    Input::Update(1.41);
    // Two events came in the 0.4 s between the updates at 1 and 1.4, so each is given 0.2 s.
    EXPECT_NEAR(Input::SecondsOfMovement(), 0.2, 0.02) << "not the 0.01 s of the frame that shows it";
    Input::Update(1.5);
    Input::InjectTouch(0, TouchPhase::Moved, {310, 0});
    Input::Update(1.52);
    // The frame at 1.5 had no events, so this movement can only have begun after it and took 0.02
    // s.
    EXPECT_NEAR(Input::SecondsOfMovement(), 0.02, 1e-6);
}

TEST_F(InputTest, WhatIsTypedAndClickedKeepsItsOrder) {
    // Within a frame widgets hear touches first, then keys, then text. Whatever would be heard too
    // early has to wait: "ab" goes alone because a key follows it, while "c" may join the keys
    // before it.
    Input::InjectText("ab");
    Input::InjectKey({Key::Backspace});
    Input::InjectKey({static_cast<Key>('C')});
    Input::InjectText("c");
    Input::InjectTouch(0, TouchPhase::Began, {10, 10});  // on another field
    Input::InjectTouch(0, TouchPhase::Ended, {10, 10});
    Input::InjectText("d");
    Input::InjectKey({Key::Escape});
    // BackPressed only says yes or no for a frame, so two presses of Escape in the same frame
    // would count as one.
    Input::InjectKey({Key::Escape});
    std::vector<std::string> frames;
    while (Input::IsWaiting()) {
        Input::Update(static_cast<double>(frames.size()));
        std::string& shown = frames.emplace_back();  // in the order in which the widgets hear of it
        for (const Touch& touch : Input::Current().touches)
            shown += touch.phase == TouchPhase::Began ? "press " : "lift ";
        for (const KeyPress& press : Input::Current().keys)
            shown += press.key == Key::Backspace ? "back " : press.key == Key::Escape ? "escape " : "key ";
        shown += Input::Current().text;
    }
    EXPECT_EQ(frames, (std::vector<std::string>{"ab", "back key c", "press ", "lift d", "escape ", "escape "}));
}

TEST_F(InputTest, KeysAndTextLastOneFrameAndQuitStays) {
    Input::InjectKey({KeyFromName("Escape")});
    Input::InjectText("zwölf");
    Input::InjectQuit();
    Input::Update(0);
    EXPECT_TRUE(Input::Current().BackPressed());
    EXPECT_EQ(Input::Current().text, "zwölf");
    Input::Update(0.1);
    EXPECT_FALSE(Input::Current().BackPressed());
    EXPECT_TRUE(Input::Current().text.empty());
    // Unlike keys and text, the wish to quit is not cleared by the next Update.
    EXPECT_TRUE(Input::Current().quit);
    EXPECT_EQ(KeyFromName("f12"), Key::F12);
    EXPECT_EQ(KeyFromName("a"), static_cast<Key>('A'));
    EXPECT_EQ(KeyFromName("f13"), Key::None);
}

}  // namespace
}  // namespace engine
