#pragma once

#include <cstdint>
#include <functional>

#include "config/tags/TagEnum.h"
#include "presentation/audio/AudioClipAction.h"

namespace engine {
class AudioSource;
}

namespace game {

class EntityController;

// All sounds and the music. A sound is identified by an object's tag, its level and an action; the configuration maps
// these to files. The player's sound settings apply to all of them.
//
//     AudioMgr::Play(TagEnum::ui_click);
//     AudioMgr::Play(entity, AudioClipAction::Tap);
//     AudioMgr::Stream(TagEnum::home_music);
struct AudioMgr {
    using Action = std::function<void()>;

    static void Initialize();  // whenever the configuration was loaded
    static void Reset();       // as before the first time, for tests

    static bool MusicEnabled();
    static bool SoundEnabled();

    // True when the sound plays, or will after its delay. onComplete runs when it has ended, but never after false.
    static bool Play(TagEnum tag, int32_t level, AudioClipAction action, Action onComplete = {});
    static bool Play(const EntityController& entity, AudioClipAction action);
    static bool Play(TagEnum tag, Action onComplete = {}) {
        return Play(tag, 0, AudioClipAction::Null, std::move(onComplete));
    }
    static bool Play(TagEnum tag, AudioClipAction action) { return Play(tag, 0, action); }
    static void Stop(TagEnum tag, int32_t level, AudioClipAction action);  // the first one that plays
    static void Stop(const EntityController& entity, AudioClipAction action);
    static void Stop(TagEnum tag, AudioClipAction action = AudioClipAction::Null) { Stop(tag, 0, action); }
    static void StopSounds();  // all, also those that haven't begun

    // The music fades over to that of the tag.
    static void Stream(TagEnum tag);
    static void FadeOutMusic();  // FadeInMusic ends it; for sounds that have to be heard
    static void FadeInMusic();
    static void ToggleMusic(bool onOff);
    static const engine::AudioSource& streamSource();  // the source of the current music

    static void OnUpdate(double elapsed);  // once per fixed step
    static void SwtichStreams(double elapsed);
};

}  // namespace game
