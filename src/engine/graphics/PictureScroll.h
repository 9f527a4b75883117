#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace engine {

// In pixels of the screen.
struct PixelShift {
    int right = 0, up = 0;
    friend bool operator==(PixelShift, PixelShift) = default;
};

// While the player drags the city, most of the last picture is still right, only elsewhere on the screen. This tells by
// how many whole pixels the world has moved, so that the renderer can copy what stays in view.
//
// It starts over when nothing can be copied: after a zoom, or a move by a part of a pixel. It also does so once the
// world has rested for some frames, because a copy may differ by a shade from what drawing in place gives.
class PictureScroll {
  public:
    static constexpr int FRAMES_TO_REST = 10;

    // Called once for each picture. Returns how far the one before has moved.
    PixelShift Follow(const Rect& view, Vector2 pixelsPerUnit);

    uint64_t Starts() const { return m_starts; }
    PixelShift SinceStart() const { return m_shift; }

  private:
    Rect m_startView, m_lastView;
    uint64_t m_starts = 0;
    PixelShift m_shift;
    int m_restingFrames = 0;
    bool m_isCopied = false;  // the view has moved since the start, so the picture holds copied parts
};

}  // namespace engine
