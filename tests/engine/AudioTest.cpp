/*
 * Plays generated tones, first without a sound device and then through SDL's dummy driver. Without
 * a device the end of a sound follows from the clock, which the fixture moves by hand. The device
 * test stands outside the fixture because it needs real time to pass.
 */
#include "engine/audio/Audio.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "engine/Clock.h"
#include "support/Reports.h"

namespace engine {
namespace {

// Builds a tone of 8000 samples a second with two bytes each, low byte first. The sizes depend on
// the length and are added by the code: two seconds make 32,000 bytes of samples.
std::vector<uint8_t> MakeWav(double seconds) {
    const auto samples = static_cast<uint32_t>(seconds * 8000);
    std::vector<uint8_t> wav{'R',  'I',  'F', 'F', 0, 0, 0,  0, 'W', 'A', 'V',  'E',  'f', 'm',
                             't',  ' ',  16,  0,   0, 0, 1,  0, 1,   0,   0x40, 0x1f, 0,   0,
                             0x80, 0x3e, 0,   0,   2, 0, 16, 0, 'd', 'a', 't',  'a'};
    for (int i = 0; i < 4; ++i) wav.push_back(static_cast<uint8_t>(samples * 2 >> (8 * i)));
    for (uint32_t i = 0; i < samples; ++i) {
        const auto value = static_cast<int16_t>(std::sin(i * 0.3) * 8000);
        wav.push_back(static_cast<uint8_t>(value & 255));
        wav.push_back(static_cast<uint8_t>(value >> 8));
    }
    // The total is known only now. This size leaves out the first eight bytes, so two seconds give
    // 44 + 32,000 - 8 = 32,036.
    const auto riff = static_cast<uint32_t>(wav.size() - 8);
    for (int i = 0; i < 4; ++i) wav[4 + i] = static_cast<uint8_t>(riff >> (8 * i));
    return wav;
}

class AudioTest : public testing::Test {
  protected:
    void SetUp() override { Clock::UseManualTime(0); }
    void TearDown() override {
        // The manual clock must not outlive the fixture, since other tests share it.
        Clock::UseMachineTime();
        Clock::Reset();
    }
};

TEST_F(AudioTest, SoundEndsAfterItsLengthWithoutADevice) {
    const AudioClipPtr clip = AudioClip::Decode(MakeWav(2), "tone");
    EXPECT_NEAR(clip->Length(), 2, 0.001);
    AudioSource source;
    source.Play();
    EXPECT_FALSE(source.IsPlaying());  // nothing to play
    source.SetClip(clip);
    source.Play();
    Clock::Advance(1);
    source.SetPitch(0.5f);  // the second half takes two seconds
    // One second of the tone is left and lasts two at half pitch: after 1.9 it still plays, and
    // 0.2 later it is over.
    Clock::Advance(1.9);
    EXPECT_TRUE(source.IsPlaying());
    Clock::Advance(0.2);
    EXPECT_FALSE(source.IsPlaying());

    source.SetPitch(1);
    source.SetLoop(true);
    source.Play();
    Clock::Advance(5);
    EXPECT_TRUE(source.IsPlaying());
    // Five seconds into a loop of two leave a position of 1.
    EXPECT_NEAR(source.Position(), 1, 0.01);
    // Taking the clip away ends even a looping sound.
    source.SetClip(nullptr);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, BrokenSoundsAreReportedAndEndAtOnce) {
    tests::Reports reports;
    std::vector<uint8_t> cut = MakeWav(1);
    // Ends inside the header, which takes up 44 bytes.
    cut.resize(30);
    AudioSource source;
    // A missing file, a cut one and a bare start of an Ogg file: playing them is allowed, ends at
    // once, and makes three errors in total.
    for (const AudioClipPtr& clip : {AudioClip::Load("/no/such.ogg"), AudioClip::Decode(cut, "cut"),
                                     AudioClip::Decode({'O', 'g', 'g', 'S'}, "stub")}) {
        source.SetClip(clip);
        source.Play();
        EXPECT_FALSE(source.IsPlaying());
    }
    EXPECT_EQ(reports.Count(Severity::Error), 3);
}

TEST(AudioDevice, PlaysThroughADeviceThatSwallowsEverything) {
    // SDL reads this when audio starts, so it has to be set before.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    ASSERT_TRUE(Audio::Start());
    const AudioClipPtr clip = AudioClip::Decode(MakeWav(0.1), "tone");
    {
        // The sources live in a block of their own so that they are gone before the audio stops.
        // There are as many as DEFAULT_SOURCES, and they play at the same time.
        AudioSource sources[Audio::DEFAULT_SOURCES];
        for (AudioSource& source : sources) {
            source.SetClip(clip);
            source.Play();
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
        sources[1].Stop();
        // Releases the samples while other sources may still be playing them; source 1 must be
        // able to start again afterwards.
        clip->ReleaseSamples();
        sources[1].SetLoop(true);  // on a busy machine each sleep may outlast the tone
        sources[1].Play();
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
        // Waits up to 20 seconds for a slow machine, but goes on as soon as the tone has ended.
        for (int i = 0; i < 2000 && sources[0].IsPlaying(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_FALSE(sources[0].IsPlaying());
        EXPECT_TRUE(sources[1].IsPlaying());
    }
    Audio::Stop();
}

}  // namespace
}  // namespace engine
