/*
 * Puts a question to the player and runs the action of the chosen answer. The Popup methods share
 * a path: Begin clears the previous question, the method stores its texts and callbacks, and
 * ShowModal opens the window and has WinMgr block input. Clicks arrive in OnDo, OnDont and
 * OnOther, which copy what they need before hiding, since hiding may start another question in the
 * same object. With m_manualClose set, these buttons leave the window open for the caller to
 * close. Update runs the question's own refresh and its time limit.
 */
#include "ui/popups/PopupWinController.h"

#include "app/Main.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/ui/Touches.h"
#include "engine/ui/Widgets.h"
#include "liveops/merchant/windows/TravelingMerchantSlots.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

void PopupWinController::Awake() {
    WindowController::Awake();
    const auto wire = [](engine::Button* button, engine::Callback<> handler) {
        if (button) button->SetOnClick(std::move(handler));
    };
    wire(dontButton, engine::Bind<&PopupWinController::OnDont>(this));
    wire(doButton, engine::Bind<&PopupWinController::OnDo>(this));
    wire(actionButton, engine::Bind<&PopupWinController::OnOther>(this));
    if (resourceSlot) resourceSlot->SetParent(&Object(), false);  // out of the grid, which is emptied
    Util::SetOnClick(checkboxButton, engine::Bind<&PopupWinController::OnCheckBox>(this));
    Util::SetOnClick(closeButton, engine::Bind<&PopupWinController::OnClose>(this));
}

// Both flags are set before the window opens and taken back here, so they hold for one opening
// only. Without an action button, the refusing button is left as SetMessage has set it.
void PopupWinController::OnEnable() {
    WindowController::OnEnable();
    Util::SetActive(closeButton, std::exchange(m_setCloseActive, false));
    if (!actionButton) return;
    const bool isOther = std::exchange(m_setOtherActive, false);
    Util::SetActive(actionButton, isOther);
    Util::SetActive(dontButton, !isOther);
}

void PopupWinController::Update(float) {
    if (m_onUpdate) {
        const auto update = m_onUpdate;  // it may ask another question
        update(*this);
    }
    // Opened at 100 with a limit of 5, the window closes in the first frame at 105 or later, and
    // no answer's action runs.
    if (m_secondsToAutoClose && Main::getUnwarpedTime() - m_timeOpen >= *m_secondsToAutoClose) CloseAll();
}

void PopupWinController::Reset() {
    m_answers = {};
    m_secondsToAutoClose.reset();
    m_manualClose = m_backKeyRefuses = false;
    GrayOutDoButton(false);
    m_doEnabled = true;
}

// Has to come first in a Popup method, because it wipes the answers and flags of the last
// question, and would wipe the new ones too.
void PopupWinController::Begin(const std::string& title, const std::string& doLabel, const std::string& dontLabel) {
    Reset();
    m_onUpdate = nullptr;
    engine::Touches::ForgetClicks();  // a press that has begun belongs to the previous question
    SetTitle(title);
    Extensions::TrySetText(doButtonLabel, doLabel);
    Extensions::TrySetText(dontButtonLabel, dontLabel);
    SetMessage(false);
}

void PopupWinController::SetMessage(bool isMessage) {
    m_canRefuse = dontButton && !isMessage;
    // Where there is an action button, OnEnable decides which of the two shows.
    if (!actionButton) Util::SetActive(dontButton, m_canRefuse);
}

void PopupWinController::ShowModal() {
    m_shownAt = engine::Clock::RealTime();
    WinMgr::SetActiveAnimated(&Object(), true);
    WinMgr::BlockInput(Object());
}

void PopupWinController::Popup(Question question) {
    Begin(question.title, question.doLabel, question.dontLabel);
    SetMessage(question.isMessage);
    Extensions::TrySetText(bodyLabel, question.body);
    m_answers.doIt = std::move(question.doCallback);
    m_answers.dont = std::move(question.dontCallback);
    m_onUpdate = std::move(question.onUpdate);
    m_secondsToAutoClose = question.secondsToAutoClose;
    m_timeOpen = Main::getUnwarpedTime();
    ShowModal();
    // The resource list needs all three parts. An empty list hides its frame and leaves the old
    // slots, which the next filled list removes.
    if (!resourceWin || !resourceGrid || !resourceSlot) return;
    resourceWin->SetActive(!question.resources.empty());
    if (!question.resources.empty()) CreateResourceGrid(question.resources);
}

