/*
 * Keeps a running count of calls for each frame number and logs them, either as they happen for
 * one chosen frame or all together on request.
 */
#include "services/devtools/UtilRandomCounts.h"

#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"

namespace game {
namespace {

SmallerDictionary<int32_t, int32_t> s_randomCounter;

}  // namespace

void Util::UpdateRandomCount(int32_t frame) {
    const int32_t count = ++s_randomCounter.GetOrAdd(frame);
    // The third call for target frame 120 logs 120_3.
    if (frame == randomCounterTargetFrame) DBG::Log("{0}_{1}", DBG::WARN, DBG::Main, frame, count);
}

void Util::PrintRandomCountsPerFrame() {
    std::string counts;
    for (const auto& [frame, count] : s_randomCounter) counts += TextFormat::Format("{0}_{1}, ", frame, count);
    DBG::Log("counts: {0}", DBG::WARN, DBG::Main, counts);
}

}  // namespace game
