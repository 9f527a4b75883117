/*
 * Hands server statuses and JSON replies straight to Main::SingleLoginCallback and reads the
 * outcome from the recorded popups, the native alert, GlobalVars and Main's context. Each test
 * begins with a game started by StartAlone. Several tests send replies one after another, and then
 * their order matters: the retry count, the first login time and the restart phase carry over from
 * one reply to the next.
 */
#include <gmock/gmock.h>

#include "app/MainFixture.h"
#include "app/lifecycle/MainLogin.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/io/SaveDataUtil.h"
#include "core/io/UtilJson.h"

namespace game {
namespace {

class LoginTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
    }
    // A call without a reply still passes a default JsonValue, not a null pointer.
    static void Answer(int32_t status, JsonValue reply = {}) {
        Main::SingleLoginCallback(status, std::make_shared<const JsonValue>(std::move(reply)));
    }
};

TEST_F(LoginTest, EveryRefusalIsShown) {
    for (const int32_t status : {501, 599}) {
        // The popups pile up over the replies. Without this the second status would find two of
        // them.
        popups.clear();
        Answer(status);
        ASSERT_EQ(popups.size(), 1u) << status;
        EXPECT_EQ(popups[0].title, MiscMessageMgr::GetWithLoc("error_connection_title"));
    }
    popups.clear();
    Answer(500);  // the server layer has told the player
    EXPECT_TRUE(popups.empty());

    // The list is still empty after the 500, so the one popup counted here belongs to the 406.
    Answer(406);
    ASSERT_EQ(popups.size(), 1u);
    EXPECT_EQ(popups[0].title, MiscMessageMgr::GetWithLoc("error_two_devices_title"));
    EXPECT_TRUE(GlobalVars::inPersistenceError);

    // The demand for an update comes as a native alert, so it is looked for there and not among
    // the popups.
    Answer(310);
    EXPECT_TRUE(GlobalVars::isInRequiresAppUpdate);
    ASSERT_TRUE(engine::NativeAlert::Current());
    EXPECT_EQ(engine::NativeAlert::Current()->title, MiscMessageMgr::GetWithLoc("app_update_title"));
}

TEST_F(LoginTest, TriesAgainAFewTimes) {
    // With a limit of 2, two replies of 313 pass quietly. The 500 sets the count back to 0, so it
    // then takes three more: the first two are within the limit and the third goes beyond it.
    GlobalVars::HonkingGooseMaxRetry = 2;
    Answer(313);
    Answer(313);
    EXPECT_FALSE(GlobalVars::isInRequiresAppUpdate);
    Answer(500);  // another status in between begins anew
    EXPECT_EQ(Main::Context().honkingGooseRetryCount, 0);
    for (int i = 0; i < 3; ++i) Answer(313);
    EXPECT_TRUE(GlobalVars::isInRequiresAppUpdate);
    // The number at the end tells this alert from the one after a 310, whose title has none.
    EXPECT_EQ(engine::NativeAlert::Current()->title, MiscMessageMgr::GetWithLoc("app_update_title") + " 49");
}

TEST_F(LoginTest, TheServersClockCounts) {
    static constexpr int64_t SERVER_TIME = 1'900'000'000'000;
    const auto login = [](int64_t sinceSync) {
        Answer(200,
               JsonValue::MakeMap({{"userId", 12}, {"time", SERVER_TIME}, {"timeSinceLastSyncMillis", sinceSync}}));
    };
    // With 0 stored, even a login right after a sync takes the server's time.
    GlobalVars::firstConnectedLoginTime = 0;
    login(0);
    EXPECT_EQ(Main::GetUserId(), 12);
    EXPECT_EQ(GlobalVars::firstConnectedLoginTime, SERVER_TIME);
    // 2.5 s on the engine's clock must show as 2500 ms on top of the server's time.
    engine::Clock::Advance(2.5);
    EXPECT_NEAR(Main::GetUnwarpedTimeMilliseconds(), SERVER_TIME + 2500, 1);

    // 5 is only a marker. A gap of exactly AFK_TIME_MILLIS keeps it, and one millisecond more
    // replaces it with the server's time.
    GlobalVars::firstConnectedLoginTime = 5;
    login(GlobalVars::AFK_TIME_MILLIS);
    EXPECT_EQ(GlobalVars::firstConnectedLoginTime, 5);
    login(GlobalVars::AFK_TIME_MILLIS + 1);
    EXPECT_EQ(GlobalVars::firstConnectedLoginTime, SERVER_TIME);

    // In a replay the time follows the fixed steps, not the clock. At 0.13 s a step, 100 steps add
    // 13 s to the start at 500.
    Main::SetCurrentPlayState(GamePlayState::Replay);
    Main::CreateTimeSinceReplayAndBattleStartTime(500);
    Main::Context().fixedUpdateCount = 100;
    EXPECT_EQ(Main::getTime(), 513);
}

