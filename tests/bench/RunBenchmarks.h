/*
 * Keeps info lines from the console while benchmarks run and takes them through the library's
 * three steps: reading the arguments, running what was registered, shutting down.
 */
#pragma once

#include <benchmark/benchmark.h>

#include <cstdio>
#include <string>

#include "core/log/DBG.h"

// Between the results stands only what went wrong.
inline void HideInfoLines() {
    game::DBG::SetConsole([](game::DBG::LogSeverity severity, const std::string& text) {
        if (severity != game::DBG::INFO) std::fprintf(stderr, "%s\n", text.c_str());
    });
}

inline void RunBenchmarks(int count, char** arguments) {
    HideInfoLines();
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
