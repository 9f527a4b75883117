/*
 * Synthesizes the short sounds of the interface and two jingles. The functions add a few notes,
 * noises or drums to the given sound, and the table at the end names them for use as effects.
 */
#include "sound/SoundEffects.h"

namespace databuilder {
namespace {

void Click(Sound& s) {
    Play(s, Voice::Marimba, {0, 0.05, 79, 0.6, 0});
    Hiss(s, 0, 0.015, 1500, 6000, 0.25);
}
void Tab(Sound& s) {
    Play(s, Voice::Marimba, {0, 0.05, 74, 0.5, 0});
}
void ToggleOn(Sound& s) {
    Run(s, Voice::Marimba, {72, 79}, 0.045, 0.05, 0.5);
}
void Error(Sound& s) {
    Run(s, Voice::Strings, {55, 51}, 0.13, 0.1, 0.5);
    // The two drums fall from 120 to 100, like the strings from 55 to 51, and the second one
    // shares the run's spacing of 0.13.
    Drum(s, 0, 120, 0.12, 0.3);
    Drum(s, 0.13, 100, 0.14, 0.3);
}
void Select(Sound& s) {
    Play(s, Voice::Harp, {0, 0.15, 76, 0.5, 0});
    // Seven semitones higher, softer and 0.03 seconds late, so the two notes sound plucked rather
    // than struck at once.
    Play(s, Voice::Harp, {0.03, 0.15, 83, 0.35, 0});
}
void Message(Sound& s) {
    Run(s, Voice::Bell, {79, 84}, 0.11, 0.25, 0.4);
}
void Goal(Sound& s) {
    Run(s, Voice::Harp, {67, 72, 76, 79, 84}, 0.07, 0.3, 0.45);
    Chord(s, Voice::Bell, {84, 88, 91}, 0.36, 0.6, 0.25);
}
void Star(Sound& s) {
    Run(s, Voice::Bell, {84, 91}, 0.07, 0.4, 0.4);
    Hiss(s, 0, 0.4, 5000, 12000, 0.12, 0.05);
}
void ChestOpen(Sound& s) {
    // A low creak of a quarter of a second; the lid's thud follows at 0.24 and the bells come
    // after it.
    Hiss(s, 0, 0.25, 200, 900, 0.5, 0.12);
    Drum(s, 0.24, 95, 0.16, 0.4);
    Run(s, Voice::Bell, {72, 76, 79, 84, 88}, 0.06, 0.4, 0.3, 0.32);
}
void Countdown(Sound& s) {
    Play(s, Voice::Marimba, {0, 0.08, 69, 0.6, 0});
}
// The game's jingle may begin half a second after the studio's, which rings on below it.
void StudioJingle(Sound& s) {
    Run(s, Voice::Harp, {60, 67, 72}, 0.12, 0.9, 0.45);
}
// Uses only C, E and G, with 60 being middle C. The studio's jingle keeps to C and G, so the two
// agree where they overlap.
void GameJingle(Sound& s) {
    Run(s, Voice::Horn, {67, 72, 76}, 0.16, 0.14, 0.35);
    Chord(s, Voice::Horn, {67, 72, 76, 79}, 0.5, 1.1, 0.28);
    Run(s, Voice::Bell, {84, 88, 91, 96}, 0.08, 0.5, 0.2, 0.5);
    // Supports the chord that starts at 0.5; the two times belong together.
    Drum(s, 0.5, 70, 0.6, 0.4);
}

}  // namespace

const std::vector<SoundEffect> INTERFACE_SOUNDS = {
    {"ui_click", 0.16, 0.10, 0, Click},
    {"tab", 0.16, 0.09, 0, Tab},
    {"toggle", 0.22, 0.09, 0, ToggleOn},
    {"error", 0.45, 0.11, 0.1, Error},
    {"select", 0.6, 0.09, 0.2, Select},
    {"message", 1.1, 0.09, 0.3, Message},
    {"goal_done", 1.9, 0.12, 0.4, Goal},
    {"star", 1.0, 0.11, 0.4, Star},
    {"chest_open", 1.6, 0.12, 0.4, ChestOpen},
    {"countdown", 0.25, 0.10, 0.1, Countdown},
    {"studio_jingle", 1.6, 0.11, 0.5, StudioJingle},
    {"game_jingle", 2.4, 0.13, 0.5, GameJingle},
};

}  // namespace databuilder
