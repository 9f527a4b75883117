/*
 * Draws the ground under the city and switches between its kinds. Each tileset is a child object
 * of one parent in MainContext, created on first use, named after the tileset and later only shown
 * or hidden. The Ground component on it fills a huge rectangle with one repeating picture.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/MainSplash.h"
#include "core/log/DBG.h"
#include "engine/Assets.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Drawable.h"
#include "engine/graphics/Renderer.h"
#include "presentation/effects/Woods.h"

// The ground that the city stands on.
namespace game {
namespace {

// One seamless picture, repeated as far as any camera may look.
class Ground : public engine::Drawable {
  public:
    explicit Ground(engine::TexturePtr texture) : m_texture(std::move(texture)) {}
    void Draw() override {
        // The picture's coordinates are world coordinates times a scale, so the pattern is fixed
        // to the world's origin and does not slide with the camera. A picture 1024 pixels wide
        // covers 1024 / 1.02852, about 996 units, and so repeats about 33 times across the 32768
        // units of the area.
        const engine::Rect area = WorldArea();
        // The diamonds of the picture lie on the cells of the grid.
        const float across = PIXELS_PER_UNIT / static_cast<float>(m_texture->Width());
        const float up = PIXELS_PER_UNIT / static_cast<float>(m_texture->Height());
        engine::Renderer::DrawRect(m_texture, area,
                                   {area.x * across, area.y * up, area.width * across, area.height * up});
    }
    engine::Rect WorldArea() const override { return {-REACH, -REACH, 2 * REACH, 2 * REACH}; }

  private:
    static constexpr float REACH = 16384, PIXELS_PER_UNIT = 1.02852f;  // as the picture's index says
    engine::TexturePtr m_texture;
};

constexpr std::pair<std::string_view, const char*> TILESETS[] = {{"default", "pictures/ground_meadow.png"},
                                                                 {"desert", "pictures/ground_desert.png"}};

}  // namespace

void Main::ChangeTileset(std::string_view tileset) {
    MainContext& main = Context();
    if (!main.tilesets) main.tilesets = engine::SceneObject::Create("Tilesets");
    // Everything is hidden before the name is checked, so an unknown tileset or a missing picture
    // leaves no ground visible.
    for (engine::SceneObject* child : main.tilesets->Children()) child->SetActive(false);
    if (engine::SceneObject* known = main.tilesets->FindChild(tileset)) return known->SetActive(true);
    const auto* found = std::ranges::find(TILESETS, tileset, [](const auto& entry) { return entry.first; });
    if (found == std::end(TILESETS)) return DBG::Log("Invalid tileset: " + std::string(tileset), DBG::ERROR);
    const std::string path = engine::Assets::Resolve(found->second);
    if (path.empty()) return DBG::Log("The ground's picture is missing: " + std::string(found->second), DBG::ERROR);
    // Repeat is required, because Ground asks for coordinates far outside the picture.
    const auto texture = engine::Texture::LoadLater(path, {engine::Filter::Trilinear, engine::Wrap::Repeat});
    engine::SceneObject* ground = engine::SceneObject::Create(std::string(tileset), main.tilesets.Get());
    ground->SetLocalPosition({0, 0, Z_TERRAIN_LAYER});
    ground->AddComponent<Ground>(texture);
    if (tileset == "default") ground->AddComponent<Woods>()->SetDepthOffset(-1);
}

void Main::DestroyTilesets() {
    // The parent stays in the context, and the next ChangeTileset builds its ground under it
    // again.
    if (Context().tilesets) Context().tilesets->DestroyChildren(true);
}

}  // namespace game
