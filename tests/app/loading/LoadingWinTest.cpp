/*
 * Checks the bar and the countdown of the loading window, and how a tip is chosen for the player's
 * age. The window tests build it from its template without starting the game, and move it on by
 * frames of a given length. Texts come through the application hooks, which a test may replace.
 */
#include <gmock/gmock.h>

#include "app/lifecycle/ScalabilityMgr.h"
#include "app/loading/LoadingTipConfig.h"
#include "app/loading/LoadingWinController.h"
#include "core/ApplicationHooks.h"
#include "core/log/DBG.h"
#include "engine/UiFixture.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"

namespace game {
namespace {

class LoadingWinTest : public engine::UiTest {
  protected:
    void SetUp() override {
        UiTest::SetUp();
        DBG::Reset();
        // Keeps only the warnings. The callback holds on to this test object, so TearDown resets
        // the log before the object goes.
        DBG::SetConsole([this](DBG::LogSeverity severity, const std::string& text) {
            if (severity == DBG::WARN) warnings.push_back(text);
        });
        window = engine::Templates::Instantiate<LoadingWinController>("LoadingWin", &canvas->Object());
        window->Object().SetActive(true);
    }
    void TearDown() override {
        Application() = ApplicationHooks();
        DBG::Reset();
        UiTest::TearDown();
    }
    float Bar() const { return window->progressBar->Value(); }

    engine::Ref<LoadingWinController> window;
    std::vector<std::string> warnings;
};

TEST_F(LoadingWinTest, StepsMoveTheBarWithinTheirEstimates) {
    // The whole bar stands for 24 units, one for each second of estimated loading.
    window->RegisterLoadingBar(24);
    window->StartLoadingStep("ping", 1);
    // A second start under the same name only warns, and its 9 doesn't count. So after 3 s the bar
    // rests at the 1 of the first start.
    window->StartLoadingStep("ping", 9);
    Frame(3);
    EXPECT_NEAR(Bar(), 1 / 24.0, 1e-4);
    window->FinishLoadingStep("ping");
    window->FinishLoadingStep("ping");
    EXPECT_EQ(warnings.size(), 2u);
    window->StartLoadingStep("a", 4);
    window->StartLoadingStep("b", 4);
    // Both steps advance together: 1 from before and twice 2 make 5.
    Frame(2);
    EXPECT_NEAR(Bar(), 5 / 24.0, 1e-4);
    // While the secondary progress is under way, it alone sets the bar. A value of 1 hands the bar
    // back to the steps.
    window->SetSecondaryProgress(0.5f);
    Frame();
    EXPECT_EQ(Bar(), 0.5f);
    window->SetSecondaryProgress(1);
    window->FinishLoadingStep("a");
    window->FinishLoadingStep("b");
    // The finished steps count in full, 1 + 4 + 4 = 9, and two seconds without a step bring it to
    // 11.
    Frame(2);  // between steps time alone moves it
    EXPECT_NEAR(Bar(), 11 / 24.0, 1e-4);
}

TEST_F(LoadingWinTest, CountsDownAndEndsOnce) {
    Application().GetMessageText = [](std::string_view) { return std::string("{0} s"); };
    int ends = 0;
    window->RegisterCountdownLoadingBar(5, [&] { ++ends; });
    std::string shown;
    for (int i = 0; i < 7; ++i) {
        // The half second at the start leaves 4.5, 3.5 and so on, which are shown rounded up. The
        // sixth frame passes zero and ends the countdown, and the seventh must not end it again.
        Frame(i == 0 ? 0.5 : 1);
        shown += window->tipLabel->Text() + ",";
    }
    EXPECT_EQ(shown, "5 s,4 s,3 s,2 s,1 s,0 s,0 s,");
    EXPECT_EQ(ends, 1);
}

TEST(LoadingTipTest, EveryTipForTheAgeHasItsTurn) {
    LoadingTipConfig::Tips tips;
    // At age 3, the first two tips fit, with both limits included. The third begins at 4 and the
    // fourth ends at 0.
    for (const auto& [id, least, most] : {std::array{1, 0, 3}, {2, 2, 5}, {3, 4, 9}, {4, 0, 0}})
        tips.push_back(std::make_shared<LoadingTipConfig>(LoadingTipConfig{LocID{id}, least, most, ""}));
    bool seen[5] = {};
    for (int i = 0; i < 200; ++i) seen[static_cast<int>(LoadingTipConfig::Choose(tips, 3)->textID)] = true;
    EXPECT_THAT(seen, testing::ElementsAre(false, true, true, false, false));
    // No tip reaches age 12, so there is nothing to choose and the result is empty.
    EXPECT_FALSE(LoadingTipConfig::Choose(tips, 12));
}

}  // namespace
}  // namespace game
