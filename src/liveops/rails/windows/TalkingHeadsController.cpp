#include "liveops/rails/windows/TalkingHeadsController.h"

#include "app/Main.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Touches.h"
#include "liveops/rails/RailStep.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowLayer.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

TalkingHeadsController* TalkingHeadsController::Of(const RailStep& step, bool isFlipped) {
    if (!isFlipped)
        return step.HasTags(TagEnum::talking_helmet) ? WinMgr::talkingHeadsHelmetWin() : WinMgr::talkingHeadsWin();
    return step.HasTags(TagEnum::talking_helmet_flip) ? WinMgr::talkingHeadsHelmetFlipWin()
                                                      : WinMgr::talkingHeadsFlipWin();
}

void TalkingHeadsController::KeepClearOf(const engine::SceneObject& control) {
    constexpr float PANEL_TOP = 180;  // above the canvas's lower edge, with some room
    const bool isDownThere = engine::WidgetRect(control).y < PANEL_TOP - engine::Canvas::HEIGHT / 2;
    for (const auto window : {WinMgr::talkingHeadsWin, WinMgr::talkingHeadsFlipWin, WinMgr::talkingHeadsHelmetWin,
                              WinMgr::talkingHeadsHelmetFlipWin}) {
        TalkingHeadsController* speaker = window(Load::Never);
        if (speaker && speaker->Object().IsActive() && !control.IsDescendantOf(&speaker->Object()))
            speaker->m_isSubjectAtBottom = isDownThere;
    }
}

// Updates the position every frame, as windows open and close while the panel is shown.
void TalkingHeadsController::LateUpdate(float) {
    constexpr float OVER_TITLE = 8, BELOW_COUNTERS = 84, ABOVE_EDGE = 16, BUTTON_OUTSIDE = 44;
    // Windows and what is selected have their buttons at the bottom, and a battle its troops.
    const bool isAtTop = m_isSubjectAtBottom.value_or(!Main::IsAtPeacefulHome() || WinMgr::IsAnyWindowOpen() ||
                                                      GameInputArbitrator::currentlySelectedObject());
    // In a window, cover the title and the tabs rather than the contents.
    const float fromTop = WinMgr::IsAnyWindowOpen() ? OVER_TITLE : BELOW_COUNTERS;
    const engine::Anchors place = isAtTop ? engine::Anchors::At(engine::Pivot::Top, {0, fromTop})
                                          : engine::Anchors::At(engine::Pivot::Bottom, {0, ABOVE_EDGE});
    const engine::Anchors& now = m_panel->GetAnchors();
    if (place.top == now.top && place.bottom == now.bottom) return;
    m_panel->SetAnchors(place);
    engine::Anchors button = m_continue->GetAnchors();  // on the side that faces the middle of the screen
    button.top = {.on = !isAtTop, .relative = 1, .absolute = BUTTON_OUTSIDE};
    button.bottom = {.on = isAtTop, .relative = 0, .absolute = -BUTTON_OUTSIDE};
    m_continue->SetAnchors(button);
}

void TalkingHeadsController::Show(const std::string& text, bool clearOldText) {
    constexpr float FADE_SECONDS = 0.25f;
    if (clearOldText) {
        m_text.clear();
        textLabel->SetText({});
    }
    // Above the windows that the step is about.
    if (auto* layer = GetComponent<WindowLayer>()) layer->height = WindowLayer::Height::Popups;
    m_isSubjectAtBottom.reset();
    Object().SetActive(true);
    if (std::exchange(m_text, text) == text) return;
    Util::FadeOut(*textLabel, textLabel->Text().empty() ? 0 : FADE_SECONDS, [this] {
        textLabel->SetText("[343342]" + m_text);
        Util::FadeIn(*textLabel, FADE_SECONDS);
    });
}

// Only a button with a handler reports its clicks; the running step hears them and advances.
void TalkingHeadsController::ShowContinueButton() {
    continueButton->SetOnClick([](engine::SceneObject*) {});
    continueButton->Object().SetActive(true);
}

void TalkingHeadsController::HideContinueButton() {
    continueButton->Object().SetActive(false);
}

REGISTER_WINDOW(TalkingHeadsController);

}  // namespace game
