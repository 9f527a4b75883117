/*
 * Plays sounds through a fixed pool of channels and music through one channel of its own.
 * Initialize loads the models and fills the pool; until then, Play and Stream do nothing. Play
 * claims a free channel, and OnUpdate starts delayed sounds and frees finished ones. Stream and
 * the fade calls only set models and flags, which OnUpdate then works off step by step. Everything
 * shared lies in one AudioState, which Reset replaces as a whole.
 */
#include "presentation/audio/AudioMgr.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/PresentationSettings.h"
#include "core/flow/UpdateDelegate.h"
#include "core/flow/UtilWaits.h"
#include "player/session/Player.h"
#include "presentation/audio/AudioChannel.h"
#include "presentation/audio/AudioModel.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

struct AudioState {
    // During a change its model is already the new music, while its source still plays the old.
    AudioChannel streamSource;
    std::shared_ptr<AudioStreamModel> previousStreamModel;  // fades out while the music changes
    // Start times by the model's address, which is only compared; an entry doesn't keep its model
    // alive.
    SmallerDictionary<const AudioClipModel*, double> recentlyPlayedClips;
    std::vector<std::unique_ptr<AudioChannel>> clipSources;
    // When several are set, a switch goes before a fade-out, and a fade-out before a fade-in.
    bool initialized = false, switchStreams = false, forceFadeIn = false, forceFadeOut = false;
};

// The slot is never deleted, so the state isn't destroyed with the other statics at exit. A
// reference to the state ends with Reset and must be fetched again.
std::unique_ptr<AudioState>& AudioStateSlot() {
    static auto* slot = new std::unique_ptr<AudioState>(std::make_unique<AudioState>());
    return *slot;
}
AudioState& TheAudio() {
    return *AudioStateSlot();
}

// The cast holds because Play puts nothing but clip models into the pool. Null for a free channel.
AudioClipModel* ClipModelOf(const AudioChannel& channel) {
    return static_cast<AudioClipModel*>(channel.model.get());
}

// Needs a channel with a model. The reference taken in Play is given back first, while model and
// clip are still known.
void FreeChannel(AudioChannel& channel) {
    channel.model->RemoveReference(channel.source.Clip());
    channel.model = nullptr;
    channel.source.SetClip(nullptr);
    channel.source.SetLoop(false);
}

// Delayed sounds wait for their start; finished ones are removed.
void UpdateClipChannel(AudioChannel& channel, float elapsed) {
    // A silent channel with a model is either still waiting or finished, and the delay tells
    // which. With a delay of 0.25 and updates of 0.1 seconds, the third update starts the sound;
    // once it has ended, the delay is below zero and the channel is freed.
    if (!channel.model || channel.source.IsPlaying()) return;
    if (channel.delay <= 0) return FreeChannel(channel);
    channel.delay -= elapsed;
    if (channel.delay <= 0) channel.source.Play();
}

// The first music, and the next one once the old has faded out.
void StartWaitingStream(AudioChannel& stream) {
    // A clip that is still set means that the old music hasn't been let go, so the new one has to
    // wait.
    if (stream.source.IsPlaying() || !stream.model || stream.source.Clip()) return;
    AudioClipRef clip = stream.model->AudioClip();
    // Without a clip nothing has changed yet, and the next update tries again.
    if (!clip) return;
    stream.source.SetLoop(stream.model->Loop);
    stream.source.SetClip(std::move(clip));
    stream.source.Play();
}

void ForceFadeOut(AudioState& audio, float seconds) {
    // If a change was under way, the old music is what sounds, so its curve and time apply.
    const auto* playing = audio.previousStreamModel
                              ? audio.previousStreamModel.get()
                              : static_cast<const AudioStreamModel*>(audio.streamSource.model.get());
    if (!audio.streamSource.FadeOut(playing, seconds)) return;
    audio.forceFadeOut = false;
    // Dropping the old clip lets StartWaitingStream begin the new music, still at volume 0.
    // Without a change the clip stays, and a later fade-in only has to raise the volume.
    if (std::exchange(audio.previousStreamModel, nullptr)) audio.streamSource.source.SetClip(nullptr);
}

