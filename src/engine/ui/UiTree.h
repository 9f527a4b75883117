#pragma once

#include <vector>

#include "engine/ui/Widget.h"

namespace engine {

class Arrangement;
class Label;
class Panel;
class ScrollView;
class TouchArea;

// State shared by the canvas's widgets: the drawing order and the pending layout work. For the widget
// kit's own sources.
class UiTree {
  public:
    static void MarkOrder() { s_listed = 0; }  // what is shown, or in which order, may have changed
    static void MarkTree() { ++s_structure; }  // a widget has come or gone
    static void MarkScrolled() {               // lists show other rows than before
        if (s_skipping) s_listed = 0;
    }
    // Changes whenever a widget has come, gone or moved in the tree.
    static uint64_t Structure();
    static uint32_t Listing() { return s_listing; }  // counts how often the lists were built

    struct Clip {
        Panel* panel;
        int outer;  // -1: none
        Rect rect;
    };
    struct Touchable {
        TouchArea* area;
        int clip;
        int order;
    };
    static const std::vector<Touchable>& Touchables();  // from back to front
    static bool IsInClip(int clip, Vector2 point);

    static void Layout();
    static void Draw();
    static void TellSafeArea();

    // Pending layout work. Objects that are destroyed or inactive by then are skipped.
    static void AddAnchored(Widget* widget);
    static void AddResized(Widget* widget) { s_resized.push_back(widget); }
    static void AddWatched(Widget* widget) { s_watched.push_back(widget); }
    static void AddArrangement(Arrangement* arrangement);
    static void AddLabel(Label* label);          // its text waits to be set
    static void AddRewound(ScrollView* scroll);  // its start is known once all is laid out

  private:
    struct Shown {
        Widget* widget;
        int clip;
    };
    struct Found;
    static void Refresh();
    static void EmitPanel(Panel& panel, int outerClip);
    static void Collect(SceneObject& object, std::vector<Found>& found);
    static void CollectObject(SceneObject& object, std::vector<Found>& found);
    static void RefreshClips();
    static bool ArrangeOnce();
    static void FollowBelow(const SceneObject& object);
    static void TellInvalidated();

    static inline uint64_t s_structure = 1;
    static inline uint64_t s_listed = 0;  // the Structure() from which the lists were built
    static inline std::vector<Shown> s_shown;
    static inline std::vector<Touchable> s_touchables;
    static inline std::vector<Clip> s_clips;
    static inline uint32_t s_listing = 0;
    static inline bool s_skipping = false;  // some list left out rows that don't show
    static inline std::vector<Ref<Widget>> s_anchored, s_followers, s_resized, s_watched;
    static inline std::vector<Ref<Arrangement>> s_arrangements;
    static inline std::vector<Ref<Label>> s_labels;
    static inline std::vector<Ref<ScrollView>> s_rewound;
};

}  // namespace engine
