#pragma once

#include <cstdint>
#include <limits>
#include <string>

#include "core/log/DBG.h"
#include "engine/Component.h"

namespace game {

// Watches how often memory is given back during play, and answers the system's low-memory notices by freeing pools,
// caches and hidden windows, at most once in a while.
class MemoryMgr : public engine::Component {
  public:
    static constexpr int32_t GC_DENSITY_TO_WARN_ON = 4, STEPS_PER_WINDOW = 100;

    static void StaticInit();  // counts anew; the first clean-up comes an interval later at the earliest

    void FixedUpdate() override;
    void OnLowMemory() override { LowMemoryNotification({}); }

    static void LowMemoryNotification(const std::string& message);
    static void OnCollection() { ++m_collections; }

    static int32_t GetFreeDiskMB() { return m_freeDiskMB; }
    static void SetFreeDiskMB(int32_t megabytes) { m_freeDiskMB = megabytes; }  // for tests: nothing measures it
    static constexpr bool CanGetSystemMemTotals() { return false; }
    // Only iOS tells these, and keeps such statistics.
    static constexpr int32_t GetTotalMemory() { return 0; }
    static constexpr int32_t GetFreeMemory() { return 0; }
    static constexpr int32_t GetUsedMemory() { return 0; }
    static constexpr int32_t GetPageSize() { return 0; }
    static void NativeDebugShowMemStats() {}
    static void NativeDebugSetMemoryDeltaPoint() {}
    static void PauseMemStats() {}
    static void ResumeMemStats() {}
    static int64_t GetMemoryUsedByApplication();  // bytes
    static int64_t GetAppMemory_Android();        // bytes; of shared pages only its share
    static std::string GetCallstack();

    static int32_t lowMemoryNotificationCounter;  // notices since the last clean-up
    static int32_t lowMemoryCleanupCounter;

  private:
    static inline int32_t m_freeDiskMB = std::numeric_limits<int32_t>::max();
    static int32_t m_collections, m_lastGCGeneration, m_totalGC, m_curGC, m_frameCount;
    static double m_lastMemWarning;  // device seconds; of the last clean-up
};

// Marks places in a memory profile. No profiler is attached, so the marks go to the log.
struct MemoryMage {
    static void PlaceMarker(const std::string& marker) { DBG::Log(marker); }
    static constexpr bool IsRunning() { return false; }
};

}  // namespace game
