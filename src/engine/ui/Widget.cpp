/*
 * Keeps a widget's rectangle, anchors and cached quads in step. A change of size raises
 * m_rectVersion, marks the quads stale and, while the widget is active, queues it with UiTree and
 * tells the arrangement on its parent object. FollowAnchors works out a new rectangle and applies
 * it through SetRect, so it takes the same path. Parent lookups are cached against
 * UiTree::Structure(), which therefore has to change with the tree. The functions at the end
 * measure whole subtrees from the corners of their widgets.
 */
#include "engine/ui/Widget.h"

#include <algorithm>

#include "engine/ui/Arrangement.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiTree.h"

namespace engine {

// Relies on Pivot being listed row by row from the top left: index % 3 is the column, index / 3
// the row counted downwards. Right is 5, so column 2 gives x = 1 and row 1 gives y = 0.5.
Vector2 PivotPoint(Pivot pivot) {
    const int index = static_cast<int>(pivot);
    return {static_cast<float>(index % 3) * 0.5f, 1.0f - static_cast<float>(index / 3) * 0.5f};
}

Anchors Anchors::Fill(float margin) {
    Anchors anchors;
    // Offsets count towards the right and upwards, so the margin is added at the left and bottom
    // but subtracted at the right and top.
    anchors.left = {true, 0, margin};
    anchors.right = {true, 1, -margin};
    anchors.bottom = {true, 0, margin};
    anchors.top = {true, 1, -margin};
    return anchors;
}

// Switches on one side per axis, so FollowAnchors moves the widget without stretching it.
// Comparing floats exactly works because PivotPoint yields only 0, 0.5 and 1. TopRight with
// inwards {10, 20} gives right = {1, -10} and top = {1, -20}.
Anchors Anchors::At(Pivot place, Vector2 inwards) {
    const Vector2 point = PivotPoint(place);
    Anchors anchors;
    (point.x == 0   ? anchors.left
     : point.x == 1 ? anchors.right
                    : anchors.centerX) = {true, point.x, point.x == 1 ? -inwards.x : inwards.x};
    (point.y == 0   ? anchors.bottom
     : point.y == 1 ? anchors.top
                    : anchors.centerY) = {true, point.y, point.y == 1 ? -inwards.y : inwards.y};
    return anchors;
}

// --- rectangle

void Widget::SetSize(Vector2 size) {
    if (size == m_size) return;
    ChangeSize(size);
    OnSizeChanged();
}

void Widget::ChangeSize(Vector2 size) {
    size = {std::max(size.x, 0.0f), std::max(size.y, 0.0f)};
    // Compared after clamping, as a negative size may have become the 0 that is already there.
    if (size == m_size) return;
    m_size = size;
    ++m_rectVersion;
    m_stale = true;
    // An inactive widget queues nothing; OnEnable queues its anchors and tells the arrangement
    // when it comes back.
    if (!IsActiveAndEnabled()) return;
    UiTree::AddResized(this);
    TellArrangement();
}

void Widget::SetPivot(Pivot pivot) {
    if (pivot == m_pivot) return;
    // Must be taken before the pivot changes, since LocalRect depends on it. A widget 100 wide
    // with a centred pivot at x = 0 spans -50 to 50; with pivot Left, SetRect moves the object to
    // -50 and the span stays.
    const Rect before = HasObject() ? RectInParent() : Rect{};
    m_pivot = pivot;
    ++m_rectVersion;
    m_stale = true;
    if (HasObject()) SetRect(before);
}

Rect Widget::LocalRect() const {
    const Vector2 pivot = PivotPoint(m_pivot);
    return {-pivot.x * m_size.x, -pivot.y * m_size.y, m_size.x, m_size.y};
}

Rect Widget::RectInParent() const {
    const Rect local = LocalRect();
    const Vector3 place = Object().LocalPosition();
    return {place.x + local.x, place.y + local.y, local.width, local.height};
}

void Widget::SetRect(const Rect& inParent) {
    // The size goes first, because the offset from the pivot to the corner is computed from it.
    // Rotation and scale of the object don't enter, just as in RectInParent.
    SetSize(inParent.Size());
    const Rect local = LocalRect();
    Object().SetLocalPosition({inParent.x - local.x, inParent.y - local.y, Object().LocalPosition().z});
}

std::array<Vector3, 4> Widget::WorldCorners() const {
    const Rect rect = LocalRect();
    const SceneObject& object = Object();
    return {object.TransformPoint({rect.x, rect.y}), object.TransformPoint({rect.XMax(), rect.y}),
            object.TransformPoint({rect.XMax(), rect.YMax()}), object.TransformPoint({rect.x, rect.YMax()})};
}

Rect Widget::WorldRect() const {
    const auto corners = WorldCorners();
    Vector3 low = corners[0], high = corners[0];
    for (const Vector3& corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// --- anchors

void Widget::SetAnchors(const Anchors& anchors) {
    m_anchors = anchors;
    if (IsActiveAndEnabled()) UiTree::AddAnchored(this);
}

void Widget::UpdateAnchors() {
    // Zeros match no stamp of a widget, as m_rectVersion starts at 1, so FollowAnchors can't
    // return early.
    m_own.anchorStamp = {};
    FollowAnchors();
}

// Expresses the target's rectangle in the coordinates of the parent object, places each axis by
// the sides that are on, and applies the result with SetRect.
void Widget::FollowAnchors() {
    Widget* above = ParentWidget();
    Widget* target = m_anchors.target ? m_anchors.target.Get() : above;
    if (!target || !m_anchors.Any()) return;

    const SceneObject* parent = Object().Parent();
    // The short way without world coordinates needs the target's object to be the direct parent; a
    // plain object in between has a place of its own.
    const bool isParent = target == above && parent == &target->Object();
    const auto stamp = [&]() -> std::array<uint32_t, 4> {
        return {target->m_rectVersion, m_rectVersion, target->Object().PlaceVersion(),
                parent ? parent->PlaceVersion() : 1};
    };
    // Only widgets with an explicit target skip unchanged work. The others are computed anew on
    // each call.
    if (m_anchors.target && m_own.anchorStamp == stamp()) return;

    // Children of a scrolling panel are anchored to its unscrolled rectangle, so that they scroll with the content.
    Rect frame = isParent ? target->Widget::LocalRect() : target->LocalRect();
    if (!isParent) {
        const auto local = [parent](Vector3 world) { return parent ? parent->InverseTransformPoint(world) : world; };
        const auto corners = target->WorldCorners();
        // Lower left and upper right are enough as long as the target isn't turned against the
        // parent.
        const Vector3 low = local(corners[0]), high = local(corners[2]);
        frame = {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    // Two opposite sides win over one, and one outer side wins over the middle; with none on, the
    // axis keeps its values. In a frame from 0 to 200, Fill(10) gives start 10 and size 190 - 10 =
    // 180. With only the high side at {1, -10} and size 50, the start is 190 - 50 = 140.
    const auto along = [](const Anchors::Side& low, const Anchors::Side& middle, const Anchors::Side& high, float from,
                          float length, float& start, float& size) {
        const auto at = [&](const Anchors::Side& side) { return from + length * side.relative + side.absolute; };
        if (low.on && high.on) {
            start = at(low);
            size = std::max(at(high) - start, 0.0f);
        } else if (low.on) {
            start = at(low);
        } else if (high.on) {
            start = at(high) - size;
        } else if (middle.on) {
            start = at(middle) - size * 0.5f;
        }
    };
    Rect rect = RectInParent();
    along(m_anchors.left, m_anchors.centerX, m_anchors.right, frame.x, frame.width, rect.x, rect.width);
    along(m_anchors.bottom, m_anchors.centerY, m_anchors.top, frame.y, frame.height, rect.y, rect.height);
    SetRect(rect);
    // Taken after SetRect, which may raise m_rectVersion; an earlier stamp would never match and
    // the work would be repeated.
    m_own.anchorStamp = stamp();
}

// --- looks

void Widget::SetDepth(int depth) {
    if (depth == m_depth) return;
    m_depth = depth;
    UiTree::MarkOrder();
}

void Widget::SetColor(Color color) {
    if (color == m_color) return;
    m_color = color;
    Invalidate();
}

int Widget::DrawOrder() const {
    // A number from an older listing counts as not shown.
    return m_own.listing == UiTree::Listing() ? m_own.drawOrder : -1;
}

// The search starts at the parent object, so a widget doesn't find itself. Having no parent widget
// is cached too, as null.
Widget* Widget::ParentWidget() const {
    const uint64_t structure = UiTree::Structure();
    if (m_own.parentStamp != structure) {
        m_own.parentStamp = structure;
        const SceneObject* parent = Object().Parent();
        m_own.parent = parent ? parent->GetComponentInParent<Widget>() : nullptr;
    }
    return m_own.parent;
}

Panel* Widget::GetPanel() const {
    for (Widget* above = ParentWidget(); above; above = above->ParentWidget()) {
        if (auto* panel = dynamic_cast<Panel*>(above)) return panel;
    }
    return nullptr;
}

// Multiplies up the whole chain: 0.5 within 0.5 gives 0.25.
float Widget::FinalAlpha() const {
    const Widget* above = ParentWidget();
    return m_color.a * (above ? above->FinalAlpha() : 1.0f);
}

bool Widget::IsVisible() const {
    constexpr float INVISIBLE = 0.001f, REACH = -99.5f;
    if (!IsActiveAndEnabled() || FinalAlpha() < INVISIBLE || Object().Position().z < REACH) return false;
    const Rect own = WorldRect();
    // Walks outwards through every enclosing panel, since an outer one may clip what an inner one
    // shows. Upright world rectangles are compared, so touching a turned widget's surrounding box
    // is enough.
    for (const Panel* panel = GetPanel(); panel; panel = panel->GetPanel()) {
        if (panel->IsClipping() && !panel->WorldRect().Overlaps(own)) return false;
    }
    return true;
}

void Widget::Draw(float alpha) {
    if (m_stale) {
        // Cleared before Build, so that a call of Invalidate() during it leads to another build at
        // the next drawing.
        m_stale = false;
        m_own.quads.Clear();
        Build(m_own.quads);
    }
    if (!m_own.quads.IsEmpty()) m_own.quads.Draw(Object(), alpha);
}

// --- life

Event<Widget*>& Widget::OnInvalidated() {
    // Created at the first request, which also registers the widget with UiTree, so it is watched
    // once however many listeners follow.
    if (!m_own.invalidated) {
        m_own.invalidated = std::make_unique<Event<Widget*>>();
        UiTree::AddWatched(this);
    }
    return *m_own.invalidated;
}

void Widget::OnEnable() {
    m_own.anchorStamp = {};
    if (m_anchors.Any()) UiTree::AddAnchored(this);
    UiTree::MarkTree();
    TellArrangement();
}

void Widget::OnDisable() {
    // Makes DrawOrder answer -1 without waiting for the lists to be rebuilt.
    m_own.listing = 0;
    UiTree::MarkTree();
    TellArrangement();
}

void Widget::OnCloned(const CloneMap& map) {
    // The copied anchors still name the original's target until they go through the map.
    m_anchors.target = map(m_anchors.target);
}

// Asks only the direct parent object; an arrangement further up isn't told.
void Widget::TellArrangement() const {
    if (const SceneObject* parent = Object().Parent()) {
        if (auto* arrangement = parent->GetComponent<Arrangement>()) arrangement->OnChildChanged();
    }
}

// --- bounds

namespace {

struct BoundsGatherer {
    const SceneObject& relativeTo;
    bool includeInactive;
    bool any = false;
    Bounds bounds;

    void Take(const Widget& widget) {
        for (const Vector3& corner : widget.WorldCorners()) {
            const Vector3 point = relativeTo.InverseTransformPoint(corner);
            if (any) {
                bounds.Encapsulate(point);
            } else {
                // The first corner replaces the default box instead of extending it.
                bounds = {point, {}};
                any = true;
            }
        }
    }
    // Goes down the tree, leaving out dying objects with all below them, and inactive ones unless
    // wanted. The root panel is measured by its content even when it clips, so an empty root panel
    // adds nothing.
    void Walk(const SceneObject& object, bool isRoot) {
        if (object.IsDying() || (!includeInactive && !object.IsActive())) return;
        const auto* widget = object.GetComponent<Widget>();
        const auto* panel = dynamic_cast<const Panel*>(widget);
        // A clipping panel counts with its own rectangle, whatever its content. Any other panel only groups its
        // content.
        if (widget && !(panel && (isRoot || !panel->IsClipping()))) Take(*widget);
        if (panel && panel->IsClipping() && !isRoot) return;
        for (const SceneObject* child : object.Children()) Walk(*child, false);
    }
};

}  // namespace

Bounds WidgetBounds(const SceneObject& relativeTo, const SceneObject& content, bool includeInactive) {
    BoundsGatherer gatherer{relativeTo, includeInactive};
    gatherer.Walk(content, true);
    return gatherer.bounds;
}

Bounds WidgetBounds(const SceneObject& object, bool includeInactive) {
    return WidgetBounds(object, object, includeInactive);
}

// Carries over only the lowest and highest corner, which span the world box while the object isn't
// turned.
Bounds WorldWidgetBounds(const SceneObject& object) {
    Bounds bounds = WidgetBounds(object);
    Bounds world{object.TransformPoint(bounds.Min()), {}};
    world.Encapsulate(object.TransformPoint(bounds.Max()));
    return world;
}

SceneObject* AddChild(SceneObject& parent, const SceneObject& prototype) {
    SceneObject* child = prototype.Clone(&parent);
    child->SetLocalPosition({});
    child->SetLocalRotation({});
    child->SetLocalScale(1);
    return child;
}

}  // namespace engine
