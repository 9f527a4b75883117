#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "engine/Callback.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {

class SceneObject;
class TouchArea;

// Brings touches, keys and the wheel to the widgets, in the frame's input stage. Points are in units of the canvas.
namespace Touches {

struct Hit {
    TouchArea* area;
    SceneObject* object;
    int depth;  // the larger, the nearer; see Widget::DrawOrder
};

// Returns the objects that a touch at the point would hit, nearest first, after filtering.
std::vector<Hit> HitsAt(Vector2 point);
std::vector<Hit> UnfilteredHitsAt(Vector2 point);
SceneObject* HitAt(Vector2 point);  // the nearest; may be missing

// May take hits out or put them in another order: the first one left gets the touch.
void SetHitFilter(std::function<void(std::vector<Hit>&)> filter);

// Only one click counts in a frame. A click handler calls this first, and does nothing if it returns false.
bool TakeClick();
void SetClickGate(std::function<bool()> gate);  // false: no click counts now
Event<SceneObject*>& OnClickTaken();            // before the handlers run: for the sound of a click

SceneObject* Selected();
void Select(SceneObject* object);
Vector2 Point();   // of the touch that is being told about
void CancelAll();  // no touch that is down does anything any more
// What touches were meant for has changed: one that is down doesn't click any more, nor do quick taps that follow.
void ForgetClicks();

void Dispatch();  // called by the frame loop

}  // namespace Touches

// By name anywhere in the interface, or "Window/Name" for one below another. Shown ones go before hidden ones.
SceneObject* FindWidget(std::string_view path);
Rect WidgetRect(const SceneObject& object);       // the visible part, on the canvas
Vector2 WidgetCenter(const SceneObject& object);  // the centre of WidgetRect
// Whether a touch at its centre would reach it or something that belongs to it.
bool IsWidgetTouchable(const SceneObject& object);

}  // namespace engine
