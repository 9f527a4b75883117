#pragma once

#include <exception>
#include <string_view>

#include "engine/Report.h"

namespace game {

// Runs a callback in a loop that must go on: an error ends that callback alone and is reported once.
template <class Function>
void RunGuarded(std::string_view place, const Function& function) {
    try {
        if (function) function();
    } catch (const std::exception& error) {
        engine::ReportException(place, error.what());
    } catch (...) {
        engine::ReportException(place, "unknown error");
    }
}

}  // namespace game
