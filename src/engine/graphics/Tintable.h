#pragma once

#include "engine/Math.h"

namespace engine {

// Everything that is drawn in a colour of its own: widgets, sprites, texts. Fades and colour tweens work on this.
class Tintable {
  public:
    virtual ~Tintable() = default;
    virtual Color GetColor() const = 0;
    virtual void SetColor(Color color) = 0;

    float GetAlpha() const { return GetColor().a; }
    void SetAlpha(float alpha) { SetColor(GetColor().WithAlpha(alpha)); }
};

}  // namespace engine
