/*
 * Turns the input of a frame into callbacks on the touch targets of scene objects. Dispatch
 * handles lost focus first, then touches, hover, the wheel and keys. A touch that hits something
 * gets an entry that lives from its beginning to its end and remembers what was pressed and what
 * is dragged. All of this state sits in one TouchState, and handlers may change it while they are
 * being called, so the code works on copies and references that can go empty. The last part finds
 * widgets by name and tells which part of them can be seen and touched.
 */
#include "engine/ui/Touches.h"

#include <algorithm>

#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/SceneState.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/UiTree.h"
#include "engine/ui/WorldWidgets.h"

namespace engine {
namespace {

constexpr float DRAG_DISTANCE = 14;  // a finger is never quite still
constexpr double LONG_PRESS_SECONDS = 0.6;
constexpr double SECONDS_TO_SEE = 0.4;  // that a window has come to light, for somebody who taps on quickly

struct FingerOnWidget {
    int id = 0;
    // Stays the same for the whole touch, even when the finger leaves the object.
    Ref<SceneObject> pressed;
    // Empty until an object has asked for the drag; it may be a parent of the pressed one.
    Ref<SceneObject> dragged;
    Vector2 start, last;
    double since = 0;
    bool clicks = true;  // a click may still follow
    bool isLong = false;
    bool moved = false;  // beyond the drag distance
};

struct TouchState {
    // Only touches that began on an object are in here, one entry for each id.
    std::vector<FingerOnWidget> fingers;
    std::function<void(std::vector<Touches::Hit>&)> filter;
    std::function<bool()> gate;
    Event<SceneObject*> clickTaken;
    int64_t clickFrame = -1;
    Ref<SceneObject> selected, hovered;
    Ref<SceneObject> tappedWindow;  // missing: the last touch was in the city, or a new question has come since
    double clicksFrom = 0;          // no click counts before
    // The hover point starts far outside, so that the first real pointer position counts as a
    // move.
    Vector2 hoverPoint{1e9f, 1e9f}, point;
    uint64_t hoverStructure = 0;
};
TouchState& TheTouches() {
    // Created on first use and never deleted, so it can still be used while the program shuts
    // down.
    static auto* state = new TouchState;
    return *state;
}

// Calls every touch target on the object, or with `untilTaken` up to the first that returns true. Returns whether one
// did.
template <class Call>
bool TellTargets(const Ref<SceneObject>& reference, const char* what, Call call, bool untilTaken = false) {
    // The targets are gathered before the first call, because a handler may add or remove
    // components or destroy the object. Those destroyed meanwhile are skipped below.
    SceneObject* object = reference.Get();
    if (!object) return false;
    std::vector<Ref<Component>> components;
    for (const auto& component : object->Components()) {
        if (component->IsActiveAndEnabled() && dynamic_cast<TouchTarget*>(component.get())) {
            components.emplace_back(component.get());
        }
    }
    bool taken = false;
    for (const auto& component : components) {
        if (!component) continue;
        auto& target = dynamic_cast<TouchTarget&>(*component);
        // The call stands left of the ||, so a target is still told when an earlier one has
        // returned true.
        Guarded(*component, what, [&] { taken = call(target) || taken; });
        if (taken && untilTaken) return true;
    }
    return taken;
}

// For callbacks without an answer: the false makes sure that no target ends the round early.
template <class Call>
void TellTouched(const Ref<SceneObject>& object, const char* what, Call call) {
    TellTargets(object, what, [&call](TouchTarget& target) {
        call(target);
        return false;
    });
}

// The nearest object from this one upwards that answers true.
template <class Call>
SceneObject* AskUpwards(SceneObject* object, const char* what, Call call) {
    // Starts with the object itself. Without an object, as when nothing was hit, the answer is
    // null.
    for (; object; object = object->Parent()) {
        if (TellTargets(object, what, call, true)) return object;
    }
    return nullptr;
}

// What stands in the city belongs to no window.
SceneObject* WindowOf(SceneObject* object) {
    while (object && object->Parent() && !object->Parent()->GetComponent<Canvas>()) object = object->Parent();
    // The climb ends at the direct child of a canvas, or at a root. A root has no parent and gives
    // null. For Buy inside Shop on a canvas, the window is Shop.
    return object && object->Parent() ? object : nullptr;
}

void BeginTouch(const Touch& touch, Vector2 point) {
    SceneObject* object = Touches::HitAt(point);
    TouchState& state = TheTouches();
    // The window is stored even when it is null. Say a second quick tap at 10.0 s lands in a new
    // window: clicks then count from 10.4 s. A third at 10.2 s finds the same window, so the limit
    // stays and the tap does nothing. A first tap (tapCount 1) lifts the limit at once.
    const Ref<SceneObject> window = WindowOf(object), before = std::exchange(state.tappedWindow, window);
    // Quick taps at one place are meant for what the first one hit. In a window that has come to light since, they
    // would buy or answer what nobody has read.
    if (touch.tapCount < 2)
        state.clicksFrom = 0;
    else if (window != before)
        state.clicksFrom = Clock::RealTime() + SECONDS_TO_SEE;
    // Also runs without an object: a touch beside everything clears the selection.
    Touches::Select(object);
    if (!object) return;
    FingerOnWidget finger;
    finger.id = touch.id;
    // Settled when the touch begins. Holding the finger down past the limit doesn't bring the
    // click back.
    finger.clicks = Clock::RealTime() >= state.clicksFrom;
    finger.pressed = object;
    finger.start = finger.last = point;
    finger.since = Clock::RealTime();
    // Entered before anybody is told, so that a handler that cancels all touches also reaches this
    // one.
    state.fingers.push_back(finger);
    TellTouched(finger.pressed, "OnPress", [](TouchTarget& target) { target.OnPress(true); });
}

void MoveTouch(FingerOnWidget& finger, Vector2 point) {
    // From (0, 0) to (10, 10) is about 14.1 and counts as moved; to (10, 9) is about 13.5 and
    // doesn't. The question is asked once per touch: if nobody wants the drag now, the touch stays
    // without one, but may still click.
    if (!finger.moved && (point - finger.start).Length() > DRAG_DISTANCE) {
        finger.moved = true;
        const Vector2 way = point - finger.start;
        finger.dragged =
            AskUpwards(finger.pressed.Get(), "WantsDrag", [way](TouchTarget& target) { return target.WantsDrag(way); });
        if (finger.dragged) {
            finger.clicks = false;
            // When a parent takes the drag, the pressed object is released right here, and
            // EndTouch leaves it out. An object that drags itself stays pressed to the end.
            if (finger.dragged != finger.pressed) {
                TellTouched(finger.pressed, "OnPress", [](TouchTarget& target) { target.OnPress(false); });
            }
            const Vector2 start = finger.start;
            TellTouched(finger.dragged, "OnDragStart", [start](TouchTarget& target) { target.OnDragStart(start); });
        }
    }
    // The last point advances without a drag too. A finger that goes from 0 to 10 and then to 20
    // starts its drag with point 0, and the first delta is 10, not 20.
    const Vector2 delta = point - finger.last;
    finger.last = point;
    if (finger.dragged && delta != Vector2{}) {
        TellTouched(finger.dragged, "OnDrag", [delta, point](TouchTarget& target) { target.OnDrag(delta, point); });
    }
}

// The entry is already out of the list, so this works on its own copy.
void EndTouch(FingerOnWidget finger, const Touch& touch, Vector2 point) {
    if (finger.dragged) TellTouched(finger.dragged, "OnDragEnd", [](TouchTarget& target) { target.OnDragEnd(); });
    // Left out when a parent took the drag, since MoveTouch has sent the release then.
    if (!finger.dragged || finger.dragged == finger.pressed) {
        TellTouched(finger.pressed, "OnPress", [](TouchTarget& target) { target.OnPress(false); });
    }
    // A cancelled touch gets its drag end and release above, but no click. The pressed object may
    // also have been destroyed by now.
    if (touch.phase == TouchPhase::Canceled || !finger.clicks || !finger.pressed) return;
    // After a swipe that moved the camera, the same world widget is still below the finger. That isn't a click.
    if (finger.moved && finger.pressed->GetComponentInParent<WorldWidgets>()) return;
    // The finger has to come up over the object it went down on. It may have left and returned in
    // between.
    if (Touches::HitAt(point) != finger.pressed.Get()) return;
    TellTouched(finger.pressed, "OnClick", [](TouchTarget& target) { target.OnClick(); });
    // Comes after the ordinary click of the second tap. A third quick tap gives a click, but no
    // further double click.
    if (touch.tapCount == 2) {
        TellTouched(finger.pressed, "OnDoubleClick", [](TouchTarget& target) { target.OnDoubleClick(); });
    }
}

void HoldTouch(FingerOnWidget& finger) {
    // A touch that began at 2.0 s is long from 2.6 s on, unless it has moved beyond the drag
    // distance before.
    if (finger.isLong || finger.moved || Clock::RealTime() - finger.since < LONG_PRESS_SECONDS) return;
    // Set before the targets are asked, so they are asked once, whatever they answer. If none
    // takes it, the click still follows on release.
    finger.isLong = true;
    const bool taken =
        TellTargets(finger.pressed, "OnLongPress", [](TouchTarget& target) { return target.OnLongPress(); });
    if (taken) finger.clicks = false;
}

// Handlers may cancel all touches: a finger is looked up again after every call.
void DispatchTouch(const Touch& touch) {
    // Stored before any handler runs, since handlers read it through Touches::Point.
    const Vector2 point = TheTouches().point = Canvas::PixelToPoint(touch.position);
    auto& fingers = TheTouches().fingers;
    const auto find = [&] {
        return std::find_if(fingers.begin(), fingers.end(), [&](const auto& finger) { return finger.id == touch.id; });
    };
    if (touch.phase == TouchPhase::Began) {
        // An id that begins again replaces its old entry, so two entries never share one id.
        if (find() != fingers.end()) fingers.erase(find());
        BeginTouch(touch, point);
        return;
    }
    auto found = find();
    // The touch began beside everything or has been cancelled. It is ignored until it begins anew.
    if (found == fingers.end()) return;
    // A copy, because handlers can change the list and leave an iterator or reference into it
    // dangling.
    FingerOnWidget finger = *found;
    if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) {
        // Taken out before the handlers run: if one of them cancels all touches, this one isn't
        // ended twice.
        fingers.erase(found);
        // The end can bring a new position too. A swipe so quick that only its end lies beyond the
        // distance still becomes a drag.
        MoveTouch(finger, point);
        EndTouch(finger, touch, point);
        return;
    }
    MoveTouch(finger, point);
    HoldTouch(finger);
    found = find();
    // Written back only if the entry is still there, so a touch cancelled by a handler doesn't
    // come back.
    if (found != fingers.end()) *found = finger;
}

void DispatchHover(Vector2 point) {
    TouchState& state = TheTouches();
    // The hit test is repeated only after the pointer or the tree has changed. A window that opens
    // under a resting pointer changes the structure and so gets its hover.
    if (point == state.hoverPoint && state.hoverStructure == UiTree::Structure()) return;
    state.hoverPoint = point;
    state.hoverStructure = UiTree::Structure();
    const Ref<SceneObject> over = Touches::HitAt(point);
    if (over == state.hovered) return;
    // The new object is stored first, then the old one hears that the pointer has left, and the
    // new one that it has come.
    const Ref<SceneObject> before = std::exchange(state.hovered, over);
    TellTouched(before, "OnHover", [](TouchTarget& target) { target.OnHover(false); });
    TellTouched(over, "OnHover", [](TouchTarget& target) { target.OnHover(true); });
}

// The next text field of the same window; after the last one, the first.
void SelectNextInput(SceneObject& selected) {
    const SceneObject* window = WindowOf(&selected);
    if (!window || !selected.GetComponent<InputField>()) return;
    std::vector<InputField*> fields;
    window->GetComponentsInChildren(fields);
    const auto now = std::ranges::find(fields, &selected, [](const InputField* field) { return &field->Object(); });
    if (now == fields.end()) return;
    // With fields A, B and C, Tab leads from C back to A. A lone field leads to itself, and Select
    // then does nothing.
    InputField& next = std::next(now) == fields.end() ? *fields.front() : **std::next(now);
    Touches::Select(&next.Object());
}

void DispatchKeys(const InputState& input) {
    for (const KeyPress& key : input.keys) {
        // Read again for every key, as a handler may move the selection: after Tab, an Enter in
        // the same frame goes to the next field.
        const Ref<SceneObject> selected = TheTouches().selected;
        if (!selected) return;
        // All targets of the object hear the key, even after one has taken it. A taken Enter or
        // Tab loses its usual effect.
        const bool taken = TellTargets(selected, "OnKey", [&key](TouchTarget& target) { return target.OnKey(key); });
        if (!taken && key.key == Key::Enter) {
            TellTouched(selected, "OnSubmit", [](TouchTarget& target) { target.OnSubmit(); });
        }
        // The handlers just called may have destroyed the object, hence the second look at the
        // reference.
        if (!taken && key.key == Key::Tab && selected) SelectNextInput(*selected);
    }
    if (!input.text.empty()) {
        // Text comes after all keys of the frame and goes to whatever is selected by then.
        TellTouched(TheTouches().selected, "OnType", [&input](TouchTarget& target) { target.OnType(input.text); });
    }
}

}  // namespace

