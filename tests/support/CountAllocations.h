#pragma once

#include <atomic>
#include <cstddef>
#include <cstdlib>
#include <new>

// Counts what a program takes from the heap. To be included by one source of it only: it replaces the operators.
#include <execinfo.h>
#include <unistd.h>
inline bool traceAllocations = false;
inline std::atomic<size_t> allocationCount{0};

void* operator new(size_t size) {
    ++allocationCount;
    if (traceAllocations) { traceAllocations = false; void* f[24]; int n = backtrace(f, 24); backtrace_symbols_fd(f, n, 2); write(2, "--\n", 3); traceAllocations = true; }
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
