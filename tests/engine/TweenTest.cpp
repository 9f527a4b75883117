/*
 * Tests tweens on one scene object under a clock that moves by hand. Run alternates a clock step
 * with a scene frame, and that is how the tweens progress. Clock and scene are global, so each
 * test starts from time 0 and leaves an empty scene behind.
 */
#include "engine/Tween.h"

#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"

namespace engine {
namespace {

class TweenTest : public testing::Test {
  protected:
    void SetUp() override {
        Clock::Reset();
        Clock::UseManualTime(0);
        object = SceneObject::Create("thing");
    }
    void TearDown() override {
        Scene::Clear();
        Clock::Reset();
    }
    static void Run(double seconds) {
        // Steps are 0.05 s, so 0.2 s takes four frames. The 1e-9 prevents an extra frame when the
        // repeated sum ends a hair below the target.
        for (double done = 0; done < seconds - 1e-9; done += 0.05) {
            Clock::Advance(0.05);
            Scene::RunFrame();
        }
    }
    SceneObject* object = nullptr;
};

TEST_F(TweenTest, SequencesEndExactlyAndCompleteInOrder) {
    std::string log;
    Tween::Scale(object, {2, 2, 2}, 0.2f)
        .OnComplete([&] { log += "grown "; })
        .Then(Tween::Wait(object, 0.1f).OnComplete([&] { log += "waited "; }))
        .Then(Tween::Scale(object, {1, 1, 1}, 0.2f).OnComplete([&] { log += "back "; }));
    Run(0.25);
    // At 0.25 s the first 0.2 s are over and the wait of 0.1 s is still running, so the scale must
    // rest at exactly 2.
    EXPECT_EQ(object->LocalScale(), Vector3(2, 2, 2));
    Run(0.5);
    EXPECT_EQ(object->LocalScale(), Vector3(1, 1, 1));
    EXPECT_EQ(log, "grown waited back ");
    EXPECT_EQ(Tween::Count(), 0u);
}

TEST_F(TweenTest, TheNewerTweenOfAPropertyWinsAndStoppedOnesStaySilent) {
    int completed = 0;
    Tween older = Tween::Move(object, {10, 0, 0}, 1);
    older.OnComplete([&] { ++completed; });
    Run(0.2);
    Tween newer = Tween::Move(object, {0, 5, 0}, 0.2f);
    EXPECT_FALSE(older.IsPlaying());
    EXPECT_TRUE(newer.IsPlaying());
    Run(0.3);
    EXPECT_EQ(object->LocalPosition(), Vector3(0, 5, 0));
    // Two ways to end a tween early follow: StopAll for this one, destruction of the object for
    // the next. Neither may call its completion, although the last run outlasts both durations.
    Tween::Move(object, {1, 1, 1}, 0.2f).OnComplete([&] { ++completed; });
    Tween::StopAll(object);
    Tween::Move(object, {1, 1, 1}, 0.2f).OnComplete([&] { ++completed; });
    object->DestroyNow();
    Run(0.5);
    EXPECT_EQ(completed, 0);
}

TEST_F(TweenTest, LoopsAndACompletionThatStopsOthers) {
    float value = -1;
    Tween endless = Tween::Value<float>(object, "x", 0, 1, 0.1f, [&](const float& v) { value = v; });
    // Endless and back and forth: the value reaches 1 after 0.1 s and is back at 0 after 0.2 s.
    endless.With(Ease::Linear).Loop(-1, true);
    Run(0.1);
    EXPECT_NEAR(value, 1, 1e-4);
    Run(0.1);
    EXPECT_NEAR(value, 0, 1e-4);
    // The completion stops the tweens of its own object from inside the callback, so stopping must
    // work while a completion is being handled.
    Tween::Wait(object, 0.05f).OnComplete([&] { Tween::StopAll(object); });
    Run(0.15);
    EXPECT_FALSE(endless.IsPlaying());
}

}  // namespace
}  // namespace engine
