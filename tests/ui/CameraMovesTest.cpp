/*
 * Starts each camera move, lets frames pass until it must be over, and then compares where the
 * camera has come to.
 */
#include "engine/Camera.h"
#include "ui/UtilCamera.h"
#include "ui/WindowsFixture.h"

namespace game {
namespace {

class CameraMovesTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        // The moves get no camera as an argument, so the scene must contain this one before they
        // start.
        camera = engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
    }
    engine::Camera* camera = nullptr;
};

TEST_F(CameraMovesTest, EnteringAndLeavingAWorldZooms) {
    bool isThere = false;
    Util::DoEnterWorldZoomIn([&isThere] { isThere = true; });
    // Entering starts from 1000 at once and narrows to 800; leaving goes back to 1000.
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
    // About 12 frames of 0.05 seconds.
    Wait(0.6);
    const engine::Vector3 place = Util::GetCameraIsoPosition();
    EXPECT_NEAR(place.x, 7, 1e-3);
    EXPECT_NEAR(place.y, 3, 1e-3);
}

}  // namespace
}  // namespace game
