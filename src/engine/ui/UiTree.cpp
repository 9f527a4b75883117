/*
 * Flattens the object trees of all canvases into lists in drawing order, and settles the layout of
 * their widgets. Refresh rebuilds the lists only when the structure has changed, but works out the
 * clip rectangles each time; drawing and hit testing both read the result, so they agree on what
 * lies on top. Layout works through queues of labels, anchored and resized widgets and
 * arrangements in rounds, as one change can cause others. After that it informs the listeners of
 * widgets that have moved or changed size.
 */
#include "engine/ui/UiTree.h"

#include <algorithm>
#include <climits>
#include <span>

#include "engine/ui/Arrangement.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TouchArea.h"

namespace engine {

uint64_t UiTree::Structure() {
    // The tree version is shifted into the upper half, so a change of either part gives a new
    // number: version 2 with structure 5 is 2 * 2^32 + 5.
    return s_structure + (uint64_t{SceneObject::TreeVersion()} << 32);
}

// --- order

// From this many children on, only those in view are listed.
constexpr size_t LONG_LIST = 50;

// An entry of a panel's list: a widget, a nested panel or a touch area.
struct UiTree::Found {
    // Sorts the entries within one panel. Of the three pointers that follow, one is set and the
    // others are null.
    int depth;
    Widget* widget;
    Panel* panel;
    TouchArea* touch;
};

void UiTree::CollectObject(SceneObject& object, std::vector<Found>& found) {
    TouchArea* touch = nullptr;
    // The touch area takes over the depth of the widget on its object, or 0 without one.
    int depth = 0;
    bool isPanel = false, holdsDepths = false;
    for (const auto& component : object.Components()) {
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* widget = dynamic_cast<Widget*>(component.get())) {
            auto* panel = dynamic_cast<Panel*>(widget);
            depth = widget->Depth();
            isPanel = isPanel || panel;
            holdsDepths = holdsDepths || widget->holdsDepths;
            found.push_back({depth, panel ? nullptr : widget, panel, nullptr});
        } else if (auto* area = dynamic_cast<TouchArea*>(component.get())) {
            touch = area;
        }
    }
    if (isPanel) return;  // a nested panel lists its own content
    // Added after the object's widget and before its children. With equal depths the stable sort
    // keeps that order, so children lie above it.
    if (touch) found.push_back({depth, nullptr, nullptr, touch});
    const size_t own = found.size();
    Collect(object, found);
    if (!holdsDepths) return;
    const std::span below = std::span(found).subspan(own);
    // Keeps the content together in the panel's sort. With a holder at depth 5 and children at 20
    // and 1, they are ordered 1, 20 and then both set to 5. A neighbour at depth 10 now lies above
    // both.
    std::ranges::stable_sort(below, {}, &Found::depth);
    for (Found& one : below) one.depth = depth;
}

void UiTree::Collect(SceneObject& object, std::vector<Found>& found) {
    const auto& children = object.Children();
    size_t from = 0, to = children.size();
    if (to > LONG_LIST) {
        // Of a long list, only the visible children are collected.
        const auto* arrangement = object.GetComponent<Arrangement>();
        // The last clip is that of the panel being collected, because nested panels are only
        // emitted after collecting has finished.
        if (arrangement && arrangement->CanSkipChildren() && !s_clips.empty() && s_clips.back().panel->IsClipping()) {
            const Rect& clip = s_clips.back().rect;
            // The clip is in world coordinates, while the arrangement expects its own.
            const Vector3 low = object.InverseTransformPoint({clip.x, clip.y});
            const Vector3 high = object.InverseTransformPoint({clip.XMax(), clip.YMax()});
            s_skipping = true;
            // The second index is no longer part of the range: {20, 32} lists children 20 to 31.
            const auto range = arrangement->ChildrenIn({low.x, low.y, high.x - low.x, high.y - low.y});
            from = static_cast<size_t>(range.first);
            to = static_cast<size_t>(range.second);
        }
    }
    for (size_t i = from; i < to; ++i) {
        if (children[i]->IsActive()) CollectObject(*children[i], found);
    }
}

