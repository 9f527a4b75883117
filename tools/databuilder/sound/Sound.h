#pragma once
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

namespace databuilder {

constexpr int SAMPLE_RATE = 44100;

// Two channels. In a loop, what is written past the end goes on at the beginning, so that it repeats without a seam.
class Sound {
  public:
    Sound(double seconds, bool loops);
    size_t Length() const { return m_samples[0].size(); }
    bool Loops() const { return m_loops; }
    const std::vector<float>& Channel(int channel) const { return m_samples[channel]; }

    // Adds wave(seconds since its start) from `start` for `seconds`. pan: -1 is left, 1 is right.
    void Add(double start, double seconds, double volume, double pan, const std::function<double(double)>& wave);
    // The echo of a room: 0 is none, 1 a cathedral.
    void Room(double size);
    // Fades the ends of what doesn't loop and brings it to a common loudness without clipping.
    void Finish(double loudness);

    double Peak() const;
    double Loudness() const;  // root mean square of the louder half of its tenths of a second

    bool WriteWav(const std::filesystem::path& file) const;
    bool WriteOgg(const std::filesystem::path& file, float quality) const;

  private:
    std::vector<float> m_samples[2];
    bool m_loops;
};

enum class Voice { Harp, Bell, Marimba, Pad, Flute, Strings, Horn, Bass };

struct Note {
    double start = 0, seconds = 0.5, pitch = 60;  // pitch: 60 is the middle C, 1 a semitone
    double volume = 0.5, pan = 0;
};

void Play(Sound& sound, Voice voice, const Note& note);
void Chord(Sound& sound, Voice voice, std::initializer_list<double> pitches, double start, double seconds,
           double volume);
// Notes one after another.
void Run(Sound& sound, Voice voice, std::initializer_list<double> pitches, double step, double seconds, double volume,
         double start = 0);

// Drums and noises.
void Drum(Sound& sound, double start, double pitch, double seconds, double volume, double pan = 0);
// Noise between two frequencies that rises in `attack` seconds and fades away.
void Hiss(Sound& sound, double start, double seconds, double low, double high, double volume, double attack = 0.002,
          double pan = 0);
// A tone that glides from one frequency to another.
void Glide(Sound& sound, double start, double seconds, double from, double to, double volume, double pan = 0);

}  // namespace databuilder
