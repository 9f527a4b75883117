#pragma once

#include <cstdint>
#include <istream>
#include <optional>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
struct Picture;
}
namespace game {
class JsonValue;
}

// Whole files and streams: saved worlds, digests, compressed files, byte counts.
namespace game::Util {

// Where saveToFile puts a file when it is given no folder. loadFromFile finds it there, as if it were built in.
inline constexpr std::string_view RESOURCES_PATH = "Assets/Resources/";

// A text that is built into the game, otherwise a saved one. When there is none, it is missing on a mobile device and
// empty elsewhere.
std::optional<std::string> loadFromFile(std::string_view fileName, std::string_view path);
// The folder lies in the data folder.
bool saveToFile(std::string_view data, std::string_view fileName, std::string_view path);
std::string EnsureSubdirFormat(std::string_view subdir);

// A digest that shows whether a saved file was edited by accident. It keeps no secret and is no signature.
void GetHashForFile(std::string_view fileData, std::string& hash, int32_t& seedhash);
bool CheckHashForFile(std::string_view fileData, std::string_view hash, int32_t seed);
// The map of a battle carries such digests of its "entities" and its "player".
void AddMapDigests(JsonValue& map);
bool CheckMapDigests(const JsonValue& map);

// 40 upper-case hexadecimal digits; empty when the file can't be read.
std::string CalculateFileSHA1(const std::string& path);
std::string CalculateStringSHA1(std::string_view value);

std::istringstream GenerateStreamFromString(std::string_view s);
std::vector<uint8_t> ReadAllBytesFromStream(std::istream& stream);

std::string FormatBytes(int64_t numBytes);

// Whether the pixels can be read.
bool IsTextureReadable(const engine::Picture& texture);

}  // namespace game::Util
