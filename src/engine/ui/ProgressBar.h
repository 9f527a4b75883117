#pragma once

#include "engine/ui/TouchArea.h"
#include "engine/ui/Widget.h"

namespace engine {

// A share from 0 to 1, shown by how far its foreground reaches.
class ProgressBar : public Component {
  public:
    Ref<Widget>
        foreground;     // a filled picture shows the share of itself, any other widget gets that share of the length
    Ref<Widget> thumb;  // stands at the end of it
    float margin = 0;   // of the foreground, on all sides
    bool vertical = false;

    float Value() const { return m_value; }
    void SetValue(float value);
    Event<float>& OnChange() { return m_change; }

    ProgressBar() = default;
    ProgressBar(const ProgressBar& other);
    void OnEnable() override { Show(); }
    void OnCloned(const CloneMap& map) override;

  protected:
    virtual void Show();
    Rect Track() const;  // around its object's place
    // Lets the foreground reach from one share of the length to another.
    void Reach(float from, float to);

  private:
    float m_value = 0;
    Event<float> m_change;
};

// Set by touch.
class Slider : public ProgressBar, public TouchTarget {
  public:
    int steps = 0;  // 0: any value

    void Awake() override { Object().GetOrAddComponent<TouchArea>(); }
    void OnPress(bool pressed) override;
    bool WantsDrag(Vector2 moved) override { return true; }
    void OnDrag(Vector2 delta, Vector2 point) override { MoveTo(point); }

  protected:
    virtual void MoveTo(Vector2 point);
    float ShareAt(Vector2 point) const;
};

// Where a scroll view stands: `value` from 0 (start) to 1, `barSize` the share that shows.
class ScrollBar : public Slider {
  public:
    bool mIgnoreCallbacks = false;  // set while the value is only shown: the content isn't moved

    float BarSize() const { return m_barSize; }
    void SetBarSize(float share);

  protected:
    void Show() override;
    void MoveTo(Vector2 point) override;

  private:
    float m_barSize = 1;
};

}  // namespace engine
