#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

// Sounds. What plays and when it ends follows the engine's clock, with and without a sound device; the device only
// makes it heard. Main thread only.
namespace engine {

struct SoundSamples;
struct Voice;

class AudioClip;
using AudioClipPtr = std::shared_ptr<AudioClip>;

// A WAV or Ogg file. Samples are decoded in the background when first heard. What can't be read is reported and becomes
// a clip of no length.
class AudioClip {
  public:
    static AudioClipPtr Load(const std::string& path);
    static AudioClipPtr Decode(std::vector<uint8_t> bytes, const std::string& name);

    double Length() const { return m_length; }  // seconds
    const std::string& Name() const { return m_name; }
    bool IsBroken() const { return m_length <= 0; }
    void ReleaseSamples();  // playing the clip again decodes it again

  private:
    friend struct SoundMixer;
    std::string m_name;
    std::vector<uint8_t> m_bytes;
    double m_length = 0;
    std::shared_ptr<SoundSamples> m_samples;
    bool m_requested = false;
};

class AudioSource {
  public:
    AudioSource();
    ~AudioSource();
    AudioSource(const AudioSource&) = delete;
    AudioSource& operator=(const AudioSource&) = delete;

    void SetClip(AudioClipPtr clip);  // another clip, or none, stops the source
    const AudioClipPtr& Clip() const { return m_clip; }
    void SetVolume(float volume);  // 0 to 1
    float Volume() const { return m_volume; }
    void SetPitch(float pitch);  // 2 is twice as fast
    float Pitch() const { return m_pitch; }
    void SetLoop(bool loop);
    bool Loop() const { return m_loop; }

    void Play();  // from the start; without a clip nothing happens
    void Stop();
    bool IsPlaying() const;
    double Position() const;  // seconds into the clip

  private:
    void Settle() const;  // advances the position by the time since the last call

    AudioClipPtr m_clip;
    std::shared_ptr<Voice> m_voice;
    float m_volume = 1, m_pitch = 1;
    bool m_loop = false;
    mutable bool m_playing = false;
    mutable double m_position = 0, m_lookedAt = 0;
};

namespace Audio {

inline constexpr int DEFAULT_SOURCES = 31;

// Opens the sound device. False if there is none: reported, and sounds go on unheard.
bool Start();
void Stop();

}  // namespace Audio

// Seconds of a WAV or Ogg file, from its heads alone; 0 if it is neither or broken.
double ReadSoundLength(std::span<const uint8_t> bytes);

}  // namespace engine
