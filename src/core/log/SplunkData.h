#pragma once

#include <chrono>
#include <string>
#include <utility>
#include <vector>

namespace game {

// One report to the remote log collector.
struct SplunkData {
    std::chrono::system_clock::time_point timestamp;
    std::string log;
};

// Fields that a report carries beside its standard ones.
using SplunkFields = std::vector<std::pair<std::string, std::string>>;

}  // namespace game
