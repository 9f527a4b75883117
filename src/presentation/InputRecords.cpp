/*
 * Holds what is known of single touches, mouse clicks and the gestures made of them. A click
 * starts with its original and current position equal; a gesture is emptied by Reset and then
 * describes the inputs gathered in it.
 */
#include "presentation/InputRecords.h"

#include <algorithm>

#include "app/Main.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"

namespace game {
namespace {

// Objects without a layer of their own belong to that of the nearest object above that has one.
int LayerOfWidget(const engine::SceneObject* object) {
    while (object && object->Layer() == 0) object = object->Parent();
    return object ? object->Layer() : InputLayers::HUD;
}

}  // namespace

// Bit n of the mask stands for layer n: a widget on layer 5 matches a mask of 32. One matching hit
// is enough, even beneath others.
bool IInput::IsOnLayerMask(uint32_t layerMask) const {
    const auto hits = engine::Touches::HitsAt(engine::Canvas::PixelToPoint(Position));
    return std::ranges::any_of(
        hits, [layerMask](const auto& hit) { return layerMask >> (LayerOfWidget(hit.object) & 31) & 1; });
}

MouseClick::MouseClick(MouseButton button, engine::Vector2 position) : Button(button) {
    Id = static_cast<int32_t>(button);
    OriginalPosition = Position = position;
    TimeOfOrigin = Main::getTime();
}

void Gesture::Reset(float deltaTime) {
    Position = DeltaSwipe = {};
    DeltaPinch = 0;
    DeltaTime = deltaTime;
    Inputs.clear();
}

// The mean of the inputs' starting points: (10, 20) and (30, 40) give (20, 30). Without inputs it
// skips the division by zero.
engine::Vector2 Gesture::OriginalPosition() const {
    engine::Vector2 sum;
    for (const auto& input : Inputs) sum += input->OriginalPosition;
    return Inputs.empty() ? sum : sum / static_cast<float>(Inputs.size());
}

}  // namespace game
