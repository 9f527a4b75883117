/*
 * Answers whether an input lies on the interface or on the city, and holds the logic of the click
 * and gesture records. Layers are derived from a widget's ancestors, and masks are tested against
 * the widgets hit at the input's position.
 */
#include "presentation/input/InputRecords.h"

#include <algorithm>

#include "app/Main.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "engine/ui/WorldWidgets.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace {

int LayerOfWidget(const engine::SceneObject& object) {
    return object.GetComponentInParent<engine::WorldWidgets>() ? InputLayers::UITemplates : InputLayers::HUD;
}

bool IsAnyOnLayerMask(const std::vector<engine::Touches::Hit>& hits, uint32_t layerMask) {
    // Bit number n of the mask stands for layer n: a mask of 32 accepts layer 5. The 31 keeps the
    // shift within the width of the mask.
    return std::ranges::any_of(
        hits, [layerMask](const auto& hit) { return layerMask >> (LayerOfWidget(*hit.object) & 31) & 1; });
}

}  // namespace

bool IInput::IsOnLayerMask(uint32_t layerMask) const {
    return IsAnyOnLayerMask(engine::Touches::HitsAt(engine::Canvas::PixelToPoint(Position)), layerMask);
}

bool IInput::IsKeptFromCity() const {
    if (IsOnLayer(InputLayers::HUD)) return true;
    // Unfiltered: widgets that a guided step has disabled are still in front of the city.
    const auto hits = engine::Touches::UnfilteredHitsAt(engine::Canvas::PixelToPoint(Position));
    // With a window open, each hit outside the world widgets blocks the city. Otherwise only parts
    // of the HUD window do.
    if (WinMgr::IsAnyWindowActive()) return IsAnyOnLayerMask(hits, 1u << InputLayers::HUD);
    const engine::SceneObject* hud = WinMgr::GetWindow(WindowId::hudWin);
    return hud && std::ranges::any_of(hits, [hud](const auto& hit) { return hit.object->IsDescendantOf(hud); });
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
    // The average of the starting points: (0, 0) and (100, 50) give (50, 25). Without inputs the
    // division by zero is avoided.
    return Inputs.empty() ? sum : sum / static_cast<float>(Inputs.size());
}

}  // namespace game
