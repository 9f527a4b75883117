#include "engine/InputState.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

class InputTest : public testing::Test {
  protected:
    void SetUp() override { Input::Reset(); }
    void TearDown() override { Input::Reset(); }
};

TEST_F(InputTest, QuickTapShowsItsBeginningAndItsEndInFramesOfTheirOwn) {
    Input::InjectTouch(0, TouchPhase::Began, {10, 20});
    Input::InjectTouch(0, TouchPhase::Ended, {12, 20});
    Input::Update(1);
    ASSERT_EQ(Input::Current().touches.size(), 1u);
    EXPECT_EQ(Input::Current().touches[0].phase, TouchPhase::Began);
    Input::Update(1.01);
    ASSERT_EQ(Input::Current().touches.size(), 1u);
    EXPECT_EQ(Input::Current().touches[0].phase, TouchPhase::Ended);
    EXPECT_EQ(Input::Current().touches[0].delta, (Vector2{2, 0}));
    Input::Update(1.02);
    EXPECT_TRUE(Input::Current().touches.empty());
}

TEST_F(InputTest, CountsTapsByTimeAndPlace) {
    const auto tap = [](Vector2 at, double time) {
        Input::InjectTouch(0, TouchPhase::Began, at);
        Input::Update(time);
        const int count = Input::Current().touches.at(0).tapCount;
        Input::InjectTouch(0, TouchPhase::Ended, at);
        Input::Update(time + 0.01);
        Input::Update(time + 0.02);
        return count;
    };
    EXPECT_EQ(tap({100, 100}, 1.0), 1);
    EXPECT_EQ(tap({105, 100}, 1.2), 2);
    EXPECT_EQ(tap({400, 100}, 1.4), 1);
    EXPECT_EQ(tap({400, 100}, 2.5), 1);
}

TEST_F(InputTest, FingersMoveApartAndRestBetweenMovements) {
    Input::InjectTouch(1, TouchPhase::Began, {0, 0});
    Input::InjectTouch(2, TouchPhase::Began, {50, 0});
    Input::Update(0);
    Input::InjectTouch(2, TouchPhase::Moved, {60, 0});
    Input::InjectTouch(2, TouchPhase::Moved, {70, 5});
    Input::Update(0.1);
    const auto& touches = Input::Current().touches;
    EXPECT_EQ(touches[0].phase, TouchPhase::Stationary);
    EXPECT_EQ(touches[1].phase, TouchPhase::Moved);
    EXPECT_EQ(touches[1].delta, (Vector2{20, 5}));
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
    EXPECT_TRUE(Input::Current().quit);
    EXPECT_EQ(KeyFromName("f12"), Key::F12);
    EXPECT_EQ(KeyFromName("a"), static_cast<Key>('A'));
    EXPECT_EQ(KeyFromName("f13"), Key::None);
}

}  // namespace
}  // namespace engine
