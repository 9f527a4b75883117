#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

class AudioClip;

// Interleaved left and right, at the device's rate.
struct SoundSamples {
    std::vector<int16_t> frames;
    size_t Count() const { return frames.size() / 2; }
};

// The voices that the audio thread plays. Guarded by the mixer's lock.
struct Voice {
    std::shared_ptr<AudioClip> clip;
    double position = 0;  // in frames
    float pitch = 1;
    float volume = 1, heard = 0;  // wanted, and current: it changes over one block, so that nothing clicks
    bool loop = false, playing = false;
};

// The sound device and the thread that decodes for it.
struct SoundMixer {
    static bool Start();
    static void Stop();
    static bool IsRunning();
    static void Play(const std::shared_ptr<Voice>& voice, std::shared_ptr<AudioClip> clip);
    // Changes a voice under the lock.
    template <class Change>
    static void Update(Voice& voice, Change change) {
        Lock();
        change(voice);
        Unlock();
    }
    static void Release(AudioClip& clip);

  private:
    static void Lock();
    static void Unlock();
    static void DecodeWaiting();
    static void Mix(void*, uint8_t* stream, int length);
    static void MixVoice(Voice& voice, std::vector<float>& sum);
};

}  // namespace engine
