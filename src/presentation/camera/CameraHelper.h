#pragma once

#include "engine/Math.h"

namespace game {

struct Gesture;

// Moves and zooms the main camera as the player's fingers ask for, within the limits of the map. The zoom springs back
// from its hard limits to the soft ones.
class CameraHelper {
  public:
    CameraHelper();

    static float OrthographicSize();
    static void OrthographicSize(float size);  // within the hard limits
    static float Scale();                      // 1 at the closest zoom that isn't sprung back
    static void Scale(float scale);
    static engine::Vector2 Position();
    static void Pan(engine::Vector3 delta);

    void EndOfFrameUpdate(float deltaTime);
    void OnSwipe(const Gesture& gesture);
    void OnPinch(const Gesture& gesture);  // the ground stays under the fingers
    void OnMouseScrolled(float delta);

  private:
    void Glide(engine::Vector3 delta);

    engine::Vector3 m_velocity;     // per second, from the last swipe
    engine::Vector3 m_restOfGlide;  // less than a pixel
};

// Returns the speed, per second, of a camera that the last swipe has moved by `way`.
engine::Vector3 SwipeVelocity(engine::Vector3 way);

// Dampens the speed after a swipe, and returns this frame's movement.
engine::Vector3 GlideOn(engine::Vector3& velocity, float deltaTime);

// Whether a pinch can be used. It isn't a finite number if both fingers were on the same point.
bool IsSanePinch(float deltaPinch);

}  // namespace game