// --- hits

std::vector<Touches::Hit> Touches::UnfilteredHitsAt(Vector2 point) {
    // The same limits as in UiTree::Draw. Change them together, so that drawing and touching keep
    // agreeing.
    constexpr float INVISIBLE = 0.001f, REACH = -99.5f;
    std::vector<Hit> hits;
    const auto& touchables = UiTree::Touchables();
    // The list is in drawing order, so going backwards gives the nearest first.
    for (auto item = touchables.rbegin(); item != touchables.rend(); ++item) {
        if (!UiTree::IsInClip(item->clip, point) || !item->area->Contains(point)) continue;
        SceneObject& object = item->area->Object();
        const auto* widget = object.GetComponentInParent<Widget>();
        // An object that blocks touches may be transparent itself. But inside a container that has faded out, nothing
        // takes touches.
        const Widget* holder = widget && &widget->Object() == &object ? widget->ParentWidget() : widget;
        if (object.Position().z < REACH || (holder && holder->FinalAlpha() < INVISIBLE)) continue;
        hits.push_back({item->area, &object, item->order});
    }
    WorldWidgets::AddHits(point, hits);
    return hits;
}

std::vector<Touches::Hit> Touches::HitsAt(Vector2 point) {
    std::vector<Hit> hits = UnfilteredHitsAt(point);
    if (TheTouches().filter) TheTouches().filter(hits);
    return hits;
}

