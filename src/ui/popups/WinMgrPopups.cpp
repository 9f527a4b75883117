/*
 * Puts questions and messages into a few shared popup windows, together with the callbacks for the
 * answers. Most functions fill a PopupWinController::Question and hand it to the window that a
 * getter such as okCancelWin returns; if that is null, the question is dropped and no callback is
 * called from here. Yes/no, ok/cancel and generic questions share okCancelWin, while the purchase
 * and the "other" popups share okPurchaseWin. The input and toggle popups pass their parts
 * directly, as their callbacks take an argument.
 */
#include "ui/popups/WinMgrPopups.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "engine/InputState.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/popups/OkInputWinController.h"
#include "ui/popups/PopupWinController.h"

namespace game {
namespace WinMgr {
namespace {

using Question = PopupWinController::Question;

std::string PopupText(std::string_view id) {
    return MiscMessageMgr::GetWithLoc(id);
}

// Without a window the question is lost without a word: neither of its callbacks runs, so a caller
// can't count on getting an answer.
void Ask(PopupWinController* window, Question question) {
    if (window) window->Popup(std::move(question));
}

// For the popups that have an update function and no body: they leave the body empty and open
// through PopupTitleOnly.
void AskTitleOnly(PopupWinController* window, Question question) {
    if (window) window->PopupTitleOnly(std::move(question));
}

// Fills the fields by position: title, body, first callback and its label, second callback and its
// label. The fields after these keep their defaults until a caller sets them by name. A new field
// in the middle of Question would shift all such lists here.
Question YesNo(const std::string& title, const std::string& body, Action onYes, Action onNo) {
    return {title, body, std::move(onYes), PopupText("popup_yes"), std::move(onNo), PopupText("popup_no")};
}

Question OkCancel(const std::string& title, const std::string& body, Action onOk, Action onCancel) {
    return {title, body, std::move(onOk), PopupText("popup_ok"), std::move(onCancel), PopupText("popup_cancel")};
}

// okText is the id of a text and is looked up here, but cancelLabel is the finished text. That
// lets a caller leave the label empty, as ShowAFKPopup does.
void AskInput(PopupWinController* window, const std::string& title, const std::string& body, TextAction okCallback,
              const char* okText, Action cancelCallback, const std::string& cancelLabel, bool manualClose) {
    if (!window) return;
    window->PopupInput(title, body, std::move(okCallback), PopupText(okText), std::move(cancelCallback), cancelLabel,
                       manualClose);
}

}  // namespace

void ShowYesNoPopup(const std::string& title, const std::string& body, Action okCallback, Action noCallback,
                    const std::vector<TagEnum>& resources) {
    Question question = YesNo(title, body, std::move(okCallback), std::move(noCallback));
    question.resources = resources;
    Ask(okCancelWin(), std::move(question));
}

// The third argument selects the overload: a number closes the popup after that many seconds, a
// function without parameters is the answer to yes, and one that takes a PopupWinController& is
// the update.
void ShowYesNoPopup(const std::string& title, const std::string& body, float secondsToAutoClose, Action okCallback,
                    Action noCallback, const std::vector<TagEnum>& resources) {
    Question question = YesNo(title, body, std::move(okCallback), std::move(noCallback));
    question.secondsToAutoClose = secondsToAutoClose;
    question.resources = resources;
    Ask(okCancelWin(), std::move(question));
}

// Has no callback for "no": that place in the question holds an empty function.
void ShowYesNoPopup(const std::string& title, const std::string& body, PopupUpdate onUpdate, Action okCallback) {
    Question question = YesNo(title, body, std::move(okCallback), {});
    question.onUpdate = std::move(onUpdate);
    Ask(okCancelWin(), std::move(question));
}

void ShowYesNoPopup(const std::string& title, const std::string& body, float secondsToAutoClose, PopupUpdate onUpdate,
                    Action okCallback) {
    Question question = YesNo(title, body, std::move(okCallback), {});
    question.secondsToAutoClose = secondsToAutoClose;
    question.onUpdate = std::move(onUpdate);
    Ask(okCancelWin(), std::move(question));
}

// Only "yes" has a callback. CloseExitPrompt finds this prompt by its title, so both must use the
// same text id.
void ShowExitPrompt() {
    ShowYesNoPopup(PopupText("exit_prompt_title"), PopupText("exit_prompt_body"), ExitGame);
}

// The window serves many questions; its title tells which one it asks.
bool CloseExitPrompt() {
    PopupWinController* window = IsOkCancelPopupActive() ? okCancelWin(Load::Never) : nullptr;
    // False in three cases: the window isn't active, it has no title label, or it is asking
    // something else. In the last case the other question stays open.
    if (!window || !window->titleLabel || window->titleLabel->Text() != PopupText("exit_prompt_title")) return false;
    window->CloseAll();
    return true;
}

// Puts a quit into the input instead of ending the program on the spot.
void ExitGame() {
    engine::Input::InjectQuit();
}

// Errors come here while they are logged. One that happens while this window is made is only logged.
void Popup(const std::string& message) {
    static bool isShowing = false;
    // Stops a loop: if making the window logs an error, that error calls Popup again and returns
    // here. The flag is cleared once GenericPopup returns, so a later error gets its popup even if
    // the first is still open.
    if (isShowing) return;
    isShowing = true;
    Util::GenericPopup("error", message);
    isShowing = false;
}

// Gives no label for the second place, only a callback for closing.
void ShowConfirmPopup(const std::string& title, const std::string& body, Action okCallback, const std::string& okLabel,
                      Action closeCallback) {
    Ask(confirmWin(), {title, body, std::move(okCallback), okLabel, std::move(closeCallback)});
}

void ShowConfirmPopupWithUpdate(const std::string& title, PopupUpdate onUpdate, Action okCallback,
                                const std::string& okLabel, Action closeCallback) {
    // The empty sixth entry stands for the label of the second button. It must stay, as it moves
    // onUpdate to the seventh place, where the update belongs.
    AskTitleOnly(confirmWin(),
                 {title, {}, std::move(okCallback), okLabel, std::move(closeCallback), {}, std::move(onUpdate)});
}

void ShowNativePopup(const std::string& title, const std::string& body, Action okCallback, const std::string& okLabel,
                     Action closeCallback) {
    Ask(nativeWin(), {title, body, std::move(okCallback), okLabel, std::move(closeCallback)});
}

void ShowOkCancelPopup(const std::string& title, const std::string& body, Action okCallback, Action cancelCallback) {
    Ask(okCancelWin(), OkCancel(title, body, std::move(okCallback), std::move(cancelCallback)));
}

void ShowOkCancelPopupWithUpdate(const std::string& title, const std::string& body, PopupUpdate onUpdate,
                                 Action okCallback, Action cancelCallback) {
    Question question = OkCancel(title, body, std::move(okCallback), std::move(cancelCallback));
    question.onUpdate = std::move(onUpdate);
    Ask(okCancelWin(), std::move(question));
}

// Both labels come as finished text from the caller, unlike the yes/no and ok/cancel popups, which
// look up their own.
void ShowGenericPopup(const std::string& title, const std::string& body, Action confirmCallback,
                      const std::string& confirmLabel, Action cancelCallback, const std::string& cancelLabel) {
    Ask(okCancelWin(), {title, body, std::move(confirmCallback), confirmLabel, std::move(cancelCallback), cancelLabel});
}

// Acts on the shared window and not on one question, so it concerns whichever question okCancelWin
// opens with next.
void SetOkCancelPopupCloseButton(bool active) {
    if (PopupWinController* window = okCancelWin()) window->SetCloseButtonActive(active);
}

// True for any question in okCancelWin, be it yes/no, ok/cancel or generic. It doesn't tell which
// one is asked.
bool IsOkCancelPopupActive() {
    return IsActive(WindowId::okCancelWin);
}

void ShowOkClosePopup(const std::string& title, const std::string& body, Action okCallback, const std::string& okLabel,
                      Action closeCallback, const std::string& closeLabel) {
    Question question{title, body, std::move(okCallback), okLabel, std::move(closeCallback), closeLabel};
    // With closeLabel "" this is true, with "Later" it is false. The closeCallback is handed over
    // in both cases.
    question.isMessage = closeLabel.empty();
    Ask(okCloseWin(), std::move(question));
}

void ShowOkClosePopupWithUpdate(const std::string& title, PopupUpdate onUpdate, Action okCallback,
                                const std::string& okLabel, Action closeCallback) {
    // Unlike ShowOkClosePopup, it has a fixed label for the second button and leaves isMessage at
    // its default.
    AskTitleOnly(okCloseWin(), {title,
                                {},
                                std::move(okCallback),
                                okLabel,
                                std::move(closeCallback),
                                PopupText("popup_cancel"),
                                std::move(onUpdate)});
}

void ShowPurchasePopup(const std::string& title, const std::string& body, Action purchaseCallback,
                       const std::string& purchaseLabel, Action instantPurchaseCallback,
                       const std::string& instantPurchaseLabel, const std::string& researchTime,
                       const std::string& instantTime) {
    PopupWinController* window = okPurchaseWin();
    if (!window) return;
    // Both buttons lead to a purchase, so the close button is the way to decline. It is turned on
    // before each opening.
    window->SetCloseButtonActive(true);
    window->PopupPurchase({title, body, std::move(purchaseCallback), purchaseLabel, std::move(instantPurchaseCallback),
                           instantPurchaseLabel},
                          researchTime, instantTime);
}

// The same popup with an empty update function, so that the window is set up in one place.
void ShowOkOtherPopup(const std::string& title, const std::string& body, Action confirmCallback,
                      const std::string& confirmLabel, Action otherCallback, const std::string& otherLabel,
                      bool grayOutOther) {
    ShowOkOtherPopupWithUpdate(title, body, {}, std::move(confirmCallback), confirmLabel, std::move(otherCallback),
                               otherLabel, grayOutOther);
}

void ShowOkOtherPopupWithUpdate(const std::string& title, const std::string& body, PopupUpdate onUpdate,
                                Action confirmCallback, const std::string& confirmLabel, Action otherCallback,
                                const std::string& otherLabel, bool grayOutOther) {
    PopupWinController* window = okPurchaseWin();
    if (!window) return;
    window->SetCloseButtonActive(true);
    Question question{title, body, std::move(confirmCallback), confirmLabel};
    question.onUpdate = std::move(onUpdate);
    // The second choice goes beside the question and not in its second callback, because it comes
    // with a flag of its own that grays it out.
    window->PopupOther(std::move(question), std::move(otherCallback), otherLabel, grayOutOther);
}

// Both callbacks are FlagActions, so that yes and no alike can report whether the box is ticked.
void ShowOkCancelTogglePopup(const std::string& title, const std::string& body, const std::string& checkMarkLabel,
                             const std::string& doLabel, const std::string& dontLabel, bool allowCancelChecked,
                             FlagAction onConfirm, FlagAction onDeny) {
    if (PopupWinController* window = okCancelToggleWin())
        window->PopupToggle(title, body, checkMarkLabel, doLabel, dontLabel, allowCancelChecked, std::move(onConfirm),
                            std::move(onDeny));
}

bool IsOkCancelToggleActive() {
    return IsActive(WindowId::okCancelToggleWin);
}

// Needed after an answer, since the caller closes this popup. It goes by the id and doesn't fetch
// the window.
void HideOkCancelTogglePopup() {
    Hide(WindowId::okCancelToggleWin);
}

// The last argument, manualClose, is false here and true in ShowAFKPopup, whose caller has to call
// HideAfkWin.
void ShowInputPopup(const std::string& title, const std::string& body, TextAction okCallback, Action cancelCallback) {
    AskInput(inputWin(), title, body, std::move(okCallback), "popup_send", std::move(cancelCallback),
             PopupText("popup_cancel"), false);
}

void HideInputPopup() {
    Hide(WindowId::inputWin);
}

void ShowAFKPopup(const std::string& title, TextAction okCallback) {
    // Told before the window is fetched, and so even if there turns out to be none.
    GameInputArbitrator::OnOpenWindow();
    AskInput(afkWin(), title, {}, std::move(okCallback), "popup_ok", {}, {}, true);
}

void HideAfkWin() {
    Hide(WindowId::afkWin);
}

bool IsAFKWinActive() {
    return IsActive(WindowId::afkWin);
}

void ShowOkInputPopupForInput(const std::string& titleText, const std::string& okBtnText, TextAction okCallback,
                              const std::string& defaultInputText, const std::string& bottomText) {
    // The test comes before the getter. A request that is turned away here loses its callback,
    // which is never called.
    if (IsActive(WindowId::OkInputWin)) return;
    if (OkInputWinController* window = OkInputWin())
        window->ShowInputMode(titleText, okBtnText, std::move(okCallback), defaultInputText, bottomText);
}

void ShowOkInputPopupForMessage(const std::string& titleText, const std::string& okBtnText, TextAction okCallback,
                                const std::string& bodyText) {
    // Both modes share one window, so an open input also keeps a message out, and the other way
    // round.
    if (IsActive(WindowId::OkInputWin)) return;
    if (OkInputWinController* window = OkInputWin())
        window->ShowMessageMode(titleText, okBtnText, std::move(okCallback), bodyText);
}

void HideOkInputPopup() {
    // Tests first, so that hiding a closed popup doesn't fetch its window.
    if (IsActive(WindowId::OkInputWin)) OkInputWin()->Hide();
}

}  // namespace WinMgr

// Popup comes through here too, so its errors appear in the same window as the confirm popups and
// replace what that one asks.
void Util::GenericPopup(const std::string& title, const std::string& message, std::function<void()> okCallback,
                        std::function<void()> closeCallback) {
    WinMgr::ShowConfirmPopup(title, message, std::move(okCallback), MiscMessageMgr::GetWithLoc("popup_ok"),
                             std::move(closeCallback));
}

}  // namespace game