void PopupWinController::PopupPurchase(Question question, const std::string& researchTime,
                                       const std::string& instantTime) {
    // PopupOther hides this label, so it has to be shown again here.
    if (purchaseTimeLabel) purchaseTimeLabel->Object().SetActive(true);
    Extensions::TrySetText(purchaseTimeLabel, researchTime);
    Extensions::TrySetText(instantTimeLabel, instantTime);
    Popup(std::move(question));
}

void PopupWinController::PopupTitleOnly(Question question) {
    Begin(question.title, question.doLabel, question.dontLabel);
    m_answers.doIt = std::move(question.doCallback);
    m_answers.dont = std::move(question.dontCallback);
    m_onUpdate = std::move(question.onUpdate);
    if (m_onUpdate) m_onUpdate(*this);  // before the first picture
    ShowModal();
}

void PopupWinController::PopupToggle(const std::string& title, const std::string& body,
                                     const std::string& checkMarkLabel, const std::string& doLabel,
                                     const std::string& dontLabel, bool allowCancelChecked, FlagAction onConfirm,
                                     FlagAction onDeny) {
    Begin(title, doLabel, dontLabel);
    m_manualClose = true;
    Extensions::TrySetText(bodyLabel, body);
    Extensions::TrySetText(alwaysDownloadLabel, checkMarkLabel);
    m_answers.doCheck = std::move(onConfirm);
    m_answers.dontCheck = std::move(onDeny);
    m_allowCancelChecked = allowCancelChecked;
    // If cancelling needs an empty box, the box starts ticked and the refusing button gray.
    // Otherwise the box starts empty.
    Util::SetActive(checkmarkSprite, !allowCancelChecked);  // not the tick of an earlier question
    if (!allowCancelChecked) Util::GrayOutButton(dontButton);
    ShowModal();
}

void PopupWinController::PopupInput(const std::string& title, const std::string& body, TextAction doCallback,
                                    const std::string& doLabel, Action dontCallback, const std::string& dontLabel,
                                    bool manualClose) {
    Begin(title, doLabel, dontLabel);
    m_manualClose = manualClose;
    m_answers.doWithReturn = std::move(doCallback);
    m_answers.dont = std::move(dontCallback);
    if (inputArea) {
        inputArea->defaultText = body;  // which is sent if nothing is typed
        inputArea->SetValue({});
    }
    ShowModal();
    if (inputArea) engine::Touches::Select(&inputArea->Object());
}

void PopupWinController::PopupOther(Question question, Action doOtherCallback, const std::string& otherLabel,
                                    bool grayOutOther) {
    Begin(question.title, question.doLabel, question.dontLabel);
    Extensions::TrySetText(bodyLabel, question.body);
    if (purchaseTimeLabel) purchaseTimeLabel->Object().SetActive(false);
    Extensions::TrySetText(actionButtonLabel, otherLabel);
    if (grayOutOther)
        Util::GrayOutOtherButton(actionButton);
    else
        Util::BlueOutOtherButton(actionButton);
    // The other action takes the place of the refusal, so the question's dontCallback isn't used.
    m_answers.other = std::move(doOtherCallback);
    m_answers.doIt = std::move(question.doCallback);
    // Must be set before ShowModal, as OnEnable reads it when the window opens.
    m_setOtherActive = true;
    m_onUpdate = std::move(question.onUpdate);
    ShowModal();
}

void PopupWinController::CreateResourceGrid(const std::vector<TagEnum>& resources) {
    Util::DestroyChildren(resourceGrid->Object(), true);
    constexpr size_t SLOTS_ON_THE_LEFT = 4;  // the tooltips of the others open the other way
    for (size_t i = 0; i < resources.size(); ++i) {
        engine::SceneObject* slot = engine::AddChild(resourceGrid->Object(), *resourceSlot);
        slot->SetActive(true);
        // Slots 0 to 3 get false here, and the fifth is the first to get true.
        slot->GetComponent<TravelingMerchantResourceSlotController>()->SetupWithResource(resources[i],
                                                                                         i >= SLOTS_ON_THE_LEFT);
    }
    resourceGrid->repositionNow = true;
}

void PopupWinController::SetTexts(std::string_view title, std::string_view body, std::string_view doLabel) {
    SetTitle(title);
    Extensions::TrySetText(bodyLabel, body);
    SetDoLabel(doLabel);
}

void PopupWinController::SetDoLabel(std::string_view text) {
    Extensions::TrySetText(doButtonLabel, text);
}

void PopupWinController::Hide() {
    WinMgr::SetActiveAnimated(&Object(), false);
}

