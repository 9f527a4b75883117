/*
 * Holds stereo sound as two equally long rows of samples, mixes waves into them and brings the
 * result to its final level. Add sums any number of voices into the buffer, Room then lays an echo
 * over the whole mix, and Finish sets the level and limits it. The order matters: Room changes the
 * level that Finish measures, and whatever is added after Finish is neither scaled nor limited. A
 * sound that loops wraps around wherever another one stops or fades.
 */
#include "sound/Sound.h"

#include <algorithm>
#include <cmath>

namespace databuilder {

// The length is cut to whole samples and set for both channels here; the other methods index both
// by the length of the first.
Sound::Sound(double seconds, bool loops) : m_loops(loops) {
    for (auto& channel : m_samples) channel.assign(size_t(seconds * SAMPLE_RATE), 0.0f);
}

// Calls wave once for each sample, in order and with time counted from 0, so a wave may carry its
// phase or filter state from one call to the next.
void Sound::Add(double start, double seconds, double volume, double pan, const std::function<double(double)>& wave) {
    const size_t first = size_t(std::max(0.0, start) * SAMPLE_RATE), count = size_t(seconds * SAMPLE_RATE);
    // The squares of both sides add up to that of the volume, so a voice keeps its power wherever
    // it stands: at pan 0 each side gets 0.707 of it. Outside -1 to 1 a root would be of a
    // negative number.
    const double left = volume * std::sqrt((1 - pan) / 2), right = volume * std::sqrt((1 + pan) / 2);
    // The last 4 ms sink to zero, or the last quarter of a voice shorter than 16 ms.
    const double fade = std::min(0.004, seconds / 4);  // no voice ends with a click
    for (size_t i = 0; i < count; i++) {
        size_t at = first + i;
        if (at >= Length()) {
            if (!m_loops) break;
            // In a loop of 2 s, a voice of 1 s from 1.5 starts at sample 66150 of 88200: half of
            // it fits, the other 22050 samples land at the beginning. A voice longer than the loop
            // goes round more than once.
            at %= Length();
        }
        const double time = double(i) / SAMPLE_RATE;
        const double value = wave(time) * std::min(1.0, (seconds - time) / fade);
        m_samples[0][at] += float(value * left);
        m_samples[1][at] += float(value * right);
    }
}

void Sound::Room(double size) {
    constexpr int COMBS[] = {1557, 1617, 1491, 1422, 1277, 1356}, PASSES[] = {225, 556};
    for (int channel = 0; channel < 2; channel++) {
        auto& samples = m_samples[channel];
        std::vector<float> wet(samples.size());
        std::vector<std::vector<float>> combs, passes;
        // The right channel's delays are 23 samples longer, so the two echoes differ and the room
        // sounds wide.
        for (const int length : COMBS) combs.emplace_back(length + channel * 23, 0.0f);
        for (const int length : PASSES) passes.emplace_back(length + channel * 23, 0.0f);
        std::vector<float> damped(combs.size());
        // From 0.70 to 0.92 for sizes from 0 to 1. It has to stay below 1, or the echo would grow
        // instead of dying away.
        const float feedback = float(0.70 + 0.22 * size);
        // A loop follows itself, so the echo of its end has to sound at its beginning. The second round adds it.
        for (int round = 0; round < (m_loops ? 2 : 1); round++)
            for (size_t i = 0; i < samples.size(); i++) {
                float sum = 0;
                for (size_t c = 0; c < combs.size(); c++) {
                    // The cell holds what was stored one delay ago, 1557 samples or about 35 ms in
                    // the first comb. Counting on across rounds keeps the ring in step when the
                    // second one begins.
                    float& cell = combs[c][(i + size_t(round) * samples.size()) % combs[c].size()];
                    // A simple low-pass: high tones lose more on each trip through the comb, as
                    // they do between real walls.
                    damped[c] = cell * 0.65f + damped[c] * 0.35f;
                    sum += cell;
                    cell = samples[i] * 0.12f + damped[c] * feedback;
                }
                // Two short delays in a row blur the separate repeats of the combs into a denser
                // echo.
                for (auto& pass : passes) {
                    float& cell = pass[(i + size_t(round) * samples.size()) % pass.size()];
                    const float out = cell - sum * 0.5f;
                    cell = sum + cell * 0.5f;
                    sum = out;
                }
                // Set rather than added, so the second round replaces the first, which began in
                // silence.
                wet[i] = sum;
            }
        for (size_t i = 0; i < samples.size(); i++) samples[i] += wet[i] * float(0.25 + 0.55 * size);
    }
}

double Sound::Peak() const {
    float peak = 0;
    for (const auto& channel : m_samples)
        for (const float sample : channel) peak = std::max(peak, std::abs(sample));
    return peak;
}

double Sound::Loudness() const {
    std::vector<double> parts;
    constexpr size_t PART = SAMPLE_RATE / 10;
    // The last part may be shorter than a tenth of a second. It is divided by its own length and
    // then counts as much as a full one.
    for (size_t from = 0; from < Length(); from += PART) {
        double sum = 0;
        const size_t to = std::min(Length(), from + PART);
        for (size_t i = from; i < to; i++)
            sum += (m_samples[0][i] * m_samples[0][i] + m_samples[1][i] * m_samples[1][i]) / 2;
        parts.push_back(sum / double(to - from));
    }
    std::sort(parts.rbegin(), parts.rend());
    // Rounds up, so 5 parts leave 3 and a single part stays. Leaving out the quieter half keeps
    // pauses and long tails from making a sound seem softer than it is.
    parts.resize((parts.size() + 1) / 2);
    double sum = 0;
    for (const double part : parts) sum += part;
    return std::sqrt(sum / double(parts.size()));
}

void Sound::Finish(double loudness) {
    const double now = Loudness();
    // Silence has no level to scale from and keeps a gain of 1.
    const float gain = float(now > 0 ? loudness / now : 1);
    for (auto& channel : m_samples)
        for (float& sample : channel) {
            sample *= gain;
            // Quiet parts stay as they are, peaks bend towards the limit.
            const float size = std::abs(sample);
            // The curve leaves 0.6 with slope 1, so there is no kink, and levels off at 0.94: a
            // sample of 1.0 becomes about 0.88.
            if (size > 0.6f) sample = std::copysign(0.6f + 0.34f * std::tanh((size - 0.6f) / 0.34f), sample);
        }
    // Fading the ends of a loop would leave a dip at each repeat.
    if (m_loops) return;
    // About 1.5 ms in and a twelfth of a second out, but at most a quarter of the sound each, so
    // that the two fades don't overlap.
    const size_t rise = std::min<size_t>(64, Length() / 4), fall = std::min<size_t>(SAMPLE_RATE / 12, Length() / 4);
    for (auto& channel : m_samples) {
        for (size_t i = 0; i < rise; i++) channel[i] *= float(i) / float(rise);
        for (size_t i = 0; i < fall; i++) channel[Length() - 1 - i] *= float(i) / float(fall);
    }
}

}  // namespace databuilder
