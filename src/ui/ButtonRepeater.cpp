/*
 * Turns a held press into a run of clicks, picks an image's sprite by its state, and colours
 * groups of widgets. OnPress starts or ends a hold, Update gathers time and raises a ready flag,
 * and the owner answers that flag with RegisterClick, which lowers it again. The image depends on
 * both its state and its touch area, so a change of either redraws it.
 */
#include "ui/ButtonRepeater.h"

#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"
#include "presentation/AudioMgr.h"

namespace game {
namespace {

const engine::TemplateComponent<ButtonRepeater> s_repeater("ButtonRepeater");
const engine::TemplateComponent<UIMultistateImageButton> s_multistateButton("UIMultistateImageButton");

}  // namespace

void ButtonRepeater::ReadSettings(const engine::TemplateAttributes& attributes) {
    m_repeatHoldTime = attributes.Number("hold", m_repeatHoldTime);
}

void ButtonRepeater::Reset() {
    m_pressed = m_clickReady = false;
    m_repeatHoldTimeLeft = 0;
    m_lastClickTime = m_totalTimeActive = 0;
}

void ButtonRepeater::OnPress(bool pressed) {
    Reset();
    m_pressed = pressed;
    m_repeatHoldTimeLeft = m_repeatHoldTime;
}

void ButtonRepeater::Update(float seconds) {
    if (!m_pressed) {
        // OnPress leaves m_isActive alone, so it outlives the release until this point and the
        // release's click can still be told from a plain tap.
        m_isActive = false;
        return;
    }
    m_repeatHoldTimeLeft -= seconds;
    m_totalTimeActive += seconds;
    if (m_repeatHoldTimeLeft > 0) return;
    // The step grows with the square of the time held. With an acceleration of 20 and frames of
    // 0.1 s it is 0.15 after 1 s and 0.3 after 2 s.
    m_lastClickTime += m_totalTimeActive * m_totalTimeActive / m_acceleration + seconds;
    if (m_lastClickTime >= m_clickEverySec) m_clickReady = true;
}

void ButtonRepeater::RegisterClick() {
    constexpr float PUNCH_SECONDS = 0.1f;
    // Whatever gathered beyond the threshold is dropped, so one frame never yields two clicks.
    m_lastClickTime = 0;
    m_clickReady = false;
    m_isActive = true;
    AudioMgr::Play(TagEnum::ui_click, {});
    engine::Tween::Scale(&Object(), {1.1f, 1.1f, 1}, PUNCH_SECONDS)
        .Then(engine::Tween::Scale(&Object(), {1, 1, 1}, PUNCH_SECONDS));
}

// --- pictures of a state

void UIMultistateImageButton::ReadSettings(const engine::TemplateAttributes& attributes) {
    normalSprite = attributes.Text("normal");
    // The normal sprite must be read first, as it stands in for those not given.
    lockedSprite = attributes.Text("locked", normalSprite);
    completedSprite = attributes.Text("completed", normalSprite);
    progressSprite = attributes.Text("progress", normalSprite);
}

void UIMultistateImageButton::Awake() {
    if (!target) target = Object().GetComponentInChildren<engine::Image>(true);
}

void UIMultistateImageButton::OnCloned(const engine::CloneMap& map) {
    target = map(target);
}

void UIMultistateImageButton::state(ImageButtonState value) {
    if (std::exchange(m_state, value) != value) UpdateImage();
}

bool UIMultistateImageButton::isEnabled() const {
    const auto* area = GetComponent<engine::TouchArea>();
    return area && area->IsEnabled();
}

void UIMultistateImageButton::isEnabled(bool value) {
    auto* area = GetComponent<engine::TouchArea>();
    if (!area || area->IsEnabled() == value) return;
    area->SetEnabled(value);
    UpdateImage();
}

void UIMultistateImageButton::UpdateImage() {
    if (!target) return;
    // The order must match ImageButtonState, whose value is the index.
    const std::string* sprites[] = {&normalSprite, &lockedSprite, &completedSprite, &progressSprite};
    target->SetSpriteName(isEnabled() ? *sprites[static_cast<size_t>(m_state)] : lockedSprite);
    target->MakePixelPerfect();
}

void UIMultistateImageButton::OnPress(bool pressed) {
    if (!pressed) UpdateImage();
}

void UISetWidgetColor::ApplyColors() const {
    for (const WidgetColorPair& pair : _widgetColors)
        if (pair._widget) pair._widget->SetColor(pair._color);
}

void UISetWidgetColor::ReadColorsFromSource() {
    for (WidgetColorPair& pair : _widgetColors)
        if (pair._widget) pair._color = pair._widget->GetColor();
}

void UISetWidgetColor::OnCloned(const engine::CloneMap& map) {
    for (WidgetColorPair& pair : _widgetColors) pair._widget = map(pair._widget);
}

}  // namespace game
