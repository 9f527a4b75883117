#pragma once

#include <cstdio>

#include "core/log/DBG.h"

// Between the results stands only what went wrong.
inline void HideInfoLines() {
    game::DBG::SetConsole([](game::DBG::LogSeverity severity, const std::string& text) {
        if (severity != game::DBG::INFO) std::fprintf(stderr, "%s\n", text.c_str());
    });
}
