/*
 * Draws a small picture of each layout by moving the real city into it, rendering that with a
 * camera of its own and moving everything back. TakeAll borrows the player's active layouts and
 * the global war flag for this, and each must be restored before it returns. Take only draws what
 * stands there at the moment, so the entities have to be in place before it is called.
 */
#include "world/layout/LayoutPictures.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "engine/Camera.h"
#include "engine/graphics/Texture.h"
#include "engine/ui/WorldWidgets.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutEditor.h"

namespace game {
namespace {

// Names and signs over the buildings are no part of a layout.
class WithoutOverlays {
  public:
    // Gathers all overlays before switching the first one off, so the engine's own list isn't
    // walked while its members change.
    WithoutOverlays() {
        for (engine::WorldWidgets* overlay : engine::WorldWidgets::All()) m_hidden.emplace_back(overlay);
        for (const auto& overlay : m_hidden) overlay->SetEnabled(false);
    }
    ~WithoutOverlays() {
        for (const auto& overlay : m_hidden) overlay->SetEnabled(true);
    }
    // A copy would switch the overlays on again at its end, while the first object still needs
    // them off.
    WithoutOverlays(const WithoutOverlays&) = delete;
    WithoutOverlays& operator=(const WithoutOverlays&) = delete;

  private:
    std::vector<engine::Ref<engine::WorldWidgets>> m_hidden;
};

}  // namespace

engine::TexturePtr LayoutPictures::Take(uint32_t hiddenLayer) {
    constexpr int PIXELS = 256;
    constexpr float MARGIN = 150, NEAREST = 500;
    const engine::Camera* city = engine::Camera::Main();
    if (!city) return nullptr;
    engine::Vector3 low, high;
    for (const auto& building : TagQuery::All(TagEnum::building)) {
        // These are left out of the measuring only, so that outlying things don't shrink the city
        // in the picture. The camera still draws them if they fall within its view.
        const bool isOutside = building->HasTag(TagEnum::alliance_gate) || building->HasTag(TagEnum::leagueDock);
        if (isOutside || building->HasTag(TagEnum::debris) || !building->isobody || !building->IsPositionValid())
            continue;
        const engine::Vector3 place = IsoTransform::iso2Screen(building->isobody->position());
        low = {std::min(low.x, place.x), std::min(low.y, place.y), 0};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), 0};
    }
    // Unused by name, but its lifetime keeps the overlays off through both renderings until the
    // function returns.
    const WithoutOverlays plain;
    engine::SceneObject* object = engine::SceneObject::Create("LayoutCamera");
    auto* camera = object->AddComponent<engine::Camera>();
    camera->SetEnabled(false);
    engine::TexturePtr picture = engine::Texture::ForDrawing(PIXELS, PIXELS);
    camera->SetTarget(picture);
    // Every layer except one: for layer 5 the mask has all bits but the one worth 32. The layer
    // must be below 32 for the shift to be defined.
    camera->SetCullingMask(~0u & ~(1u << hiddenLayer));
    camera->SetClearColor({0, 0, 0, 0});
    // The picture is square, so the larger half extent decides. A city 1400 wide and 600 high
    // gives 850 and 450, hence 850; one of 400 by 300 gives 350 and 300, so the lower limit of 500
    // applies.
    camera->SetOrthographicSize(std::max({NEAREST, (high.x - low.x) / 2 + MARGIN, (high.y - low.y) / 2 + MARGIN}));
    engine::Vector3 middle = (low + high) / 2;
    middle.z = city->Object().Position().z;
    object->SetPosition(middle);
    camera->Render();  // requests the textures that aren't in memory
    // The first drawing may lack textures. Loading is completed here, and the second one replaces
    // it.
    engine::Texture::FinishLoading(true);
    camera->Render();
    object->Destroy();
    return picture;
}

std::vector<engine::TexturePtr> LayoutPictures::TakeAll(bool isWorldWar, uint32_t hiddenLayer) {
    PlayerModel& player = *Main::pm();
    const int32_t home = player.m_currentBaseLayout, war = player.GetActiveWarBaseLayout();
    const bool usesWarLayout = GlobalVars::useWorldWarLayout;
    // The flag is set first because SetActiveBaseLayout isn't told which kind of layout the number
    // belongs to.
    const auto show = [&player](bool isWar, int32_t layout) {
        GlobalVars::useWorldWarLayout = isWar;
        player.SetActiveBaseLayout(layout);
    };
    // Chosen once, before the loop hides anything, so that what is visible now counts for all the
    // pictures.
    std::vector<engine::Ref<EntityController>> moved;
    for (const auto& entity : Main::GetSimEntitiesCopy())
        if (entity && entity->pm == &player && entity->IsValidMultiLayout() && entity->display &&
            !entity->display->IsHidden())
            moved.push_back(entity);

    std::vector<engine::TexturePtr> pictures;
    const int count = isWorldWar ? GlobalVars::numWorldWarLayouts : GlobalVars::numLayouts;
    for (int i = 0; i < count; ++i) {
        show(isWorldWar, i);
        for (const auto& entity : moved)
            isWorldWar && entity->IsNonCritical() ? entity->display->Hide()
                                                  : static_cast<void>(entity->UpdateActiveLayout());
        // A missing picture is added as null, so an index in the result is the index of the
        // layout.
        pictures.push_back(Take(hiddenLayer));
    }
    // Both kinds are put back, each under its own value of the flag. The flag itself is restored
    // last, as show changes it.
    show(true, war);
    show(false, home);
    for (const auto& entity : moved) entity->UpdateActiveLayout();
    GlobalVars::useWorldWarLayout = usesWarLayout;
    return pictures;
}

}  // namespace game
