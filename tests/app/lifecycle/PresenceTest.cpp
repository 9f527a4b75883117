/*
 * Checks the two ways in which the game finds out that nobody may be there: a code to type after
 * hours of play, and an alert after a long time without input. Both depend on the engine's clock,
 * which the tests push forward. CheckAfter renews the time of the last input, so the first check
 * can be tried without the second one stepping in.
 */
#include <gmock/gmock.h>

#include "app/MainFixture.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainLoops.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ServerSettings.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "player/PlayerModel.h"
#include "ui/popups/WinMgrPopups.h"

namespace game {
namespace {

// After hours of play somebody has to type a code.
class PresenceTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        for (int i = 0; i < 20 && WinMgr::IsLoadingWinActive(); ++i) Frame();
        Main::pm()->SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);  // nobody is asked before
        // Play is counted from here, so the time that loading took doesn't shift the limits.
        GlobalVars::firstConnectedLoginTime = static_cast<int64_t>(Main::GetUnwarpedTimeMilliseconds());
    }
    void TearDown() override {
        WinMgr::HideAfkWin();
        MainTest::TearDown();
    }
    static void CheckAfter(double seconds) {
        engine::Clock::Advance(seconds);
        // Set after the clock has moved, so the idle time is zero however long the step was.
        GlobalVars::lastInputTime = Main::GetLocalTime();  // all that time somebody, or something, has tapped
        Main::CheckForAFK();
    }
    // The digits between the colour's markup and its end.
    static std::string ShownCode() {
        const std::string& title = Get<engine::Label>("AfkInputWin/titleLabel")->Text();
        // The opening markup is 8 characters long. In "[ffc000]123456[-]" the code starts at 8 and
        // the end is found at 14, which leaves the 6 digits.
        const size_t start = title.find("[ffc000]") + 8;
        return title.substr(start, title.find("[-]", start) - start);
    }
    static void Answer(const std::string& text) {
        Get<engine::InputField>("AfkInputWin/inputArea")->SetValue(text);
        Tap("AfkInputWin/doButton");
    }
};

TEST_F(PresenceTest, AsksAfterHoursAndTakesTheCode) {
    // Exactly the limit is still allowed. The question needs more than that, and a running search
    // puts it off even then.
    CheckAfter(GlobalVars::CAPTCHA_TIMEOUT_SECONDS);
    EXPECT_FALSE(WinMgr::IsAFKWinActive());
    GlobalVars::inFindingNextMatch = true;
    CheckAfter(1);
    EXPECT_FALSE(WinMgr::IsAFKWinActive()) << "a search comes first";
    GlobalVars::inFindingNextMatch = false;
    CheckAfter(1);
    ASSERT_TRUE(WinMgr::IsAFKWinActive());
    for (int i = 0; i < 10; ++i) Frame();
    const std::string code = ShownCode();
    EXPECT_EQ(code.size(), 6u);
    // A wrong code changes nothing: the window stays and the game isn't restarted, as the counter
    // below confirms.
    Answer("12");
    EXPECT_TRUE(WinMgr::IsAFKWinActive() && GlobalVars::isPossiblyAFK);
    // Spaces around the code are forgiven.
    Answer(" " + code + " ");
    EXPECT_FALSE(WinMgr::IsAFKWinActive() || GlobalVars::isPossiblyAFK);
    EXPECT_EQ(Main::Context().softResetCounter, 0);
    // The right answer has begun a new count. On the old one the limit would long be passed and
    // the window would be back.
    CheckAfter(GlobalVars::CAPTCHA_TIMEOUT_SECONDS - 10);
    EXPECT_FALSE(WinMgr::IsAFKWinActive());
}

TEST_F(PresenceTest, WhoDoesNothingForLongHasToStartAgain) {
    GlobalVars::lastInputTime = Main::GetLocalTime();
    // The two frames add up to one second more than the limit, and the alert may come only with
    // the second.
    Frame(GlobalVars::IDLE_TIMEOUT - 1);
    EXPECT_FALSE(engine::NativeAlert::Current());
    Frame(2);
    ASSERT_TRUE(engine::NativeAlert::Current());
    EXPECT_EQ(engine::NativeAlert::Current()->title, MiscMessageMgr::GetWithLoc("idle_timeout_title"));
    engine::NativeAlert::Reply(engine::NativeAlert::Answer::First);
    EXPECT_EQ(Main::Context().softResetCounter, 1);
    EXPECT_FALSE(GlobalVars::isPossiblyIdle);
}

TEST_F(PresenceTest, ALateAnswerStartsTheGameAgain) {
    CheckAfter(GlobalVars::CAPTCHA_TIMEOUT_SECONDS + 1);
    // 200 frames of 0.2 s let 40 s go by. After that even the right code leads to a restart.
    for (int i = 0; i < 200; ++i) Frame(0.2);
    ASSERT_TRUE(WinMgr::IsAFKWinActive());
    Answer(ShownCode());
    EXPECT_EQ(Main::Context().softResetCounter, 1);
}

}  // namespace
}  // namespace game
