/*
 * Moves the camera around a sample city and checks the marker that points to a building out of
 * view: when it shows, how its arrow is turned and what it is drawn below. A kind must be switched
 * on before Register makes a marker for it. LookAt moves the camera first and then runs the
 * manager's update by hand, so the marker it returns fits the new view.
 */
#include "config/settings/PresentationSettings.h"
#include "engine/Camera.h"
#include "engine/ui/Widgets.h"
#include "presentation/display/IsoTransform.h"
#include "ui/overlays/OffScreenNotifController.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "world/CityFixture.h"

namespace game {
namespace {

class OffScreenNotifTest : public SampleCityTest {
  protected:
    // The camera looks at this place, so that the building stands on the other side of the screen.
    OffScreenNotifController& LookAt(engine::Vector3 place) {
        const engine::Vector3 view = IsoTransform::iso2Screen(place);
        engine::SceneObject& camera = engine::Camera::Main()->Object();
        camera.SetPosition({view.x, view.y, camera.Position().z});
        OffScreenNotifMgr::OnUpdate();
        // The search includes hidden markers, since the tests also look at one that has just been
        // hidden.
        return *Main::Context().uiRoot->GetComponentInChildren<OffScreenNotifController>(true);
    }
};

TEST_F(OffScreenNotifTest, PointsToABuildingThatIsOutOfView) {
    EntityController* townHall = TagQuery::First(TagEnum::town_hall).Get();
    OffScreenNotifMgr::Register(townHall);
    EXPECT_FALSE(Main::Context().uiRoot->GetComponentInChildren<OffScreenNotifController>(true)) << "not switched on";
    GlobalVars::OffScreenNotifSwitches.Set(TagEnum::town_hall, true);
    OffScreenNotifMgr::Register(townHall);
    EXPECT_FALSE(LookAt({}).container->IsActive());
    const struct {
        engine::Vector3 place;
        float degrees;
    } views[] = {{{30, 30}, 0}, {{-30, 30}, 90}, {{-30, -30}, 180}, {{30, -30}, 270}};
    // The four directions lie 90 degrees apart, so a tolerance of 25 can't take one for its
    // neighbour. The angles aren't compared around the circle: 350 would fail against 0.
    for (const auto& [place, degrees] : views) {
        const OffScreenNotifController& marker = LookAt(place);
        EXPECT_TRUE(marker.container->IsActive());
        EXPECT_NEAR(marker.arrowDirection->LocalEulerAngles().z, degrees, 25);
    }
    GlobalVars::inMapEditorMode = true;
    EXPECT_FALSE(LookAt({30, 30}).Object().IsActive());
    GlobalVars::inMapEditorMode = false;
    EXPECT_TRUE(LookAt({30, 30}).Object().IsActive());
    // The marker can still be found after this, but its whole object is hidden, whereas a building
    // in view hides the container.
    OffScreenNotifMgr::Deregister(townHall);
    EXPECT_FALSE(LookAt({30, 30}).Object().IsActive());
}

TEST_F(OffScreenNotifTest, LiesBelowTheScreenThatCoversTheCity) {
    GlobalVars::OffScreenNotifSwitches.Set(TagEnum::town_hall, true);
    OffScreenNotifMgr::Register(TagQuery::First(TagEnum::town_hall).Get());
    const OffScreenNotifController& marker = LookAt({30, 30});
    marker.icon->iconSprite->SetDepth(1);  // the sprites of a building are ordered by depth
    const auto* clouds =
        engine::SceneObject::Create("Clouds", Main::Context().uiRoot.Get())->AddComponent<engine::Image>();
    Frame();
    EXPECT_LT(marker.icon->iconSprite->DrawOrder(), clouds->DrawOrder());
}

}  // namespace
}  // namespace game
