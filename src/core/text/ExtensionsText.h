#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
class xml_document;
}

namespace game {

enum class RuntimePlatform : int32_t { Other, IPhonePlayer, Android };

namespace Extensions {

std::string ToRoman(int32_t number);  // fails below 1
// Where the character stands for the n-th time, counting from 1; -1 when it doesn't.
int32_t NthIndexOf(std::string_view text, char character, int32_t n);
std::string ReplaceFirst(std::string_view text, std::string_view search, std::string_view replacement);
// UTF-16 units, low byte first.
std::vector<uint8_t> ToBytes(std::string_view text);
std::string& Clear(std::string& builder);
std::string ToIndentedString(const pugi::xml_document& document);
// The name of the platform's folder of assets.
std::string_view ToBuildTargetString(RuntimePlatform platform);

}  // namespace Extensions
}  // namespace game
