#pragma once

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "core/log/DBG.h"
#include "engine/Device.h"
#include "engine/Report.h"

// The data folder of this run, deleted at its end. What the readers say about damaged files goes nowhere.
inline const std::string& ScratchFolder() {
    static const std::string s_folder = [] {
        char name[] = "/dev/shm/citygame-fuzz-XXXXXX";  // saves are flushed, which takes long on a disk
        const std::string folder = ::mkdtemp(name);
        std::atexit([] { std::filesystem::remove_all(engine::Device::DataFolder()); });
        engine::Device::SetDataFolder(folder);
        game::DBG::SetConsole([](game::DBG::LogSeverity, const std::string&) {});
        engine::SetReportSink([](engine::Severity, const std::string&) {});
        return folder;
    }();
    return s_folder;
}
