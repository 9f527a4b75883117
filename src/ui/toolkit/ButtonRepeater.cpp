/*
 * Measures how long a button is held and signals when the next repeat is due, at shrinking
 * intervals. Update builds up progress and raises m_clickReady; the owner polls that flag and
 * answers with RegisterClick, which starts the progress again.
 */
#include "ui/toolkit/ButtonRepeater.h"

#include "engine/Tween.h"
#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"
#include "presentation/audio/AudioMgr.h"

namespace game {
namespace {

const engine::TemplateComponent<ButtonRepeater> s_repeater("ButtonRepeater");

}  // namespace

void ButtonRepeater::ReadSettings(const engine::TemplateAttributes& attributes) {
    m_repeatHoldTime = attributes.Number("hold", m_repeatHoldTime);
}

void ButtonRepeater::Reset() {
    m_pressed = m_clickReady = false;
    m_repeatHoldTimeLeft = 0;
    m_lastClickTime = m_totalTimeActive = 0;
}

// Runs for press and release alike. m_isActive is left alone, so after a release it still tells of
// repeats until the next Update clears it.
void ButtonRepeater::OnPress(bool pressed) {
    Reset();
    m_pressed = pressed;
    m_repeatHoldTimeLeft = m_repeatHoldTime;
}

void ButtonRepeater::Update(float seconds) {
    if (!m_pressed) {
        m_isActive = false;
        return;
    }
    m_repeatHoldTimeLeft -= seconds;
    m_totalTimeActive += seconds;
    if (m_repeatHoldTimeLeft > 0) return;
    // The step grows with the square of the hold time, which includes the initial delay. With the
    // defaults, at 2 s each frame adds 4 / 20 = 0.2 plus the frame time, so about three frames
    // reach 0.5.
    m_lastClickTime += m_totalTimeActive * m_totalTimeActive / m_acceleration + seconds;
    if (m_lastClickTime >= m_clickEverySec) m_clickReady = true;
}

void ButtonRepeater::RegisterClick() {
    constexpr float PUNCH_SECONDS = 0.1f;
    // Only the progress restarts. m_totalTimeActive runs on, or the repeats would never speed up.
    m_lastClickTime = 0;
    m_clickReady = false;
    m_isActive = true;
    AudioMgr::Play(TagEnum::ui_click);
    engine::Tween::Scale(&Object(), {1.1f, 1.1f, 1}, PUNCH_SECONDS)
        .Then(engine::Tween::Scale(&Object(), {1, 1, 1}, PUNCH_SECONDS));
}

}  // namespace game
