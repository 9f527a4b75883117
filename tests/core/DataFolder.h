/*
 * Gives each test an empty directory as the device's data folder and removes it afterwards, so
 * that no saved file reaches another test. Log output goes to m_lines instead of the console,
 * where CountLines searches it. Derived fixtures can use m_folder in their constructors, since
 * this one runs first.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Device.h"

namespace game {

// A fresh data folder for each test, and the lines that the test logs.
class DataFolder : public testing::Test {
  protected:
    DataFolder() {
        // mkdtemp replaces the six X in place, so the name must be a writable array.
        char name[] = "/tmp/citygame-test-XXXXXX";
        m_folder = ::mkdtemp(name);
        engine::Device::SetDataFolder(m_folder);
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& line) { m_lines.push_back(line); });
        // All categories get the same settings, so what a test finds doesn't depend on a line's
        // category.
        for (int c = 0; c < static_cast<int>(DBG::NumCategories); ++c) {
            DBG::AddLogSetting(static_cast<DBG::Category>(c), {false, true}, {false, true}, {false, true});
        }
    }
    ~DataFolder() override {
        // Profile and log file are closed before their folder is deleted.
        IOUtil::CloseLocalProfile();
        IOUtil::CloseLogFile();
        DBG::Reset();
        std::filesystem::remove_all(m_folder);
    }
    // Counts lines, not occurrences: a line that contains the part twice counts once.
    int CountLines(std::string_view part) const {
        int count = 0;
        for (const auto& line : m_lines) count += line.find(part) != std::string::npos;
        return count;
    }

    std::string m_folder;
    std::vector<std::string> m_lines;
};

}  // namespace game
