#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/manager/WinMgr.h"

// Questions and messages that wait for an answer. A second question in the same window takes the place of the first.
namespace game {

enum class TagEnum : uint16_t;

namespace WinMgr {

using PopupUpdate = std::function<void(PopupWinController&)>;  // runs each frame while the popup is open
using FlagAction = std::function<void(bool isChecked)>;
using TextAction = std::function<void(const std::string& typed)>;

// --- yes or no
void ShowYesNoPopup(const std::string& title, const std::string& body, Action okCallback, Action noCallback = {},
                    const std::vector<TagEnum>& resources = {});
void ShowYesNoPopup(const std::string& title, const std::string& body, float secondsToAutoClose, Action okCallback,
                    Action noCallback = {}, const std::vector<TagEnum>& resources = {});
void ShowYesNoPopup(const std::string& title, const std::string& body, PopupUpdate onUpdate, Action okCallback);
void ShowYesNoPopup(const std::string& title, const std::string& body, float secondsToAutoClose, PopupUpdate onUpdate,
                    Action okCallback);
void ShowExitPrompt();
bool CloseExitPrompt();  // false if it isn't shown
void ExitGame();

// --- a message with one button
void Popup(const std::string& message);  // an error
void ShowConfirmPopup(const std::string& title, const std::string& body, Action okCallback, const std::string& okLabel,
                      Action closeCallback = {});
void ShowConfirmPopupWithUpdate(const std::string& title, PopupUpdate onUpdate, Action okCallback,
                                const std::string& okLabel, Action closeCallback = {});
void ShowNativePopup(const std::string& title, const std::string& body, Action okCallback, const std::string& okLabel,
                     Action closeCallback = {});

// --- ok or cancel
void ShowOkCancelPopup(const std::string& title, const std::string& body, Action okCallback, Action cancelCallback);
void ShowOkCancelPopupWithUpdate(const std::string& title, const std::string& body, PopupUpdate onUpdate,
                                 Action okCallback, Action cancelCallback);
void ShowGenericPopup(const std::string& title, const std::string& body, Action confirmCallback,
                      const std::string& confirmLabel, Action cancelCallback, const std::string& cancelLabel);
void SetOkCancelPopupCloseButton(bool active);  // at its next opening
bool IsOkCancelPopupActive();
// Without a label for the other button it is a message, which has only one.
void ShowOkClosePopup(const std::string& title, const std::string& body, Action okCallback, const std::string& okLabel,
                      Action closeCallback = {}, const std::string& closeLabel = {});
void ShowOkClosePopupWithUpdate(const std::string& title, PopupUpdate onUpdate, Action okCallback,
                                const std::string& okLabel, Action closeCallback = {});

// --- a choice between two ways
void ShowPurchasePopup(const std::string& title, const std::string& body, Action purchaseCallback,
                       const std::string& purchaseLabel, Action instantPurchaseCallback,
                       const std::string& instantPurchaseLabel, const std::string& researchTime,
                       const std::string& instantTime);
void ShowOkOtherPopup(const std::string& title, const std::string& body, Action confirmCallback,
                      const std::string& confirmLabel, Action otherCallback, const std::string& otherLabel,
                      bool grayOutOther = false);
void ShowOkOtherPopupWithUpdate(const std::string& title, const std::string& body, PopupUpdate onUpdate,
                                Action confirmCallback, const std::string& confirmLabel, Action otherCallback,
                                const std::string& otherLabel, bool grayOutOther = false);

// --- with a box to tick; the caller closes it
void ShowOkCancelTogglePopup(const std::string& title, const std::string& body, const std::string& checkMarkLabel,
                             const std::string& doLabel, const std::string& dontLabel, bool allowCancelChecked,
                             FlagAction onConfirm, FlagAction onDeny);
bool IsOkCancelToggleActive();
void HideOkCancelTogglePopup();

// --- with a text to type
void ShowInputPopup(const std::string& title, const std::string& body, TextAction okCallback,
                    Action cancelCallback = {});
void HideInputPopup();
void ShowAFKPopup(const std::string& title, TextAction okCallback);  // the caller closes it
void HideAfkWin();
bool IsAFKWinActive();
// Does nothing while that window is open, so that its first question stays.
void ShowOkInputPopupForInput(const std::string& titleText, const std::string& okBtnText, TextAction okCallback,
                              const std::string& defaultInputText, const std::string& bottomText);
void ShowOkInputPopupForMessage(const std::string& titleText, const std::string& okBtnText, TextAction okCallback,
                                const std::string& bodyText);
void HideOkInputPopup();
void ShowPickNameWin(bool isFtue);

}  // namespace WinMgr

namespace Util {

// A message with one button, "Ok".
void GenericPopup(const std::string& title, const std::string& message, std::function<void()> okCallback = {},
                  std::function<void()> closeCallback = {});

}  // namespace Util
}  // namespace game
