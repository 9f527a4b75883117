#pragma once

#include "engine/Component.h"
#include "engine/audio/Audio.h"

namespace game {

// Sounds once whenever its object is shown.
class PlaySoundOnShow : public engine::Component {
  public:
    engine::AudioClipPtr audioClip;
    float volume = 1, pitch = 1;

    PlaySoundOnShow() = default;
    PlaySoundOnShow(const PlaySoundOnShow& other);
    void OnEnable() override;

  private:
    engine::AudioSource m_source;
};

// Lets the sound of an animation play only while its object is shown and the player wants sounds.
class AnimationAudioHandler : public engine::Component {
  public:
    engine::Ref<engine::Component> clip;

    void OnEnable() override;
    void OnDisable() override;
    void OnCloned(const engine::CloneMap& map) override;
};

}  // namespace game
