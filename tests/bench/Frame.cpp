// The cost of an engine frame without drawing: 2,000 animated sprites in view, and 10,000 tasks that sleep.
#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Sprite.h"

namespace engine {
namespace {

void Frame(benchmark::State& state) {
    for (auto _ : state) {
        Clock::Advance(1.0 / 60);
        Scene::RunFrame();
    }
    Scene::Clear();
    Clock::Reset();
}

SpriteCollectionPtr Walkers() {
    std::vector<SpriteFrame> frames(8);
    for (SpriteFrame& frame : frames) frame.area = {-16, 0, 32, 48};
    std::vector<SpriteClip> clips{{"walk", {0, 1, 2, 3, 4, 5, 6, 7}, 10, 0, WrapMode::Loop}};
    return std::make_shared<SpriteCollection>("walkers", std::vector<TexturePtr>{}, std::move(frames),
                                              std::move(clips));
}

struct Walker : Component {
    void Update(float seconds) override {
        const float angle = static_cast<float>(Clock::Time()) + phase;
        Object().SetLocalPosition({home.x + std::cos(angle) * 20, home.y, home.y});
    }
    Vector2 home;
    float phase = 0;
};

void TwoThousandSprites(benchmark::State& state) {
    Clock::UseManualTime(0);
    SceneObject::Create("MainCamera")->AddComponent<Camera>();
    const SpriteCollectionPtr collection = Walkers();
    for (int i = 0; i < 2000; ++i) {
        SceneObject* object = SceneObject::Create("walker");
        auto* walker = object->AddComponent<Walker>();
        walker->home = {static_cast<float>(i % 50 * 12 - 300), static_cast<float>(i / 50 * 16 - 320)};
        walker->phase = static_cast<float>(i);
        auto* sprite = object->AddComponent<AnimatedSprite>();
        sprite->SetCollection(collection);
        sprite->PlayFrom("walk", i);
    }
    Frame(state);
}

struct Sleeper : Component {
    Task Sleep(double seconds) { co_await Seconds(seconds); }
};

void TenThousandSleepingTasks(benchmark::State& state) {
    Clock::UseManualTime(0);
    auto* sleeper = SceneObject::Create("sleeper")->AddComponent<Sleeper>();
    for (int i = 0; i < 10000; ++i) sleeper->StartTask(sleeper->Sleep(1e9 + i));
    Frame(state);
}

BENCHMARK(TwoThousandSprites)->Unit(benchmark::kMicrosecond);
BENCHMARK(TenThousandSleepingTasks)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine

BENCHMARK_MAIN();
