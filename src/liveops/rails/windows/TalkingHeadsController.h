#pragma once

#include <optional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace game {

class RailStep;

// The panel through which a guided step speaks. There are four: left and right, each with and without a helmet.
class TalkingHeadsController : public engine::Controller {
  public:
    engine::Bound<engine::Label> textLabel{this, "textLabel"};
    engine::Bound<engine::Button> continueButton{this, "continueButton"};

    static TalkingHeadsController* Of(const RailStep& step, bool isFlipped);  // null when it can't be loaded
    // The shown panels move to the bottom of the screen, or to its top if the control is down there.
    static void KeepClearOf(const engine::SceneObject& control);

    void Show(const std::string& text, bool clearOldText);
    void Hide() { Object().SetActive(false); }
    void ShowContinueButton();
    void HideContinueButton();

    void LateUpdate(float seconds) override;

  private:
    engine::Bound<engine::Widget> m_panel{this, "BottomWin"}, m_continue{this, "continueButton"};
    std::string m_text;                       // shown, or fading in
    std::optional<bool> m_isSubjectAtBottom;  // none while the step points at nothing
};

}  // namespace game
