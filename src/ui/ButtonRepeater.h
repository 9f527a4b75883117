#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/ui/TemplateSettings.h"
#include "engine/ui/TouchArea.h"

namespace engine {
class Image;
class Widget;
}  // namespace engine

namespace game {

// Repeats what a button does while it is held, faster and faster. Its row asks each frame:
//
//     if (repeater->IsClickReady()) { repeater->RegisterClick(); TrainOne(); }
//
// and ignores the click of the release when IsActive().
class ButtonRepeater : public engine::Component, public engine::TouchTarget, public engine::TemplateSettings {
  public:
    float m_repeatHoldTime = 0.4f;  // seconds until it begins

    void OnPress(bool pressed) override;
    bool IsPressed() const { return m_pressed; }
    bool IsActive() const { return m_isActive; }  // something was repeated during this hold
    bool IsClickReady() const { return m_clickReady; }
    double GetLastClickTime() const { return m_lastClickTime; }
    void RegisterClick();
    void SetRate(double seconds) { m_clickEverySec = seconds; }
    void SetAcceleration(double value) { m_acceleration = value; }
    void Reset();
    void Update(float seconds) override;
    void ReadSettings(const engine::TemplateAttributes& attributes) override;

  private:
    bool m_pressed = false, m_isActive = false, m_clickReady = false;
    double m_lastClickTime = 0;  // what has gathered towards the next click
    double m_totalTimeActive = 0;
    float m_repeatHoldTimeLeft = 0;
    double m_clickEverySec = 0.5, m_acceleration = 20;
};

// A picture with a look for each state of what it stands for. It shows as locked while its touches are switched off.
class UIMultistateImageButton : public engine::Component, public engine::TouchTarget, public engine::TemplateSettings {
  public:
    enum class ImageButtonState : uint8_t { NORMAL, LOCKED, COMPLETED, PROGRESS };

    engine::Ref<engine::Image> target;
    std::string normalSprite, lockedSprite, completedSprite, progressSprite;

    ImageButtonState state() const { return m_state; }
    void state(ImageButtonState value);
    bool isEnabled() const;
    void isEnabled(bool value);
    void UpdateImage();

    void ReadSettings(const engine::TemplateAttributes& attributes) override;
    void Awake() override;
    void OnEnable() override { UpdateImage(); }
    void OnCloned(const engine::CloneMap& map) override;
    void OnPress(bool pressed) override;

  private:
    ImageButtonState m_state = ImageButtonState::NORMAL;
};

// Colours of several widgets that are set together.
class UISetWidgetColor : public engine::Component {
  public:
    struct WidgetColorPair {
        engine::Ref<engine::Widget> _widget;
        engine::Color _color;
    };
    std::vector<WidgetColorPair> _widgetColors;

    void ApplyColors() const;
    void ReadColorsFromSource();
    void OnCloned(const engine::CloneMap& map) override;
};

}  // namespace game
