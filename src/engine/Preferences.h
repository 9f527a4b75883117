#pragma once

#include <cstdint>
#include <string>

// Small settings that outlive the program, by name. Main thread only.
namespace engine::Preferences {

// Uses the file "preferences" of the data folder unless told otherwise.
void Open(const std::string& path);

bool Has(const std::string& key);
std::string GetText(const std::string& key, const std::string& missing = {});
int32_t GetInt(const std::string& key, int32_t missing = 0);
float GetFloat(const std::string& key, float missing = 0);
void SetText(const std::string& key, const std::string& value);
void SetInt(const std::string& key, int32_t value);
void SetFloat(const std::string& key, float value);
void Delete(const std::string& key);
void DeleteAll();

// Writes what changed. The frame loop does it when the game is paused and when it ends.
bool Save();

}  // namespace engine::Preferences
