/*
 * Scrolls by moving the object itself while the panel's clip offset moves the opposite way, so the
 * visible window stays in place on the screen. Drags, flicks, the wheel and the spring go through
 * MoveRelative, where allowScroll may change or refuse the step; scroll bars and rewinding call
 * MoveContent directly. OnDrag moves at once and also sums the distance in m_dragged, from which
 * LateUpdate derives m_velocity. Once the finger is up, LateUpdate uses up that speed and pulls
 * the content back from behind an end.
 */
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/ScrollMark.h"
#include "engine/ui/UiTree.h"

namespace engine {
namespace {

// exp(-3.2) is about 0.04, so a flick has 4% of its speed left after a second.
constexpr float SLOWING = 3.2f;     // the decay of a flick's speed, per second
constexpr float SPRING = 11;        // a second; how fast it comes back from behind an end
constexpr float STRETCH = 0.45f;    // of a drag behind an end
// One notch carries the content some 130 units in all, since its speed dies away at 3.2 per
// second: 420 / 3.2 = 131.
constexpr float WHEEL_SPEED = 420;  // units a second for each notch
constexpr float STANDSTILL = 4;     // units a second

}  // namespace

// Only settings and the lock are copied. m_ready starts as false, so the copy's own Init listens
// to the bars; allowScroll and OnMove stay empty until they are set for the copy.
ScrollView::ScrollView(const ScrollView& other)
    : Component(other),
      movement(other.movement),
      restrictWithinPanel(other.restrictWithinPanel),
      disableDragIfFits(other.disableDragIfFits),
      smoothDragStart(other.smoothDragStart),
      disableScrollbarUpdate(other.disableScrollbarUpdate),
      contentStart(other.contentStart),
      horizontalScrollBar(other.horizontalScrollBar),
      verticalScrollBar(other.verticalScrollBar),
      m_locked(other.m_locked) {}

void ScrollView::OnCloned(const CloneMap& map) {
    horizontalScrollBar = map(horizontalScrollBar);
    verticalScrollBar = map(verticalScrollBar);
}

void ScrollView::Init() {
    if (std::exchange(m_ready, true)) return;
    Object().GetOrAddComponent<TouchArea>();
    if (!GetPanel()) Object().AddComponent<Panel>()->SetClipping(true);
    for (const auto& bar : {horizontalScrollBar, verticalScrollBar}) {
        if (bar) bar->OnChange().AddOnce(Callback<float>{this, [this](float) { FollowScrollBars(); }});
    }
}

void ScrollView::OnEnable() {
    // A rewind requested while this was inactive is still pending, because OnLaidOut leaves the
    // flag set then.
    if (m_isRewound) UiTree::AddRewound(this);
}

void ScrollView::OnDisable() {
    StopMoving();
    // Left set, it would keep LateUpdate in its drag branch after the next enabling, without any
    // finger.
    m_dragging = false;
}

// --- content

Rect ScrollView::ContentRect() const {
    Bounds all;
    bool any = false;
    const auto add = [&](Vector3 low, Vector3 high) {
        // The first point replaces the default bounds, which would otherwise draw the origin into
        // the content.
        if (!std::exchange(any, true)) all = {low, {}};
        all.Encapsulate(low);
        all.Encapsulate(high);
    };
    for (const SceneObject* child : Object().Children()) {
        if (!child->IsActive() || child->IsDying()) continue;
        // An arrangement knows what it took up; asking its thousand rows would be slow.
        const auto* arrangement = child->GetComponent<Arrangement>();
        const auto* widget = child->GetComponent<Widget>();
        if (widget && widget->ignoreLayout && child->GetComponent<ScrollMark>()) continue;
        if (arrangement || widget) {
            const Rect rect = widget ? widget->LocalRect() : arrangement->ContentRect();
            const Vector3 place = child->LocalPosition(), scale = child->LocalScale();
            add(place + Vector3{rect.x * scale.x, rect.y * scale.y},
                place + Vector3{rect.XMax() * scale.x, rect.YMax() * scale.y});
        } else {
            const Bounds bounds = WidgetBounds(Object(), *child);
            // A child without any extent would stretch the content to its position.
            if (bounds.extents != Vector3{}) add(bounds.Min(), bounds.Max());
        }
    }
    return {all.Min().x, all.Min().y, all.Size().x, all.Size().y};
}

bool ScrollView::Fits() const {
    const Panel* panel = GetPanel();
    if (!panel) return true;
    const Rect content = ContentRect(), view = panel->LocalRect();
    const bool fitsX = content.width <= view.width + 0.5f, fitsY = content.height <= view.height + 0.5f;
    return movement == Movement::Horizontal ? fitsX : movement == Movement::Vertical ? fitsY : fitsX && fitsY;
}

void ScrollView::MoveContent(Vector2 delta) {
    Panel* panel = GetPanel();
    if (!panel || delta == Vector2{}) return;
    // A real move cancels a pending rewind; a zero delta has returned above and leaves it pending.
    KeepPosition();
    Object().SetLocalPosition(Object().LocalPosition() + Vector3{delta});
    const Vector3 scale = Object().LocalScale();
    // The position counts in the parent's units, the clip offset in the object's own: at a scale
    // of 2, a move by 10 shifts the window by 5.
    panel->SetClipOffset(panel->ClipOffset() - Vector2{delta.x / scale.x, delta.y / scale.y});
    UiTree::MarkScrolled();
}

void ScrollView::MoveRelative(Vector3 delta) {
    if (allowScroll) {
        const Permission permission = allowScroll(delta);
        if (!permission.canScroll) return;
        delta = permission.delta;
    }
    MoveContent(delta.XY());
    if (OnMove) OnMove(delta);
    UpdateScrollbars();
}

void ScrollView::ResetPosition() {
    Init();
    StopMoving();
    m_atStart = true;
    MoveToStart();
    // Set after MoveToStart, because MoveContent clears the flag there through KeepPosition.
    m_isRewound = true;
    UiTree::AddRewound(this);
}

void ScrollView::OnLaidOut() {
    if (IsActiveAndEnabled() && std::exchange(m_isRewound, false)) MoveToStart();
}

void ScrollView::MoveToStart() {
    Panel* panel = GetPanel();
    const Rect content = ContentRect(), view = panel->LocalRect();
    const Vector2 pivot = PivotPoint(contentStart);
    if (content.width <= 0 && content.height <= 0) {
        MoveContent(panel->ClipOffset());
    } else {
        // Lays the same relative point of content and view on each other. With a pivot of 0.5,
        // content from 0 to 300 and a view from 0 to 100 have their middles at 150 and 50, so the
        // content moves by -100.
        const Vector2 wanted{view.x + view.width * pivot.x, view.y + view.height * pivot.y};
        MoveContent(wanted - Vector2{content.x + content.width * pivot.x, content.y + content.height * pivot.y});
    }
    UpdateScrollbars();
}

void ScrollView::SetShare(float x, float y) {
    const Panel* panel = GetPanel();
    if (!panel) return;
    const Rect content = ContentRect(), view = panel->LocalRect();
    const float freeX = std::max(content.width - view.width, 0.0f),
                freeY = std::max(content.height - view.height, 0.0f);
    // Content 300 high and a view of 100, both with their top at 0, leave 200 to scroll; y = 0.5
    // then moves the content up by 100.
    const Vector2 way{view.x - (content.x + freeX * Clamp01(x)), view.YMax() - (content.YMax() - freeY * Clamp01(y))};
    MoveContent(Allowed(way));
    UpdateScrollbars();
}

// --- scroll bars

void ScrollView::UpdateScrollbars() {
    if (disableScrollbarUpdate || (!horizontalScrollBar && !verticalScrollBar) || !GetPanel()) return;
    const Rect content = ContentRect(), view = GetPanel()->LocalRect();
    const auto show = [](const Ref<ScrollBar>& bar, float hidden, float length, float shown) {
        if (!bar) return;
        // Otherwise setting a bar would call FollowScrollBars, which stops a flick and moves the
        // content again.
        bar->mIgnoreCallbacks = true;
        bar->SetBarSize(length > 0 ? shown / length : 1);
        // With 300 units of content, 100 shown and 50 hidden before them, the size is 1/3 and the
        // value 50 / 200 = 0.25. SetShare does the reverse.
        bar->SetValue(length > shown ? hidden / (length - shown) : 0);
        bar->mIgnoreCallbacks = false;
    };
    show(horizontalScrollBar, view.x - content.x, content.width, view.width);
    show(verticalScrollBar, content.YMax() - view.YMax(), content.height, view.height);
}

void ScrollView::FollowScrollBars() {
    const auto ignores = [](const Ref<ScrollBar>& bar) { return bar && bar->mIgnoreCallbacks; };
    if (ignores(horizontalScrollBar) || ignores(verticalScrollBar)) return;
    StopMoving();
    if (disableScrollbarUpdate) return;
    SetShare(horizontalScrollBar ? horizontalScrollBar->Value() : 0,
             verticalScrollBar ? verticalScrollBar->Value() : 0);
}

// --- fingers

Vector2 ScrollView::Allowed(Vector2 delta) const {
    if (movement == Movement::Horizontal) delta.y = 0;
    if (movement == Movement::Vertical) delta.x = 0;
    return delta;
}

bool ScrollView::WantsDrag(Vector2 moved) {
    if (m_locked || (disableDragIfFits && restrictWithinPanel && Fits())) return false;
    const bool across = std::abs(moved.x) > std::abs(moved.y);
    return movement == Movement::Unrestricted || across == (movement == Movement::Horizontal);
}

void ScrollView::OnPress(bool pressed) {
    if (pressed) StopMoving();
}

void ScrollView::OnDragStart(Vector2) {
    m_dragging = true;
    m_atStart = smoothDragStart;
    StopMoving();
}

void ScrollView::OnDrag(Vector2 delta, Vector2) {
    if (std::exchange(m_atStart, false)) return;
    delta = Allowed(delta);
    m_dragged += delta;
    const Vector2 back = restrictWithinPanel ? WayBack() : Vector2{};
    // Opposite signs mean that the finger pulls farther away from the end: a drag by 10 then moves
    // only 4.5.
    if (back.x * delta.x < 0) delta.x *= STRETCH;
    if (back.y * delta.y < 0) delta.y *= STRETCH;
    MoveRelative(delta);
}

void ScrollView::OnDragEnd() {
    m_dragging = false;
}

bool ScrollView::OnScroll(float notches) {
    if (m_locked || (restrictWithinPanel && Fits())) return false;
    m_velocity += Allowed(Vector2{1, -1} * (notches * WHEEL_SPEED));
    return true;
}

void ScrollView::StopMoving() {
    m_velocity = {};
}

Vector2 ScrollView::WayBack() const {
    const Panel* panel = GetPanel();
    const Rect content = ContentRect(), view = panel ? panel->LocalRect() : Rect{};
    const Vector2 pivot = PivotPoint(contentStart);
    const auto back = [](float low, float high, float from, float to, float start) {
        // Content that fits is aligned by its start: 60 units in a view of 100 with start 1 move
        // by 100 - 60 = 40. Longer content moves only if a gap shows: from 20 to 320 in a view
        // from 0 to 100, it gives -20.
        if (high - low <= to - from) return (from + (to - from) * start) - (low + (high - low) * start);
        return low > from ? from - low : high < to ? to - high : 0.0f;
    };
    return Allowed({back(content.x, content.XMax(), view.x, view.XMax(), pivot.x),
                    back(content.y, content.YMax(), view.y, view.YMax(), pivot.y)});
}

void ScrollView::LateUpdate(float) {
    const float seconds = Clock::UnscaledDeltaTime();  // lists move while the game stands
    if (seconds <= 0) return;
    // At 60 frames a second the newest frame weighs 14 / 60 = 0.23. A resting finger lets the
    // speed sink, so lifting it after a pause causes no flick. Returning here also keeps the
    // spring from pulling against the finger.
    if (m_dragging) {
        // The speed of the last moments counts, not of the last frame alone.
        m_velocity = Lerp(m_velocity, m_dragged / seconds, std::min(seconds * 14, 1.0f));
        m_dragged = {};
        return;
    }
    if (m_velocity != Vector2{}) {
        MoveRelative(m_velocity * seconds);
        m_velocity = m_velocity * std::exp(-SLOWING * seconds);
        if (m_velocity.Length() < STANDSTILL) m_velocity = {};
    }
    // While a rewind is pending, the sizes may still change, and a spring step would cancel it.
    if (!restrictWithinPanel || m_isRewound) return;
    const Vector2 back = WayBack();
    if (back == Vector2{}) return;
    if (back.x != 0) m_velocity.x = 0;
    if (back.y != 0) m_velocity.y = 0;
    // The exponential makes the spring independent of the frame rate: a frame of 1/60 second
    // covers about 17% of the remaining way. The last half unit is taken in one step, or it would
    // never quite arrive.
    MoveRelative(back.Length() < 0.5f ? back : back * (1 - std::exp(-SPRING * seconds)));
}

}  // namespace engine
