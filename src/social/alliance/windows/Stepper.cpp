/*
 * Steps a number through a range and shows it as text; the static Next holds the arithmetic.
 */
#include "social/alliance/windows/Stepper.h"

#include "engine/ui/Templates.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

static const engine::TemplateComponent<Stepper> s_stepper("Stepper");

// From 0 to 50 by 10, up from 50 gives 0 and down from 0 gives 50. The range must be a whole
// number of steps.
int Stepper::Next(int value, const Range& range, bool isUp) {
    if (isUp) return value < range.most ? value + range.step : range.least;
    return value <= range.least ? range.most : value - range.step;
}

void Stepper::Init(Range range, std::function<std::string(int)> textOf) {
    m_range = range;
    m_textOf = std::move(textOf);
    Util::OnTap(lessButton, "stepper_less_click", [this] { SetValue(Next(m_value, m_range, false)); });
    Util::OnTap(moreButton, "stepper_more_click", [this] { SetValue(Next(m_value, m_range, true)); });
    SetValue(range.least);
}

void Stepper::SetValue(int value) {
    m_value = value;
    valueLabel->SetText(m_textOf(value));
}

}  // namespace game
