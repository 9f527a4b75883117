#include "build/Parallel.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

namespace databuilder {

void InParallel(size_t count, const std::function<void(size_t)>& job) {
    std::atomic<size_t> next = 0;
    const auto work = [&] {
        for (size_t i = next++; i < count; i = next++) job(i);
    };
    std::vector<std::jthread> threads;
    const size_t processors = std::max(1u, std::thread::hardware_concurrency());
    for (size_t i = 1; i < std::min(count, processors); i++) threads.emplace_back(work);
    work();
}

}  // namespace databuilder
