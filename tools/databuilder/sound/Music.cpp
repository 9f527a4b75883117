/*
 * Turns the description of a piece of music into sound. PlayPiece derives the lengths of beat and
 * bar from the tempo and parses the chords, one for each bar, into a Score. The players for
 * patterns, melodies and beats then read their entries against that Score and add notes to one
 * shared Sound. Room and loudness are applied once all the lines have been played. Mistakes in the
 * text are reported through the entry they stand in, and the rest of the piece is still played
 * where possible.
 */
#include "sound/Music.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <sstream>

namespace databuilder {
namespace {

// The position of a name is cast to Voice, so the order must match that enumeration.
const std::vector<std::string_view> VOICES{"harp", "bell", "marimba", "pad", "flute", "strings", "horn", "bass"};

std::vector<std::string> Words(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(word);
    return words;
}

// Reads a letter with sharps or flats from `text` and returns the semitones above C, or -1.
int ParseLetter(const std::string& text, size_t& at) {
    // Starts at A, since the index is the letter's distance from 'A'.
    constexpr int ABOVE_C[] = {9, 11, 0, 2, 4, 5, 7};
    if (text.empty() || text[0] < 'A' || text[0] > 'G') return -1;
    int semitone = ABOVE_C[text[0] - 'A'];
    // Leaves `at` on the first character after the sharps and flats, where the callers go on
    // reading. The result wraps within the octave: Cb gives 11 and B# gives 0.
    for (at = 1; at < text.size() && (text[at] == '#' || text[at] == 'b'); at++) semitone += text[at] == '#' ? 1 : -1;
    return (semitone + 12) % 12;
}

struct Score {
    double beat = 0.5, bar = 2;  // in seconds
    // One chord for each bar. PlayPiece never leaves one of them empty, and PlayPattern relies on
    // that when it divides by the chord's size.
    std::vector<std::vector<double>> chords;
};

struct Line {
    double volume, pan;
    // Counted from 0, with `last` excluded. The text counts from 1 and includes both ends, so bars
    // 3 to 5 become first 2 and last 5.
    size_t first, last;  // bars
};

Line ReadLine(const Entry& entry, const Score& score) {
    Line line{entry.Number("volume", 0, 2), entry.Number("pan", -1, 1, 0), 0, score.chords.size()};
    if (entry.Has("bars")) {
        const auto [first, last] = entry.Pair("bars", 1, double(score.chords.size()));
        line.first = size_t(first) - 1;
        line.last = size_t(last);
    }
    return line;
}

// A pattern for each bar: numbers climb the bar's chord, a point rests, a plus holds.
void PlayPattern(Sound& sound, const Score& score, const Entry& entry) {
    entry.Allow({"voice", "volume", "pan", "bars", "steps", "octave"});
    const Line line = ReadLine(entry, score);
    const Voice voice = Voice(entry.Choice("voice", VOICES));
    const auto steps = Words(entry.Text("steps"));
    // Given in octaves, kept in semitones. The steps share the bar evenly; the maximum avoids a
    // division by zero when there are none.
    const double octave = entry.Number("octave", -4, 4, 0) * 12,
                 step = score.bar / double(std::max<size_t>(1, steps.size()));
    for (size_t bar = line.first; bar < line.last; bar++)
        for (size_t i = 0; i < steps.size(); i++) {
            if (steps[i] == "." || steps[i] == "+") continue;
            // Counts the step and the pluses after it. With steps of 0.5 seconds, `1 + + .` holds
            // its tone for 3 steps, shortened by 0.95 to 1.425 seconds. A hold ends with the bar.
            size_t held = 1;
            while (i + held < steps.size() && steps[i + held] == "+") held++;
            // A step may have several digits, which sound together: `135` plays three tones at
            // once.
            for (const char digit : steps[i]) {
                const int tone = digit - '1';
                if (tone < 0 || tone > 8) {
                    entry.Complain(fmt::format("steps: expected tones from 1 to 9, '.' or '+', found '{}'", steps[i]));
                    return;
                }
                const auto& chord = score.chords[bar];
                // Tones beyond the chord's size continue an octave higher. In a C chord of 48, 52
                // and 55, digit 5 is tone 4, which takes 52 and adds 12, giving 64.
                const double pitch =
                    chord[size_t(tone) % chord.size()] + 12 * double(size_t(tone) / chord.size()) + octave;
                // Every second step is a little softer, which gives the pattern a pulse.
                const double soft = i % 2 ? 0.85 : 1;
                Play(sound, voice,
                     {double(bar) * score.bar + double(i) * step, step * double(held) * 0.95, pitch, line.volume * soft,
                      line.pan});
            }
        }
}

// Notes with their lengths in beats, such as "A4:2 .:1 G4:0.5"; repeated until the line's bars are full.
void PlayMelody(Sound& sound, const Score& score, const Entry& entry) {
    entry.Allow({"voice", "volume", "pan", "bars", "notes"});
    const Line line = ReadLine(entry, score);
    const Voice voice = Voice(entry.Choice("voice", VOICES));
    // The small margin keeps rounding errors in the summed lengths from starting another note
    // right at the end.
    const double end = double(line.last) * score.bar - 0.001;
    const auto notes = Words(entry.Text("notes"));
    for (double at = double(line.first) * score.bar; at < end;) {
        const double before = at;
        for (const auto& note : notes) {
            const size_t colon = note.find(':');
            // Without a colon the whole word is the note and lasts one beat. A length that isn't a
            // number reads as 0 and is rejected below.
            const double pitch = ParseNote(note.substr(0, colon)),
                         beats = colon == std::string::npos ? 1 : std::atof(note.c_str() + colon + 1);
            if ((pitch < 0 && note[0] != '.') || beats <= 0) {
                entry.Complain(fmt::format("notes: expected notes such as A4:2 or .:1, found '{}'", note));
                return;
            }
            // Rests have pitch -1 and only advance the time. In the last round, notes that would
            // start after the end are left out, though one that starts before it may ring past.
            if (pitch >= 0 && at < end)
                Play(sound, voice, {at, beats * score.beat * 0.93, pitch, line.volume, line.pan});
            at += beats * score.beat;
        }
        // With no notes the time never advances, and the loop would not end.
        if (at == before) return;
    }
}

void PlayBeat(Sound& sound, const Score& score, const Entry& entry) {
    entry.Allow({"is", "volume", "pan", "bars", "steps", "pitch"});
    const Line line = ReadLine(entry, score);
    // The index into this list selects the sound in the comparisons below, so both must keep the
    // same order.
    const int kind = entry.Choice("is", {"drum", "shaker", "snare", "cymbal"});
    const double pitch = entry.Number("pitch", 30, 400, 80);
    std::string steps = entry.Text("steps");
    // Spaces only group the steps for the reader; they take no time.
    std::erase(steps, ' ');
    const double step = score.bar / double(std::max<size_t>(1, steps.size()));
    for (size_t bar = line.first; bar < line.last; bar++)
        for (size_t i = 0; i < steps.size(); i++) {
            if (steps[i] == '.') continue;
            // A capital X is a full stroke. Any other character except the point plays at 0.55 of
            // the volume.
            const double at = double(bar) * score.bar + double(i) * step,
                         volume = line.volume * (steps[i] == 'X' ? 1 : 0.55);
            if (kind == 0) Drum(sound, at, pitch, 0.35, volume, line.pan);
            if (kind == 1) Hiss(sound, at, 0.07, 4000, 11000, volume, 0.012, line.pan);
            if (kind == 2)
                Hiss(sound, at, 0.13, 700, 6500, volume, 0.002, line.pan),
                    Drum(sound, at, 175, 0.08, volume * 0.5, line.pan);
            if (kind == 3) Hiss(sound, at, 1.6, 3500, 13000, volume, 0.01, line.pan);
        }
}

}  // namespace

std::vector<double> ParseChord(const std::string& text) {
    size_t at = 0;
    const int letter = ParseLetter(text, at);
    static const std::vector<std::pair<std::string, std::vector<double>>> KINDS{
        {"", {0, 4, 7}},         {"m", {0, 3, 7}},   {"7", {0, 4, 7, 10}},    {"m7", {0, 3, 7, 10}},
        {"maj7", {0, 4, 7, 11}}, {"sus", {0, 5, 7}}, {"add9", {0, 4, 7, 14}}, {"5", {0, 7}}};
    if (letter < 0) return {};
    // The rest of the text after the root has to equal a kind exactly; anything else gives an
    // empty chord, which PlayPiece reports.
    for (const auto& [name, tones] : KINDS) {
        if (text.substr(at) != name) continue;
        std::vector<double> chord;
        // Roots above G move down an octave, which keeps all of them between 44 and 55. Bb7 has
        // letter 10, so its root is 46 and the chord 46, 50, 53, 56.
        for (const double tone : tones) chord.push_back(48 + (letter > 7 ? letter - 12 : letter) + tone);
        return chord;
    }
    return {};
}

double ParseNote(const std::string& text) {
    size_t at = 0;
    const int letter = ParseLetter(text, at);
    // Exactly one digit from 0 to 8 must follow the letter and its accidentals. PlayMelody also
    // gets -1 for a rest and tells it from a mistake by the point.
    if (letter < 0 || at + 1 != text.size() || text[at] < '0' || text[at] > '8') return -1;
    // C4 is 60, and A4 is 9 + 12 * 5 = 69.
    return letter + 12 * (text[at] - '0' + 1);
}

Sound PlayPiece(const Entry& piece) {
    piece.Allow({"tempo", "beats", "chords", "room", "loudness"});
    Score score;
    // At a tempo of 120 a beat lasts 0.5 seconds, and a bar of four beats 2 seconds.
    score.beat = 60 / piece.Number("tempo", 30, 240);
    score.bar = score.beat * piece.Number("beats", 2, 12, 4);
    for (const auto& name : Words(piece.Text("chords"))) {
        score.chords.push_back(ParseChord(name));
        if (score.chords.back().empty())
            piece.Complain(fmt::format("chords: expected chords such as F, Dm or Bb7, found '{}'", name));
        // After the complaint a C chord takes the place of the unreadable one, so the number of
        // bars stays right and no chord is empty.
        if (score.chords.back().empty()) score.chords.back() = ParseChord("C");
    }
    // Has room for at least one bar, even without chords.
    Sound sound(score.bar * double(std::max<size_t>(1, score.chords.size())), true);
    for (const auto& line : piece.Children()) {
        if (line.Kind() == "line")
            PlayPattern(sound, score, line);
        else if (line.Kind() == "melody")
            PlayMelody(sound, score, line);
        else if (line.Kind() == "beat")
            PlayBeat(sound, score, line);
        else
            line.Complain("expected line, melody or beat");
    }
    sound.Room(piece.Number("room", 0, 1, 0.5));
    sound.Finish(piece.Number("loudness", 0.01, 0.3, 0.09));
    return sound;
}

}  // namespace databuilder