TEST_F(LoginTest, MaintenanceIsShownOnceAndEndsInARestart) {
    Main::ShowServerMaintenanceScreen("back at noon");
    Main::ShowServerMaintenanceScreen("again");
    ASSERT_TRUE(engine::NativeAlert::Current());
    EXPECT_EQ(engine::NativeAlert::Current()->message, "back at noon");
    const int32_t resets = Main::Context().softResetCounter;
    // Dismissing the alert is enough of an answer: it restarts the game once and lowers the flag.
    engine::NativeAlert::Reply(engine::NativeAlert::Answer::Canceled);
    EXPECT_FALSE(engine::NativeAlert::Current());
    EXPECT_EQ(Main::Context().softResetCounter, resets + 1);
    EXPECT_FALSE(Main::Context().isMaintenanceViewDisplayed);
}

// A restart answers the alerts of the start before. What the player has to know stays until it is read.
TEST_F(LoginTest, NewsStayOpenWhenTheGameRestarts) {
    Answer(200, JsonValue::MakeMap({{"saves_outdated", true}}));
    Main::ShowServerMaintenanceScreen("back at noon");
    Main::SoftReset();
    ASSERT_TRUE(engine::NativeAlert::Current());
    EXPECT_EQ(engine::NativeAlert::Current()->title, MiscMessageMgr::GetWithLoc("saves_outdated_title"));
    // One reply leaves no alert behind, so the restart has removed the maintenance notice that was
    // asked for second.
    engine::NativeAlert::Reply(engine::NativeAlert::Answer::First);
    EXPECT_FALSE(engine::NativeAlert::Current());

    Main::ShowServerMaintenanceScreen("back at one");  // the answer to a save before the new login
    ASSERT_TRUE(engine::NativeAlert::Current());
    Answer(200);
    EXPECT_FALSE(engine::NativeAlert::Current());
}

// A restart waits for the saves first. A city that began to load meanwhile would be saved half-built.
TEST_F(LoginTest, ALoginThatARestartHasOvertakenOpensNoCity) {
    // An id one higher can't be mistaken for the present one. The same reply is sent in both
    // phases, so only the phase decides whether it counts.
    const int32_t before = Main::Context().userId;
    Main::SetRestartPhase(RestartPhase::Leaving);
    Answer(200, JsonValue::MakeMap({{"userId", before + 1}}));
    EXPECT_EQ(Main::Context().userId, before);
    Main::SetRestartPhase(RestartPhase::LoggingIn);
    Answer(200, JsonValue::MakeMap({{"userId", before + 1}}));
    EXPECT_EQ(Main::Context().userId, before + 1);
}

TEST_F(LoginTest, ACityOfANewerGameIsntOpened) {
    // The model travels as JSON text inside the JSON reply, so it is serialized on its own first.
    const auto login = [](int32_t version) {
        const std::string model = Util::JsonSerialize(JsonValue::MakeMap({{"contentVersion", version}}));
        Answer(200, JsonValue::MakeMap({{"blobs", JsonValue::MakeMap({{"model", model}})}}));
        return GlobalVars::isInRequiresAppUpdate;
    };
    // The version that may be opened goes first, as nothing here lowers the flag between the two
    // logins.
    EXPECT_FALSE(login(SaveDataUtil::CONTENT_VERSION));
    EXPECT_TRUE(login(SaveDataUtil::CONTENT_VERSION + 1));
    EXPECT_EQ(engine::NativeAlert::Current()->title, MiscMessageMgr::GetWithLoc("app_update_title"));
}

}  // namespace
}  // namespace game
