/*
 * Records when named events start and end, in seconds of the game's start-up stopwatch, and logs
 * them as a table. StopWatchLog and StopWatchLogDelta write to one shared set of records, and
 * ShowStopWatchData later pairs the starts with the ends by name. The other functions pass object
 * numbers on to GlobalVars, print an entity's state or keep the processor busy.
 */
#include "services/devtools/UtilDiagnostics.h"

#include <chrono>
#include <cmath>
#include <functional>
#include <vector>

#include "config/settings/GlobalVars.h"
#include "core/ApplicationHooks.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "core/log/KRBStopWatch.h"
#include "world/entity/EntityController.h"

namespace game::Util {
namespace {

// The first pair of dictionaries holds one time for each name. The delta pair holds lists, in
// which the start and end at the same index belong together.
struct StopWatchRecords {
    SmallerDictionary<std::string, double> m_stopwatchStartTimes, m_stopwatchEndTimes;
    SmallerDictionary<std::string, std::vector<double>> m_stopwatchDeltaStartTimes, m_stopwatchDeltaEndTimes;
};
// The records are built on the first call, so other static objects can log times while they are
// being constructed.
StopWatchRecords& StopWatches() {
    static StopWatchRecords records;
    return records;
}

// Counts a tick as a nanosecond: 2,500,000,000 ticks give 2.5 seconds.
double GameInitSeconds() {
    return static_cast<double>(GlobalVars::gameInitStopwatch.ElapsedTicks()) / 1e9;
}

// The cast keeps 32 bits of the hash, so where size_t is wider two objects can share a number. It
// helps to tell objects apart in a log but isn't a unique key.
int32_t DebugHash(const void* object) {
    return static_cast<int32_t>(std::hash<const void*>()(object));
}

// Writes a line for each name with both times: start and end in seconds, then the difference in
// milliseconds. A start of 1.5 and an end of 1.75 give 1.500, 1.750 and 250. The loop follows the
// starts, so a name with only an end doesn't appear.
std::string StopWatchTimes() {
    std::string text;
    for (const auto& [name, start] : StopWatches().m_stopwatchStartTimes) {
        if (const double* end = StopWatches().m_stopwatchEndTimes.Find(name)) {
            text += TextFormat::Format("{0}\t{1:0.000}\t{2:0.000}\t{3:0}\n", name, start, *end, (*end - start) * 1000);
        } else {
            DBG::Log("Missing end stopwatch key: {0}", DBG::WARN, DBG::Main, name);
        }
    }
    return text;
}

// Adds up end minus start, index by index, and stops with a warning at the first start without an
// end. Starts of 1 and 5 with a single end of 1.5 give 0.5.
double SumOfDeltas(const std::string& name, const std::vector<double>& starts, const std::vector<double>& ends) {
    double total = 0;
    for (size_t i = 0; i < starts.size(); ++i) {
        if (i >= ends.size()) {
            DBG::Log("Missing end stopwatch delta value: {0} i: {1}", DBG::WARN, DBG::Main, name, i);
            break;
        }
        total += ends[i] - starts[i];
    }
    return total;
}

std::string StopWatchDeltas() {
    std::string text;
    for (const auto& [name, starts] : StopWatches().m_stopwatchDeltaStartTimes) {
        if (const auto* ends = StopWatches().m_stopwatchDeltaEndTimes.Find(name)) {
            const double total = SumOfDeltas(name, starts, *ends);
            // The number in brackets counts the starts, including those left without an end. The
            // total is in seconds, unlike the milliseconds of StopWatchTimes.
            text += TextFormat::Format("({0}){1}\t{2:0.00}\n", starts.size(), name, total);
        } else {
            DBG::Log("Missing end stopwatch delta key: {0}", DBG::WARN, DBG::Main, name);
        }
    }
    return text;
}

}  // namespace

// Keeps only the latest time of a name. Any value other than STOP_WATCH_START is stored as an end.
void StopWatchLog(std::string_view eventName, int32_t startOrEnd) {
    StopWatchRecords& records = StopWatches();
    auto& times = startOrEnd == STOP_WATCH_START ? records.m_stopwatchStartTimes : records.m_stopwatchEndTimes;
    times.Set(eventName, GameInitSeconds());
}

void StopWatchLogDelta(std::string_view eventName, int32_t startOrEnd) {
    StopWatchRecords& records = StopWatches();
    auto& times =
        startOrEnd == STOP_WATCH_START ? records.m_stopwatchDeltaStartTimes : records.m_stopwatchDeltaEndTimes;
    times.GetOrAdd(eventName).push_back(GameInitSeconds());
}

void ShowStopWatchData() {
    const std::string data = StopWatchTimes() + "\nDelta times\n" + StopWatchDeltas();
    const std::string objectCount = std::to_string(Application().CountObjectsInSimulation());
    DBG::LogWithFields("timing info", {{"objectCount", objectCount}, {"data", data}}, DBG::WARN, DBG::Main);
}

int32_t RegisterObjectReferenceForDebug(const void* object) {
    return GlobalVars::RegisterObjectReferenceForDebug(object);
}
int32_t GetObjectReferenceDebugID(const void* object) {
    return GlobalVars::GetObjectReferenceID(object);
}
void ResetDebugReferenceTracker() {
    GlobalVars::ResetDebugReferenceTracker();
}

// Accepts a null entity, for which it prints 0 as the counter and NULL_TAG as the id.
void MyLog(std::string_view category, const EntityController* entity) {
    DBG::WriteToConsole(DBG::ERROR, TextFormat::Format("({0}) fc: {1} hc: {2} dc: {3} id: {4}", category,
                                                       Application().GetFixedStepCount(), DebugHash(entity),
                                                       entity ? entity->debugC : 0,
                                                       ToText(entity ? entity->entityId : TagEnum::NULL_TAG)));
}

// Works in batches and subtracts the whole milliseconds each one took. With batches measured at 2
// ms, 5 goes to 3, 1 and -1, so three run. Zero still runs one batch, while a negative value
// returns at once.
void StarveCPU(double milliseconds) {
    using Clock = std::chrono::steady_clock;
    while (milliseconds >= 0) {
        const auto start = Clock::now();
        // Being volatile, the result has to be written each time, which keeps the optimiser from
        // dropping the loop.
        volatile double result = 0;
        for (int i = 0; i < 99999; ++i) result = std::cos(std::cos(static_cast<double>(i)));
        static_cast<void>(result);
        const auto elapsed = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start);
        milliseconds -= static_cast<double>(elapsed.count());
    }
}

}  // namespace game::Util
