#pragma once

#include <functional>
#include <vector>

#include "engine/Callback.h"
#include "engine/ui/Widget.h"

namespace engine {

class TemplateAttributes;

// Puts the direct children of its object in order. It does so in the frame's layout stage whenever a child came, went
// or changed its size, or on request. Dying children are left out.
class Arrangement : public Component {
  public:
    enum class Sorting : uint8_t { None, Alphabetic, Horizontal, Vertical, Custom };
    using Comparison = std::function<int(const SceneObject&, const SceneObject&)>;  // below 0: the first comes first

    // Set it to have the next layout stage arrange the children; an inactive one does so when it is active again.
    class Request {
      public:
        explicit Request(Arrangement* owner) : m_owner(owner) {}
        Request& operator=(bool due);
        operator bool() const { return m_due; }

      private:
        Arrangement* m_owner;
        bool m_due = false;
    };
    Request repositionNow{this};
    bool hideInactive = true;    // inactive children take no room
    bool autoReposition = true;  // also when a child changed, without being asked
    Sorting sorting = Sorting::None;
    Comparison onCustomSort;
    Event<>& OnReposition() { return m_onReposition; }

    void Reposition();                                     // at once
    void ReadOrder(const TemplateAttributes& attributes);  // sort= and hide-inactive=
    // The children that it arranges, in their order.
    std::vector<SceneObject*> GetChildList() const;
    // The children's bounds at the last layout, in this object's coordinates.
    Rect ContentRect() const { return m_content; }

    void OnChildChanged() {
        if (autoReposition && !m_busy) repositionNow = true;
    }
    void OnEnable() override { repositionNow = true; }
    void OnDisable() override { repositionNow = false; }  // the layout stage forgets who is hidden

    Arrangement() = default;
    Arrangement(const Arrangement& other);

    // Returns the range of children that can show inside the rectangle, or of all if finding out would mean checking
    // each.
    virtual std::pair<int, int> ChildrenIn(const Rect& local) const { return {0, Object().ChildCount()}; }
    virtual bool CanSkipChildren() const { return false; }

  protected:
    virtual Rect Arrange(const std::vector<SceneObject*>& children) = 0;  // returns the area that they take up
    // Its own rectangle; without a widget an empty one at its place, growing to the right and downwards.
    Rect OwnRect() const;
    bool HasRect() const { return GetComponent<Widget>() != nullptr; }
    // A child's size, and its rectangle put at a place. Children without a widget count with what stands below them.
    static Rect RectOf(const SceneObject& child);
    static void MoveTo(SceneObject& child, Vector2 lowerLeft);

  private:
    Event<> m_onReposition;  // a copy has none
    Rect m_content;
    bool m_busy = false;
};

}  // namespace engine
