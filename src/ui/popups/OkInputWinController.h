/*
 * Declares a window that takes its texts and its action anew at each showing, either to ask for a
 * text or to tell something. Callers use the two mode methods; both end in the private Show.
 */
#pragma once

#include <functional>
#include <string>

#include "ui/manager/WindowController.h"

namespace game {

class RVGStateView;

// A message, or a text to type, with one button.
class OkInputWinController : public WindowController {
  public:
    using TextAction = std::function<void(const std::string& typed)>;

    // A template may lack the labels, which are optional; the button and the input field aren't
    // marked so.
    engine::Bound<engine::SceneObject> DoButton{this, "DoButton"};
    engine::Bound<engine::Label> DoButtonLabel{this, "DoButtonLabel", engine::Need::Optional};
    engine::Bound<engine::Label> BodyLabel{this, "BodyLabel", engine::Need::Optional};
    engine::Bound<engine::InputField> InputArea{this, "InputArea"};
    engine::Bound<engine::Label> BottomLabel{this, "BottomLabel", engine::Need::Optional};

    void ShowInputMode(const std::string& titleText, const std::string& okBtnText, TextAction okCallback,
                       const std::string& defaultInputText, const std::string& bottomText);
    void ShowMessageMode(const std::string& titleText, const std::string& okBtnText, TextAction okCallback,
                         const std::string& bodyText);
    void Hide();
    void Close() override { Hide(); }

  private:
    void Show(const std::string& titleText, const std::string& okBtnText, TextAction okCallback);
    RVGStateView& StateView();
    void OnDo();

    // Set by Show, emptied by Hide, and may be empty while shown.
    TextAction m_okCallback;
};

}  // namespace game
