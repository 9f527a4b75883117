#include "build/Parallel.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

namespace databuilder {

// Each thread holds the pictures of a texture, which takes up to 50 MB.
constexpr size_t MOST_THREADS = 16;

void InParallel(size_t count, const std::function<void(size_t)>& job) {
    std::atomic<size_t> next = 0;
    const auto work = [&] {
        for (size_t i = next++; i < count; i = next++) job(i);
    };
    std::vector<std::jthread> threads;
    const size_t processors = std::clamp<size_t>(std::thread::hardware_concurrency(), 1, MOST_THREADS);
    for (size_t i = 1; i < std::min(count, processors); i++) threads.emplace_back(work);
    work();
}

}  // namespace databuilder
