#include <gmock/gmock.h>

#include "core/ApplicationTest.h"
#include "core/log/KRBStopWatch.h"
#include "services/devtools/UtilDiagnostics.h"

namespace game {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::SizeIs;
using DiagnosticsTest = ApplicationTest;

TEST_F(DiagnosticsTest, StopWatchSummary) {
    DBG::StaticInit();
    Util::StopWatchLog("load", Util::STOP_WATCH_START);
    Util::StopWatchLog("load", Util::STOP_WATCH_END);
    Util::StopWatchLog("open", Util::STOP_WATCH_START);
    for (int i = 0; i < 3; ++i) Util::StopWatchLogDelta("step", Util::STOP_WATCH_START);
    for (int i = 0; i < 2; ++i) Util::StopWatchLogDelta("step", Util::STOP_WATCH_END);
    std::vector<std::string> lines;
    DBG::SetFileLogger([&](const std::string& line) { lines.push_back(line); });
    Application().CountObjectsInSimulation = [] { return 5; };
    Util::ShowStopWatchData();
    ASSERT_THAT(lines, SizeIs(3));
    EXPECT_THAT(lines[0], HasSubstr("Missing end stopwatch key: open"));
    EXPECT_THAT(lines[1], HasSubstr("Missing end stopwatch delta value: step i: 2"));
    EXPECT_THAT(lines[2], AllOf(HasSubstr("timing info objectCount=\"5\" data=\"load\t0.000\t0.000\t0\\n"),
                                HasSubstr("(3)step\t0.00")));
}

TEST_F(DiagnosticsTest, ObjectsGetNumbers) {
    int a = 0, b = 0;
    EXPECT_EQ(Util::GetObjectReferenceDebugID(&a), -1);
    EXPECT_EQ(Util::RegisterObjectReferenceForDebug(&a), 0);
    EXPECT_EQ(Util::RegisterObjectReferenceForDebug(&b), 1);
    EXPECT_EQ(Util::RegisterObjectReferenceForDebug(&a), 0);
    Util::ResetDebugReferenceTracker();
    EXPECT_EQ(Util::GetObjectReferenceDebugID(&b), -1);
}

}  // namespace
}  // namespace game
