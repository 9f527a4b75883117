/*
 * Turns the audio configuration into models that a source can play, for short sounds and for
 * music. Until an Initialize has found a configuration, the lookups of its class return null; a
 * later run replaces the models. Sounds are looked up by tag, level and action together, music by
 * its tag alone. No file is read for this: AudioClip() loads it through LoadSound when the sound
 * is wanted. Sounds share their loaded clips by file name and count the users of each clip, while
 * a piece of music keeps its own clip and counts nothing.
 */
#include "presentation/audio/AudioModel.h"

#include <set>

#include "app/Main.h"
#include "content/bundles/BundleMgr.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/UtilAssets.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "core/text/TextLetters.h"
#include "engine/Files.h"
#include "engine/SceneObject.h"
#include "engine/audio/Audio.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

// The configuration names WAV files below the folder of sounds; the actual files may have another format.
AudioClipRef LoadSound(std::string name) {
    constexpr std::string_view EXTENSION = ".wav";
    // The extension is taken off here and passed separately to the loader, so the cache and the
    // messages see the bare name.
    name = WithoutPart(name, EXTENSION);
    if (name.empty()) return nullptr;
    if (!engine::IsRelativeName(name)) {  // checked last, because removing the extensions can produce a path like "../"
        engine::ReportRefusedName(name);
        return nullptr;
    }
    AudioClipRef clip = Util::LoadResourceAndCacheBundle<engine::AudioClip>("Audio/" + name, EXTENSION);
    if (clip && !clip->IsBroken()) return clip;
    // AudioClip() comes here again for a file that failed, so the set keeps the log to one message
    // per name.
    static std::set<std::string> s_reported;
    if (s_reported.insert(name).second) DBG::Log("The sound \"{0}\" can't be loaded.", DBG::ERROR, DBG::Main, name);
    return nullptr;
}

float DrawVariation(float halfWidth) {
    // The sign is drawn apart from the size. With a half width of 0.1 the result lies between -0.1
    // and 0.1, and a width of 0 gives 0.
    const bool isAbove = Util::RandomRange(0, 2) == 1;
    const float variation = Util::RandomFloatBetween(0, halfWidth);
    return isAbove ? variation : -variation;
}

}  // namespace

// --- clips

AudioClipModel::AudioClipModel(const AudioClipConfig& config)
    : Limit(config.limit),
      Levels(config.levels),
      Delay(config.delay),
      Interval(config.interval),
      Action(config.action.empty() ? AudioClipAction::Null
                                   : AudioClipActionHelper::GetAudioClipActionFromString(config.action)),
      m_files(config.files),
      m_randomPitchInterval(config.randomPitch),
      m_randomVolumeInterval(config.randomVolume) {
    m_volume = config.volume;
    Tag = config.tag;
    Loop = config.loop;
}

void AudioClipModel::Initialize() {
    // The old state goes first, even if no configuration follows. A clip that still plays then has
    // no count any more, so its RemoveReference does nothing.
    s_references = {};
    s_mapping = {};
    s_models = {};
    const auto& config = Main::gameConfig().audio;
    if (!config) return;
    for (const AudioClipConfig& clip : config->audioClips) {
        // One model is shared by all its levels: with levels 1, 2 and 3 it is stored under three
        // keys. A clip without levels can't be found at all.
        const auto model = std::make_shared<AudioClipModel>(clip);
        for (const int32_t level : model->Levels)
            s_models.Set(GetFormattedKey(model->Tag, level, model->Action), model);
    }
    s_initialized = true;
}

uint32_t AudioClipModel::GetFormattedKey(TagEnum tag, int32_t level, AudioClipAction action) {
    // Packs the three into one number: tag 3, level 2 and an action of value 1 give 0x00030201.
    // Keys stay distinct only while level and action lie within 0 to 255 and the tag fits into 16
    // bits; a larger level would run into the bits of the tag.
    return static_cast<uint32_t>(tag) << 16 | static_cast<uint32_t>(level) << 8 | static_cast<uint32_t>(action);
}

std::shared_ptr<AudioClipModel> AudioClipModel::GetAudioClipModel(TagEnum tag, int32_t level, AudioClipAction action) {
    const auto* model = s_initialized ? s_models.Find(GetFormattedKey(tag, level, action)) : nullptr;
    return model ? *model : nullptr;
}

float AudioClipModel::Volume() const {
    // The sum isn't clamped: a volume of 0.95 with an interval of 0.1 can give up to 1.05.
    return m_volume + DrawVariation(m_randomVolumeInterval);
}

float AudioClipModel::Pitch() const {
    return 1 + DrawVariation(m_randomPitchInterval);
}

AudioClipRef AudioClipModel::AudioClip() {
    // The rounding up keeps a sound with a single file audible: 1 file stays 1, and of 5 the first
    // 3 are used. The order of the files in the configuration therefore decides which ones a new
    // player hears.
    auto count = static_cast<int32_t>(m_files.size());
    // A new player hears less at once.
    if (Main::pm() && Main::pm()->IsInFTUE()) count = (count + 1) / 2;
    const std::string& file = m_files[static_cast<size_t>(Util::RandomRange(0, count))];
    if (const AudioClipRef* known = s_mapping.Find(file)) return *known;
    AudioClipRef clip = LoadSound(file);
    // Only a loaded clip is remembered, so a file that failed is tried again at the next draw.
    if (clip) s_mapping.Set(file, clip);
    return clip;
}

void AudioClipModel::AddReference(const AudioClipRef& clip) {
    // Counted by clip and not by model, because models that name the same file share its clip.
    if (clip) ++s_references.GetOrAdd(clip.get());
}

void AudioClipModel::RemoveReference(const AudioClipRef& clip) {
    int32_t* count = clip ? s_references.Find(clip.get()) : nullptr;
    // The entry stays at 0 after the release, and the next AddReference counts on from there. A
    // clip that was never added is ignored.
    if (count && --*count == 0) clip->ReleaseSamples();
}

// --- music

AudioStreamModel::AudioStreamModel(const AudioStreamConfig& config)
    : FadeInTime(config.fadeInTime),
      FadeOutTime(config.fadeOutTime),
      FadeInCurve(config.fadeInCurve),
      FadeOutCurve(config.fadeOutCurve),
      m_file(config.file) {
    m_volume = config.volume;
    Tag = config.tag;
    Loop = config.loop;
    // The city's music is always needed again.
    if (m_file.find("home_music") != std::string::npos && Main::GetInstance())
        BundleMgr::AddRef("Audio/music", Main::GetInstance()->Object(), false);
}

void AudioStreamModel::Initialize() {
    s_models = {};
    const auto& config = Main::gameConfig().audio;
    if (!config) return;
    for (const AudioStreamConfig& stream : config->audioStreams)
        s_models.Set(stream.tag, std::make_shared<AudioStreamModel>(stream));
    // Not reached without a configuration, so that GetAudioStreamModel then returns null quietly
    // instead of logging each tag as missing.
    s_initialized = true;
}

std::shared_ptr<AudioStreamModel> AudioStreamModel::GetAudioStreamModel(TagEnum tag) {
    if (!s_initialized) return nullptr;
    if (const auto* model = s_models.Find(tag)) return *model;
    DBG::Log("No audio stream exists for {0}.", DBG::ERROR, DBG::Main, ToText(tag));
    return nullptr;
}

AudioClipRef AudioStreamModel::AudioClip() {
    // A failed load leaves the pointer null, so the next call tries again.
    if (!m_audioClip) m_audioClip = LoadSound(m_file);
    return m_audioClip;
}

}  // namespace game