// Channels waiting out a delay count towards the limit too: with a limit of 2, a third sound is
// refused while two play or wait. Null as well when the whole pool is taken.
AudioChannel* FindFreeChannel(AudioState& audio, const AudioClipModel& model) {
    const auto isBusyWith = [&model](const auto& channel) { return channel->model.get() == &model; };
    if (model.Limit > 0 && std::ranges::count_if(audio.clipSources, isBusyWith) >= model.Limit) return nullptr;
    const auto free = std::ranges::find_if(audio.clipSources, [](const auto& channel) { return !channel->model; });
    return free == audio.clipSources.end() ? nullptr : free->get();
}

// With an interval of 0.05, a sound started at 10.00 is refused at 10.03 and allowed at 10.06. An
// interval of 0 turns the check off.
bool WasPlayedJustNow(const AudioState& audio, const AudioClipModel& model, double now) {
    const double* last = audio.recentlyPlayedClips.Find(&model);
    return last && model.Interval > 0 && now - *last < model.Interval;
}

}  // namespace

void AudioMgr::Initialize() {
    // Runs once however often Initialize is called; a second subscription would advance fades and
    // delays twice per update. It outlasts Reset, after which OnUpdate returns early.
    static const bool s_subscribed = [] {
        UpdateDelegate::Updated.Add(ElapsedTimeDelegate([](double elapsed) { OnUpdate(elapsed); }));
        return true;
    }();
    (void)s_subscribed;
    AudioClipModel::Initialize();
    AudioStreamModel::Initialize();
    // Must come before the state is fetched, as it destroys the previous one.
    Reset();
    AudioState& audio = TheAudio();
    const int32_t count = ScalabilityMgr::IsLowEndDevice() ? GlobalVars::AUDIO_MAX_CONCURRENT_CLIPS_SD
                                                           : GlobalVars::AUDIO_MAX_CONCURRENT_CLIPS;
    for (int32_t i = 0; i < std::clamp(count, 0, 256); ++i)
        audio.clipSources.push_back(std::make_unique<AudioChannel>());
    // Silence at the start makes the first music fade in rather than begin at full volume.
    audio.streamSource.source.SetVolume(0);
    audio.initialized = true;
}

void AudioMgr::Reset() {
    AudioStateSlot() = std::make_unique<AudioState>();
}

// False while there is no game or no player yet.
bool AudioMgr::MusicEnabled() {
    return Main::GetInstance() && Main::player() && Main::player()->IsMusicEnabled();
}

bool AudioMgr::SoundEnabled() {
    return Main::GetInstance() && Main::player() && Main::player()->IsSoundEnabled();
}

// --- sounds

bool AudioMgr::Play(TagEnum tag, int32_t level, AudioClipAction action, Action onComplete) {
    AudioState& audio = TheAudio();
    if (!audio.initialized || !SoundEnabled()) return false;
    const auto model = AudioClipModel::GetAudioClipModel(tag, level, action);
    AudioChannel* channel = model ? FindFreeChannel(audio, *model) : nullptr;
    const double now = Main::getUnwarpedTime();
    // The order matters: a channel exists only if the model does, so the model may be dereferenced
    // after this test.
    if (!channel || WasPlayedJustNow(audio, *model, now)) return false;
    const AudioClipRef clip = model->AudioClip();
    if (!clip) return false;
    // Noted only once the clip is there, so a failed attempt doesn't block the next. From here on
    // the sound is accepted; onComplete is never called when false is returned.
    audio.recentlyPlayedClips.Set(model.get(), now);
    channel->model = model;
    channel->source.SetVolume(model->Volume());
    channel->source.SetPitch(model->Pitch());
    channel->source.SetLoop(model->Loop);
    channel->source.SetClip(clip);
    channel->delay = model->Delay;
    if (channel->delay <= 0) channel->source.Play();
    // Taken for delayed sounds too, and held until FreeChannel gives it back.
    model->AddReference(clip);
    if (onComplete) Util::WaitSeconds(static_cast<float>(clip->Length()), std::move(onComplete));
    return true;
}

bool AudioMgr::Play(const EntityController& entity, AudioClipAction action) {
    return Play(entity.entityId, entity.GetLevel(), action);
}

