#pragma once

#include <cstdint>
#include <string>

namespace game {

// The game can't go on because a file couldn't be had or written. The player may only restart, and nothing is saved
// until then.
struct ContentFailure {
    const char* title;  // names of texts
    const char* diskFullBody;
    const char* otherBody;
    const char* otherDetail;  // for the log, when the disk isn't full
    const char* eventType;
    const char* source;

    void Report(int32_t systemError, const std::string& error) const;
};

bool IsDiskFull(int32_t systemError);
// "OUT_OF_DISK_SPACE", or what is given.
std::string NameContentError(int32_t systemError, const char* otherDetail);
// The name, the device and the error, as the log has them.
std::string DescribeContentError(const std::string& name, const std::string& error);

}  // namespace game
