#pragma once

#include <atomic>
#include <cstddef>
#include <cstdlib>
#include <new>

// Counts a program's heap allocations. Include it in only one of the program's sources, because it replaces the
// operators.
inline std::atomic<size_t> allocationCount{0};

void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++allocationCount;
    return std::malloc(size ? size : 1);
}
void* operator new(size_t size) {
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
