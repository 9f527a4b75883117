#pragma once

#include <array>

#include "engine/Callback.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/graphics/Tintable.h"
#include "engine/ui/Quads.h"

namespace engine {

class Panel;
class Widget;

enum class Pivot : uint8_t { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
Vector2 PivotPoint(Pivot pivot);  // 0 to 1 from the lower left corner

// Ties sides of a widget to places of another one's rectangle: `relative` is the share of its width or height from the
// lower left corner, `absolute` is added in units. Two opposite sides stretch the widget, one only moves it.
struct Anchors {
    struct Side {
        bool on = false;
        float relative = 0, absolute = 0;
        friend bool operator==(const Side&, const Side&) = default;
    };
    Ref<Widget> target;  // none: the nearest widget above
    Side left, centerX, right, bottom, centerY, top;

    bool Any() const { return left.on || centerX.on || right.on || bottom.on || centerY.on || top.on; }
    static Anchors Fill(float margin = 0);
    // Keeps the size and stands inside at a corner, at the middle of a side or in the centre, this far inwards.
    static Anchors At(Pivot place, Vector2 inwards = {});
};

// A rectangle on the canvas: the base of everything that stands in a window, and by itself an invisible container.
// Its scene object stands where the pivot is. What stands later in the tree is drawn on top, unless `depth` says
// otherwise; depths count within one panel.
class Widget : public Component, public Tintable {
  public:
    Vector2 Size() const { return m_size; }
    float Width() const { return m_size.x; }
    float Height() const { return m_size.y; }
    void SetSize(Vector2 size);
    void SetSize(float width, float height) { SetSize({width, height}); }
    void SetWidth(float width) { SetSize({width, m_size.y}); }
    void SetHeight(float height) { SetSize({m_size.x, height}); }

    void SetPivot(Pivot pivot);          // the rectangle stays where it is
    virtual Rect LocalRect() const;      // around its object's place
    void SetRect(const Rect& inParent);  // moves and sizes it, in the coordinates of the parent object
    Rect RectInParent() const;
    // Lower left, lower right, upper right, upper left.
    std::array<Vector3, 4> WorldCorners() const;
    Rect WorldRect() const;  // the smallest upright rectangle around it

    const Anchors& GetAnchors() const { return m_anchors; }
    void SetAnchors(const Anchors& anchors);
    void UpdateAnchors();  // at once, instead of in the frame's layout stage

    int Depth() const { return m_depth; }
    void SetDepth(int depth);
    Color GetColor() const override { return m_color; }
    void SetColor(Color color) override;
    float FinalAlpha() const;  // with everything above it
    // Active, not transparent, within its panels' clipping and the camera's reach.
    bool IsVisible() const;
    Panel* GetPanel() const;       // the nearest one above; for a panel itself, the one that holds it
    Widget* ParentWidget() const;  // the nearest one above
    // In which order widgets stand in front of each other, whole canvas, the larger the nearer. -1: not shown.
    int DrawOrder() const;

    float grow = 0;             // its share of the free room in a row or column
    bool ignoreLayout = false;  // rows, grids and the like leave it where it is
    bool holdsDepths = false;   // as a panel does: the depths below it count only there. Set before it is shown

    // Its rectangle on the canvas has changed, by size or by place. Told in the layout stage.
    Event<Widget*>& OnInvalidated();

    void OnEnable() override;
    void OnDisable() override;
    void OnCloned(const CloneMap& map) override;

    // Draws what Build() made. For widgets that draw themselves in another way.
    virtual void Draw(float alpha);

  protected:
    virtual void Build(Quads& quads) {}  // fills in what is seen; runs only after Invalidate()
    virtual void OnSizeChanged() {}
    virtual void OnSafeArea() {}  // the safe part of the screen has changed
    void Invalidate() { m_stale = true; }
    void ChangeSize(Vector2 size);  // without telling OnSizeChanged

  private:
    friend class UiTree;

    void FollowAnchors();
    void TellArrangement() const;

    Vector2 m_size{100, 100};
    Color m_color;
    Anchors m_anchors;
    int m_depth = 0;
    Pivot m_pivot = Pivot::Center;
    bool m_stale = true;
    uint32_t m_rectVersion = 1;

    // State that a copy doesn't inherit.
    struct Own {
        Own() = default;
        Own(const Own&) {}
        Quads quads;
        std::unique_ptr<Event<Widget*>> invalidated;  // few have listeners
        uint64_t toldStamp = 0;                       // of its rectangle
        std::array<uint32_t, 4> anchorStamp{};        // versions at the last update, if anchored to a target
        int drawOrder = -1;
        uint32_t listing = 0;  // the UiTree::Listing() that drawOrder belongs to
        Widget* parent = nullptr;
        uint64_t parentStamp = 0;
    };
    mutable Own m_own;
};

// The bounds of all widgets at or below `content`, in the coordinates of `relativeTo`. Empty bounds when there are
// none.
Bounds WidgetBounds(const SceneObject& relativeTo, const SceneObject& content, bool includeInactive = false);
Bounds WidgetBounds(const SceneObject& object, bool includeInactive = false);  // in its own coordinates
Bounds WorldWidgetBounds(const SceneObject& object);
// Copies the template below the parent with position, rotation and scale at their origin.
SceneObject* AddChild(SceneObject& parent, const SceneObject& prototype);

}  // namespace engine
