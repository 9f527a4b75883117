#pragma once

#include <cstdint>
#include <istream>
#include <optional>
#include <ostream>
#include <string>
#include <string_view>

// Gzip for what goes over the wire, LZMA for files. Unpacking stops at 1 GB, or at the given size. What fails is
// logged.
namespace game::Util {

std::string CompressGZIP(std::string_view bytes);
std::optional<std::string> DecompressGZIP(std::string_view bytes, size_t mostBytes = 1u << 30);
// The CRC-32 as eight hexadecimal digits. It shows damage, not forgery.
std::string Checksum(std::string_view bytes);

// The ".lzma" layout: five bytes of properties, eight of size (unknown: the data has an end marker), the data.
inline constexpr uint32_t LZMA_FILE_DICTIONARY = 262144;
bool CompressLZMA(std::istream& input, std::ostream& output, uint32_t dictionarySize = LZMA_FILE_DICTIONARY);
// With shouldSleep, other threads get their turn now and then.
bool DecompressLZMA(std::istream& input, std::ostream& output, bool shouldSleep = false);

// Returns the length of outFile, -1 on failure.
int64_t CompressFileLZMA(const std::string& inFile, const std::string& outFile);
bool DecompressFileLZMA(const std::string& inFile, const std::string& outFile);

}  // namespace game::Util
