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
// The same for a secret: only the file's owner may read it.
bool WriteSecretFile(const std::string& path, std::string_view content);
void HideFromOthers(const std::string& path);  // a file, or a folder with all that it holds

// False for names that are absolute, lead upwards, or hold a NUL.
bool IsRelativeName(std::string_view name);
void ReportRefusedName(std::string_view name);

// Returns the path of a relative name below a folder, whether it exists or not. A name that leads out of the folder,
// also through a link, is reported and gives an empty path.
std::string ResolveBelow(const std::string& folder, std::string_view name);

// One record of a small text file: fields between tabs, with line breaks and tabs escaped.
std::string JoinFields(const std::vector<std::string>& fields);
std::vector<std::string> SplitFields(std::string_view line);

// Renames a file that can't be understood, so that nothing overwrites what may still be rescued.
void KeepFileAside(const std::string& path);

}  // namespace engine
