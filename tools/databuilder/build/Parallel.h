#pragma once
#include <functional>

namespace databuilder {

// Calls job(0) … job(count - 1) on up to 16 processors and returns when all are done.
void InParallel(size_t count, const std::function<void(size_t)>& job);

}  // namespace databuilder
