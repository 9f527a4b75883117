/*
 * Shows the engine's current alert and sends back its answer. Install registers Present, which
 * replaces the canvas of the previous alert with a new one and lets Show fill it; a button or
 * Enter then ends in Reply.
 */
#include "ui/popups/NativeAlertView.h"

#include "engine/InputState.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Touches.h"

namespace game {

namespace Alerts = engine::NativeAlert;

void NativeAlertView::Install() {
    Alerts::SetPresenter(&Present);
}

void NativeAlertView::Present(const Alerts::Alert* alert) {
    static engine::Ref<engine::Canvas> canvas;
    if (canvas) canvas->Object().Destroy();
    // No alert means that the last one is over: its canvas is gone by now and nothing replaces it.
    if (!alert) return;
    canvas = engine::Canvas::Create("AlertRoot");
    if (auto* view = engine::Templates::Instantiate<NativeAlertView>("NativeAlertWin", &canvas->Object()))
        view->Show(*alert);
}

void NativeAlertView::Show(const Alerts::Alert& alert) {
    m_alertId = alert.id;
    titleLabel->SetText(alert.title);
    bodyLabel->SetText(alert.message);
    // There must be at least one button. With a single one, front and back are the same, so the
    // second button gets that text too and is hidden below.
    firstLabel->SetText(alert.buttons.front());
    secondLabel->SetText(alert.buttons.back());
    secondButton->Object().SetActive(alert.buttons.size() > 1);
    closeButton->SetActive(false);
    firstButton->SetOnClick({this, [this](engine::SceneObject*) { Reply(Alerts::Answer::First); }});
    secondButton->SetOnClick({this, [this](engine::SceneObject*) { Reply(Alerts::Answer::Second); }});
    engine::Touches::Select(nullptr);
    Object().SetActive(true);
}

void NativeAlertView::Update(float) {
    for (const engine::KeyPress& press : engine::Input::Current().keys)
        if (press.key == engine::Key::Enter) Reply(Alerts::Answer::First);
}

// The view stays for the rest of the frame, and must not answer the next alert.
void NativeAlertView::Reply(Alerts::Answer answer) const {
    if (Alerts::Current() && Alerts::Current()->id == m_alertId) Alerts::Reply(answer);
}

}  // namespace game