void UiTree::EmitPanel(Panel& panel, int outerClip) {
    const int clip = static_cast<int>(s_clips.size());
    // A panel's clip always comes after that of its outer panel. RefreshClips relies on this.
    s_clips.push_back({&panel, outerClip, {}});
    // Needed before Collect, which reads the new rectangle to choose the visible children of long
    // lists.
    RefreshClips();
    // Both lists share one count, so widgets and touch areas can be compared: after 3 shown and 2
    // touchable entries, the next order is 5.
    const auto order = [] { return static_cast<int>(s_shown.size() + s_touchables.size()); };
    panel.m_own.drawOrder = order();
    panel.m_own.listing = s_listing;
    s_shown.push_back({&panel, clip});
    // The panel's own touch area lies below all of its children.
    auto* touch = panel.GetComponent<TouchArea>();
    if (touch && touch->IsActiveAndEnabled()) s_touchables.push_back({touch, clip, order()});

    std::vector<Found> found;
    Collect(panel.Object(), found);
    // Stable, so that entries of equal depth stay in tree order.
    std::ranges::stable_sort(found, {}, &Found::depth);
    for (const Found& one : found) {
        if (one.panel) {
            // Emits the nested panel completely, so none of its content mixes with that of its
            // neighbours.
            EmitPanel(*one.panel, clip);
        } else if (one.touch) {
            s_touchables.push_back({one.touch, clip, order()});
        } else {
            one.widget->m_own.drawOrder = order();
            one.widget->m_own.listing = s_listing;
            s_shown.push_back({one.widget, clip});
        }
    }
}

void UiTree::RefreshClips() {
    constexpr float FAR = 1e7f;
    for (Clip& clip : s_clips) {
        // Outer clips come first in the list and are already up to date here, so one pass is
        // enough.
        const Rect outer =
            clip.outer < 0 ? Rect{-FAR, -FAR, 2 * FAR, 2 * FAR} : s_clips[static_cast<size_t>(clip.outer)].rect;
        if (!clip.panel->IsClipping()) {
            clip.rect = outer;
            continue;
        }
        const Rect own = clip.panel->WorldRect();
        const float x = std::max(outer.x, own.x), y = std::max(outer.y, own.y);
        // An outer clip from 0 to 100 and a panel from 80 to 150 leave 80 to 100, a width of 20.
        // Where they don't meet, the size becomes 0 rather than negative.
        clip.rect = {x, y, std::max(std::min(outer.XMax(), own.XMax()) - x, 0.0f),
                     std::max(std::min(outer.YMax(), own.YMax()) - y, 0.0f)};
    }
}

void UiTree::Refresh() {
    if (s_listed == Structure()) {
        // Panels can move or change size while the lists stay valid.
        RefreshClips();
        return;
    }
    ++s_listing;
    s_shown.clear();
    s_touchables.clear();
    s_clips.clear();
    s_skipping = false;
    for (Canvas* canvas : Canvas::All()) EmitPanel(*canvas, -1);
    s_listed = Structure();
}

const std::vector<UiTree::Touchable>& UiTree::Touchables() {
    Refresh();
    return s_touchables;
}

bool UiTree::IsInClip(int clip, Vector2 point) {
    // The index belongs to the latest listing, so use it only with entries from the same
    // Touchables call.
    return s_clips[static_cast<size_t>(clip)].rect.Contains(point);
}

// --- drawing

void UiTree::Draw() {
    Refresh();
    constexpr float INVISIBLE = 0.001f, REACH = -99.5f;
    // No clip has this index, so the first widget drawn always sets the renderer's clip.
    int current = INT_MIN;
    for (size_t i = 0; i < s_shown.size(); ++i) {
        const Shown shown = s_shown[i];
        const Rect& clip = s_clips[static_cast<size_t>(shown.clip)].rect;
        if (clip.width <= 0 || clip.height <= 0) continue;
        const float alpha = shown.widget->FinalAlpha();
        const SceneObject& object = shown.widget->Object();
        if (alpha < INVISIBLE || object.World().position.z < REACH) continue;
        // Without a clipping panel the width is 2e7, far above 1e6, and the overlap test is
        // skipped.
        if (s_clips[static_cast<size_t>(shown.clip)].rect.width < 1e6f && !clip.Overlaps(shown.widget->WorldRect()))
            continue;
        if (current != shown.clip) {
            current = shown.clip;
            clip.width < 1e6f ? Renderer::SetClip(clip) : Renderer::ClearClip();
        }
        const Widget* above = shown.widget->ParentWidget();
        shown.widget->Draw(above ? above->FinalAlpha() : 1.0f);
    }
    // Otherwise what is drawn next would be cut by the last panel.
    Renderer::ClearClip();
}

// --- layout

void UiTree::AddAnchored(Widget* widget) {
    s_anchored.push_back(widget);
    // A widget with a target of its own also stays on this lasting list, since the target can move
    // without the widget being queued again.
    if (widget->m_anchors.target) s_followers.push_back(widget);
}
void UiTree::AddArrangement(Arrangement* arrangement) {
    s_arrangements.push_back(arrangement);
}
void UiTree::AddRewound(ScrollView* scroll) {
    s_rewound.push_back(scroll);
}
void UiTree::AddLabel(Label* label) {
    s_labels.push_back(label);
}

namespace {
int DepthInTree(const SceneObject& object) {
    int depth = 0;
    for (const SceneObject* above = object.Parent(); above; above = above->Parent()) ++depth;
    return depth;
}
}  // namespace

