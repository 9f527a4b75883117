/*
 * Mixes the playing voices into SDL_mixer's output through its music hook. Three threads meet
 * here: callers start and change voices, a decoder thread turns a clip's bytes into samples, and
 * the audio thread sums the voices block by block. One mutex guards the voices, the decoding queue
 * and the clips' samples. Play queues a clip that has no samples yet, the decoder fills them in,
 * and the voice becomes audible from the next block on.
 */
#include "engine/audio/SoundMixer.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/Report.h"
#include "engine/audio/Audio.h"

namespace engine {
namespace {

constexpr int SOUND_RATE = 44100;
// In frames. At 44100 per second a block lasts about 23 ms, which is also how long a volume change
// or a stop takes to fade.
constexpr int SOUND_BLOCK = 1024;

struct MixerState {
    std::mutex lock;
    std::condition_variable wake;
    std::vector<std::shared_ptr<Voice>> voices;
    std::deque<std::shared_ptr<AudioClip>> waiting;  // to be decoded
    std::thread decoder;
    bool running = false;
};
MixerState s_mixer;

// Needs the open device, because SDL_mixer converts the sound to the device's format, here 16-bit
// stereo. A failure gives empty samples, not null, so Play doesn't queue the clip again.
std::shared_ptr<SoundSamples> DecodeSound(const std::vector<uint8_t>& bytes, const std::string& name) {
    auto samples = std::make_shared<SoundSamples>();
    Mix_Chunk* chunk = Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1);
    if (!chunk) {
        Report(Severity::Error, fmt::format("Can't decode the sound \"{}\": {}", name, Mix_GetError()));
        return samples;
    }
    // Rounds down to whole stereo frames: 10 bytes are 5 values, of which 4 are kept.
    samples->frames.resize(chunk->alen / sizeof(int16_t) / 2 * 2);
    std::copy_n(chunk->abuf, samples->frames.size() * sizeof(int16_t),
                reinterpret_cast<uint8_t*>(samples->frames.data()));
    Mix_FreeChunk(chunk);
    return samples;
}

}  // namespace

// The mutex isn't recursive: a change passed to Update must not call back into the mixer.
void SoundMixer::Lock() {
    s_mixer.lock.lock();
}
void SoundMixer::Unlock() {
    s_mixer.lock.unlock();
}
bool SoundMixer::IsRunning() {
    return s_mixer.running;
}

