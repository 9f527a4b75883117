#include <cmath>

#include "sound/SoundEffects.h"

namespace databuilder {
namespace {

double Chance(int i, int salt) {
    const double value = std::sin(i * 12.9898 + salt * 78.233) * 43758.5453;
    return value - std::floor(value);
}

void Wind(Sound& s, double seconds, double volume) {
    for (double at = 0; at < seconds; at += 2.5)
        Hiss(s, at, 5, 120, 700, volume * (0.6 + 0.4 * Chance(int(at * 2), 9)), 2.4);
}

void Birds(Sound& s) {
    constexpr double SECONDS = 24;
    Wind(s, SECONDS, 0.10);
    for (int bird = 0; bird < 13; bird++) {
        const double start = SECONDS * (bird + Chance(bird, 1) * 0.8) / 13, pan = Chance(bird, 2) * 1.6 - 0.8;
        const double base = 2300 + Chance(bird % 4, 3) * 1900, volume = 0.05 + Chance(bird, 4) * 0.07;
        const int calls = 2 + int(Chance(bird, 5) * 5);
        for (int call = 0; call < calls; call++) {
            const bool up = (bird + call) % 3 != 0;
            Glide(s, start + call * (0.13 + Chance(bird, 6) * 0.1), 0.07 + Chance(call, 7) * 0.06,
                  base * (up ? 0.85 : 1.15), base * (up ? 1.2 : 0.8), volume, pan);
        }
    }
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
    for (double at = 0; at < SECONDS; at += 1.5) Hiss(s, at, 3, 250, 1300, 0.14, 1.4);
}

void Sea(Sound& s) {
    constexpr double SECONDS = 16;
    for (int wave = 0; wave < 4; wave++) {
        Hiss(s, wave * 4 + Chance(wave, 1), 5, 150, 1500, 0.5, 1.7, wave % 2 ? 0.3 : -0.3);
        Hiss(s, wave * 4 + 1.4 + Chance(wave, 1), 3.5, 1500, 6000, 0.14, 0.5, wave % 2 ? 0.3 : -0.3);
    }
    Wind(s, SECONDS, 0.08);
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
    {"ambient_birds", 24, 0.025, 0.3, Birds, true},
    {"ambient_crowd", 12, 0.04, 0.3, Crowd, true},
    {"ambient_sea", 16, 0.04, 0.1, Sea, true},
    {"ambient_fire", 6, 0.05, 0, Fire, true},
};

}  // namespace databuilder
