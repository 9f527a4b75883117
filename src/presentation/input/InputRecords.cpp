#include "presentation/input/InputRecords.h"

#include <algorithm>

#include "app/Main.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "engine/ui/WorldWidgets.h"

namespace game {
namespace {

int LayerOfWidget(const engine::SceneObject& object) {
    return object.GetComponentInParent<engine::WorldWidgets>() ? InputLayers::UITemplates : InputLayers::HUD;
}

}  // namespace

bool IInput::IsOnLayerMask(uint32_t layerMask) const {
    const auto hits = engine::Touches::HitsAt(engine::Canvas::PixelToPoint(Position));
    return std::ranges::any_of(
        hits, [layerMask](const auto& hit) { return layerMask >> (LayerOfWidget(*hit.object) & 31) & 1; });
}

MouseClick::MouseClick(MouseButton button, engine::Vector2 position) : Button(button) {
    Id = static_cast<int32_t>(button);
    OriginalPosition = Position = position;
    TimeOfOrigin = Main::getUnwarpedTime();
}

void Gesture::Reset(float deltaTime) {
    Position = DeltaSwipe = {};
    DeltaPinch = 0;
    DeltaTime = deltaTime;
    Inputs.clear();
}

engine::Vector2 Gesture::OriginalPosition() const {
    engine::Vector2 sum;
    for (const auto& input : Inputs) sum += input->OriginalPosition;
    return Inputs.empty() ? sum : sum / static_cast<float>(Inputs.size());
}

}  // namespace game