SceneObject* Touches::HitAt(Vector2 point) {
    const auto hits = HitsAt(point);
    return hits.empty() ? nullptr : hits.front().object;
}

void Touches::SetHitFilter(std::function<void(std::vector<Hit>&)> filter) {
    TheTouches().filter = std::move(filter);
}

// --- clicks and selection

bool Touches::TakeClick() {
    TouchState& state = TheTouches();
    // A refused click leaves the frame's click unused, and the gate isn't asked again once one has
    // counted.
    if (state.clickFrame == Clock::FrameCount() || (state.gate && !state.gate())) return false;
    state.clickFrame = Clock::FrameCount();
    return true;
}

void Touches::SetClickGate(std::function<bool()> gate) {
    TheTouches().gate = std::move(gate);
}

Event<SceneObject*>& Touches::OnClickTaken() {
    return TheTouches().clickTaken;
}

SceneObject* Touches::Selected() {
    return TheTouches().selected.Get();
}

void Touches::Select(SceneObject* object) {
    TouchState& state = TheTouches();
    // Selecting the same object again tells nobody.
    if (state.selected == object) return;
    // Stored before the handlers run, so Selected already gives the new object while the old one
    // hears of its loss.
    const Ref<SceneObject> now = object, before = std::exchange(state.selected, now);
    TellTouched(before, "OnSelect", [](TouchTarget& target) { target.OnSelect(false); });
    TellTouched(now, "OnSelect", [](TouchTarget& target) { target.OnSelect(true); });
}

