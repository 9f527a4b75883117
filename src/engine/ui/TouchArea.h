#pragma once

#include <string_view>

#include "engine/Callback.h"
#include "engine/Component.h"
#include "engine/InputState.h"
#include "engine/Math.h"

namespace engine {

class SceneObject;

// Makes its object take touches, within its widget's rectangle. Switch it off, and touches go through.
class TouchArea : public Component {
  public:
    float padding = 0;  // how far it reaches beyond the widget
    Rect ownRect;       // taken instead of the widget's, unless empty

    bool Contains(Vector2 point) const;  // of the canvas
    Rect LocalRect() const;
    void OnEnable() override;
    void OnDisable() override;
};

// Touch callbacks for the components of an object. They are called in the components' order.
class TouchTarget {
  public:
    virtual ~TouchTarget() = default;
    virtual void OnPress(bool pressed) {}
    virtual void OnClick() {}
    virtual void OnDoubleClick() {}
    virtual bool OnLongPress() { return false; }  // true: no click follows
    virtual void OnHover(bool over) {}
    // Called once a touch has moved far enough, from the touched object upwards. The first to return true gets the
    // drag, and no click follows.
    virtual bool WantsDrag(Vector2 moved) { return false; }
    virtual void OnDragStart(Vector2 point) {}
    virtual void OnDrag(Vector2 delta, Vector2 point) {}  // in units of the canvas
    virtual void OnDragEnd() {}
    virtual bool OnScroll(float notches) { return false; }  // true: taken
    virtual void OnSelect(bool selected) {}
    virtual void OnSubmit() {}
    // Only the selected object hears keys. True: taken.
    virtual bool OnKey(const KeyPress& key) { return false; }
    virtual void OnType(std::string_view text) {}
};

// Handlers that others put on an object, in order. A copied object starts without any.
class TouchEvents : public Component, public TouchTarget {
  public:
    using Handler = Callback<SceneObject*>;  // callbacks without arguments fit too

    // The object's own; makes it, and a touch area, where missing.
    static TouchEvents& Of(SceneObject& object);

    void AddOnClick(Handler handler) { m_click.Add(std::move(handler)); }
    void SetOnClick(Handler handler);          // the only one; none: nothing happens on a click any more
    void RunOnClick() { m_click(&Object()); }  // without a touch and without its sound

    Event<bool>& Pressed() { return m_press; }
    Event<bool>& Selected() { return m_select; }
    Event<SceneObject*>& DoubleClicked() { return m_doubleClick; }
    Event<SceneObject*>& LongPressed() { return m_longPress; }

    TouchEvents() = default;
    TouchEvents(const TouchEvents& other) : Component(other) {}

    void OnPress(bool pressed) override { m_press(pressed); }
    void OnClick() override;
    void OnDoubleClick() override { m_doubleClick(&Object()); }
    bool OnLongPress() override;
    void OnSelect(bool selected) override { m_select(selected); }

  private:
    Event<SceneObject*> m_click, m_doubleClick, m_longPress;
    Event<bool> m_press, m_select;
};

}  // namespace engine
