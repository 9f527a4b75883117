/*
 * Fills the scene outside the buildable land with trees and lays a river through them. The first
 * draw computes the corners of all trees and keeps them, so later draws only submit the same list
 * again. Places are chosen in scene coordinates but tested in grid cells around the centre of the
 * map, which keeps trees off the land and the water. The river is computed anew at each draw, and
 * goes below the trees.
 */
#include "presentation/effects/Woods.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/Assets.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

constexpr float REACH_X = 4400, REACH_Y = 3400;  // further than the camera looks
constexpr float TREE_STEP = 150, ROW_STEP = 84;

// The same woods each time, and no draw from the game's random numbers.
float Scatter(int column, int row, int salt) {
    // The fraction of a large multiple of a sine looks random, yet depends only on the arguments.
    // Another salt gives the same tree an unrelated number for its next property.
    const float value = std::sin(static_cast<float>(column * 127 + row * 311 + salt * 74)) * 43758.547f;
    return value - std::floor(value);
}

// The river runs past the land, where boats come and go.
constexpr float RIVER_NEAR = -27.6F, RIVER_FAR = -34.5F, BANK = 0.5F;

bool IsOutside(engine::Vector2 place) {
    const engine::Vector3 cell = IsoTransform::screen2Iso(place) - World::GameCenterOffset();
    const auto free = static_cast<float>(World::GetHalfGameMapSize() + World::BUFFER);  // troops land on the border
    // Trees keep a whole cell away from the water, from -26.6 to -35.5, so that none stands on the
    // sand, which is half a cell wide.
    const bool isWater = cell.y < RIVER_NEAR + 2 * BANK && cell.y > RIVER_FAR - 2 * BANK;
    return !isWater && std::max(std::abs(cell.x), std::abs(cell.y)) > free;
}

// A strip along the river, as far as the camera looks.
void DrawStrip(const engine::TexturePtr& texture, float from, float to, engine::Color32 color) {
    constexpr float LENGTH = 140;
    std::array<engine::Vertex, 4> corners;
    const engine::Vector3 cells[] = {{-LENGTH, from, 0}, {LENGTH, from, 0}, {LENGTH, to, 0}, {-LENGTH, to, 0}};
    for (size_t i = 0; i < corners.size(); ++i) {
        const engine::Vector3 place = IsoTransform::iso2Screen(cells[i] + World::GameCenterOffset());
        // Texture coordinates grow with the position in the scene, so the picture keeps its size
        // and repeats: at x = 1024, a texture 512 wide is at 2. This needs the Repeat wrap set in
        // Plant.
        corners[i] = {{place.x, place.y},
                      {place.x / static_cast<float>(texture->Width()), place.y / static_cast<float>(texture->Height())},
                      color};
    }
    engine::Renderer::DrawQuads(texture, corners);
}

void PlantTree(std::vector<engine::Vertex>& corners, const engine::SpriteFrame& tree, engine::Vector2 place,
               float scale) {
    constexpr engine::Color32 SHADE{214, 226, 222};  // a little darker than the city's own trees
    const engine::Rect& uv = tree.uv;
    // The frame's area is relative to the place, which therefore stays fixed when the scale
    // changes.
    const float left = place.x + tree.area.x * scale, right = place.x + tree.area.XMax() * scale;
    const float bottom = place.y + tree.area.y * scale, top = place.y + tree.area.YMax() * scale;
    corners.push_back({{left, bottom}, {uv.x, uv.y}, SHADE});
    corners.push_back({{right, bottom}, {uv.XMax(), uv.y}, SHADE});
    corners.push_back({{right, top}, {uv.XMax(), uv.YMax()}, SHADE});
    corners.push_back({{left, top}, {uv.x, uv.YMax()}, SHADE});
}

}  // namespace

void Woods::Plant() {
    if (const std::string water = engine::Assets::Resolve("pictures/ground_sea.png"); !water.empty())
        m_water = engine::Texture::LoadLater(water, {engine::Filter::Trilinear, engine::Wrap::Repeat});
    const engine::SpriteCollectionPtr sprites = Util::FindSprites("land");
    if (!sprites) return;
    std::vector<const engine::SpriteFrame*> trees;
    for (const std::string_view name : KINDS_OF_TREE) {
        trees.push_back(&sprites->Frame(sprites->FindFrame(name)));
        // One draw call serves all trees, so one texture is kept for them. Setting it also tells
        // Draw that planting is done.
        m_texture = sprites->TextureOf(*trees.back());
    }
    int row = 0;
    for (float y = REACH_Y; y > -REACH_Y; y -= ROW_STEP, ++row) {
        int column = 0;
        for (float x = -REACH_X; x < REACH_X; x += TREE_STEP, ++column) {
            // Odd rows shift by half a step: a scatter of 0.4 moves a tree by 30 in row 0 and by
            // 105 in row 1. The vertical shift stays within half of ROW_STEP, so rows never mix
            // and nearer ones are drawn over farther ones.
            const engine::Vector2 place{x + (static_cast<float>(row % 2) + Scatter(column, row, 1)) * TREE_STEP / 2,
                                        y + Scatter(column, row, 2) * ROW_STEP / 2};
            // With twelve entries, a scatter of 0.5 gives index 6, a pine.
            const auto kind = static_cast<size_t>(Scatter(column, row, 3) * static_cast<float>(trees.size()));
            if (IsOutside(place)) PlantTree(m_corners, *trees[kind], place, 0.9f + Scatter(column, row, 4) * 0.4f);
        }
    }
}

void Woods::DrawRiver() const {
    constexpr engine::Color32 SAND{214, 190, 132}, AS_PAINTED{255, 255, 255};
    if (!m_water) return;
    // The sand is wider by BANK on both sides and is drawn first, so the water leaves only its
    // edges visible.
    DrawStrip(engine::Texture::White(), RIVER_NEAR + BANK, RIVER_FAR - BANK, SAND);
    DrawStrip(m_water, RIVER_NEAR, RIVER_FAR, AS_PAINTED);
}

void Woods::Draw() {
    if (!m_texture) Plant();
    DrawRiver();
    if (m_texture) engine::Renderer::DrawQuads(m_texture, m_corners);
}

engine::Rect Woods::WorldArea() const {
    return {-REACH_X, -REACH_Y, 2 * REACH_X, 2 * REACH_Y};
}

}  // namespace game
