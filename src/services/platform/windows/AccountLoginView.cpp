/*
 * Shows the form for name and password, with a second page that asks for the password again before
 * an account is created. The owner calls Show, gets the entry through OnEntered, and answers with
 * Refuse, AskToCreate or Hide. While it works on an answer, m_isWaiting blocks further entries;
 * Refuse and each change of page lift that. At most one view is tracked at a time, so the static
 * calls need no handle and do nothing once it is gone.
 */
#include "services/platform/windows/AccountLoginView.h"

#include <utility>
#include <vector>

#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextNumbers.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/Touches.h"
#include "engine/ui/Widgets.h"
#include "presentation/input/InputFilter.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

namespace {

engine::Ref<engine::Canvas> s_loginCanvas;  // it stands before the game's other windows
// Hide resets only the canvas. The checks on this reference rely on it turning false when its
// object is destroyed.
engine::Ref<AccountLoginView> s_loginView;

}  // namespace

void AccountLoginView::Show(Entered OnEntered, std::function<void()> OnCanceled) {
    // An earlier form is removed without a call to its OnCanceled.
    Hide();
    s_loginCanvas = engine::Canvas::Create("AccountRoot");
    auto* view = engine::Templates::Instantiate<AccountLoginView>("AccountLoginWin", &s_loginCanvas->Object());
    // A missing template counts as a cancellation, so the caller isn't left waiting. The callback
    // hasn't been moved away yet at this point.
    if (!view) return OnCanceled();
    s_loginView = view;
    view->m_onEntered = std::move(OnEntered);
    view->m_onCanceled = std::move(OnCanceled);
    view->Init();
    Util::OnTap(view->okButton, "account_login_ok", [view] { view->Enter(); });
    Util::OnTap(view->backButton, "account_login_back", [view] { view->ShowQuestion(false); });
    Util::OnTap(view->createButton, "account_login_create", [view] { view->Create(); });
    view->passwordInput->OnSubmitted().AddOnce({view, [view](engine::InputField*) { view->Enter(); }});
    view->repeatInput->OnSubmitted().AddOnce({view, [view](engine::InputField*) { view->Create(); }});
    // The account can be entered also while a guided sequence holds back all other touches.
    std::vector<engine::TouchArea*> areas;
    view->Object().GetComponentsInChildren(areas, true);
    for (engine::TouchArea* area : areas) InputFilter::Whitelist(area);
    // Activated only now, when callbacks and touch areas are ready.
    view->Object().SetActive(true);
    engine::Touches::Select(&view->nameInput->Object());
}

void AccountLoginView::Refuse(const std::string& reason) {
    // The owner's answer may come after the player has closed the form, and is then dropped.
    if (!s_loginView) return;
    s_loginView->m_isWaiting = false;
    s_loginView->errorLabel->SetText(reason);
    engine::Touches::Select(&s_loginView->passwordInput->Object());
}

void AccountLoginView::AskToCreate(std::function<void()> OnCreate) {
    if (!s_loginView) return;
    s_loginView->m_onCreate = std::move(OnCreate);
    s_loginView->ShowQuestion(true);
}

void AccountLoginView::ShowQuestion(bool isAsking) {
    // Changing the page also ends the waiting; otherwise Enter would stay blocked after the player
    // goes back.
    m_isWaiting = false;
    errorLabel->SetText({});
    entryPage->SetActive(!isAsking);
    questionPage->SetActive(isAsking);
    // Emptied in both directions, so that an old repetition can't confirm a new password.
    repeatInput->SetValue({});
    if (isAsking) engine::Touches::Select(&repeatInput->Object());
}

void AccountLoginView::Hide() {
    if (s_loginCanvas) s_loginCanvas->Object().Destroy();
    s_loginCanvas = nullptr;
}

// The result says whether a form was there to react, not whether it closed: on the question page
// this only goes back to the entry page.
bool AccountLoginView::Cancel() {
    if (!s_loginView) return false;
    s_loginView->Close();
    return true;
}

void AccountLoginView::OnEnable() {
    // The window list may keep this action longer than the view lives, hence the reference and the
    // check.
    WinMgr::AddOpenedWindowWithAction(&Object(), [view = engine::Ref(this)] {
        if (view) view->Close();
    });
}

void AccountLoginView::Close() {
    questionPage->IsActiveSelf() ? ShowQuestion(false) : GiveUp();
}

void AccountLoginView::GiveUp() {
    if (!s_loginView) return;
    // Taken out first, since Hide destroys the view that holds it. The callback runs last and may
    // call Show again.
    const auto OnCanceled = std::exchange(s_loginView->m_onCanceled, {});
    Hide();
    if (OnCanceled) OnCanceled();
}

void AccountLoginView::Wait() {
    m_isWaiting = true;
    errorLabel->SetText(MiscMessageMgr::GetWithLoc("settings_please_wait"));
}

void AccountLoginView::Enter() {
    // Stops a second tap while the first entry is being checked, and a submit from the entry page
    // while the question is open.
    if (m_isWaiting || questionPage->IsActiveSelf()) return;
    Wait();
    // Blanks around the name are dropped, so " abc " is sent as "abc". The password goes out
    // exactly as typed.
    m_onEntered(std::string(TrimBlanks(nameInput->Value())), passwordInput->Value());
}

// The slip may be in either password, so both are typed anew.
void AccountLoginView::Create() {
    // A second tap finds the question page already closed and ends here, so m_onCreate runs once
    // for each question.
    if (!questionPage->IsActiveSelf()) return;
    if (repeatInput->Value().empty()) return engine::Touches::Select(&repeatInput->Object());
    // Compared before the page changes, because ShowQuestion empties the repetition.
    const bool isSame = repeatInput->Value() == passwordInput->Value();
    ShowQuestion(false);
    if (!isSame) {
        passwordInput->SetValue({});
        return Refuse(MiscMessageMgr::GetWithLoc("platform_login_differs"));
    }
    // Has to follow ShowQuestion, which would reset both the flag and the text.
    Wait();
    m_onCreate();
}

}  // namespace game