Vector2 Touches::Point() {
    return TheTouches().point;
}

void Touches::CancelAll() {
    TheTouches().clickFrame = -1;  // the next click counts, even if the frame counter has restarted
    // The list is emptied before the loop. A handler that cancels again finds nothing, and can't
    // disturb the loop.
    for (const FingerOnWidget& finger : std::exchange(TheTouches().fingers, {})) {
        if (finger.dragged) TellTouched(finger.dragged, "OnDragEnd", [](TouchTarget& target) { target.OnDragEnd(); });
        TellTouched(finger.pressed, "OnPress", [](TouchTarget& target) { target.OnPress(false); });
    }
}

void Touches::ForgetClicks() {
    // The touches stay in the list: presses and drags still end normally, only without a click.
    for (FingerOnWidget& finger : TheTouches().fingers) finger.clicks = false;
    // With no window remembered, the next quick tap in any window counts as one in a new window
    // and has to wait.
    TheTouches().tappedWindow = nullptr;
}

void Touches::Dispatch() {
    const InputState& input = Input::Current();
    // Comes before the touches, so a finger lifted in the same frame no longer finds its entry and
    // can't click.
    if (input.focusLost) CancelAll();
    for (const Touch& touch : input.touches) DispatchTouch(touch);
    const Vector2 pointer = Canvas::PixelToPoint(input.pointer);
    // With a finger down, the hovered object stays as it was.
    if (input.touches.empty()) DispatchHover(pointer);
    if (input.wheel != 0) {
        AskUpwards(HitAt(pointer), "OnScroll", [&input](TouchTarget& target) { return target.OnScroll(input.wheel); });
    }
    DispatchKeys(input);
}