// Stops the first matching sound that is playing, not all of them. Its channel keeps the model
// until the next update finds it silent and frees it.
void AudioMgr::Stop(TagEnum tag, int32_t level, AudioClipAction action) {
    AudioState& audio = TheAudio();
    const auto found = std::ranges::find_if(audio.clipSources, [&](const auto& channel) {
        const AudioClipModel* model = ClipModelOf(*channel);
        return model && channel->source.IsPlaying() && model->Tag == tag && model->Action == action &&
               std::ranges::count(model->Levels, level) > 0;
    });
    if (found != audio.clipSources.end()) (*found)->source.Stop();
}

void AudioMgr::Stop(const EntityController& entity, AudioClipAction action) {
    Stop(entity.entityId, entity.GetLevel(), action);
}

// Tests for a model rather than for playing, so sounds waiting out a delay are dropped as well.
void AudioMgr::StopSounds() {
    for (const auto& channel : TheAudio().clipSources)
        if (channel->model) FreeChannel(*channel);
}

// --- music

void AudioMgr::Stream(TagEnum tag) {
    AudioState& audio = TheAudio();
    if (!audio.initialized) return;
    const auto model = AudioStreamModel::GetAudioStreamModel(tag);
    // Asking again for the current music changes nothing, so it doesn't start over.
    if (!model || model == audio.streamSource.model) return;
    audio.switchStreams = true;
    // Has to be kept before the model is replaced, since the fade-out needs the old music's curve
    // and time. It is null for the first music.
    audio.previousStreamModel = std::static_pointer_cast<AudioStreamModel>(audio.streamSource.model);
    audio.streamSource.model = model;
}

void AudioMgr::FadeOutMusic() {
    if (MusicEnabled()) TheAudio().forceFadeOut = true;
}

void AudioMgr::FadeInMusic() {
    if (MusicEnabled()) TheAudio().forceFadeIn = true;
}

// Sets both flags, so that turning music on cancels a fade-out under way and the other way round.
void AudioMgr::ToggleMusic(bool onOff) {
    AudioState& audio = TheAudio();
    audio.forceFadeIn = onOff;
    audio.forceFadeOut = !onOff;
    // A pending change of music continues, so that the old music doesn't return.
    audio.switchStreams = onOff && audio.previousStreamModel;
}

const engine::AudioSource& AudioMgr::streamSource() {
    return TheAudio().streamSource.source;
}

void AudioMgr::OnUpdate(double elapsed) {
    AudioState& audio = TheAudio();
    if (!audio.initialized) return;
    const auto seconds = static_cast<float>(elapsed);
    for (const auto& channel : audio.clipSources) UpdateClipChannel(*channel, seconds);
    // Runs before the fades, so new music is already playing, at volume 0, when its fade-in
    // begins.
    StartWaitingStream(audio.streamSource);
    if (audio.switchStreams) {
        SwtichStreams(elapsed);
    } else if (audio.forceFadeOut) {
        ForceFadeOut(audio, seconds);
    } else if (audio.forceFadeIn) {
        // Stays set until the full volume is reached.
        audio.forceFadeIn = !audio.streamSource.FadeIn(seconds);
    }
}

// Fades out the old music, then fades in the new one, which the update has started in the meantime.
void AudioMgr::SwtichStreams(double elapsed) {
    AudioState& audio = TheAudio();
    AudioChannel& stream = audio.streamSource;
    // Not null here: switchStreams is set only once Stream has put a model into the channel.
    const auto* current = static_cast<const AudioStreamModel*>(stream.model.get());
    const auto seconds = static_cast<float>(elapsed);
    if (!MusicEnabled()) {
        stream.FadeOut(current, seconds);
    } else if (!audio.previousStreamModel && stream.source.Volume() < current->Volume()) {
        // Reached only after the old music is gone. For the first music this is so from the start.
        stream.FadeIn(seconds);
    } else {
        stream.FadeOut(audio.previousStreamModel.get(), seconds);
        if (stream.source.Volume() <= 0) {
            // Without the clip, the next update can start the new music; without the previous
            // model, the next call takes the fade-in branch.
            stream.source.SetClip(nullptr);
            audio.previousStreamModel = nullptr;
        }
    }
    // While the old music fades out, its volume may equal the target, so check for it as well.
    audio.switchStreams = audio.previousStreamModel || stream.source.Volume() != current->Volume();
}

}  // namespace game
