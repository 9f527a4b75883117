/*
 * Shows short texts that rise over a place of the world and fade out. Fire makes an overlay, fills
 * its label, records it in the shared list and starts its animation. The end of the fade removes
 * the bubble from the list and destroys it, while DestroyAll does so early for those still
 * showing. The overload for an entity uses the place of its body and shows nothing without one.
 */
#include "ui/overlays/BubbleText.h"

#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "engine/ui/WorldWidgets.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "ui/overlays/BubbleTextController.h"
#include "ui/overlays/OverlayTemplates.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<BubbleTextController> s_bubbleText("BubbleTextController");

void EndBubble(engine::SceneObject& bubble) {
    std::erase(BubbleText::controllers, engine::Ref(&bubble));
    bubble.Destroy();
}

void AnimateBubble(engine::SceneObject& bubble, engine::Label& label) {
    constexpr float LIFE = 3, VISIBLE = 2;
    engine::Tween::Move(&bubble, bubble.LocalPosition() + engine::Vector3{0, BubbleText::Y_ANIM_DISTANCE, 0}, LIFE)
        .With(engine::Ease::QuadOut);
    // The fade waits 2 s and lasts LIFE - VISIBLE = 1 s, so it ends with the rise at 3 s. Its
    // functions hold bare references, so they must not run after the label or the bubble is gone.
    engine::Tween::Value<float>(&label, "alpha", label.GetAlpha(), 0, LIFE - VISIBLE,
                                [&label](float alpha) { label.SetAlpha(alpha); })
        .Delay(VISIBLE)
        .OnComplete([&bubble] { EndBubble(bubble); });
}

}  // namespace

void BubbleText::Fire(const std::string& text, engine::Vector3 location, engine::Color color, float size) {
    constexpr float NEAR = 100;
    engine::SceneObject* bubble = MakeOverlay("bubbleText");
    if (!bubble) return;
    // The depth of the location is ignored, and NEAR takes its place.
    bubble->SetPosition({location.x, location.y + Y_OFFSET, NEAR});
    auto* controller = bubble->GetComponent<BubbleTextController>();
    // A bubble without its label is dropped here, before it is listed or animated, since no tween
    // would ever end it.
    if (!controller || !controller->label) return bubble->DestroyNow();
    engine::Label& label = *controller->label;
    label.SetColor(color);
    label.SetText(text);
    label.SetFontSize(static_cast<float>(engine::RoundTowardZero(size)));
    bubble->SetLayer(0);  // cameras of the world show it
    bubble->GetOrAddComponent<engine::WorldWidgets>();
    bubble->SetActive(true);
    controllers.emplace_back(bubble);
    AnimateBubble(*bubble, label);
}

void BubbleText::Fire(const std::string& text, const EntityController& entity, engine::Color color, float size) {
    if (entity.isobody) Fire(text, IsoTransform::iso2Screen(entity.isobody->position()), color, size);
}

void BubbleText::DestroyAll() {
    // The shared list is emptied before the first bubble is destroyed, so the loop runs over a
    // list of its own.
    for (const auto& bubble : std::exchange(controllers, {}))
        if (bubble) bubble->Destroy();
}

}  // namespace game
