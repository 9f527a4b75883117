/*
 * Turns notes, drum beats, noises and glides into waves and mixes them into a Sound. Play builds a
 * tone from sines as the table of timbres says, and Chord and Run only call it for several
 * pitches. Drum, Hiss and Glide make their waves directly, and Drum uses Hiss for its stroke. The
 * waves keep phases, levels or filters between calls, so they rely on Sound::Add asking for each
 * sample once and in order.
 */
#include <algorithm>
#include <cmath>

#include "sound/Sound.h"

namespace databuilder {
namespace {

constexpr double TURN = 2 * M_PI;

// How an instrument sounds: its overtones, how fast each fades, and how the whole swells and ends.
struct Timbre {
    // Levels of the partials: the one at index i sounds at i + 1 times the frequency, so the first
    // is the tone itself and a 0 leaves one out.
    std::vector<double> overtones;
    // The attack is in seconds. Partial i fades at fade + i * fadeOfOvertones, so the higher ones
    // can die sooner.
    double attack, fade, fadeOfOvertones;  // fades per second; 0 holds the tone
    double release;
    double spread;   // detuning between two players
    double vibrato;  // in parts of the frequency
    double stretch;  // overtones above whole numbers, as of bells
};

// The voice is the index, so the rows must keep the order of the enum, and a new voice needs a row
// at its place.
const Timbre& TimbreOf(Voice voice) {
    // clang-format off
    static const Timbre TIMBRES[] = {
        /* Harp    */ {{1, 0.55, 0.30, 0.16, 0.10, 0.05, 0.03}, 0.003, 1.7, 1.1, 0.30, 0,      0,      0.0004},
        /* Bell    */ {{1, 0.0, 0.45, 0.30, 0.0, 0.16, 0.1},    0.002, 2.2, 0.9, 0.50, 0.0008, 0,      0.012},
        /* Marimba */ {{1, 0.0, 0.0, 0.32, 0.0, 0.0, 0.05},     0.002, 6.0, 5.0, 0.10, 0,      0,      0},
        /* Pad     */ {{1, 0.35, 0.22, 0.10, 0.05},             0.55,  0.0, 0.0, 0.90, 0.0035, 0,      0},
        /* Flute   */ {{1, 0.24, 0.10, 0.03},                   0.07,  0.0, 0.0, 0.14, 0,      0.0045, 0},
        /* Strings */ {{1, 0.6, 0.42, 0.30, 0.2, 0.14, 0.1, 0.06}, 0.03, 1.2, 0.5, 0.12, 0.003, 0.002, 0},
        /* Horn    */ {{1, 0.8, 0.6, 0.36, 0.22, 0.12, 0.06},   0.06,  0.3, 0.7, 0.20, 0.0015, 0.002,  0},
        /* Bass    */ {{1, 0.42, 0.12, 0.05},                   0.01,  1.6, 1.5, 0.12, 0,      0,      0},
    };
    // clang-format on
    return TIMBRES[int(voice)];
}

// The same noise in every build.
class NoiseSource {
  public:
    // The state follows from the seed alone, without clock or random device.
    explicit NoiseSource(double seed) : m_state(uint32_t(seed * 48271) * 2654435761u + 12345u) {}
    double Next() {
        m_state ^= m_state << 13;
        m_state ^= m_state >> 17;
        m_state ^= m_state << 5;
        // Maps the 32 bits to the range from -1 to 1.
        return m_state / 2147483648.0 - 1;
    }

