#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {
class Sprite;
}

namespace game {

// A wave of brightness over an object and what hangs below it, while enabled.
class Blinker2 : public engine::Component {
  public:
    static constexpr float RESOLUTION = 512;
    // Up and down between two values, `speed` times a second.
    static float Wave(double time, float speed, float min, float max);

    float GetBrightnessAmount() const;
    void Update(float seconds) override;
    void OnDisable() override { ClearBrightness(); }
    void ClearBrightness();

    bool canResetTranformBrightness = false;  // the object's own sprite too, not only those below

  private:
    float m_speed = 1.25f, m_minRange = 1, m_maxRange = 1.3f;
};

// A wave of transparency over the first sprite, while it exists.
class AlphaBlinker : public engine::Component {
  public:
    void SetRange(float min, float max) {
        m_minRange = min;
        m_maxRange = max;
    }
    void SetSpeed(float speed) { m_speed = speed; }
    void Update(float seconds) override;
    void OnDestroy() override;

  private:
    engine::SceneObject* SpriteObject() const;
    float m_speed = 1.25f, m_minRange = 0.4f, m_maxRange = 0.7f;
};

// Colours the sprites directly below its object, until it is destroyed.
class ColorTint : public engine::Component {
  public:
    void SetTint(engine::Color color);
    void ResetTint(engine::Color color) { SetTint(color); }
    void OnDestroy() override { SetTint({}); }
};

// Takes all of the above away: the sprite goes back to its pool.
void StripEffects(engine::SceneObject& object);

}  // namespace game
