#pragma once

#include <functional>

#include "engine/ui/Panel.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/TouchArea.h"

namespace engine {

// Lets what stands below its panel be moved by finger and wheel. Its object is the content that moves; the panel's
// rectangle stays where it is on the screen.
class ScrollView : public Component, public TouchTarget {
  public:
    enum class Movement : uint8_t { Horizontal, Vertical, Unrestricted };
    struct Permission {
        bool canScroll = true;
        Vector3 delta;
    };

    // Called before every relative move, also one by code. May change its delta.
    std::function<Permission(Vector3 delta)> allowScroll;
    std::function<void(Vector3 delta)> OnMove;  // gets the delta of each move

    Movement movement = Movement::Vertical;
    bool restrictWithinPanel = true;      // springs back behind the content's ends
    bool disableDragIfFits = true;        // no dragging while all of the content shows
    bool smoothDragStart = true;          // begins where the finger is, without a jump
    bool disableScrollbarUpdate = false;  // other code moves the scroll bars and reacts to them
    Pivot contentStart = Pivot::TopLeft;  // where the content begins
    Ref<ScrollBar> horizontalScrollBar, verticalScrollBar;

    void Init();  // finds its panel and listens to its scroll bars; done by itself when it is first active
    void MoveRelative(Vector3 delta);
    // Moves the content to its start, without calling allowScroll. The next layout may change the sizes of content and
    // panel, and then does this again, unless the content was moved in between.
    void ResetPosition();
    void KeepPosition() { m_isRewound = false; }  // the next layout leaves the content where it is now
    void SetShare(float x, float y);              // 0: the content's left or top, 1: its right or bottom
    void UpdateScrollbars();
    void StopMoving();
    // Locked, it doesn't react to touches; it can still be moved by code.
    void SetLocked(bool locked) { m_locked = locked; }
    bool IsLocked() const { return m_locked; }
    bool IsDragging() const { return m_dragging; }
    Panel* GetPanel() const { return GetComponent<Panel>(); }
    Rect ContentRect() const;  // around the object's place

    ScrollView() = default;
    ScrollView(const ScrollView& other);
    void Awake() override { Init(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnCloned(const CloneMap& map) override;
    void LateUpdate(float seconds) override;
    bool WantsDrag(Vector2 moved) override;
    void OnPress(bool pressed) override;
    void OnDragStart(Vector2 point) override;
    void OnDrag(Vector2 delta, Vector2 point) override;
    void OnDragEnd() override;
    bool OnScroll(float notches) override;

  private:
    friend class UiTree;

    void MoveToStart();
    void OnLaidOut();
    void MoveContent(Vector2 delta);
    Vector2 Allowed(Vector2 delta) const;
    Vector2 WayBack() const;  // from behind the content's end
    bool Fits() const;
    void FollowScrollBars();

    bool m_ready = false, m_locked = false, m_dragging = false, m_atStart = false;
    bool m_isRewound = false;       // ResetPosition was called, and no layout has run since
    Vector2 m_velocity, m_dragged;  // units a second; in this frame
};

}  // namespace engine
