/*
 * Counts memory collections during play and rations the clean-ups that low-memory notices trigger.
 * NativeGC reports a collection through OnCollection, which only raises m_collections; FixedUpdate
 * later compares that with m_lastGCGeneration to log it and to measure density. A notice that
 * comes long enough after the last clean-up schedules Util::OnLowMemoryNotification, an earlier
 * one is just counted. The state is static, and StaticInit sets its starting time and clears the
 * counts.
 */
#include "app/lifecycle/MemoryMgr.h"

#include <malloc.h>
#include <unistd.h>

#include <fstream>

#include "app/Main.h"
#include "app/lifecycle/MainMemory.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/lifecycle/UtilMemory.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/DeviceSettings.h"
#include "config/settings/GlobalVars.h"
#include "core/flow/MainThreadQueue.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "core/log/StackTrace.h"
#include "engine/Assets.h"

namespace game {

int32_t MemoryMgr::lowMemoryNotificationCounter = 0, MemoryMgr::lowMemoryCleanupCounter = 0;
int32_t MemoryMgr::m_collections = 0, MemoryMgr::m_lastGCGeneration = -1, MemoryMgr::m_totalGC = 0,
        MemoryMgr::m_curGC = 0, MemoryMgr::m_frameCount = 0;
double MemoryMgr::m_lastMemWarning = -1;

void MemoryMgr::FixedUpdate() {
    // The window closes on the 101st step, and the warning needs at least 5 counted steps within
    // it.
    if (++m_frameCount > STEPS_PER_WINDOW) {
        m_frameCount = 0;
        if (m_curGC > GC_DENSITY_TO_WARN_ON) DBG::Log("HIGH GC DENSITY DETECTED", DBG::ERROR, DBG::System);
        m_curGC = 0;
    }
    // Only a difference matters, so three collections between two steps count as one. The -1
    // differs from every count, so the first step adopts the number without logging it.
    if (m_collections == m_lastGCGeneration) return;
    if (m_lastGCGeneration != -1) DBG::Log("GC detected", DBG::INFO, DBG::System);
    ++m_totalGC;
    ++m_curGC;
    m_lastGCGeneration = m_collections;
}

void MemoryMgr::LowMemoryNotification(const std::string&) {
    const double now = Main::GetLocalTime();
    ++lowMemoryNotificationCounter;
    GlobalVars::hasRecievedLowMemoryWarning = true;
    // With 3 minutes configured, a low-end device waits 60 seconds between clean-ups and others
    // 180. Ignored notices leave m_lastMemWarning alone and so don't prolong the wait.
    const double interval = GlobalVars::MINS_BETWEEN_MEM_WARNINGS * 60 / (ScalabilityMgr::IsLowEndDevice() ? 3 : 1);
    if (now - m_lastMemWarning <= interval) return;
    lowMemoryNotificationCounter = 0;
    ++lowMemoryCleanupCounter;
    DBG::Log("LOW MEMORY NOTIFICATION {0}", DBG::WARN, DBG::System, lowMemoryCleanupCounter);
    Util::WaitSeconds(1, Util::OnLowMemoryNotification);
    m_lastMemWarning = now;
}

int64_t MemoryMgr::GetMemoryUsedByApplication() {
    int64_t pages = 0, residentPages = 0;
    // The second number is the resident set in pages: 25000 pages of 4096 bytes give 102400000. If
    // the file can't be read, the result is 0.
    std::ifstream("/proc/self/statm") >> pages >> residentPages;
    return residentPages * ::sysconf(_SC_PAGESIZE);
}

int64_t MemoryMgr::GetAppMemory_Android() {
    std::ifstream report("/proc/self/smaps_rollup");
    std::string word;
    while (report >> word) {
        // The whole word has to match, so entries such as Pss_Anon: are passed over.
        if (word != "Pss:") continue;
        int64_t kilobytes = 0;
        report >> kilobytes;
        return kilobytes * 1024;
    }
    DBG::Log("The system doesn't tell the application's memory", DBG::ERROR, DBG::System);
    return 0;
}

std::string MemoryMgr::GetCallstack() {
    return StackTrace(1);
}

void MemoryMgr::StaticInit() {
    m_lastMemWarning = Main::GetLocalTime();
    lowMemoryNotificationCounter = lowMemoryCleanupCounter = 0;
    m_collections = m_totalGC = m_curGC = m_frameCount = 0;
    m_lastGCGeneration = -1;
}

// Returning pages to the system and getting them back costs more than building a city, so a small amount of free memory
// is kept.
void Main::ReturnHeap() {
    constexpr size_t WORTH_RETURNING = size_t{32} << 20;
    if (::mallinfo2().fordblks > WORTH_RETURNING) ::malloc_trim(0);
}

void Main::NativeGC() {
    ReturnHeap();
    // Each change of worlds collects two or three times on purpose, so only collections during play are counted.
    if (!WinMgr::IsLoadingWinActive()) MemoryMgr::OnCollection();
}

void Main::GCForAllLoadScreens() {
    if (!GlobalVars::DisableGCForAllLoadScreens) _GCINternal();
}

void Main::GCForFtueBattleLoadScreen() {
    if (!GlobalVars::DisableGCForFtueBattleLoadScreen) _GCINternal();
}

void Main::_GCINternal() {
    DBG::WriteToConsole(DBG::INFO, "GC INTERNAL");
    NativeGC();
    // NativeGC has trimmed the heap by now, so what this unload frees isn't covered by that trim.
    MainThreadQueue::Enqueue([] { engine::Assets::UnloadUnused(); });
}

}  // namespace game
