/*
 * Runs one action repeatedly while a button is held, and once through the ordinary click if no
 * repeat took place.
 */
#include "battle/training/windows/RepeatingButton.h"

#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<RepeatingButton> s_repeatingButton("RepeatingButton");

}  // namespace

void RepeatingButton::SetAction(std::function<void()> action) {
    m_action = std::move(action);
    // The click that ends a hold is dropped; otherwise three repeats would make four actions.
    Util::SetOnClick(&Object(), engine::Callback<>(this, [this] {
        if (!m_hasRepeated) m_action();
    }));
}

void RepeatingButton::OnPress(bool pressed) {
    ButtonRepeater::OnPress(pressed);
    // Cleared on a press, not on release, because the click handler still needs it after letting
    // go.
    if (pressed) m_hasRepeated = false;
}

void RepeatingButton::Update(float seconds) {
    ButtonRepeater::Update(seconds);
    if (!m_action || !IsClickReady() || !RailsMgr::CanHoldRepeatClick()) return;
    RegisterClick();
    m_hasRepeated = true;
    m_action();
}

}  // namespace game
