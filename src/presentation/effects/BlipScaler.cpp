/*
 * Scales a group from 1 to 1.1 and back, as two tweens of 0.1 seconds, the second started when the
 * first completes.
 */
#include "presentation/effects/BlipScaler.h"

namespace game {

BlipScaler::~BlipScaler() {
    m_sequence.Stop();
}

void BlipScaler::Start(SceneObjectGroup group) {
    constexpr float SWOLLEN = 1.1f, SECONDS = 0.1f;
    m_sequence.Stop();
    // The stopped tween may have left the previous group half swollen, so it gets its size back
    // before it is let go.
    m_target.scale(1);
    m_target = std::move(group);
    const auto scaleTo = [this](float from, float to) {
        return engine::Tween::Value<float>(this, "scale", from, to, SECONDS,
                                           [this](const float& scale) { m_target.scale(scale); });
    };
    m_sequence = scaleTo(1, SWOLLEN);
    m_sequence.OnComplete([this, scaleTo] { m_sequence = scaleTo(SWOLLEN, 1); });
}

}  // namespace game
