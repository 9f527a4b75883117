#include "liveops/rails/windows/TalkingHeadsController.h"

#include "app/Main.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Touches.h"
#include "liveops/rails/RailStep.h"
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
    constexpr float LOWER_PART = -60;  // of the canvas
    for (const auto window : {WinMgr::talkingHeadsWin, WinMgr::talkingHeadsFlipWin, WinMgr::talkingHeadsHelmetWin,
                              WinMgr::talkingHeadsHelmetFlipWin}) {
        TalkingHeadsController* speaker = window(Load::Never);
        if (speaker && speaker->Object().IsActive() && !control.IsDescendantOf(&speaker->Object()))
            speaker->StandAtTop(engine::WidgetCenter(control).y < LOWER_PART);
    }
}

void TalkingHeadsController::StandAtTop(bool isAtTop) {
    constexpr float BELOW_COUNTERS = 84, ABOVE_EDGE = 16;
    m_panel->SetAnchors(isAtTop ? engine::Anchors::At(engine::Pivot::Top, {0, BELOW_COUNTERS})
                                : engine::Anchors::At(engine::Pivot::Bottom, {0, ABOVE_EDGE}));
}

void TalkingHeadsController::Show(const std::string& text, bool clearOldText) {
    constexpr float FADE_SECONDS = 0.25f;
    if (clearOldText) {
        m_text.clear();
        textLabel->SetText({});
    }
    // Above the windows that the step is about. In a battle the troop tray has the bottom.
    if (auto* layer = GetComponent<WindowLayer>()) layer->height = WindowLayer::Height::Popups;
    StandAtTop(!Main::IsAtPeacefulHome());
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
