/*
 * Checks the alarm about frequent garbage collections and the clean-up after low memory notices.
 * The alarm counts over windows of fixed steps, which the tests run by calling FixedUpdate on the
 * watch themselves. The clean-up depends on the time between notices, so there the engine's clock
 * is moved instead.
 */
#include <gmock/gmock.h>

#include "app/MainFixture.h"
#include "app/lifecycle/MainMemory.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/DeviceSettings.h"

namespace game {
namespace {

class MemoryTest : public MainTest {
  protected:
    static constexpr const char* ALARM = "HIGH GC DENSITY DETECTED";

    // Gives up after 200 frames. The assertion then marks the test as failed but leaves only this
    // helper, not the test.
    static void WaitForCity() {
        for (int i = 0; i < 200 && (!Main::IsSimulationRunning() || WinMgr::IsLoadingWinActive()); ++i) Frame();
        ASSERT_FALSE(WinMgr::IsLoadingWinActive());
    }
    static void WatchSteps(int count) {
        auto* watch = Main::Context().initTasks->Object().GetComponent<MemoryMgr>();
        for (int i = 0; i < count; ++i) watch->FixedUpdate();
    }
    // The current window may be partly over. One step more than its length passes its end from
    // wherever it stands.
    static void FinishWindow() { WatchSteps(MemoryMgr::STEPS_PER_WINDOW + 1); }
};

TEST_F(MemoryTest, ManyCollectionsDuringPlayAreReported) {
    StartAlone();
    WaitForCity();
    for (const int collections : {4, 5}) {
        // Ends the window that is running, so that the collections below are counted from a fresh
        // one.
        FinishWindow();
        for (int i = 0; i < collections; ++i) {
            Main::NativeGC();
            WatchSteps(1);
        }
        FinishWindow();
        // The alarm needs more collections than the limit; reaching it isn't enough.
        EXPECT_EQ(HasLogged(ALARM), collections > MemoryMgr::GC_DENSITY_TO_WARN_ON);
    }
}

TEST_F(MemoryTest, QuickRestartsRaiseNoAlarm) {
    StartAlone();
    for (int i = 0; i < 3; ++i) {
        WaitForCity();
        Main::SoftReset();
    }
    WaitForCity();
    FinishWindow();
    EXPECT_FALSE(HasLogged(ALARM));
}

TEST_F(MemoryTest, ABurstOfLowMemoryNoticesCleansUpOnce) {
    StartAlone();
    // Returns the running total, so the expected values below add up over the calls.
    const auto cleanUpsAfter = [](double seconds) {
        engine::Clock::Advance(seconds);
        MemoryMgr::LowMemoryNotification({});
        return MemoryMgr::lowMemoryCleanupCounter;
    };
    const double interval = GlobalVars::MINS_BETWEEN_MEM_WARNINGS * 60;
    EXPECT_EQ(cleanUpsAfter(1), 0) << "the game has only just started";
    EXPECT_EQ(cleanUpsAfter(interval), 1);
    EXPECT_EQ(cleanUpsAfter(30), 1);
    EXPECT_EQ(MemoryMgr::lowMemoryNotificationCounter, 1);
    ScalabilityMgr::Init(DeviceFacts{.systemMemory = 512}, 0, 0);
    EXPECT_EQ(cleanUpsAfter(interval / 3), 2) << "a weak device cleans up more often";
    // Reads the flag and lowers it in one go, so that it doesn't stay raised for later tests.
    EXPECT_TRUE(std::exchange(GlobalVars::hasRecievedLowMemoryWarning, false));
}

}  // namespace
}  // namespace game