void PopupWinController::CloseAll() {
    // Dropping the question before hiding keeps its answers and its refresh from running later,
    // and leaves alone a question that hiding brings up.
    Reset();
    m_onUpdate = nullptr;
    Hide();
}

// Unlike OnDo, it asks neither m_doEnabled nor m_manualClose, and runs only doIt.
void PopupWinController::DoAndHide() {
    m_onUpdate = nullptr;
    const Action action = m_answers.doIt;
    Hide();
    if (action) action();
}

void PopupWinController::GrayOutDoButton(bool grayOut) {
    Util::EnableButton(doButton, !grayOut);
}

bool PopupWinController::IsChecked() const {
    return checkmarkSprite && checkmarkSprite->IsActiveSelf();
}

void PopupWinController::Remember(std::string_view suffix) const {
    // With the title "Quit", a click on doButton is kept as "popwin_Quit_do_click".
    DBG::AddEventHistory("popwin_" + (titleLabel ? titleLabel->Text() : std::string()) + std::string(suffix));
}

// Hiding runs what waits for the HUD, and that may ask the next question in this very window. The answer belongs to the
// question that the player saw, so what it does is taken out first.
void PopupWinController::OnDo() {
    Remember("_do_click");
    if (!m_doEnabled) return;
    const Answers answers = m_answers;
    std::string typed = inputArea ? inputArea->Value() : std::string();
    // An empty field stands for the default text that PopupInput has put there.
    if (inputArea && typed.empty()) typed = inputArea->defaultText;
    const bool isChecked = IsChecked();
    // Cleared before anything else runs: a question asked by hiding or by an action brings its own
    // onUpdate, which must stay.
    m_onUpdate = nullptr;
    if (!m_manualClose) Hide();
    if (answers.doIt) answers.doIt();
    if (answers.doWithReturn) answers.doWithReturn(typed);
    if (answers.doCheck) answers.doCheck(isChecked);
}

void PopupWinController::OnDont() {
    Remember("_dont_click");
    const Answers answers = m_answers;
    // Cancelling is blocked only if the box is ticked and the question forbids it then. With
    // m_allowCancelChecked false, a ticked box gives false and an empty one true.
    const bool isChecked = IsChecked(), mayCancel = m_allowCancelChecked || !isChecked;
    if (!m_manualClose) {
        m_onUpdate = nullptr;
        Hide();
        if (answers.dont) answers.dont();
    }
    if (answers.dontCheck && mayCancel) answers.dontCheck(isChecked);
}

void PopupWinController::OnOther() {
    Remember("_do_other_click");
    const Action other = m_answers.other;
    m_onUpdate = nullptr;
    if (!m_manualClose) Hide();
    if (other) other();
}

void PopupWinController::OnClose() {
    if (!m_manualClose) CloseAll();
}

// A message has no button that refuses, so this is its other way out. Most questions stay without an answer.
void PopupWinController::Close() {
    // A message, or a question after LetBackKeyRefuse, counts as answered by the back key and goes
    // to OnDont. Other questions, and any with m_manualClose, go to CloseAll, which runs no
    // callback.
    const bool isAnswer = !m_canRefuse || m_backKeyRefuses;
    isAnswer && !m_manualClose ? OnDont() : CloseAll();
}

void PopupWinController::LetBackKeyRefuse() {
    // Call it after asking, since Begin resets the flag.
    if (PopupWinController* window = WinMgr::okCancelWin()) window->m_backKeyRefuses = true;
}

// Ignores the key press that has opened the question, and the second one of a double press.
void PopupWinController::Confirm() {
    constexpr double SECONDS_TO_SEE = 0.35;
    // Shown at 10.0, the question ignores Enter at 10.2 and takes it at 10.4. With doButton hidden
    // or missing, the key does nothing.
    if (engine::Clock::RealTime() > m_shownAt + SECONDS_TO_SEE && doButton && doButton->Object().IsActive()) OnDo();
}

void PopupWinController::OnCheckBox() {
    DBG::AddEventHistory("popup_on_checkbox");
    const bool isChecked = !IsChecked();
    Util::SetActive(checkmarkSprite, isChecked);
    // The color follows the test that OnDont makes for mayCancel, so a gray button means that
    // dontCheck won't run.
    if (isChecked && !m_allowCancelChecked)
        Util::GrayOutButton(dontButton);
    else
        Util::RedOutButton(dontButton);
}

REGISTER_WINDOW(PopupWinController);

}  // namespace game
