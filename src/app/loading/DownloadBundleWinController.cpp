/*
 * Runs a small yes-or-no question about downloads, with or without a checkbox. Both setup methods
 * go through Ask, which fills the widgets, stores the callbacks in m_answers and places the
 * window. The checkmark sprite's visibility is itself the state of the checkbox, and it also
 * decides whether "No" can be pressed. LateUpdate repeats the placing, so the window follows the
 * market button as it comes and goes.
 */
#include "app/loading/DownloadBundleWinController.h"

#include <utility>

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/TouchArea.h"
#include "presentation/input/InputFilter.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

// From the screen's lower right corner to the middle of the question, in pixels of the interface's pictures.
constexpr engine::Vector2 ABOVE_MARKET_BUTTON{-315, 420}, WITHOUT_MARKET_BUTTON{-315, 115};
// Turns picture pixels into interface units: {-315, 420} becomes {-157.5, 210}, and {-315, 115}
// becomes {-157.5, 57.5}.
constexpr float DOWNLOAD_WIN_PIXELS_PER_UNIT = 2;

bool IsMarketButtonShown() {
    // The order matters: hudWin() is only used once the window is known to be active.
    return WinMgr::IsActive(WindowId::hudWin) && WinMgr::hudWin()->marketButton->IsActiveSelf();
}

}  // namespace

void DownloadBundleWinController::Init() {
    using Self = DownloadBundleWinController;
    const auto wire = [](engine::SceneObject& button, engine::Callback<> handler) {
        Util::SetOnClick(&button, std::move(handler));
        InputFilter::Whitelist(button.GetComponent<engine::TouchArea>());  // also during a guided sequence
    };
    wire(*checkboxButton, engine::Bind<&Self::OnCheckbox>(this));
    wire(cancelButton->Object(), engine::Bind<&Self::OnCancel>(this));
    wire(confirmButton->Object(), engine::Bind<&Self::OnConfirm>(this));
    cancelButtonLabel->SetText(MiscMessageMgr::GetWithLoc("popup_no"));
    confirmButtonLabel->SetText(MiscMessageMgr::GetWithLoc("popup_yes"));
}

void DownloadBundleWinController::Setup(const std::string& title, Action onConfirm, Action onCancel,
                                        game::DownloadGate downloadGate) {
    // The two callbacks with a checkbox argument stay empty, and the answer handlers skip empty
    // ones.
    Ask(title, false, {std::move(onConfirm), std::move(onCancel), {}, {}}, downloadGate);
}

void DownloadBundleWinController::SetupWithCheckbox(const std::string& title, const std::string& checkmarkText,
                                                    CheckAction onConfirm, CheckAction onCancel,
                                                    game::DownloadGate downloadGate) {
    alwaysDownloadLabel->SetText(checkmarkText);
    Ask(title, true, {{}, {}, std::move(onConfirm), std::move(onCancel)}, downloadGate);
}

void DownloadBundleWinController::Ask(const std::string& title, bool withCheckbox, Answers answers,
                                      game::DownloadGate downloadGate) {
    checkboxButton->SetActive(withCheckbox);
    alwaysDownloadLabel->Object().SetActive(withCheckbox);
    // A question without a checkbox has to start unticked, or its "No" would be disabled with no
    // way to untick it.
    SetChecked(withCheckbox);
    titleLabel->SetText(title);
    m_answers = std::move(answers);
    DownloadGate = downloadGate;
    Anchor();
}

void DownloadBundleWinController::Anchor() {
    const engine::Vector2 offset =
        (IsMarketButtonShown() ? ABOVE_MARKET_BUTTON : WITHOUT_MARKET_BUTTON) / DOWNLOAD_WIN_PIXELS_PER_UNIT;
    engine::Anchors place;
    place.centerX = {true, 1, offset.x};
    place.centerY = {true, 0, offset.y};
    // Comparing the height is enough, since both offsets share the same x. Without the check, the
    // anchors would be set anew on each LateUpdate.
    if (place.centerY != anchor->GetAnchors().centerY) anchor->SetAnchors(place);
}

void DownloadBundleWinController::SetChecked(bool isChecked) {
    checkmarkSprite->SetActive(isChecked);
    // Ticked means always download, which contradicts a "No", so the button is enabled only while
    // unticked.
    Util::EnableButton(cancelButton, !isChecked, Util::ButtonColor::Red);
}

void DownloadBundleWinController::OnCheckbox() {
    DBG::AddEventHistory("download_bundle_win_on_checkbox");
    SetChecked(!IsChecked());
}

// An answer may ask the next question in this window and so replace m_answers, so the callbacks are copied first.
void DownloadBundleWinController::OnCancel() {
    DBG::AddEventHistory("download_bundle_win_on_cancel");
    // Keeps the rule even if the handler is reached while the button is disabled. It is also why
    // the callback below can be given a plain false.
    if (IsChecked()) return;
    const Answers answers = m_answers;
    if (answers.onCancel) answers.onCancel();
    if (answers.onCancelCheck) answers.onCancelCheck(false);
}

void DownloadBundleWinController::OnConfirm() {
    DBG::AddEventHistory("download_bundle_win_on_confirm");
    const Answers answers = m_answers;
    // Read before the callbacks run, because one of them may ask a new question and thereby change
    // the checkmark.
    const bool isChecked = IsChecked();
    if (answers.onConfirm) answers.onConfirm();
    if (answers.onConfirmCheck) answers.onConfirmCheck(isChecked);
}

REGISTER_WINDOW(DownloadBundleWinController);

}  // namespace game
