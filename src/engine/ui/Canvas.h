#pragma once

#include <vector>

#include "engine/ui/Panel.h"

namespace engine {

// The root of the interface: 720 units high, as wide as the screen's shape gives (from 4:3 to 21:9), with its origin in
// the middle and y upwards. Widgets show only below a canvas.
class Canvas : public Panel {
  public:
    static constexpr float HEIGHT = 720;
    // A screen of another shape shows bars.
    static constexpr float NARROWEST = 4.0f / 3.0f, WIDEST = 2.4f;  // what is sold as 21:9 is a little wider
    static constexpr int LAYER = 5;  // of the scene objects in the interface; the cameras of the world leave it out

    // Makes a canvas and, with the first one, has every frame lay out, draw and dispatch touches.
    static Canvas* Create(std::string name = "UIRoot");
    static Canvas* Main();  // the first one; may be missing
    static const std::vector<Canvas*>& All();

    static Vector2 ScreenSize();  // in pixels
    // Overrides what the renderer says, for tests and for runs without one. Zero ends the override.
    static void SetScreenSize(Vector2 pixels);
    static Rect View();      // what it shows, in units
    static Rect Viewport();  // the pixels that it takes of the screen
    static float UnitsPerPixel();
    static Vector2 PixelToPoint(Vector2 pixel);
    static Vector2 PointToPixel(Vector2 point);

    // The part of the screen that no cut-out covers, in pixels. Widgets hear of a change by OnSafeArea.
    static Rect SafeArea();
    static void SetSafeArea(const Rect& pixels);

    static void LayoutAll();  // the frame's layout stage; may be called for a result at once
    static void DrawAll();
    static void RefreshOrder();  // of the shown widgets; drawing and touches do this themselves

    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
