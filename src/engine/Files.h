#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Reading and writing whole files. Failures are reported with the file's name; errno tells the
// kind.
namespace engine {

bool ReadFile(const std::string& path, std::vector<uint8_t>& bytes);
bool ReadFile(const std::string& path, std::string& text);

// Writes a new file beside the old one, flushes it and puts it in the old one's place: a crash leaves either the old
// content or the new, never half of it. Missing folders are made.
bool WriteFileAtomically(const std::string& path, std::string_view content);

}  // namespace engine
