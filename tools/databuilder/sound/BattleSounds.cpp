/*
 * Synthesizes the sounds of battle. Each function layers a few primitives on the given sound:
 * noise bands from Hiss, drum strokes, gliding tones and notes of instruments, placed by their
 * start in seconds. The table at the end ties the functions to the names of the effects. Pitches
 * of notes are in semitones, where fractions are allowed, while Drum, Hiss and Glide take
 * frequencies.
 */
#include <cmath>

#include "sound/SoundEffects.h"

namespace databuilder {
namespace {

void Sword(Sound& s) {
    Hiss(s, 0, 0.08, 2500, 9000, 0.6);
    // The fractional pitches fit no scale, so the three bells clash like metal instead of forming
    // a chord.
    for (const double pitch : {93.0, 98.3, 101.7}) Play(s, Voice::Bell, {0.015, 0.1, pitch, 0.3, 0});
}
void Arrow(Sound& s) {
    Play(s, Voice::Harp, {0, 0.04, 50, 0.5, 0});
    Hiss(s, 0.02, 0.24, 1500, 6500, 0.5, 0.05);
}
void ArrowHit(Sound& s) {
    Hiss(s, 0, 0.05, 600, 3500, 0.7), Drum(s, 0, 230, 0.08, 0.5);
}
void Gun(Sound& s) {
    Hiss(s, 0, 0.2, 400, 7000, 0.9);
    Drum(s, 0, 130, 0.1, 0.6);
}
void Cannon(Sound& s) {
    Drum(s, 0, 58, 0.6, 1);
    Hiss(s, 0, 0.5, 80, 1800, 0.9);
}
void Explosion(Sound& s) {
    Drum(s, 0, 46, 0.9, 1);
    Hiss(s, 0, 1.3, 50, 1300, 1, 0.005);
    Hiss(s, 0, 0.3, 800, 6000, 0.4);
    // Seven bits of debris from 0.3 to 0.96 seconds, alternating between the two sides.
    for (int i = 0; i < 7; i++) Hiss(s, 0.3 + i * 0.11, 0.06, 700, 3000, 0.14, 0.003, i % 2 ? 0.6 : -0.6);
}
void Missile(Sound& s) {
    Hiss(s, 0, 1.0, 500, 5200, 0.7, 0.5), Glide(s, 0, 1.0, 240, 720, 0.2);
}
void Laser(Sound& s) {
    Glide(s, 0, 0.22, 2200, 320, 0.5), Hiss(s, 0, 0.07, 2000, 9000, 0.2);
}
// Four steps half a second apart fill 2.0 seconds, the number in the table's entry. Change both
// together, or the rhythm breaks where the sound repeats.
void March(Sound& s) {
    for (int step = 0; step < 4; step++) {
        Hiss(s, step * 0.5, 0.08, 150, 1500, 0.6, 0.004, step % 2 ? 0.25 : -0.25);
        Drum(s, step * 0.5, 78, 0.13, 0.5);
        Hiss(s, step * 0.5 + 0.04, 0.06, 2500, 7000, 0.12);
    }
}
void Gallop(Sound& s) {
    // Three strokes a tenth of a second apart, falling from 150 over 130 to 110, then a short
    // pause until the next beat. Four beats of 0.45 seconds make the 1.8 in the table.
    for (int beat = 0; beat < 4; beat++)
        for (const double part : {0.0, 0.1, 0.2})
            Drum(s, beat * 0.45 + part, 150 - part * 200, 0.07, 0.5),
                Hiss(s, beat * 0.45 + part, 0.04, 300, 1800, 0.35);
}
void Horn(Sound& s) {
    // Two notes, the second five semitones higher, each doubled by its fifth: 50 with 57, then 55
    // with 62.
    for (const double fifth : {0.0, 7.0}) {
        Play(s, Voice::Horn, {0, 0.35, 50 + fifth, 0.4, 0});
        Play(s, Voice::Horn, {0.4, 1.1, 55 + fifth, 0.45, 0});
    }
}
void Falls(Sound& s) {
    // Twelve crashes that overlap, since each lasts 0.16 seconds and the next follows after 0.07.
    // They fade from 0.5 to 0.225. The remainder scatters the drums between 90 and 149 without a
    // random source: 90, 127, 104, 141 and so on.
    for (int i = 0; i < 12; i++)
        Hiss(s, i * 0.07, 0.16, 100 + i * 20, 1700, 0.5 * (1 - i * 0.05), 0.004, std::sin(i * 2.1) * 0.6),
            Drum(s, i * 0.07, 90.0 + (i * 37) % 60, 0.1, 0.35);
}
void Dies(Sound& s) {
    Glide(s, 0, 0.22, 300, 130, 0.5), Hiss(s, 0.05, 0.2, 300, 1800, 0.4, 0.03);
}
void Heal(Sound& s) {
    for (int i = 0; i < 5; i++) Play(s, Voice::Flute, {i * 0.06, 0.25, 72 + i * 4.0, 0.25, 0});
}
void Victory(Sound& s) {
    // Each row holds start, seconds and pitch. The melody is doubled more softly 5 and 12
    // semitones below, and the drums join from the fourth note on, so their times must follow
    // these starts.
    constexpr double LINE[][3] = {{0, 0.16, 67},    {0.2, 0.16, 67},  {0.4, 0.16, 67}, {0.6, 0.5, 72},
                                  {1.15, 0.35, 69}, {1.55, 0.35, 74}, {1.95, 1.6, 76}};
    for (const auto& [start, seconds, pitch] : LINE)
        for (const double below : {0.0, 5.0, 12.0})
            Play(s, Voice::Horn, {start, seconds, pitch - below, below > 0 ? 0.25 : 0.4, 0});
    for (const double at : {0.6, 1.15, 1.55, 1.95}) Drum(s, at, 64, 0.5, 0.7);
    // Multiples of 7 modulo 17 give ten different bells between 84 and 99 that leap about instead
    // of climbing: 84, 91, 98, 88.
    for (int i = 0; i < 10; i++)
        Play(s, Voice::Bell, {1.95 + i * 0.08, 0.5, 84.0 + (i * 7) % 17, 0.14, i % 2 ? 0.5 : -0.5});
    Hiss(s, 1.95, 1.4, 4000, 12000, 0.2);
}
void Defeat(Sound& s) {
    constexpr double LINE[][3] = {{0, 0.5, 62}, {0.55, 0.5, 60}, {1.1, 0.5, 57}, {1.65, 1.5, 50}};
    for (const auto& [start, seconds, pitch] : LINE)
        for (const double below : {0.0, 8.0, 12.0}) Play(s, Voice::Strings, {start, seconds, pitch - below, 0.35, 0});
    Drum(s, 1.65, 52, 0.9, 0.6);
}
void WarPlans(Sound& s) {
    // The loop takes its element type from the first entry, which is why only that one spells out
    // std::pair. Each string note lasts 0.9 seconds and so overlaps the next, and the harp answers
    // an octave higher between the beats.
    for (const auto& [start, pitch] : {std::pair{0.0, 50.0}, {0.5, 53.0}, {1.0, 57.0}, {1.5, 55.0}}) {
        Drum(s, start, 70, 0.3, 0.5);
        Play(s, Voice::Strings, {start, 0.9, pitch, 0.3, 0});
        Play(s, Voice::Harp, {start + 0.25, 0.3, pitch + 12, 0.3, 0.3});
    }
}
void WarDrums(Sound& s) {
    for (int beat = 0; beat < 12; beat++) {
        // Every third beat is low and strong. The volume grows along the way: strong beats go from
        // 0.45 at beat 0 to 0.774 at beat 9.
        const double at = beat * 0.16, accent = beat % 3 ? 0.4 : 0.9;
        Drum(s, at, beat % 3 ? 92 : 56, 0.25, accent * (0.5 + beat * 0.04));
        Hiss(s, at, 0.05, 200, 1600, accent * 0.3);
    }
    // Twelve beats of 0.16 seconds end at 1.92, where the horns and the last drum come in.
    for (const double fifth : {0.0, 7.0, 12.0}) Play(s, Voice::Horn, {1.92, 1.1, 50 + fifth, 0.4, 0});
    Drum(s, 1.92, 50, 0.9, 1);
}

}  // namespace

const std::vector<SoundEffect> BATTLE_SOUNDS = {
    {"sword", 0.35, 0.09, 0.2, Sword},
    {"arrow", 0.35, 0.08, 0.1, Arrow},
    {"arrow_hit", 0.16, 0.09, 0, ArrowHit},
    {"gun", 0.4, 0.11, 0.2, Gun},
    {"cannon", 0.9, 0.15, 0.3, Cannon},
    {"explosion", 1.7, 0.17, 0.4, Explosion},
    {"missile", 1.1, 0.11, 0.2, Missile},
    {"laser", 0.3, 0.09, 0.2, Laser},
    {"march", 2.0, 0.08, 0, March, true},
    {"gallop", 1.8, 0.08, 0, Gallop, true},
    {"horn", 2.2, 0.13, 0.6, Horn},
    {"building_falls", 1.3, 0.14, 0.3, Falls},
    {"unit_dies", 0.35, 0.09, 0.1, Dies},
    {"heal", 0.9, 0.09, 0.4, Heal},
    {"war_plans", 2.9, 0.11, 0.5, WarPlans},
    {"war_drums", 2.95, 0.14, 0.4, WarDrums},
    {"battle_victory", 5.0, 0.15, 0.6, Victory},
    {"battle_defeat", 4.2, 0.13, 0.6, Defeat},
};

}  // namespace databuilder
