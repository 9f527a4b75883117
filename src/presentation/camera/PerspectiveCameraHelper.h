#pragma once

#include <functional>
#include <optional>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {
class Camera;
}

namespace game {

struct Gesture;

// Moves a camera that looks at a map from a distance, within a box. Zooming moves it along z. What it shows lies flat
// at z = 0, so its view is as large as its distance gives.
class PerspectiveCameraHelper {
  public:
    // x and y of the limits are the lowest and the highest. Of z, minLimits has the highest.
    PerspectiveCameraHelper(engine::Camera* camera, engine::Vector3 minLimits, engine::Vector3 maxLimits,
                            bool panLimitScalingEnabled, std::optional<engine::Vector3> initialPos = {});

    void SetActive(bool active);  // with its camera; an inactive one ignores everything
    engine::Vector3 GetPosition() const;
    void SetPosition(engine::Vector3 position);
    void SetRotation(engine::Vector3 degrees);
    void SetScrollLock(bool scrollLock) { m_isScrollLocked = scrollLock; }
    void SetLimits(engine::Vector3 minLimits, engine::Vector3 maxLimits);
    void CenterOnPosition(engine::Vector3 position, std::function<void()> onComplete);  // glides there

    void EndOfFrameUpdate(float deltaTime);
    void Pan(engine::Vector3 delta);
    void OnSwipe(const Gesture& gesture);
    void OnPinch(const Gesture& gesture);
    void OnMouseScrolled(float delta);
    void UpdateZoom(float deltaZoomAmount);

  private:
    bool IsMovable() const;
    void FindMirroring();
    engine::Vector3 ScreenToWorld(engine::Vector2 pixel, float depth) const;

    engine::Ref<engine::Camera> m_camera;
    bool m_panLimitScalingEnabled, m_isMirrored = false, m_isActive = false, m_isScrollLocked = false;
    engine::Vector3 m_velocity, m_minLimits, m_maxLimits;
};

}  // namespace game