// --- finding

namespace {

SceneObject* FindShownFirst(const SceneObject& below, std::string_view name, bool shown) {
    for (SceneObject* child : below.Children()) {
        // Hidden children are passed over with all that is below them. The search for hidden ones
        // goes through shown branches too.
        if (shown && !child->IsActive()) continue;
        if (child->Name() == name && child->IsActive() == shown) return child;
        if (SceneObject* found = FindShownFirst(*child, name, shown)) return found;
    }
    return nullptr;
}

SceneObject* FindBelow(const SceneObject& below, std::string_view name) {
    // Two passes, so a shown object deep down goes before a hidden one further up.
    SceneObject* found = FindShownFirst(below, name, true);
    return found ? found : FindShownFirst(below, name, false);
}

}  // namespace

SceneObject* FindWidget(std::string_view path) {
    const size_t slash = path.find('/');
    SceneObject* hidden = nullptr;
    for (const Canvas* canvas : Canvas::All()) {
        SceneObject* found = FindBelow(canvas->Object(), path.substr(0, slash));
        // For "Shop/Buy", slash is 4: Shop is found above, then substr(5) gives Buy and the loop
        // ends. Without a slash the loop doesn't run. Longer paths go down one name at a time.
        for (size_t from = slash; found && from != std::string_view::npos;) {
            const size_t next = path.find('/', from + 1);
            found = FindBelow(*found, path.substr(from + 1, next == std::string_view::npos ? next : next - from - 1));
            from = next;
        }
        if (found && found->IsActive()) return found;
        // Kept only as a last resort: a shown object on a later canvas or in the world still wins.
        if (!hidden) hidden = found;
    }
    for (const WorldWidgets* host : WorldWidgets::All()) {
        // World widgets are compared with the whole path; it isn't split here.
        if (host->Object().Name() == path) return &host->Object();
        if (SceneObject* found = FindShownFirst(host->Object(), path, true)) return found;
    }
    return hidden;
}

Rect WidgetRect(const SceneObject& object) {
    const auto* widget = object.GetComponent<Widget>();
    if (!widget) {
        const Bounds bounds = WorldWidgetBounds(object);
        return {bounds.Min().x, bounds.Min().y, bounds.Size().x, bounds.Size().y};
    }
    Rect seen = widget->WorldRect();
    for (const Panel* panel = widget->GetPanel(); panel; panel = panel->GetPanel()) {
        if (!panel->IsClipping()) continue;
        const Rect clip = panel->WorldRect();
        const float x = std::max(seen.x, clip.x), y = std::max(seen.y, clip.y);
        // What spans 80 to 140 in a panel from 0 to 100 keeps x = 80 and a width of 20.
        seen = {x, y, std::min(seen.XMax(), clip.XMax()) - x, std::min(seen.YMax(), clip.YMax()) - y};
    }
    const auto* host = object.GetComponentInParent<WorldWidgets>();
    // Below a world host the rectangle is in world units, so both corners go through the camera to
    // pixels and then to canvas points.
    if (const Camera* camera = host ? Camera::Showing(host->Object().Layer()) : nullptr) {
        const Vector2 low = Canvas::PixelToPoint(camera->WorldToScreen(Vector2{seen.x, seen.y}));
        const Vector2 high = Canvas::PixelToPoint(camera->WorldToScreen(Vector2{seen.XMax(), seen.YMax()}));
        return {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    return seen;
}

Vector2 WidgetCenter(const SceneObject& object) {
    return WidgetRect(object).Center();
}

bool IsWidgetTouchable(const SceneObject& object) {
    // Asks the filtered hits, so a widget whose hit the filter removes isn't touchable either.
    // Inactive objects never are.
    const SceneObject* hit = object.IsActive() ? Touches::HitAt(WidgetCenter(object)) : nullptr;
    if (!hit || hit->IsDescendantOf(&object)) return hit;
    // A text on a button is touched with it, but what has its own touch area and doesn't answer is covered or off.
    return object.IsDescendantOf(hit) && !object.GetComponent<TouchArea>() && hit->GetComponent<TouchTarget>();
}

}  // namespace engine
