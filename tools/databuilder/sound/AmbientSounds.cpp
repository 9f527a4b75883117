/*
 * Synthesizes two background sounds from many short overlapping noises and hums. Their starts,
 * pitches and positions come from Chance, which looks random but depends only on its arguments, so
 * each build gives the same sound.
 */
#include <cmath>

#include "sound/SoundEffects.h"

namespace databuilder {
namespace {

// Returns a value from 0 up to but not including 1; subtracting the floor handles negative sines
// too. Another salt gives the same voice an unrelated value for its next property.
double Chance(int i, int salt) {
    const double value = std::sin(i * 12.9898 + salt * 78.233) * 43758.5453;
    return value - std::floor(value);
}

void Crowd(Sound& s) {
    constexpr double SECONDS = 12;
    // Many low voices at once: short hums around the range of speech, none of which can be understood.
    for (int i = 0; i < 190; i++) {
        const double start = Chance(i, 1) * SECONDS, pitch = 42 + Chance(i, 2) * 17, pan = Chance(i, 3) * 1.6 - 0.8;
        Play(s, i % 3 ? Voice::Horn : Voice::Flute,
             {start, 0.08 + Chance(i, 4) * 0.16, pitch, 0.05 + Chance(i, 5) * 0.06, pan});
        if (i % 2) Hiss(s, start, 0.09, 1500, 5000, 0.03, 0.03, pan);
    }
    // Each noise lasts 3 seconds and a new one starts every 1.5, so they overlap and leave no
    // gaps.
    for (double at = 0; at < SECONDS; at += 1.5) Hiss(s, at, 3, 250, 1300, 0.14, 1.4);
}

void Fire(Sound& s) {
    constexpr double SECONDS = 6;
    for (double at = 0; at < SECONDS; at += 0.5) Hiss(s, at, 1, 90, 700, 0.35, 0.45);
    for (int i = 0; i < 46; i++)
        Hiss(s, Chance(i, 1) * SECONDS, 0.02 + Chance(i, 2) * 0.03, 900, 6000, 0.1 + Chance(i, 3) * 0.35, 0.001,
             Chance(i, 4) - 0.5);
}

}  // namespace

const std::vector<SoundEffect> AMBIENT_SOUNDS = {
    {"ambient_crowd", 12, 0.04, 0.3, Crowd, true},
    {"ambient_fire", 6, 0.05, 0, Fire, true},
};

}  // namespace databuilder