// Re-anchors the nearest widgets below an object whose rectangle has changed. If that changes theirs, they are queued
// themselves.
void UiTree::FollowBelow(const SceneObject& object) {
    for (const SceneObject* child : object.Children()) {
        if (!child->IsActive()) continue;
        if (auto* widget = child->GetComponent<Widget>()) {
            // Widgets with a target follow that one and not what is above them.
            if (widget->m_anchors.Any() && !widget->m_anchors.target) widget->FollowAnchors();
        } else {
            FollowBelow(*child);
        }
    }
}

// One round: texts find their size, anchors their place, then the innermost arrangements go first, since the outer ones
// build on their size. Returns whether another round is needed.
bool UiTree::ArrangeOnce() {
    // Counting by index also reaches entries added during the loop, and survives the vector
    // growing. The loops below do the same.
    for (size_t i = 0; i < s_labels.size(); ++i) {
        if (Label* label = s_labels[i].Get()) label->UpdateText();
    }
    s_labels.clear();
    for (size_t i = 0; i < s_anchored.size(); ++i) {
        if (Widget* widget = s_anchored[i].Get()) widget->FollowAnchors();
    }
    s_anchored.clear();
    for (size_t i = 0; i < s_resized.size(); ++i) {
        Widget* widget = s_resized[i].Get();
        if (!widget || !widget->IsActiveAndEnabled()) continue;
        if (widget->m_anchors.Any()) widget->FollowAnchors();
        FollowBelow(widget->Object());
        if (auto* arrangement = widget->GetComponent<Arrangement>()) arrangement->OnChildChanged();
    }
    s_resized.clear();
    // This list isn't emptied: followers are placed anew in each round, after the sizes above have
    // changed.
    for (size_t i = 0; i < s_followers.size(); ++i) {
        Widget* widget = s_followers[i].Get();
        if (widget && widget->IsActiveAndEnabled()) widget->FollowAnchors();
    }

    std::vector<std::pair<int, Ref<Arrangement>>> due;
    for (const auto& reference : s_arrangements) {
        const Arrangement* arrangement = reference.Get();
        if (!arrangement || !arrangement->IsActiveAndEnabled()) continue;  // its turn comes when it is active again
        // The negative depth puts the innermost first: -3 sorts before -1.
        due.emplace_back(-DepthInTree(arrangement->Object()), reference);
    }
    // Emptied before anything is repositioned, so arrangements queued by that wait for the next
    // round.
    s_arrangements.clear();
    std::stable_sort(due.begin(), due.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [depth, arrangement] : due) {
        // The reference is tested again because repositioning an earlier one may have destroyed
        // this one.
        if (!arrangement || !arrangement->repositionNow) continue;
        arrangement->Reposition();
        // Other children of a long list may be in view now, so the order has to be collected
        // again.
        if (arrangement && arrangement->Object().Children().size() > LONG_LIST) MarkOrder();
    }
    if (!due.empty()) MarkScrolled();
    return !due.empty() || !s_labels.empty() || !s_resized.empty();
}

void UiTree::Layout() {
    constexpr int MAX_ROUNDS = 12;  // a layout that hasn't settled by then continues in the next frame
    // The work happens in the condition, and the loop ends with the first round that asks for no
    // other.
    for (int round = 0; round < MAX_ROUNDS && ArrangeOnce(); ++round) {
    }
    // After the rounds, so that scroll views are told once the content has its size.
    for (size_t i = 0; i < s_rewound.size(); ++i) {
        if (ScrollView* scroll = s_rewound[i].Get()) scroll->OnLaidOut();
    }
    s_rewound.clear();
    // Drops widgets that are gone or no longer have a target.
    std::erase_if(s_followers, [](const Ref<Widget>& widget) { return !widget || !widget->GetAnchors().target; });
    TellInvalidated();
}

void UiTree::TellInvalidated() {
    for (size_t i = 0; i < s_watched.size(); ++i) {
        Widget* widget = s_watched[i].Get();
        if (!widget || !widget->HasObject()) continue;
        const SceneObject& object = widget->Object();
        object.World();
        // Place version in the upper half, rectangle version in the lower, so one comparison
        // notices a change of either.
        const uint64_t stamp = uint64_t{object.PlaceVersion()} << 32 | widget->m_rectVersion;
        if (stamp == widget->m_own.toldStamp) continue;
        // Noted before the call, so a listener that leads back here isn't told of the same change
        // again.
        widget->m_own.toldStamp = stamp;
        const auto event = *widget->m_own.invalidated;  // a listener may destroy the widget
        event(widget);
    }
    // Removed only after the loop, as erasing earlier would shift the indices.
    std::erase_if(s_watched, [](const Ref<Widget>& widget) { return !widget; });
}

void UiTree::TellSafeArea() {
    // Brings the list up to date first, so that widgets shown just now are told as well.
    Refresh();
    for (const Shown& shown : s_shown) shown.widget->OnSafeArea();
}

}  // namespace engine
