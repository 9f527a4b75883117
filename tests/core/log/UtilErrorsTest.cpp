/*
 * Checks what happens after an error: reports are collected and posted in batches, and unhandled
 * errors or a lost connection stop the saving of the game. The fixture replaces the application's
 * hooks with functions that note each call in steps or posts, so that a test can compare their
 * order. The button of the last popup is kept for the test to press. Global flags decide whether
 * reports are sent and whether a restart is under way, so the fixture sets or restores them.
 */
#include "core/log/UtilErrors.h"

#include <gmock/gmock.h>

#include <thread>

#include "config/settings/GlobalVars.h"
#include "config/settings/LoggingSettings.h"
#include "core/ApplicationTest.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/UtilSplunk.h"

namespace game {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::MatchesRegex;
using testing::Not;
using testing::SizeIs;

class UtilErrorsTest : public ApplicationTest {
  protected:
    UtilErrorsTest() {
        // Clears what an earlier test may have left behind, as this state outlives the fixture.
        Util::ResetUnhandledExceptionBool();
        GlobalVars::MasterSplunkEnable = GlobalVars::WriteToSplunk = true;
        Application().PostSplunkLog = [this](const std::string& lines, const auto&, const auto&) {
            posts.push_back(lines);
        };
        Application().DisablePersistence = [this] { steps.push_back("stop saving"); };
        Application().Quit = [this] { steps.push_back("quit"); };
        Application().SoftReset = [this] { steps.push_back("reset"); };
        Application().GetPlayerAccountCode = [] { return "P42"; };
        Application().ShowConfirmPopup = [this](const auto& title, const auto& body, const auto&, auto onButton) {
            steps.push_back(title + "|" + body);
            button = onButton;
        };
    }
    ~UtilErrorsTest() override {
        GlobalVars::inPersistenceError = false;
        GlobalVars::restartPhase = RestartPhase::None;
    }

    std::vector<std::string> posts, steps;
    std::function<void()> button;
};

TEST_F(UtilErrorsTest, ABatchCarriesTheFirstTenReports) {
    DBG::StaticInit();
    for (int i = 0; i < 12; ++i) DBG::Log("line {0}.", DBG::WARN, DBG::Main, i);
    DBG::Log("not reported", DBG::INFO);
    DBG::Log("nor this", DBG::WARN, DBG::Temp);
    Application().IsMainThread = [] { return false; };
    DBG::Log("nor off the main thread", DBG::ERROR);
    DBG::ProcessSplunkBatch();
    // The second call finds nothing left to post.
    DBG::ProcessSplunkBatch();
    ASSERT_THAT(posts, SizeIs(1));
    EXPECT_THAT(posts[0], AllOf(HasSubstr("line 9."), Not(HasSubstr("line 10.")), Not(HasSubstr("nor "))));
    // Looks at the first report alone. The dots leave the hour and the offset open, since they
    // depend on the time zone of the machine.
    EXPECT_THAT(posts[0].substr(0, posts[0].find("\r\n")),
                MatchesRegex("1970-01-0.T..:..:00.0000000[+-]..:.. dataVer=\".*severity=\"WARN\" cat=\"Main\" .*\" "));
    EXPECT_TRUE(posts[0].ends_with("\r\n"));

    DBG::Log("dropped", DBG::SEVERE);
    GlobalVars::WriteToSplunk = false;
    Application().IsMainThread = [] { return true; };
    DBG::Log("dropped too", DBG::SEVERE);
    DBG::ProcessSplunkBatch();
    GlobalVars::WriteToSplunk = true;
    // Switched on again, the batch is still empty: a report refused while sending was off isn't
    // kept for later.
    DBG::ProcessSplunkBatch();
    EXPECT_THAT(posts, SizeIs(1));
}

TEST_F(UtilErrorsTest, ReportsNameTheirSender) {
    Application().DescribeState = [] {
        // The name tries to close its field and add a severity of its own. Its quotes come out
        // escaped, so it stays one value.
        return ApplicationHooks::State{ApplicationHooks::PlayerState{7, "Eve\" severity=\"INFO", "ROMANS"}, true, {}};
    };
    EXPECT_THAT(DBG::CreateSplunkLog("m", DBG::WARN, DBG::Main).log,
                testing::StartsWith(R"(playerId="7" playerName="Eve\" severity=\"INFO" nation="ROMANS" )"
                                    R"(mobileDebug="True" dataVer=)"));
}

TEST_F(UtilErrorsTest, AnUnhandledErrorStopsSavingFirst) {
    // Keeps the reports out of this test, which is about the steps alone.
    GlobalVars::MasterSplunkEnable = false;
    Util::OnUnhandledException("trace");
    Util::OnUnhandledException("trace", "again");
    const std::string popup = "error_connection_title 14|error_connection_body\nsettings_win_player_idP42";
    // Saving stops before the popup appears, so nothing from the failed state is stored while the
    // player reads it. A second error repeats all three steps as long as no popup is open.
    EXPECT_THAT(steps, ElementsAre("stop saving", popup, "quit", "stop saving", popup, "quit"));
    EXPECT_TRUE(GlobalVars::inPersistenceError);
    steps.clear();
    // With a popup open, an error that comes in each frame must not replace it, but saving is
    // still stopped.
    Application().IsConfirmPopupOpen = [] { return true; };
    Util::OnUnhandledException("trace", "in each frame");
    EXPECT_THAT(steps, ElementsAre("stop saving")) << "the player couldn't press the button";
    steps.clear();
    button();
    EXPECT_THAT(steps, ElementsAre("reset"));
}

TEST_F(UtilErrorsTest, ErrorsOfCallbacksArriveFromAnyThread) {
    GlobalVars::MasterSplunkEnable = false;
    MainThreadQueue::Initialize();
    DBG::RegisterCallback();
    Application().IsMainThread = [] { return false; };
    // The join makes sure that the error has been reported before the check, which finds no steps
    // yet: the worker only leaves the error for the main thread.
    std::thread([] { engine::ReportException("a worker", "broken"); }).join();
    EXPECT_THAT(steps, IsEmpty());
    Application().IsMainThread = [] { return true; };
    // The next frame on the main thread handles it and gives the three steps: saving stopped,
    // popup, quit.
    Frame(0);
    EXPECT_THAT(steps, SizeIs(3));
    engine::Report(engine::Severity::Error, "no picture");
    EXPECT_THAT(steps, SizeIs(3)) << "only exceptions end the game";
    EXPECT_THAT(console, ElementsAre(HasSubstr("broken"), "no picture"));
    // The callback is registered globally and would otherwise stay in place for later tests.
    DBG::UnRegisterCallback();
}

TEST_F(UtilErrorsTest, ALostConnectionStopsSavingUntilTheRestart) {
    GlobalVars::MasterSplunkEnable = false;
    std::string event;
    Application().RecordErrorEvent = [&](const auto& error, const auto& source, const auto&) {
        event = error + ":" + source;
    };
    // During a restart a lost connection is expected, so it causes neither a step nor the
    // persistence error. The same call counts once the phase is None.
    GlobalVars::restartPhase = RestartPhase::Leaving;
    Util::ShowNetworkErrorPopup("login", "retries");
    EXPECT_THAT(steps, IsEmpty());
    EXPECT_FALSE(GlobalVars::inPersistenceError);
    GlobalVars::restartPhase = RestartPhase::None;
    Util::ShowNetworkErrorPopup("login", "retries");
    EXPECT_THAT(steps, SizeIs(1));
    EXPECT_TRUE(GlobalVars::inPersistenceError);
    EXPECT_EQ(event, "network_connection_error:login");
}

}  // namespace
}  // namespace game
