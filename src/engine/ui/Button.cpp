/*
 * Turns touches into the look of buttons and the state of toggles. A button keeps its state in
 * flags, and Show derives picture and colour from them, so each change of a flag is followed by
 * Show. A toggle changes through SetValue, which also switches off the others of its group.
 */
#include "engine/ui/Button.h"

#include "engine/ui/Touches.h"

namespace engine {

// --- button

void Button::Init() {
    // Reads the normal look once, before Show first changes it. A later reading could take a
    // pressed or disabled tint for the normal colour.
    if (std::exchange(m_ready, true)) return;
    if (!target) target = Object().GetComponentInChildren<Image>(true);
    if (!target) return;
    if (m_normalSprite.empty()) m_normalSprite = target->SpriteName();
    m_normalColor = target->GetColor();
}

void Button::Awake() {
    Object().GetOrAddComponent<TouchArea>();
    Init();
}

void Button::OnEnable() {
    m_restScale = Object().LocalScale();
    Show();
}

void Button::OnDisable() {
    if (m_pressed) Object().SetLocalScale(m_restScale);
    m_pressed = m_hovered = false;
    if (m_ready) Show();
}

void Button::OnCloned(const CloneMap& map) {
    target = map(target);
}

void Button::SetNormalSprite(std::string_view name) {
    Init();
    // Must come before the assignment below, as it compares with the old picture.
    if (hoverSprite == m_normalSprite) hoverSprite = name;  // a button without a hover picture of its own
    m_normalSprite = name;
    Show();
}

void Button::SetNormalColor(Color color) {
    Init();
    m_normalColor = color;
    Show();
}

bool Button::IsInteractable() const {
    const auto* area = GetComponent<TouchArea>();
    return !area || area->IsEnabled();
}

void Button::SetInteractable(bool interactable) {
    Init();
    Object().GetOrAddComponent<TouchArea>()->SetEnabled(interactable);
    Show();
}

void Button::Show() {
    if (!target) return;
    const bool off = !IsInteractable();
    // Disabled goes before pressed, and pressed before hovered.
    const std::string& sprite = off         ? disabledSprite
                                : m_pressed ? pressedSprite
                                : m_hovered ? hoverSprite
                                            : m_normalSprite;
    const Color state = off ? disabledColor : m_pressed ? pressedColor : m_hovered ? hoverColor : Color{};
    target->SetSpriteName(sprite.empty() ? m_normalSprite : sprite);
    // Starts from the normal colour each time, so tints don't pile up from state to state.
    target->SetColor(m_normalColor * state);
}

void Button::OnPress(bool pressed) {
    // A repeated report of the same state would start the scaling anew.
    if (m_pressed == pressed) return;
    m_pressed = pressed;
    Show();
    constexpr float SECONDS = 0.07f;
    if (pressedScale == 1) return;
    // While a scaling plays, the current scale lies somewhere between. Taking 0.97 on the way back
    // to 1 as the resting scale would shrink the button a little with each quick tap.
    if (pressed && !m_scaling.IsPlaying()) m_restScale = Object().LocalScale();
    m_scaling = Tween::Scale(&Object(), pressed ? m_restScale * pressedScale : m_restScale, SECONDS).InRealTime();
}

void Button::OnHover(bool over) {
    m_hovered = over;
    Show();
}

// --- toggle

Toggle::Toggle(const Toggle& other)
    : Component(other), mark(other.mark), group(other.group), canBeNone(other.canBeNone), m_value(other.m_value) {}

void Toggle::Awake() {
    Object().GetOrAddComponent<TouchArea>();
    if (mark) mark->SetActive(m_value);
}

void Toggle::OnCloned(const CloneMap& map) {
    mark = map(mark);
}

void Toggle::OnClick() {
    // In a group without canBeNone, a click on the toggle that is on does nothing, so one stays
    // on.
    if (!m_value || group == 0 || canBeNone) SetValue(!m_value);
}

void Toggle::SetValue(bool value, bool tell) {
    if (m_value == value) return;
    m_value = value;
    if (mark) mark->SetActive(value);
    if (value && group != 0 && Object().Parent()) {
        std::vector<Toggle*> others;
        Object().Parent()->GetComponentsInChildren(others, true);
        for (Toggle* other : others) {
            // The others get false, which skips this block, so the calls can't run in circles.
            // Their handlers hear of it before this toggle's own.
            if (other != this && other->group == group) other->SetValue(false, tell);
        }
    }
    if (tell) m_change(value);
}

}  // namespace engine
