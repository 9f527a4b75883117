/*
 * Draws a plot of forest as four quadrants of trees or grass and keeps the grid's PartialExpansion
 * code in step with them. HideOuterLayer asks FindOpenQuadrants which quadrants face open land,
 * then marks the grid and switches trees and grass to match. ShowQuadrant goes through
 * GetQuadrant, which creates a picture on first use and keeps it in its layer. Select and Unselect
 * animate the layers' nodes, so they skip a layer that has not shown anything yet.
 */
#include "world/land/ExpansionDisplayHelper.h"

#include "engine/Tween.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/Blinkers.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/WorldGrid.h"
#include "world/land/ExtensionsShapes.h"

namespace game {

namespace {

// The sides that each quadrant borders on: up is +x, left is +y.
constexpr engine::Vector2 QUADRANT_SIDES[] = {{1, -1}, {1, 1}, {-1, 1}, {-1, -1}};

engine::Vector3 QuadrantOffset(size_t quadrant) {
    return engine::Vector3(Extensions::GetPosition(static_cast<Quadrant>(quadrant)));
}

}  // namespace

void ExpansionDisplayHelper::OnNewWorldWakeup() {
    ec.ForcePosition(ec.isobody->position());
    ec.Object().SetActive(true);
    HideOuterLayer();
}

// A plot has the same trees each time.
engine::SceneObject* ExpansionDisplayHelper::GetQuadrant(Layer& layer, size_t quadrant) {
    if (layer.quadrants[quadrant]) return layer.quadrants[quadrant].Get();
    const auto* pictures = ec.GetExpansionAssetConfigs(std::string(layer.name));
    // Nothing is stored on this way out, so a later call tries again.
    if (!pictures || pictures->empty() || !ec.display || !ec.display->display) return nullptr;
    if (!layer.node) {
        engine::SceneObject* node = engine::SceneObject::Create(std::string(layer.name), ec.display->display.Get());
        node->SetLocalPosition({0, 0, layer.depth});
        layer.node = node;
    }
    const engine::Vector3 place = ec.isobody->position();
    // The 60 keeps coordinates down to -60 from going negative, as the unsigned cast needs. At
    // (-10, 4), quadrant 1 gives (50 * 7 + 64 * 13 + 1 * 5) / 3 = 395, and with 4 pictures 395 % 4
    // picks index 3.
    const auto column = static_cast<size_t>(place.x + 60), row = static_cast<size_t>(place.y + 60);
    const size_t pick = (column * 7 + row * 13 + quadrant * 5) / 3 % pictures->size();
    engine::SceneObject* sprite = EntityFactory::createSpriteByConfig((*pictures)[pick]->assetName);
    if (!sprite) return nullptr;
    sprite->SetParent(layer.node.Get(), false);
    sprite->SetLocalPosition(IsoTransform::iso2Screen(QuadrantOffset(quadrant)));
    layer.quadrants[quadrant] = sprite;
    return sprite;
}

void ExpansionDisplayHelper::ShowQuadrant(Layer& layer, size_t quadrant, bool isShown) {
    // A quadrant that was never made is already out of sight; without this test GetQuadrant would
    // create a sprite just to hide it.
    if (!isShown && !layer.quadrants[quadrant]) return;
    if (engine::SceneObject* object = GetQuadrant(layer, quadrant)) object->SetActive(isShown);
}

std::array<bool, ExpansionDisplayHelper::QUADRANTS> ExpansionDisplayHelper::FindOpenQuadrants() const {
    std::array<bool, QUADRANTS> open{};
    const auto mark = [&open](auto&& faces) {
        // The results add up over several calls: Up opens quadrants 0 and 1, Left opens 1 and 2,
        // so both together open 0, 1 and 2.
        for (size_t i = 0; i < QUADRANTS; ++i) open[i] |= faces(QUADRANT_SIDES[i]);
    };
    const std::vector<Util::ExpansionSide> sides = Util::GetOpenExpansionSides(ec);
    for (Util::ExpansionSide side : sides) {
        mark([side](engine::Vector2 corner) {
            return side == Util::ExpansionSide::Up     ? corner.x > 0
                   : side == Util::ExpansionSide::Down ? corner.x < 0
                   : side == Util::ExpansionSide::Left ? corner.y > 0
                                                       : corner.y < 0;
        });
    }
    // Corners matter only when no side is open. The probe then goes one cell past each corner:
    // with extents of 3, quadrant 0 looks 4 up and 4 to the right.
    if (!sides.empty()) return open;
    const engine::Vector2 cell = Util::GetWorldCoordinatesOfEntity(ec).XY(), extents = ec.GetBounds().extents.XY();
    mark([&](engine::Vector2 corner) {
        return Util::IsCoordinateOpen(cell, {corner.x * (extents.x + 1), corner.y * (extents.y + 1)});
    });
    return open;
}

void ExpansionDisplayHelper::HideOuterLayer() {
    const std::array<bool, QUADRANTS> open = FindOpenQuadrants();
    for (size_t i = 0; i < QUADRANTS; ++i) {
        const engine::Vector3 center = ec.isobody->position() + QuadrantOffset(i);
        // Closed quadrants are passed on too, with false, so a repeated call brings the whole plot
        // up to date.
        World::SetCodesInArea(center, ExpansionDisplayQuadrant::Dimensions, World::GridCode::PartialExpansion, open[i]);
        ShowQuadrant(m_trees, i, !open[i]);
        ShowQuadrant(m_grass, i, open[i]);
    }
}

// Changes the pictures only; the codes on the grid stay as HideOuterLayer left them.
void ExpansionDisplayHelper::ShowOuterLayer() {
    for (size_t i = 0; i < QUADRANTS; ++i) {
        ShowQuadrant(m_trees, i, true);
        ShowQuadrant(m_grass, i, false);
    }
}

bool ExpansionDisplayHelper::IsBlocked() const {
    return Util::GetOpenExpansionSides(ec).empty();
}

void ExpansionDisplayHelper::Select() {
    constexpr float SECONDS = 0.1f;
    for (Layer* layer : {&m_grass, &m_trees}) {
        if (!layer->node) continue;
        engine::Tween::Scale(layer->node.Get(), {1.1f, 1.1f, 1}, SECONDS)
            .Then(engine::Tween::Scale(layer->node.Get(), {1, 1, 1}, SECONDS));
        // Selecting twice in a row reuses the blinker instead of adding a second one.
        layer->node->GetOrAddComponent<Blinker2>();
    }
}

void ExpansionDisplayHelper::Unselect() {
    for (Layer* layer : {&m_grass, &m_trees}) {
        auto* blinker = layer->node ? layer->node->GetComponent<Blinker2>() : nullptr;
        if (!blinker) continue;
        // The brightness is reset through the blinker, so this must come before the blinker is
        // destroyed.
        blinker->ClearBrightness();
        layer->node->DestroyComponent(blinker);
    }
}

REGISTER_HELPER(ExpansionDisplayHelper, ExpansionDisplayHelperConfig);

}  // namespace game
