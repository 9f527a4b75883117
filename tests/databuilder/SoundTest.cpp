/*
 * Holds the generated effects and the first piece of music to limits for peak, loudness and
 * clicks, and checks how chord and note names are read. Both kinds of sound go through StepAtEnds,
 * which measures the click a listener would hear.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "build/Entry.h"
#include "sound/Music.h"
#include "sound/SoundEffects.h"

namespace databuilder {
namespace {

// The largest step between two neighbouring samples near the ends; where a loop meets itself, across the seam.
float StepAtEnds(const Sound& sound) {
    float step = 0;
    for (int channel = 0; channel < 2; channel++) {
        const auto& samples = sound.Channel(channel);
        // A sound that plays once starts from silence and ends in it, so its outer samples are
        // themselves the step. A loop from 0.30 back to 0.32 has a step of just 0.02. Both
        // channels need at least one sample.
        step = std::max(step, sound.Loops() ? std::abs(samples.front() - samples.back())
                                            : std::max(std::abs(samples.front()), std::abs(samples.back())));
    }
    return step;
}

TEST(SoundTest, EffectsNeitherClipNorClickNorVanish) {
    for (const auto& effect : AllSoundEffects()) {
        const Sound sound = MakeSound(effect);
        EXPECT_LT(sound.Peak(), 0.95) << effect.name;
        EXPECT_GT(sound.Peak(), 0.05) << effect.name;
        // A loop may have a larger step, since neighbouring samples of a sounding wave differ
        // anyway.
        EXPECT_LT(StepAtEnds(sound), sound.Loops() ? 0.05 : 0.002) << effect.name;
        EXPECT_NEAR(sound.Loudness() / effect.loudness, 1, 0.3) << effect.name;
    }
}

TEST(SoundTest, ReadsChordsAndNotes) {
    EXPECT_EQ(ParseChord("C"), (std::vector<double>{48, 52, 55}));
    // Semitones above the root: 46 plus 0, 3, 7 and 10. Unknown roots and endings give an empty
    // chord.
    EXPECT_EQ(ParseChord("Bbm7"), (std::vector<double>{46, 49, 53, 56}));
    EXPECT_TRUE(ParseChord("H").empty());
    EXPECT_TRUE(ParseChord("Cx").empty());
    EXPECT_EQ(ParseNote("A4"), 69);
    // An octave is 12 steps: A4 is 69, so A5 is 81 and Bb5 is 82. A note without an octave is
    // refused with a negative number.
    EXPECT_EQ(ParseNote("Bb5"), 82);
    EXPECT_LT(ParseNote("A"), 0);
}

TEST(SoundTest, MusicRepeatsWithoutASeam) {
    Problems problems;
    const auto pieces = ReadEntries(std::string(SOURCE_DIR) + "/data/sound/music.xml", problems);
    ASSERT_FALSE(pieces.empty());
    const Sound music = PlayPiece(pieces[0]);
    // Asked after playing, because entries also report problems when their values are read.
    EXPECT_FALSE(problems.Any());
    EXPECT_LT(music.Peak(), 0.95);
    EXPECT_LT(StepAtEnds(music), 0.05);
}

}  // namespace
}  // namespace databuilder
