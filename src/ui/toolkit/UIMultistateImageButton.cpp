/*
 * Shows one of four sprites on an image, chosen by the state and by whether touches are on. The
 * setters redraw only when their value changes, while enabling the component and releasing a press
 * always redraw.
 */
#include "ui/toolkit/UIMultistateImageButton.h"

#include <utility>

#include "engine/ui/Image.h"
#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"

namespace game {
namespace {

const engine::TemplateComponent<UIMultistateImageButton> s_multistateButton("UIMultistateImageButton");

}  // namespace

void UIMultistateImageButton::ReadSettings(const engine::TemplateAttributes& attributes) {
    normalSprite = attributes.Text("normal");
    // The normal sprite is read first because it stands in for each look the template leaves out.
    lockedSprite = attributes.Text("locked", normalSprite);
    completedSprite = attributes.Text("completed", normalSprite);
    progressSprite = attributes.Text("progress", normalSprite);
}

void UIMultistateImageButton::Awake() {
    if (!target) target = Object().GetComponentInChildren<engine::Image>(true);
}

void UIMultistateImageButton::OnCloned(const engine::CloneMap& map) {
    // A copy must draw on its own image, not on that of the original.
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
    // Without a touch area nothing can be switched, and UpdateImage shows the locked sprite.
    if (!area || area->IsEnabled() == value) return;
    area->SetEnabled(value);
    UpdateImage();
}

void UIMultistateImageButton::UpdateImage() {
    if (!target) return;
    // In the order of ImageButtonState, whose value is the index.
    const std::string* sprites[] = {&normalSprite, &lockedSprite, &completedSprite, &progressSprite};
    target->SetSpriteName(isEnabled() ? *sprites[static_cast<size_t>(m_state)] : lockedSprite);
    target->MakePixelPerfect();
}

void UIMultistateImageButton::OnPress(bool pressed) {
    if (!pressed) UpdateImage();
}

}  // namespace game
