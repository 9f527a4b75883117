/*
 * Runs a window with one button in two layouts, one for typing and one for reading. Both modes
 * pick their layout and fill their own label, then hand over to Show for the common part. The
 * callback given there lasts until Hide.
 */
#include "ui/popups/OkInputWinController.h"

#include "core/log/DBG.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/RVGStateView.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

RVGStateView& OkInputWinController::StateView() {
    return *Object().GetOrAddComponent<RVGStateView>();
}

void OkInputWinController::ShowInputMode(const std::string& titleText, const std::string& okBtnText,
                                         TextAction okCallback, const std::string& defaultInputText,
                                         const std::string& bottomText) {
    StateView().Apply("Input");
    Extensions::TrySetText(BottomLabel, bottomText);
    InputArea->SetValue(defaultInputText);
    Show(titleText, okBtnText, std::move(okCallback));
}

void OkInputWinController::ShowMessageMode(const std::string& titleText, const std::string& okBtnText,
                                           TextAction okCallback, const std::string& bodyText) {
    StateView().Apply("Message");
    Extensions::TrySetText(BodyLabel, bodyText);
    Show(titleText, okBtnText, std::move(okCallback));
}

void OkInputWinController::Show(const std::string& titleText, const std::string& okBtnText, TextAction okCallback) {
    // An empty callback only gets a warning: the window still opens, and its button just closes
    // it.
    if (!okCallback)
        DBG::Log(
            "[OkInputWinController] Window shown without passing in a callback to be executed when the OK button is "
            "pressed. This was probably unintentional and should be fixed.",
            DBG::WARN);
    m_okCallback = std::move(okCallback);
    Util::SetOnClick(DoButton, engine::Bind<&OkInputWinController::OnDo>(this));
    Util::SetOnClick(closeButton, engine::Bind<&OkInputWinController::Hide>(this));
    SetTitle(titleText);
    Extensions::TrySetText(DoButtonLabel, okBtnText);
    Object().SetActive(true);
}

void OkInputWinController::OnDo() {
    // The action may call Hide or show this window anew, which changes m_okCallback. The copy
    // keeps the running function alive.
    const TextAction action = m_okCallback;
    // In message mode too, the action gets whatever the input field holds.
    if (action) action(InputArea->Value());
    Hide();
}

void OkInputWinController::Hide() {
    // A second call does nothing, as when the action has closed the window before OnDo does.
    if (!IsShown()) return;
    m_okCallback = nullptr;
    Object().SetActive(false);
}

REGISTER_WINDOW(OkInputWinController);

}  // namespace game
