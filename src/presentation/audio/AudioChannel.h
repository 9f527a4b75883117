#pragma once

#include <memory>

#include "engine/audio/Audio.h"

namespace game {

class AudioModel;
class AudioStreamModel;

// A source and the model that it plays now; it is free without one.
struct AudioChannel {
    engine::AudioSource source;
    std::shared_ptr<AudioModel> model;
    float delay = 0;  // seconds until it begins

    // One step of a fade by the model's curve and time. True once it is done.
    bool FadeOut(const AudioStreamModel* stream, float elapsed);
    bool FadeIn(float elapsed);
};

}  // namespace game
