/*
 * Drives the camera helpers against a MainCamera made for each test and reads back its zoom or its
 * place on the ground. Moves run over time, so a test starts one, lets time pass and then checks
 * the result. Following an entity also locks input and reports its end through a callback, even
 * when the entity is destroyed on the way.
 */
#include "engine/Camera.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/WindowsFixture.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

class CameraMovesTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        camera = engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
    }
    engine::Camera* camera = nullptr;
};

TEST_F(CameraMovesTest, EnteringAndLeavingAWorldZooms) {
    bool isThere = false;
    Util::DoEnterWorldZoomIn([&isThere] { isThere = true; });
    // The zoom begins at 1000 at once, before any frame has passed.
    EXPECT_EQ(camera->OrthographicSize(), 1000);
    Wait(0.9);
    EXPECT_EQ(camera->OrthographicSize(), 800);
    EXPECT_TRUE(isThere);
    Util::DoLeaveWorldZoomOut();
    Wait(0.9);
    EXPECT_EQ(camera->OrthographicSize(), 1000);
}

TEST_F(CameraMovesTest, GlidesToAPlaceOnTheGround) {
    Util::CenterCameraOnIsoPosition({7, 3, 0});
    Wait(0.6);
    const engine::Vector3 place = Util::GetCameraIsoPosition();
    EXPECT_NEAR(place.x, 7, 1e-3);
    EXPECT_NEAR(place.y, 3, 1e-3);
}

TEST_F(CameraMovesTest, FollowingEndsWithItsEntity) {
    Main::Context().pm = nullptr;
    auto* entity = engine::SceneObject::Create("rider")->AddComponent<EntityController>();
    entity->isobody = entity->Object().AddComponent<IsoBody>();
    entity->isobody->position({4, 1, 0});
    int arrived = 0;
    Util::CameraFollowEntity(*entity, 10, [&arrived] { ++arrived; });
    Util::CameraFollowEntity(*entity, 1, [&arrived] { ++arrived; });
    EXPECT_FALSE(GlobalVars::inputEnabled);
    Wait(1.5);
    EXPECT_EQ(arrived, 1);
    EXPECT_NEAR(Util::GetCameraIsoPosition().x, 4, 0.1);
    // Input is locked again by hand, so that finding it enabled below proves that losing the
    // entity released it.
    GameInputArbitrator::DisableInput();
    entity->Object().DestroyNow();
    Wait(0.2);
    EXPECT_EQ(arrived, 2);
    EXPECT_TRUE(GlobalVars::inputEnabled);
    GameInputArbitrator::DisableInput();
}

}  // namespace
}  // namespace game
