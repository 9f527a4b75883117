/*
 * Synthesizes the sounds of the city: collecting, building, levels and wonders. Each function adds
 * notes, runs, chords, noises and drums to the given sound, and the table at the end gives it a
 * name. Melodic parts and drums are matched only by repeating the same start times, so a shifted
 * chord needs its drum shifted as well.
 */
#include "sound/SoundEffects.h"

namespace databuilder {
namespace {

void Coin(Sound& s) {
    Run(s, Voice::Bell, {88, 95}, 0.06, 0.2, 0.45);
    Hiss(s, 0, 0.05, 5000, 13000, 0.2);
}
void Coins(Sound& s) {
    // Climbs in a zigzag, five semitones up and three down, so that the coins seem to tumble
    // instead of playing a scale.
    constexpr double PITCHES[] = {88, 93, 90, 95, 92, 97, 94, 99};
    for (int i = 0; i < 8; i++) Play(s, Voice::Bell, {i * 0.055, 0.15, PITCHES[i], 0.35, i % 2 ? 0.4 : -0.4});
}
void Food(Sound& s) {
    // The three noises move across from -0.3 over 0 to 0.3.
    for (int i = 0; i < 3; i++) Hiss(s, i * 0.07, 0.09, 900, 4200, 0.5, 0.01, i * 0.3 - 0.3);
    Run(s, Voice::Marimba, {72, 76, 79}, 0.07, 0.09, 0.5);
}
void Oil(Sound& s) {
    // Four rising blips, each starting higher than the last: the first goes from 170 to 420, the
    // fourth from 305 to 660. Each begins 0.02 seconds before the previous one ends.
    for (int i = 0; i < 4; i++) Glide(s, i * 0.09, 0.11, 170 + i * 45, 420 + i * 80, 0.5);
    Drum(s, 0, 80, 0.2, 0.3);
}
void Crowns(Sound& s) {
    Run(s, Voice::Bell, {79, 86, 91, 98}, 0.06, 0.5, 0.35);
}
void Hammer(Sound& s) {
    Hiss(s, 0, 0.05, 900, 5000, 0.7);
    Drum(s, 0, 190, 0.09, 0.6);
    Play(s, Voice::Marimba, {0, 0.04, 62, 0.4, 0});
}
void BuildStart(Sound& s) {
    // The third blow is higher than the other two, 210 against 185.
    for (const double at : {0.0, 0.19, 0.38}) {
        Hiss(s, at, 0.05, 900, 5000, 0.6);
        Drum(s, at, at > 0.3 ? 210 : 185, 0.09, 0.55);
    }
    Run(s, Voice::Harp, {60, 67, 72}, 0.08, 0.3, 0.35, 0.42);
}
void BuildDone(Sound& s) {
    Chord(s, Voice::Horn, {60, 64, 67}, 0, 0.13, 0.3);
    Chord(s, Voice::Horn, {60, 64, 67}, 0.17, 0.13, 0.3);
    Chord(s, Voice::Horn, {64, 67, 72}, 0.36, 0.7, 0.34);
    Run(s, Voice::Bell, {84, 88, 91, 96}, 0.08, 0.4, 0.2, 0.4);
    // Falls together with the last and longest chord, at 0.36.
    Drum(s, 0.36, 75, 0.4, 0.4);
}
void LevelUp(Sound& s) {
    Run(s, Voice::Horn, {67, 67, 67, 72}, 0.12, 0.1, 0.4);
    Chord(s, Voice::Horn, {64, 67, 72, 76}, 0.5, 0.9, 0.28);
    // Steps of 5 modulo 12 reach eight different bells from 84 to 95 before any would repeat: 84,
    // 89, 94, 87.
    for (int i = 0; i < 8; i++)
        Play(s, Voice::Bell, {0.5 + i * 0.07, 0.4, 84.0 + (i * 5) % 12, 0.16, i % 2 ? 0.5 : -0.5});
    Drum(s, 0.5, 70, 0.5, 0.5);
}
void AgeUp(Sound& s) {
    // A roll of ten strokes that swells from 0.15 to 0.465 and ends just before the first chord at
    // 0.85.
    for (int i = 0; i < 10; i++) Drum(s, 0.05 + i * 0.075, 85 + i * 2, 0.2, 0.15 + i * 0.035);
    Chord(s, Voice::Horn, {53, 60, 65, 69}, 0.85, 0.55, 0.28);
    Chord(s, Voice::Horn, {55, 62, 67, 71}, 1.45, 0.55, 0.28);
    Chord(s, Voice::Horn, {60, 64, 67, 72, 76}, 2.05, 1.5, 0.3);
    // The same three times as the chords above.
    for (const double at : {0.85, 1.45, 2.05}) Drum(s, at, 62, 0.7, 0.7);
    Hiss(s, 2.05, 1.6, 3500, 12000, 0.25, 0.01);
    // The integer division is intended: groups of three notes rise by 4 semitones, and each group
    // starts 3 above the one before, as in 72, 76, 80, then 75, 79, 83.
    for (int i = 0; i < 12; i++)
        Play(s, Voice::Harp, {2.05 + i * 0.06, 0.5, 72 + (i % 3) * 4.0 + (i / 3) * 3, 0.2, i % 2 ? 0.5 : -0.5});
}
// Each stage of a wonder sounds fuller than the one before.
template <int STAGE>
void WonderStage(Sound& s) {
    // Holds one tone for each stage, so STAGE must not exceed 5 unless tones are added.
    constexpr double CHORD[] = {60, 64, 67, 72, 76};
    for (int i = 0; i < STAGE; i++) {
        // A later horn starts later but is shorter by the same amount, so all of them end together
        // at 1.4 seconds. Each is quieter the more there are, 0.31 at stage 1 and 0.19 at stage 5,
        // while their sum still grows from 0.31 to 0.95.
        Play(s, Voice::Horn, {0.12 * i, 1.4 - 0.12 * i, CHORD[i], 0.34 - 0.03 * STAGE, i % 2 ? 0.3 : -0.3});
        Play(s, Voice::Bell, {0.12 * i + 0.05, 0.5, CHORD[i] + 24, 0.2, 0});
    }
    Drum(s, 0, 70 + 4 * STAGE, 0.5, 0.5);
}
void PlaceDown(Sound& s) {
    Drum(s, 0, 85, 0.2, 0.8);
    Hiss(s, 0.01, 0.14, 250, 1600, 0.4);
}
void Remove(Sound& s) {
    Glide(s, 0, 0.2, 500, 160, 0.5);
    Hiss(s, 0.08, 0.25, 300, 2000, 0.45, 0.02);
}
void Donate(Sound& s) {
    Run(s, Voice::Harp, {67, 71, 74, 79}, 0.09, 0.4, 0.45);
}

}  // namespace

// Each WonderStage<N> is a function of its own, which lets the stages fit a table whose functions
// take nothing but the sound.
const std::vector<SoundEffect> CITY_SOUNDS = {
    {"coin", 0.6, 0.09, 0.2, Coin},
    {"gold_collect", 0.9, 0.10, 0.2, Coins},
    {"food_collect", 0.5, 0.10, 0.1, Food},
    {"oil_collect", 0.7, 0.11, 0.1, Oil},
    {"crowns_collect", 1.1, 0.10, 0.4, Crowns},
    {"hammer", 0.2, 0.10, 0.1, Hammer},
    {"build_start", 1.2, 0.11, 0.2, BuildStart},
    {"build_done", 2.0, 0.13, 0.4, BuildDone},
    {"level_up", 2.2, 0.14, 0.5, LevelUp},
    {"age_up", 5.0, 0.16, 0.7, AgeUp},
    {"wonder_stage_1", 2.0, 0.13, 0.5, WonderStage<1>},
    {"wonder_stage_2", 2.0, 0.13, 0.5, WonderStage<2>},
    {"wonder_stage_3", 2.0, 0.13, 0.5, WonderStage<3>},
    {"wonder_stage_4", 2.0, 0.13, 0.5, WonderStage<4>},
    {"wonder_stage_5", 2.0, 0.13, 0.5, WonderStage<5>},
    {"place", 0.4, 0.12, 0.1, PlaceDown},
    {"remove", 0.5, 0.10, 0.1, Remove},
    {"donate", 1.2, 0.10, 0.4, Donate},
};

}  // namespace databuilder
