/*
 * Keeps the playing state of each source by the engine's clock and mirrors it to the mixer, which
 * only makes it heard. A clip holds the encoded bytes and a length read from their heads; a source
 * works out its position from that length, its pitch and the time passed. Position and end are
 * brought up to date by Settle when someone asks or a setting changes, not by a frame update.
 */
#include "engine/audio/Audio.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Math.h"
#include "engine/Report.h"
#include "engine/audio/SoundMixer.h"

namespace engine {

AudioClipPtr AudioClip::Load(const std::string& path) {
    std::vector<uint8_t> bytes;
    // Both ways out return a clip, never null; an unreadable file gives one of length 0, which
    // Play ignores.
    if (ReadFile(path, bytes)) return Decode(std::move(bytes), path);
    const auto clip = std::make_shared<AudioClip>();
    clip->m_name = path;
    return clip;
}

AudioClipPtr AudioClip::Decode(std::vector<uint8_t> bytes, const std::string& name) {
    const auto clip = std::make_shared<AudioClip>();
    clip->m_name = name;
    // Must be read before the bytes are moved into the clip.
    clip->m_length = ReadSoundLength(bytes);
    if (clip->IsBroken())
        Report(Severity::Error, fmt::format("Can't read the sound \"{}\": neither WAV nor Ogg, or broken", name));
    else
        clip->m_bytes = std::move(bytes);
    return clip;
}

void AudioClip::ReleaseSamples() {
    SoundMixer::Release(*this);
}

// Starts with an idle voice, so the setters can dereference m_voice before the first Play.
AudioSource::AudioSource() : m_voice(std::make_shared<Voice>()) {}
AudioSource::~AudioSource() {
    Stop();
}

void AudioSource::SetClip(AudioClipPtr clip) {
    if (clip == m_clip) return;
    // Stops while the old clip is still set: Settle reads the clip's length whenever m_playing is
    // true.
    Stop();
    m_clip = std::move(clip);
}

void AudioSource::SetVolume(float volume) {
    m_volume = Clamp01(volume);
    SoundMixer::Update(*m_voice, [&](Voice& voice) { voice.volume = m_volume; });
}

void AudioSource::SetPitch(float pitch) {
    // Time already passed must count at the old pitch. After 2 seconds at pitch 1 and 1 more at
    // pitch 2, the position is 4.
    Settle();
    m_pitch = std::isfinite(pitch) ? std::clamp(pitch, 0.01f, 100.0f) : 1;
    SoundMixer::Update(*m_voice, [&](Voice& voice) { voice.pitch = m_pitch; });
}

void AudioSource::SetLoop(bool loop) {
    // Lets a sound that has passed its end finish first; otherwise turning the loop on would
    // revive it.
    Settle();
    m_loop = loop;
    SoundMixer::Update(*m_voice, [&](Voice& voice) { voice.loop = loop; });
}

void AudioSource::Play() {
    Stop();
    if (!m_clip || m_clip->IsBroken()) return;
    m_playing = true;
    m_position = 0;
    m_lookedAt = Clock::RealTime();
    // Each sound gets a new voice, so that the previous one can still fade out.
    m_voice = std::make_shared<Voice>();
    // No lock is needed here, as the mixer doesn't know the new voice yet.
    m_voice->volume = m_volume;
    m_voice->pitch = m_pitch;
    m_voice->loop = m_loop;
    SoundMixer::Play(m_voice, m_clip);
}

void AudioSource::Stop() {
    if (!m_playing) return;
    m_playing = false;
    m_position = 0;
    SoundMixer::Update(*m_voice, [](Voice& voice) { voice.playing = false; });
}

void AudioSource::Settle() const {
    if (!m_playing) return;
    const double now = Clock::RealTime();
    m_position += (now - m_lookedAt) * m_pitch;
    m_lookedAt = now;
    if (m_position < m_clip->Length()) return;
    m_playing = m_loop;
    // A loop keeps the overshoot: position 3.5 in a clip of 3 seconds becomes 0.5. The length
    // can't be 0, since Play refuses broken clips.
    m_position = m_loop ? std::fmod(m_position, m_clip->Length()) : 0;
}

bool AudioSource::IsPlaying() const {
    Settle();
    return m_playing;
}

double AudioSource::Position() const {
    Settle();
    return m_position;
}

bool Audio::Start() {
    return SoundMixer::Start();
}
void Audio::Stop() {
    SoundMixer::Stop();
}

}  // namespace engine
