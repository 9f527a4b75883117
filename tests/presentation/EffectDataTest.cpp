/*
 * Holds the sample sound and effect configuration against the files on disk, since a wrong name
 * there raises no error by itself. One test walks the audio configuration, the other loads the
 * effects and compares the timing of their emitters. The fixture gathers what the engine reports
 * meanwhile in a list that the effect test expects to find empty. The pictures, the scene and the
 * report sink are global, so TearDown puts them back after each test.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "engine/Report.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "presentation/audio/AudioConfig.h"
#include "presentation/effects/ParticleConfig.h"
#include "support/SampleData.h"

namespace game {
namespace {

const std::string BUILT_FILES = BUILD_DIR "/data";

// The sample game's sounds and effects: a name that leads nowhere would only be missed by ear and eye.
class EffectDataTest : public testing::Test {
  protected:
    // Skipping here keeps the test body from running, but TearDown still runs, so it must cope
    // with a sink that was never set.
    void SetUp() override {
        if (!std::filesystem::exists(BUILT_FILES + "/pictures/effects.json")) GTEST_SKIP() << "the data isn't built";
        engine::SetReportSink([this](engine::Severity, const std::string& text) { reports.push_back(text); });
    }
    // The sink captures this fixture, so it has to go before the fixture does.
    void TearDown() override {
        engine::ParticleEmitter::SetPictures(nullptr);
        engine::Scene::Clear();
        engine::SetReportSink(nullptr);
    }
    // The configuration names .wav files, while the built data may hold .ogg instead: "hit.wav" is
    // found as hit.wav or hit.ogg. A name without ".wav" is kept whole, because rfind then gives
    // npos.
    static bool HasSound(const std::string& file) {
        const std::string name = BUILT_FILES + "/Audio/" + file.substr(0, file.rfind(".wav"));
        return std::filesystem::exists(name + ".wav") || std::filesystem::exists(name + ".ogg");
    }
    std::vector<std::string> reports;
};

TEST_F(EffectDataTest, EverySoundIsThere) {
    const AudioConfig config = AudioConfig::GetByXml(tests::ReadSampleData("config/audio.xml").Root());
    EXPECT_GT(config.audioClips.size(), 50u);
    for (const AudioClipConfig& clip : config.audioClips) {
        EXPECT_NE(clip.tag, TagEnum::NULL_TAG) << clip.files.front();
        for (const std::string& file : clip.files) EXPECT_TRUE(HasSound(file)) << file;
    }
    for (const AudioStreamConfig& stream : config.audioStreams) {
        EXPECT_TRUE(HasSound(stream.file)) << stream.file;
        EXPECT_EQ(stream.fadeInCurve, AudioCurve::Linear) << stream.file;
    }
}

TEST_F(EffectDataTest, EveryEffectHasItsPicturesAndLastsAsLongAsTheyDo) {
    engine::ParticleEmitter::SetPictures(engine::SpriteCollection::Load(BUILT_FILES + "/pictures", "effects"));
    const auto effects =
        ParticleConfig::GetManyByXml(tests::ReadSampleData("config/particleEffects.xml").Root().FindChildren("effect"));
    EXPECT_GT(effects.Count(), 30);
    for (const auto& [tag, effect] : effects) {
        EXPECT_NE(tag, TagEnum::NULL_TAG) << effect->variations.front().fileName;
        for (const ParticleVariationConfig& variation : effect->variations) {
            const engine::SceneObject* object = engine::ParticleEmitter::LoadEffect(
                SOURCE_DIR "/data/effects/" + variation.fileName + ".xml", variation.fileName);
            std::vector<engine::ParticleEmitter*> emitters;
            object->GetComponentsInChildren(emitters, true);
            // This has to be an ASSERT, as front() on an empty list is undefined.
            ASSERT_FALSE(emitters.empty()) << variation.fileName;
            const engine::ParticleSettings& main = emitters.front()->Settings();
            // The first emitter sets the length of the whole effect. Unless it loops, each
            // emitter's delay plus its longest life must fit: with a duration of 1, a delay of
            // 0.25 and a life of up to 0.75 just pass.
            for (const engine::ParticleEmitter* emitter : emitters)
                EXPECT_TRUE(main.loops || emitter->Settings().delay + emitter->Settings().life.to <= main.duration)
                    << variation.fileName << ": " << emitter->Name();
        }
    }
    EXPECT_THAT(reports, testing::IsEmpty());
}

}  // namespace
}  // namespace game
