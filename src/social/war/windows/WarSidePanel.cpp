/*
 * Slides a panel in and out by moving its left anchor. panelShown is where the panel is heading,
 * not where it is: it changes as a slide starts. SlideIn and ClosePanel test it, so repeating a
 * call doesn't start the slide again.
 */
#include "social/war/windows/WarSidePanel.h"

#include "engine/ui/Widget.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

void WarSidePanel::InitPanel() {
    Util::OnTap(panelCloseButton, "world_war_list_close_click", [this] { ClosePanel(); });
    Object().SetActive(false);
}

void WarSidePanel::SlideIn() {
    if (!panelShown) Slide(true);
}

void WarSidePanel::ClosePanel() {
    if (panelShown) Slide(false);
}

// When shown, the panel is at the screen's edge; when hidden, outside the screen.
void WarSidePanel::Slide(bool isShown) {
    constexpr float SECONDS = 0.25f;
    panelShown = isShown;
    auto* widget = GetComponent<engine::Widget>();
    const float outside = -widget->Width();
    // A panel 300 wide moves from -300 to 0 when it opens, and from 0 to -300 when it closes.
    const float from = isShown ? outside : 0, to = isShown ? 0 : outside;
    Object().SetActive(true);
    engine::Tween::Value<float>(widget, "slide", from, to, SECONDS,
                                [widget](const float& left) {
                                    engine::Anchors anchors = widget->GetAnchors();
                                    anchors.left.absolute = left;
                                    widget->SetAnchors(anchors);
                                })
        .With(engine::Ease::CubicOut)
        .OnComplete([self = engine::Ref(this)] {
            // The flag is read again at the end, so a panel that was reopened in the meantime
            // stays active.
            if (self && !self->panelShown) self->Object().SetActive(false);
        });
}

}  // namespace game
