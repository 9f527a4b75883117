/*
 * Plays particle effects on a house and steps the manager by hand to see when they end, return to
 * their pool and call back. The fixture writes two tiny effect files into a folder of its own,
 * makes it an asset root and defines tags that refer to them, so nothing depends on the game's
 * data. The manager's pools, the asset roots and the effect definitions are shared beyond a single
 * test, which is why pools and roots are cleared after each.
 */
#include <unistd.h>

#include <filesystem>

#include "battle/combat/UtilCombatVisuals.h"
#include "engine/Assets.h"
#include "engine/Files.h"
#include "engine/graphics/Particles.h"
#include "presentation/TouchFixture.h"
#include "presentation/effects/Blinkers.h"
#include "presentation/effects/ParticleConfig.h"
#include "presentation/effects/ParticleEffectsMgr.h"

namespace game {
namespace {

using engine::SceneObject;

struct ParticlesTest : TouchFixture {
    EntityController& house = Place(TagEnum::house, {2.5f, 2.5f, 0});
    // The process id keeps test processes that run side by side from deleting each other's files.
    std::string folder = ::testing::TempDir() + "effects-" + std::to_string(::getpid());

    // The files and their root come first, then the tags that name them. "burst" ends by itself
    // after 0.5, while "loop" goes on until it is stopped.
    ParticlesTest() {
        const auto write = [this](const char* name, const char* emitter) {
            engine::WriteFileAtomically(folder + "/Other/particles/" + name, emitter);
        };
        write("burst.xml", R"(<effect><emitter burst="3" duration="0.5"/></effect>)");
        write("loop.xml", R"(<effect><emitter loops="true" rate="10"/></effect>)");
        engine::Assets::AddRoot(folder);
        // The two numbers bound the sizes a variation is for, the lower one included and the upper
        // one not: 2 takes "burst", 3 takes "loop".
        Define(TagEnum::buildingTap, {{"burst", 0, 3}, {"loop", 3, 10}});
        Define(TagEnum::fire, {{"loop", 0, 0}});
        // This name leads out of the effects folder, and Play is expected to give null for it.
        Define(TagEnum::ageUp, {{"../../etc/passwd", 0, 100}});
    }
    // The pools hold objects made from these files, so they are emptied before the root and the
    // folder go.
    ~ParticlesTest() override {
        ParticleEffectsMgr::FlushAllPools();
        engine::Assets::RemoveRoots();
        std::filesystem::remove_all(folder);
    }
    static void Define(TagEnum name, std::vector<ParticleVariationConfig> variations) {
        Main::gameConfig().particles.Set(name, std::make_shared<ParticleConfig>(ParticleConfig{name, variations}));
    }
    static void Step(int steps) {
        for (int i = 0; i < steps; ++i) ParticleEffectsMgr::StepTick();
    }
};

TEST_F(ParticlesTest, AnEntityShowsAnEffectOnceAndTakesItUpAgain) {
    // Held in a Ref because the object is looked at again after its effect has ended.
    const engine::Ref<SceneObject> first = ParticleEffectsMgr::Play(TagEnum::buildingTap, house);
    ASSERT_TRUE(first);
    // The house already shows this effect, so a plain Play gives null. Passing true plays a second
    // one beside it, and both are tracked.
    EXPECT_EQ(ParticleEffectsMgr::Play(TagEnum::buildingTap, house), nullptr);
    SceneObject* forced = ParticleEffectsMgr::Play(TagEnum::buildingTap, house, true);
    ASSERT_TRUE(forced);
    EXPECT_EQ(house.NumParticlesTracked(TagEnum::buildingTap), 2);
    first->SetParent(&house.Object(), false);  // it may hang on what it belongs to
    // Three ticks are too few for the 0.5 of "burst" and the fourth ends it, which fits ticks of
    // 0.125.
    Step(3);
    EXPECT_TRUE(first->IsActiveSelf());
    Step(1);
    EXPECT_FALSE(first->IsActiveSelf());
    // Once finished, the effect must have let go of the house, or it would share the fate of an
    // entity it no longer belongs to.
    EXPECT_EQ(first->Parent(), nullptr);
    EXPECT_EQ(house.NumParticlesTracked(TagEnum::buildingTap), 0);

    // Destroying one instance from outside must not spoil the pool: the next Play hands out the
    // first object again, not a new one.
    forced->DestroyNow();  // the other one stays usable
    EXPECT_EQ(ParticleEffectsMgr::Play(TagEnum::buildingTap, house), first.Get());
}

TEST_F(ParticlesTest, APictureStartsAndStopsWithAllOfItsEmitters) {
    SceneObject* blast = engine::ParticleEmitter::ReadEffect(
        R"(<effect><emitter burst="3" duration="1"/><emitter burst="2" duration="1"/></effect>)", "blast.xml", "blast");
    std::vector<engine::ParticleEmitter*> emitters;
    blast->GetComponentsInChildren(emitters, true);
    ASSERT_EQ(emitters.size(), 2u);
    blast->SetActive(true);
    // Restarting twice shows that particles don't pile up: the counts stay at 3 and 2 and don't
    // grow to 6 and 4.
    for (int times = 0; times < 2; ++times) Util::RestartPicture(*blast);
    EXPECT_EQ(emitters[0]->Count(), 3) << "those of the last time are gone";
    EXPECT_EQ(emitters[1]->Count(), 2);
    engine::ParticleEmitter::StopAll(*blast);
    EXPECT_FALSE(emitters[0]->IsPlaying() || emitters[1]->IsPlaying());
}

TEST_F(ParticlesTest, AnEffectStaysOnItsEntity) {
    house.ForcePosition({7, 3, 0});
    house.PlayParticle(TagEnum::fire);
    const auto* effect = house.display->display->GetComponentInChildren<ParticleInfo>(true);
    ASSERT_TRUE(effect);
    // Only x and y are compared, so the depth of the effect is free to differ from that of the
    // projected point.
    EXPECT_EQ(effect->Object().Position().XY(), IsoTransform::iso2Screen({7, 3, 0}).XY());

    // It blinks with a selected entity, but not with the next one that it hangs on.
    const engine::Ref<engine::SceneObject> object = &effect->Object();
    house.display->SetSelectMode(true);
    EXPECT_TRUE(object->GetComponent<Blinker2>());
    // Stopping returns the effect for reuse. The object must survive that, but without its
    // blinker, or the next entity would blink without being selected.
    house.StopParticle(TagEnum::fire);
    ASSERT_TRUE(object);
    EXPECT_FALSE(object->GetComponent<Blinker2>());
}

TEST_F(ParticlesTest, CallbacksRunAtTheEndAndMayPlayMore) {
    int ends = 0;
    // Size 1 falls in the range of "burst", and true forces the effect, so that plays on the same
    // house don't block each other.
    const auto play = [&](float duration, ParticleEffectsMgr::Action callback) {
        return ParticleEffectsMgr::Play(TagEnum::buildingTap, {}, 1, -1, &house, true, std::move(callback), duration);
    };
    play(3, [&] {
        ++ends;
        // Starts a new effect while the manager is still ending the old one, so the manager has to
        // bear its list growing during a callback.
        play(0, [&] { ++ends; });
    });
    Step(23);
    EXPECT_EQ(ends, 0);
    ParticleEffectsMgr::RequestStopUnloopedParticle(TagEnum::buildingTap, house);
    Step(1);
    EXPECT_EQ(ends, 1);
    // Drops the effect started by the callback along with its own callback, so ends stays at 1
    // through ten more ticks.
    ParticleEffectsMgr::ClearAllParticleSystems();
    Step(10);
    EXPECT_EQ(ends, 1) << "what is cleared tells nobody";
}

TEST_F(ParticlesTest, LoopsPlayUntilTheyAreStopped) {
    const engine::Ref<SceneObject> fire = ParticleEffectsMgr::Play(TagEnum::fire, house);
    Step(100);
    EXPECT_TRUE(fire->IsActiveSelf());
    // A stopped loop goes inactive at once, without waiting for a tick, and the house is free to
    // show the effect again.
    ParticleEffectsMgr::StopLoopedParticle(TagEnum::fire, house);
    EXPECT_FALSE(fire->IsActiveSelf());
    EXPECT_TRUE(ParticleEffectsMgr::Play(TagEnum::fire, house));
    ParticleEffectsMgr::ClearAllParticleSystems();
    // Clearing has to forget what the house was showing as well. Otherwise this Play would be
    // taken for a repeat and give null.
    EXPECT_TRUE(ParticleEffectsMgr::Play(TagEnum::fire, house)) << "also after another world was loaded";
}

TEST_F(ParticlesTest, WhatCantBePlayedIsLeftOut) {
    // There are three reasons for null here: no tag, a tag the fixture gives no effect, and an
    // effect whose file can't be loaded.
    for (TagEnum effect : {TagEnum::NULL_TAG, TagEnum::fireworks, TagEnum::ageUp})
        EXPECT_EQ(ParticleEffectsMgr::Play(effect, house), nullptr) << ToText(effect);
    const auto& config = *ParticleConfig::Get(TagEnum::buildingTap);
    // 10 is already past the upper bound of "loop" and -1 is below each range. Both fall back to
    // the first variation, "burst".
    for (const auto& [size, file] : {std::pair{2, "burst"}, {3, "loop"}, {10, "burst"}, {-1, "burst"}})
        EXPECT_EQ(config.GetVariation(size)->fileName, file) << size;
}

TEST_F(ParticlesTest, BurstsGrowWithTheAmount) {
    // The amount replaces the 3 particles written in the file. 40 gives none and 41 the first one,
    // and from there the number grows more slowly than the amount: ten times 1000 brings 41
    // particles instead of 16.
    for (const auto& [amount, particles] : {std::pair{40.0f, 0}, {41.0f, 1}, {1000.0f, 16}, {10000.0f, 41}}) {
        const SceneObject* effect = ParticleEffectsMgr::Play(TagEnum::buildingTap, {}, 1, amount);
        EXPECT_EQ(effect->GetComponentInChildren<engine::ParticleEmitter>()->Count(), particles) << amount;
    }
}

}  // namespace
}  // namespace game