bool SoundMixer::Start() {
    if (s_mixer.running) return true;
    const bool opened = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    if (!opened || Mix_OpenAudioDevice(SOUND_RATE, AUDIO_S16SYS, 2, SOUND_BLOCK, nullptr, 0) != 0) {
        Report(Severity::Warning, fmt::format("No sound device, the game stays silent: {}", SDL_GetError()));
        if (opened) SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    Mix_Init(MIX_INIT_OGG);
    // Set before the thread starts, as DecodeWaiting returns once it sees false.
    s_mixer.running = true;
    s_mixer.decoder = std::thread(DecodeWaiting);
    Mix_HookMusic(Mix, nullptr);
    return true;
}

void SoundMixer::Stop() {
    if (!s_mixer.running) return;
    // Unhooked before taking the mixer's lock. SDL_mixer holds its audio lock while it calls Mix,
    // which then takes ours; the opposite order here could deadlock.
    Mix_HookMusic(nullptr, nullptr);
    {
        std::lock_guard guard(s_mixer.lock);
        // Changed under the lock, so the decoder can't miss the wake-up between its check and its
        // wait.
        s_mixer.running = false;
        s_mixer.voices.clear();
        s_mixer.waiting.clear();
    }
    s_mixer.wake.notify_all();
    // Waits for a decoding in progress, and must come before the device closes, since DecodeSound
    // depends on it.
    s_mixer.decoder.join();
    Mix_CloseAudio();
    Mix_Quit();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundMixer::Play(const std::shared_ptr<Voice>& voice, std::shared_ptr<AudioClip> clip) {
    std::lock_guard guard(s_mixer.lock);
    // Without a device the voice is left alone; AudioSource keeps time by itself.
    if (!s_mixer.running) return;
    if (!clip->m_samples && !clip->m_requested) {
        clip->m_requested = true;
        s_mixer.waiting.push_back(clip);
        s_mixer.wake.notify_all();
    }
    voice->clip = std::move(clip);
    voice->position = 0;
    // Starts at full volume, without a fade in.
    voice->heard = voice->volume;
    voice->playing = true;
    if (std::find(s_mixer.voices.begin(), s_mixer.voices.end(), voice) == s_mixer.voices.end())
        s_mixer.voices.push_back(voice);
}

// Voices still playing the clip end with the next block, when MixVoice finds neither samples nor a
// request.
void SoundMixer::Release(AudioClip& clip) {
    std::lock_guard guard(s_mixer.lock);
    clip.m_samples.reset();
    clip.m_requested = false;
}

void SoundMixer::DecodeWaiting() {
    std::unique_lock guard(s_mixer.lock);
    while (true) {
        s_mixer.wake.wait(guard, [] { return !s_mixer.running || !s_mixer.waiting.empty(); });
        if (!s_mixer.running) return;
        const std::shared_ptr<AudioClip> clip = std::move(s_mixer.waiting.front());
        s_mixer.waiting.pop_front();
        // Decoding is slow, and the audio thread needs the lock for each block. The local pointer
        // keeps the clip alive meanwhile.
        guard.unlock();
        auto samples = DecodeSound(clip->m_bytes, clip->m_name);
        guard.lock();
        // If Release came during the decoding, the result is dropped.
        if (clip->m_requested) clip->m_samples = std::move(samples);
    }
}

// Adds one block of the voice to the sum. The position moves by the pitch per frame, and values
// between two frames are interpolated: at 10.25, between 100 and 200, the result is 125.
void SoundMixer::MixVoice(Voice& voice, std::vector<float>& sum) {
    const auto frames = sum.size() / 2;
    const double step = std::max(0.01f, voice.pitch);
    const SoundSamples* samples = voice.clip ? voice.clip->m_samples.get() : nullptr;
    if (!samples) {  // still being decoded: it will start at the position reached by then
        voice.position += step * static_cast<double>(frames);
        voice.playing = voice.playing && voice.clip->m_requested;
        return;
    }
    const auto count = static_cast<double>(samples->Count());
    // A stopped voice fades to 0 over this block; Mix removes it afterwards.
    const float wanted = voice.playing ? voice.volume : 0;
    const float change = (wanted - voice.heard) / static_cast<float>(frames);
    for (size_t i = 0; i < frames && count > 0; ++i) {
        if (voice.position >= count) {
            if (!voice.loop) break;
            voice.position = std::fmod(voice.position, count);
        }
        const auto at = static_cast<size_t>(voice.position);
        // The last frame blends into the first when looping, otherwise into itself.
        const size_t next = at + 1 < samples->Count() ? at + 1 : voice.loop ? 0 : at;
        const auto part = static_cast<float>(voice.position - static_cast<double>(at));
        voice.heard += change;
        for (size_t side = 0; side < 2; ++side) {
            const float a = samples->frames[at * 2 + side], b = samples->frames[next * 2 + side];
            sum[i * 2 + side] += (a + (b - a) * part) * voice.heard;
        }
        voice.position += step;
    }
    // Sets the exact value, free of rounding and of a loop that ended early.
    voice.heard = wanted;
    if (!voice.loop && voice.position >= count) voice.playing = false;
}

// Voices are summed as floats and clamped only at the end: two at 30000 make 60000, written as
// 32767 instead of wrapping round.
void SoundMixer::Mix(void*, uint8_t* stream, int length) {
    static std::vector<float> s_sum;
    s_sum.assign(static_cast<size_t>(length) / sizeof(int16_t), 0.0f);
    {
        std::lock_guard guard(s_mixer.lock);
        for (const auto& voice : s_mixer.voices) MixVoice(*voice, s_sum);
        std::erase_if(s_mixer.voices, [](const auto& voice) { return !voice->playing; });
    }
    auto* out = reinterpret_cast<int16_t*>(stream);
    for (const float value : s_sum) *out++ = static_cast<int16_t>(std::clamp(value, -32768.0f, 32767.0f));
}

}  // namespace engine
