#pragma once

#include <string>

#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/TouchArea.h"

namespace engine {

// Shows by pictures and colours whether it is touched. Its handlers decide what a click does, even if it looks
// disabled: only SetInteractable(false) prevents clicks.
class Button : public Component, public TouchTarget {
  public:
    Ref<Image> target;  // its face; by default the picture on its object or the first one below
    std::string hoverSprite, pressedSprite, disabledSprite;  // shown from the next change of state on; empty: as normal
    Color hoverColor{1.04f, 1.04f, 1.04f, 1}, pressedColor{0.86f, 0.86f, 0.86f, 1}, disabledColor{0.6f, 0.6f, 0.6f, 1};
    float pressedScale = 0.95f;

    void SetNormalSprite(std::string_view name);  // seen at once in the normal state
    void SetNormalColor(Color color);
    bool IsInteractable() const;
    void SetInteractable(bool interactable);  // switches the touch area

    void SetOnClick(TouchEvents::Handler handler) { TouchEvents::Of(Object()).SetOnClick(std::move(handler)); }
    void AddOnClick(TouchEvents::Handler handler) { TouchEvents::Of(Object()).AddOnClick(std::move(handler)); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCloned(const CloneMap& map) override;
    void OnPress(bool pressed) override;
    void OnHover(bool over) override;

  private:
    void Init();
    void Show();

    std::string m_normalSprite;
    Color m_normalColor;
    Vector3 m_restScale{1, 1, 1};
    Tween m_scaling;
    bool m_ready = false, m_pressed = false, m_hovered = false;
};

// On or off, by a click. Of those with the same group (not 0) below one parent, only one is on.
class Toggle : public Component, public TouchTarget {
  public:
    Ref<SceneObject> mark;  // shown while it is on
    int group = 0;
    bool canBeNone = false;  // of a group

    bool Value() const { return m_value; }
    void SetValue(bool value, bool tell = true);
    Event<bool>& OnChange() { return m_change; }

    Toggle() = default;
    Toggle(const Toggle& other);
    void Awake() override;
    void OnCloned(const CloneMap& map) override;
    void OnClick() override;

  private:
    bool m_value = false;
    Event<bool> m_change;
};

}  // namespace engine
