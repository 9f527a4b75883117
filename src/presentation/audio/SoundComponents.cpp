/*
 * Ties sounds to the showing and hiding of objects; the player's sound setting is read in
 * OnEnable, so a change counts from the next showing.
 */
#include "presentation/audio/SoundComponents.h"

#include "engine/SceneObject.h"
#include "presentation/audio/AudioMgr.h"

namespace game {

// The source isn't copied: each copy starts with a fresh one.
PlaySoundOnShow::PlaySoundOnShow(const PlaySoundOnShow& other)
    : Component(other), audioClip(other.audioClip), volume(other.volume), pitch(other.pitch) {}

void PlaySoundOnShow::OnEnable() {
    if (!AudioMgr::SoundEnabled()) return;
    m_source.SetClip(audioClip);
    m_source.SetVolume(volume);
    m_source.SetPitch(pitch);
    m_source.Play();
}

void AnimationAudioHandler::OnEnable() {
    if (clip && AudioMgr::SoundEnabled()) clip->SetEnabled(true);
}

void AnimationAudioHandler::OnDisable() {
    if (clip) clip->SetEnabled(false);
}

void AnimationAudioHandler::OnCloned(const engine::CloneMap& map) {
    // Otherwise the clone would switch the sound of the original.
    clip = map(clip);
}

}  // namespace game
