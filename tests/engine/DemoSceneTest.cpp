/*
 * Runs the demo scene offscreen in three picture sizes and uses it as a player would: taps,
 * typing, the wheel and closing the window. Input is injected and frames are run one by one, so
 * each check knows how much time has passed. Pictures of the stages are saved on the way.
 */
#include "engine/DemoScene.h"

#include <gtest/gtest.h>

#include "engine/App.h"
#include "engine/UiFixture.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"

namespace engine {
namespace {

// The whole demonstration, with real pictures and without a window. The pictures stay in the build folder: look at
// them.
class DemoSceneTest : public testing::TestWithParam<std::pair<int, int>> {
  protected:
    void SetUp() override {
        AppOptions options;
        options.renderer.mode = RenderMode::Offscreen;
        options.renderer.width = GetParam().first;
        options.renderer.height = GetParam().second;
        options.manualTime = true;
        // A frame counts as 0.1 seconds whatever the machine needs, so the waiting below is
        // counted in frames.
        options.frameSeconds = 0.1;
        options.utcMilliseconds = 1;
        Input::Reset();
        Templates::SetFolder(SOURCE_DIR "/data/ui");
        App::Start(options);
        demo = DemoScene::Create();
        ASSERT_TRUE(demo);
        Frames(3);
    }
    void TearDown() override {
        Templates::SetFolder("");
        // The app stops before the atlases and the clock it was using are cleared.
        App::Stop();
        Atlases::Clear();
        Clock::Reset();
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) App::RunFrame();
    }
    // A failed ASSERT leaves just this helper; the test itself goes on with its next line.
    static void Tap(const char* name) {
        const SceneObject* object = FindWidget(name);
        ASSERT_TRUE(object) << name;
        // A widget that is covered or hidden fails here by name, instead of the tap landing on
        // something else.
        ASSERT_TRUE(IsWidgetTouchable(*object)) << name;
        // Press and release come in separate frames, as they would from a finger.
        for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::InjectTouch(0, phase, Canvas::PointToPixel(WidgetCenter(*object)));
            Frames(1);
        }
    }
    static void Picture(const char* state) {
        // This only asks for the picture; the frame after it makes it. Just the width goes into
        // the name, so two sizes of equal width would overwrite each other's files.
        App::SaveNextPicture(BUILD_DIR "/demo_" + std::to_string(GetParam().first) + "_" + state + ".png");
        Frames(1);
    }

    DemoScene* demo = nullptr;
};

TEST_P(DemoSceneTest, EverythingReacts) {
    Picture("start");
    Tap("DemoWin/buildButton");
    EXPECT_EQ(demo->built, 1);
    EXPECT_TRUE(demo->sound.IsPlaying());
    Tap("DemoWin/nameInput");
    Input::InjectText("[b]Ada");
    Frames(1);
    Picture("typed");
    Input::InjectKey({Key::Enter});
    // 1.4 seconds: enough for the bell of 0.2 and for the progress bar, which takes one.
    Frames(14);
    EXPECT_FALSE(demo->sound.IsPlaying());
    EXPECT_EQ(demo->buildProgress->Value(), 1);
    // The typed "[b]" must show up as plain text, not turn the name bold.
    EXPECT_EQ(demo->infoLabel->Marked().text, "Welcome, [b]Ada!");

    const Vector2 middle = WidgetCenter(demo->list->Object());
    // The wheel acts on what lies under the pointer, so the pointer goes over the list first.
    Input::InjectPointer(Canvas::PointToPixel(middle));
    for (int i = 0; i < 10; ++i) {
        Input::InjectWheel(-3);
        Frames(1);
    }
    // Lets the list come to rest before the first row is checked.
    Frames(10);
    EXPECT_FALSE(FindWidget("row1")->GetComponent<Widget>()->IsVisible());
    Picture("scrolled");
    Tap("DemoWin/closeButton");
    Picture("closed");
    EXPECT_FALSE(demo->Object().IsActive());
}

// Wide, nearly square and very wide. The width also names the test, and gtest demands different
// names within a suite.
INSTANTIATE_TEST_SUITE_P(Screens, DemoSceneTest,
                         testing::Values(std::pair{1280, 720}, std::pair{1024, 768}, std::pair{2560, 1080}),
                         [](const auto& info) { return "Width" + std::to_string(info.param.first); });

}  // namespace
}  // namespace engine
