#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "presentation/audio/AudioClipAction.h"
#include "presentation/audio/AudioConfig.h"

namespace engine {
class AudioClip;
}

namespace game {

using AudioClipRef = std::shared_ptr<engine::AudioClip>;

// The clip that a source plays.
class AudioModel {
  public:
    virtual ~AudioModel() = default;
    virtual float Volume() const { return m_volume; }
    virtual float Pitch() const { return 1; }
    virtual AudioClipRef AudioClip() = 0;  // null if its file can't be loaded
    virtual void AddReference(const AudioClipRef& clip) = 0;
    virtual void RemoveReference(const AudioClipRef& clip) = 0;

    TagEnum Tag{};
    bool Loop = false;

  protected:
    float m_volume = 1;
};

// A short sound. Volume, pitch and clip are drawn anew with each read.
class AudioClipModel : public AudioModel {
  public:
    static void Initialize();  // reads the configuration, and drops loaded clips
    static std::shared_ptr<AudioClipModel> GetAudioClipModel(TagEnum tag, int32_t level, AudioClipAction action);
    static uint32_t GetFormattedKey(TagEnum tag, int32_t level, AudioClipAction action);

    explicit AudioClipModel(const AudioClipConfig& config);
    float Volume() const override;
    float Pitch() const override;
    AudioClipRef AudioClip() override;
    // The samples are released with the last reference; the clip stays known.
    void AddReference(const AudioClipRef& clip) override;
    void RemoveReference(const AudioClipRef& clip) override;

    int32_t Limit;
    std::vector<int32_t> Levels;
    float Delay, Interval;
    AudioClipAction Action;

  private:
    std::vector<std::string> m_files;
    float m_randomPitchInterval, m_randomVolumeInterval;

    static inline bool s_initialized = false;
    static inline SmallerDictionary<const engine::AudioClip*, int32_t> s_references;
    static inline SmallerDictionary<std::string, AudioClipRef> s_mapping;
    static inline SmallerDictionary<uint32_t, std::shared_ptr<AudioClipModel>> s_models;
};

// A piece of music.
class AudioStreamModel : public AudioModel {
  public:
    static void Initialize();
    static std::shared_ptr<AudioStreamModel> GetAudioStreamModel(TagEnum tag);

    explicit AudioStreamModel(const AudioStreamConfig& config);
    AudioClipRef AudioClip() override;  // loaded on first use
    void AddReference(const AudioClipRef&) override {}
    void RemoveReference(const AudioClipRef&) override {}

    float FadeInTime, FadeOutTime;
    AudioCurve FadeInCurve, FadeOutCurve;

  private:
    std::string m_file;
    AudioClipRef m_audioClip;

    static inline bool s_initialized = false;
    static inline SmallerDictionary<TagEnum, std::shared_ptr<AudioStreamModel>> s_models;
};

}  // namespace game
