#pragma once

#include "engine/Component.h"
#include "engine/ui/TemplateSettings.h"
#include "engine/ui/TouchArea.h"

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
    double m_lastClickTime = 0;  // progress towards the next click
    double m_totalTimeActive = 0;
    float m_repeatHoldTimeLeft = 0;
    double m_clickEverySec = 0.5, m_acceleration = 20;
};

}  // namespace game
