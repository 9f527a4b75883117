/*
 * Handles a content failure in one go: it names the error, shows a popup whose action is a soft
 * reset, sets the persistence error flag, and sends the error to the log and to analytics. A full
 * disk gets its own text and name; any other error uses those of the ContentFailure.
 */
#include "content/gameconfig/ContentFailure.h"

#include <cerrno>

#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/RetryPopup.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "engine/Device.h"
#include "services/analytics/Analytics.h"

namespace game {

bool IsDiskFull(int32_t systemError) {
    // A used-up quota counts as a full disk too.
    return systemError == ENOSPC || systemError == EDQUOT;
}

std::string NameContentError(int32_t systemError, const char* otherDetail) {
    // The other detail must not be null when the disk isn't full, since it becomes a std::string.
    return IsDiskFull(systemError) ? "OUT_OF_DISK_SPACE" : otherDetail;
}

std::string DescribeContentError(const std::string& name, const std::string& error) {
    constexpr int MEMORY_STEP = 50;
    return TextFormat::Format("error={0}, cores={1}, memory={2}, stackTrace={3}", name,
                              engine::Device::ProcessorCount(),
                              engine::Device::SystemMemoryMegabytes() / MEMORY_STEP * MEMORY_STEP, error);
}

void ContentFailure::Report(int32_t systemError, const std::string& error) const {
    const std::string name = NameContentError(systemError, otherDetail);
    ShowRetryPopup(title, IsDiskFull(systemError) ? diskFullBody : otherBody, Main::pid(), [] { Main::SoftReset(); });
    GlobalVars::inPersistenceError = true;
    DBG::Log(DescribeContentError(name, error), DBG::ERROR);
    // Gets the short name alone; the full error text goes to the log.
    Analytics::ErrorEvent(eventType, source, name);
}

}  // namespace game
