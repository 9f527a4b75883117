#pragma once

#include <string>

// Small settings that outlive the program, by name. Main thread only.
namespace engine::Preferences {

// Uses the file "preferences" of the data folder unless told otherwise.
void Open(const std::string& path);

std::string GetText(const std::string& key, const std::string& missing = {});
void SetText(const std::string& key, const std::string& value);

// Writes what changed. The frame loop does it when the game is paused and when it ends.
bool Save();

}  // namespace engine::Preferences
