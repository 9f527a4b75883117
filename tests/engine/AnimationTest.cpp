/*
 * Plays animation clips, sprite clips and particle effects on a clock that moves only when told,
 * so the results don't depend on the speed of the machine. Animations and particles advance
 * through whole scene frames by way of Run, while sprites are mostly advanced by hand. What the
 * engine reports is gathered in a list, where a test can count it.
 */
#include "engine/Animation.h"

#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Report.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Sprite.h"

namespace engine {
namespace {

// Gives each test one object in the scene and a clock that starts at 0. The report sink holds a
// pointer to the fixture, so it must be taken away before the fixture is gone.
class AnimationTest : public testing::Test {
  protected:
    void SetUp() override {
        Clock::Reset();
        Clock::UseManualTime(0);
        SetReportSink([this](Severity, const std::string& message) { reports.push_back(message); });
        object = SceneObject::Create("thing");
    }
    void TearDown() override {
        Scene::Clear();
        SetReportSink(nullptr);
        Clock::Reset();
    }
    static void Run(double seconds) {
        // The small tolerance absorbs the rounding error of adding 0.05 again and again; without
        // it a run could get one frame too many. Run(0.6) makes 12 frames.
        for (double done = 0; done < seconds - 1e-9; done += 0.05) {
            Clock::Advance(0.05);
            Scene::RunFrame();
        }
    }
    SceneObject* object = nullptr;
    std::vector<std::string> reports;
};

TEST_F(AnimationTest, ClipsPlayBothWaysAndAMissingOneStillEnds) {
    AnimationClip clip;
    clip.name = "open";
    clip.length = 0.5f;
    // The track finds what it moves by name: "panel" is the child created below, whose x goes from
    // 0 to 100 in half a second.
    clip.tracks.push_back({"panel", AnimationClip::Property::X, {{0, 0}, {0.5f, 100}}});
    clip.markers.push_back({0.25f, "half"});
    SceneObject* panel = SceneObject::Create("panel", object);
    auto* animation = object->AddComponent<Animation>();
    animation->AddClip(std::make_shared<AnimationClip>(clip));
    std::string log;
    animation->SetOnMarker([&](const std::string& name) { log += name + " "; });
    animation->Play("open", [&] { log += "opened "; });
    Run(0.6);
    EXPECT_EQ(panel->LocalPosition().x, 100);
    // Speed -1 starts at the end and runs back to 0. The marker at 0.25 is passed again, so "half"
    // appears twice in the log.
    animation->Play(
        "open", [&] { log += "closed "; }, -1);
    Run(0.6);
    EXPECT_EQ(panel->LocalPosition().x, 0);
    // The callback must come even though there is no such clip, or whoever waits for the end would
    // wait forever. The mistake shows up as one report.
    animation->Play("no such clip", [&] { log += "missing "; });
    Run(0.05);
    EXPECT_EQ(log, "half opened half closed missing ");
    EXPECT_EQ(reports.size(), 1u);
}

// Five frames and one clip for each way of wrapping, at ten frames a second, so that advancing by
// 0.1 moves on by one frame. The number after the rate is where a section starts over: "section"
// plays 0123 once and then repeats 23.
SpriteCollectionPtr TestCollection() {
    std::vector<SpriteFrame> frames(5);
    for (int i = 0; i < 5; ++i) frames[static_cast<size_t>(i)].name = "f" + std::to_string(i);
    std::vector<SpriteClip> clips{{"loop", {0, 1, 2, 3}, 10, 0, WrapMode::Loop},
                                  {"section", {0, 1, 2, 3}, 10, 2, WrapMode::LoopSection},
                                  {"once", {0, 1, 2}, 10, 0, WrapMode::Once},
                                  {"pingpong", {0, 1, 2}, 10, 0, WrapMode::PingPong},
                                  {"still", {4}, 10, 0, WrapMode::PingPong}};
    return std::make_shared<SpriteCollection>("test", std::vector<TexturePtr>{}, frames, clips);
}

TEST_F(AnimationTest, SpritesPlayTheirClipsByWrapMode) {
    auto* sprite = object->AddComponent<AnimatedSprite>();
    sprite->SetCollection(TestCollection());
    // Ping-pong doesn't show its end frames twice, so three frames make a cycle of 2 * 3 - 2 = 4:
    // 0, 1, 2, 1. With a single frame the same sum gives 0, which is why "still" is tested as
    // well.
    const std::pair<const char*, std::string> cases[] = {{"loop", "01230123"},
                                                         {"section", "01232323"},
                                                         {"once", "01222222"},
                                                         {"pingpong", "01210121"},
                                                         {"still", "44444444"}};
    for (const auto& [clip, expected] : cases) {
        std::string shown;
        ASSERT_TRUE(sprite->Play(clip));
        for (int i = 0; i < 8; ++i) {
            // Read before advancing, so the first digit is the frame the clip starts with.
            shown += std::to_string(sprite->FrameId());
            sprite->Advance(0.1f);
        }
        EXPECT_EQ(shown, expected) << clip;
    }
    // Start positions beyond the clip are wrapped: 6 in a loop of four frames is frame 2.
    EXPECT_TRUE(sprite->PlayFrom("loop", 6));
    EXPECT_EQ(sprite->FrameId(), 2);
    EXPECT_TRUE(sprite->PlayFrom("pingpong", 3));
    EXPECT_EQ(sprite->FrameId(), 1) << "on its way back";
    EXPECT_FALSE(sprite->Play("no such clip"));

    sprite->Play("once");
    sprite->Advance(1);
    EXPECT_FALSE(sprite->IsPlaying());
    EXPECT_EQ(sprite->PreviousFrame(), -1) << "the next clip begins at its start";

    sprite->Play("loop");
    // At this size neighbouring floats are 0.125 apart, so a sixtieth of a second would be lost if
    // the time were simply added up in a float. The seven steps below make about 1.17 frames,
    // hence exactly one frame further.
    sprite->Advance(1 << 20);  // twelve days
    const int frame = sprite->FrameId();
    for (int i = 0; i < 7; ++i) sprite->Advance(1.0f / 60);
    EXPECT_EQ(sprite->FrameId(), (frame + 1) % 4);
}

TEST_F(AnimationTest, AnEffectEndsAfterItsLengthWithoutARenderer) {
    ParticleSettings settings;
    settings.duration = 0.5f;
    settings.rate = 20;
    settings.burst = 5;
    settings.life = {0.2f, 0.2f};
    auto* emitter = object->AddComponent<ParticleEmitter>(settings);
    emitter->Play();
    // The burst is there at once, before a frame has run.
    EXPECT_EQ(emitter->Count(), 5);
    Run(0.4);
    // The burst has died after 0.2 seconds, so what still lives at 0.4 comes from the steady rate.
    EXPECT_GT(emitter->Count(), 0);
    EXPECT_TRUE(emitter->IsAlive());
    Run(0.4);
    EXPECT_FALSE(emitter->IsAlive());
    // The last particle may be born at 0.5 seconds and lives for 0.2.
    EXPECT_NEAR(emitter->TotalSeconds(), 0.7, 1e-5);
}

TEST_F(AnimationTest, ALoopingEffectGoesOnWhenItIsShownAgainUnlessItWasStopped) {
    ParticleSettings settings;
    settings.loops = true;
    auto* emitter = object->AddComponent<ParticleEmitter>(settings);
    for (const bool isStopped : {false, true}) {
        emitter->Play();
        object->SetActive(false);
        // Stopped while hidden: showing the object again must not undo this. The next Play does.
        if (isStopped) emitter->Stop();
        object->SetActive(true);
        EXPECT_EQ(emitter->IsPlaying(), !isStopped);
    }
}

}  // namespace
}  // namespace engine
