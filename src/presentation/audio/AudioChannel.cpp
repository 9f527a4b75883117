/*
 * Moves a channel's volume one step per call, towards silence or towards the model's full volume.
 * The caller repeats FadeOut or FadeIn with the time passed until it returns true.
 */
#include "presentation/audio/AudioChannel.h"

#include <algorithm>

#include "core/log/DBG.h"
#include "presentation/audio/AudioModel.h"

namespace game {
namespace {

// Returns the volume after `elapsed` more seconds of the fade.
float StepFade(float from, float to, float full, AudioCurve curve, float seconds, float elapsed) {
    // Any curve but Linear, or a fade without duration, jumps to the target in one step.
    // Otherwise, with a full volume of 0.8 over 2 seconds, half a second changes the volume by
    // 0.2.
    if (curve != AudioCurve::Linear || seconds <= 0) return to;
    const float step = full / seconds * elapsed;
    return std::clamp(to > from ? from + step : from - step, 0.0f, full);
}

}  // namespace

// The stream is passed in because the channel's own model may already be the next music. Null
// counts as done and leaves the volume alone.
bool AudioChannel::FadeOut(const AudioStreamModel* stream, float elapsed) {
    if (!stream) return true;
    if (stream->FadeOutCurve == AudioCurve::Exponential)
        DBG::Log("AudioCurve.Exponential is currently unsupported for fading out volume.");
    source.SetVolume(
        StepFade(source.Volume(), 0, stream->Volume(), stream->FadeOutCurve, stream->FadeOutTime, elapsed));
    return source.Volume() <= 0;
}

bool AudioChannel::FadeIn(float elapsed) {
    const auto* stream = dynamic_cast<const AudioStreamModel*>(model.get());
    if (!stream) return true;
    if (stream->FadeInCurve == AudioCurve::Exponential)
        DBG::Log("AudioCurve.Exponential is currently unsupported for fading in volume.");
    const float full = stream->Volume();
    source.SetVolume(source.Volume() >= full
                         ? full
                         : StepFade(source.Volume(), full, full, stream->FadeInCurve, stream->FadeInTime, elapsed));
    return source.Volume() >= full;
}

}  // namespace game
