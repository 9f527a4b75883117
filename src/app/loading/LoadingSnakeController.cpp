/*
 * Restarts the sign's fade and its endless turn each time the window is enabled.
 */
#include "app/loading/LoadingSnakeController.h"

#include "engine/Tween.h"
#include "engine/ui/Widget.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void LoadingSnakeController::OnEnable() {
    constexpr float FADE_SECONDS = 0.3f, TURN_SECONDS = 1.6f;
    // Tweens of an earlier showing are stopped first, so that a second loop doesn't turn the icon
    // too.
    engine::Tween::StopAll(&Object());
    engine::Tween::StopAll(icon.Get());
    if (auto* widget = GetComponent<engine::Widget>()) widget->SetAlpha(0);
    engine::Tween::Fade(&Object(), 1, FADE_SECONDS);
    icon->SetLocalRotation({});
    engine::Tween::Rotate(icon.Get(), {0, 0, -180}, TURN_SECONDS).Loop();  // the hourglass looks alike both ways up
}

REGISTER_WINDOW(LoadingSnakeController);

}  // namespace game
