/*
 * Puts a question to the player and hands the answer to a callback. WinMgr::ShowOptInPopup passes
 * the texts to Popup, which stores the callback and opens the window. Both buttons end in
 * OnButtonClicked, which logs the tap, closes the window and answers. Only one callback is held,
 * so a new popup replaces one that is still waiting.
 */
#include "services/platform/windows/OptInWinController.h"

#include <utility>

#include "core/log/DBG.h"
#include "engine/ui/TouchArea.h"
#include "presentation/input/InputFilter.h"
#include "services/platform/windows/WinMgrPlatform.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

void OptInWinController::Init() {
    WindowController::Init();
    for (const bool accepted : {true, false}) {
        engine::SceneObject* button = accepted ? AcceptButton.Get() : DeclineButton.Get();
        // The answer is captured by value, so each button keeps its own after the loop.
        Util::SetOnClick(button, engine::Callback<>([this, accepted] { OnButtonClicked(accepted); }));
        // It works also while a guided sequence holds back all other touches.
        InputFilter::Whitelist(button->GetComponent<engine::TouchArea>());
    }
}

void OptInWinController::Popup(std::function<void(bool)> onComplete, const std::string& title, const std::string& body,
                               const std::string& accept, const std::string& decline) {
    SetTitle(title);
    BodyLabel->SetText(body);
    AcceptLabel->SetText(accept);
    DeclineLabel->SetText(decline);
    // Set both ways, as the window is reused: a popup without a decline text must not hide the
    // button for the next one.
    DeclineButton->SetActive(!decline.empty());
    m_onComplete = std::move(onComplete);
    WinMgr::SetActiveAnimated(&Object(), true);
}

void OptInWinController::OnButtonClicked(bool accepted) {
    DBG::AddEventHistory("optinwin_" + titleLabel->Text() + (accepted ? "_accept_click" : "_decline_click"));
    // Taken out before the call: a second tap finds nothing to answer, and a callback that opens
    // the next popup doesn't wipe out the new one's callback.
    const auto onComplete = std::exchange(m_onComplete, {});
    Close();
    if (onComplete) onComplete(accepted);
}

void WinMgr::ShowOptInPopup(const FlagAction& OnComplete, const std::string& title, const std::string& body,
                            const std::string& accept, const std::string& decline) {
    if (OptInWinController* window = optInWin()) window->Popup(OnComplete, title, body, accept, decline);
}

REGISTER_WINDOW(OptInWinController);

}  // namespace game