  private:
    uint32_t m_state;
};

}  // namespace

void Play(Sound& sound, Voice voice, const Note& note) {
    const Timbre& timbre = TimbreOf(voice);
    // Pitch 69 is 440 Hz and 12 steps double it, so 60 gives about 261.6 Hz.
    const double frequency = 440 * std::pow(2, (note.pitch - 69) / 12);
    const double total = note.seconds + timbre.release;
    const int players = timbre.spread > 0 ? 2 : 1;
    for (int player = 0; player < players; player++) {
        // Two players stand equally far below and above the pitch: a spread of 0.0035 gives
        // factors of 0.9965 and 1.0035, which beat slowly against each other. A single player gets
        // exactly 1.
        const double own = frequency * (1 + (player - 0.5 * (players - 1)) * 2 * timbre.spread);
        std::vector<double> phases(timbre.overtones.size(), player * 1.3), levels = timbre.overtones, fading;
        for (size_t i = 0; i < levels.size(); i++) {
            // A factor for one sample, so that no exponential is needed in the loop below. The
            // harp's first partial, with a fade of 1.7, is down to about 0.18 after a second.
            fading.push_back(std::exp(-(timbre.fade + timbre.fadeOfOvertones * double(i)) / SAMPLE_RATE));
            // Partials near or above half the sample rate, 22050 Hz, would come back as false
            // lower tones. Stopping at 16000 leaves room for the vibrato.
            if (own * double(i + 1) * (1 + timbre.stretch * double(i * i)) > 16000) levels[i] = 0;
        }
        const double pan = std::clamp(note.pan + (players > 1 ? (player ? 0.35 : -0.35) : 0), -1.0, 1.0);
        sound.Add(note.start, total, note.volume / players, pan, [&](double time) {
            double envelope = std::min(1.0, time / timbre.attack);
            // The release comes after note.seconds, hence the longer total, and falls in a
            // straight line to zero.
            if (time > note.seconds) envelope *= std::max(0.0, 1 - (time - note.seconds) / timbre.release);
            // The vibrato swings 5.2 times a second and takes half a second to reach its full
            // depth.
            const double bend =
                timbre.vibrato > 0 ? 1 + timbre.vibrato * std::min(1.0, time / 0.5) * std::sin(time * 5.2 * TURN) : 1;
            double value = 0;
            for (size_t i = 0; i < phases.size(); i++) {
                // Levels only fall, so a partial this quiet never returns and its sine can be
                // spared.
                if (levels[i] < 1e-4) continue;
                // Adding up small steps keeps the wave unbroken while bend changes the frequency.
                // The stretch grows with the square of i: the bell's third partial lies at 3 * (1
                // + 0.012 * 4) = 3.144 times the tone.
                phases[i] += TURN * own * double(i + 1) * (1 + timbre.stretch * double(i * i)) * bend / SAMPLE_RATE;
                value += levels[i] * std::sin(phases[i]);
                levels[i] *= fading[i];
            }
            return value * envelope * 0.5;
        });
    }
}

void Chord(Sound& sound, Voice voice, std::initializer_list<double> pitches, double start, double seconds,
           double volume) {
    for (const double pitch : pitches) Play(sound, voice, {start, seconds, pitch, volume, 0});
}

void Run(Sound& sound, Voice voice, std::initializer_list<double> pitches, double step, double seconds, double volume,
         double start) {
    for (const double pitch : pitches) {
        Play(sound, voice, {start, seconds, pitch, volume, 0});
        // The step is independent of the length of a note, so longer notes ring into the next
        // ones.
        start += step;
    }
}

void Drum(Sound& sound, double start, double pitch, double seconds, double volume, double pan) {
    double phase = 0;
    sound.Add(start, seconds, volume, pan, [&](double time) {
        // Starts at 2.6 times the pitch and drops to within 4 % of it in a tenth of a second,
        // which gives the thump of a struck skin.
        phase += TURN * pitch * (1 + 1.6 * std::exp(-time * 38)) / SAMPLE_RATE;
        return std::sin(phase) * std::exp(-time * 5.5 / seconds) * std::min(1.0, time / 0.001);
    });
    Hiss(sound, start, 0.03, 300, 2600, volume * 0.35, 0.001, pan);
}

void Hiss(Sound& sound, double start, double seconds, double low, double high, double volume, double attack,
          double pan) {
    // Seeded from the call itself: the same hiss is the same in each build, while one at another
    // time usually differs.
    NoiseSource noise(start + seconds * 3 + low + 1);
    const double lowPass = 1 - std::exp(-TURN * high / SAMPLE_RATE), highPass = 1 - std::exp(-TURN * low / SAMPLE_RATE);
    double first = 0, second = 0, slow = 0;
    sound.Add(start, seconds, volume, pan, [&](double time) {
        // Two low-passes at `high` in a row, then what lies below `low` is followed in `slow` and
        // subtracted, which leaves the band between them.
        first += (noise.Next() - first) * lowPass;
        second += (first - second) * lowPass;
        slow += (second - slow) * highPass;
        // After the attack it falls to e^-5, under 1 %, by the end. The 0.01 keeps the divisor
        // above zero when the attack fills the whole time.
        const double envelope =
            time < attack ? time / attack : std::exp(-(time - attack) * 5 / std::max(0.01, seconds - attack));
        return (second - slow) * envelope * 2;
    });
}

void Glide(Sound& sound, double start, double seconds, double from, double to, double volume, double pan) {
    double phase = 0;
    sound.Add(start, seconds, volume, pan, [&](double time) {
        const double part = time / seconds;
        // Glides by equal ratios, as the ear hears pitch: from 200 to 800 it passes 400 halfway.
        // Both ends have to be above zero.
        phase += TURN * from * std::pow(to / from, part) / SAMPLE_RATE;
        // The swell starts and ends at zero and is loudest after about 31 % of the time.
        return (std::sin(phase) + 0.2 * std::sin(2 * phase)) * std::sin(M_PI * std::pow(part, 0.6));
    });
}

}  // namespace databuilder
