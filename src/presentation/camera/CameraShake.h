#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {
class Camera;
}

namespace game {

// On the main camera: shakes the view for a moment.
class CameraShake : public engine::Component {
  public:
    static constexpr float DEFAULT_SHAKE_INTENSITY = 2, DEFAULT_SHAKE_DECAY = 12;

    void Shake();
    void Shake(float newIntensity, float newDecay);
    void Update(float seconds) override;

    float decay = 0;      // of the intensity, a second
    float intensity = 0;  // how far it goes, in units of the scene

  private:
    engine::Vector3 m_lastShakeOffset;
};

// Keeps a view within a range of shapes, with bars beside it.
class CameraRatioControl : public engine::Component {
  public:
    engine::Vector2 TargetMinAspect{4, 3}, TargetMaxAspect{16, 9};
    static inline engine::Vector2 CurrentWindowSize;  // in pixels, the last fitted view

    float minRatio() const { return TargetMinAspect.x / TargetMinAspect.y; }
    float maxRatio() const { return TargetMaxAspect.x / TargetMaxAspect.y; }
    void ResizeCamera(engine::Camera& camera) const;
    engine::Rect FitView(engine::Vector2 screen) const;  // as a share of the screen
    void Update(float seconds) override;                 // fits the camera of its own object
};

}  // namespace game
