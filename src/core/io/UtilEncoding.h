#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace game {
class JsonValue;
}

// How texts that players type travel in server records, and how a build keeps texts that shouldn't be read at a glance.
namespace game::Util {

std::vector<uint8_t> String2Bytes(std::string_view text);  // UTF-16 units, low byte first

// Player-text Base64: standard Base64 of the UTF-8 bytes with "-" in place of "+".
std::string Base64Encode(std::string_view text);
// A text that isn't Base64 comes back as it is.
std::string Base64Decode(std::string_view text);
bool IsBase64String(std::string_view text);  // by length and characters only

// Servers send such a text as a field ("name") and as Base64 under the name followed by "64" ("name64"). Gives the
// text as it was typed, from the Base64 field when that holds something.
std::string RetrieveUserGeneratedData(const JsonValue& map, std::string_view base64Key, std::string_view normalKey);
// The same for an alliance's texts: their Base64 field isn't unescaped, so a typed backslash stays.
std::string RetrieveAllianceText(const JsonValue& map, std::string_view base64Key, std::string_view normalKey);

// Escapes every quote, slash and backslash, flattens control characters to blanks, and writes what isn't ASCII, "%" and
// "&" as "\u" escapes. A typed backslash, "u" and four hexadecimal digits come back as the character they name.
std::string TotallyEscape(std::string_view text);
std::string TotallyUnEscape(std::string_view text);
std::string EscapeStringValue(std::string_view text);
std::string UnEscapeStringValue(std::string_view text);
std::string UnicodeEscape(std::string_view text);
std::string UnicodeUnEscape(std::string_view text);
std::string ReplaceDoubleWithSingleQuotes(std::string_view text);

// Scrambled texts: no secret, only unreadable at a glance. Three keys exist, each shared by a decoder and its encoder.
std::string DecodeString(std::span<const uint8_t> bytes);
std::string DecodeString2(std::span<const uint8_t> bytes);
std::vector<uint8_t> DecodeByteArray(std::span<const uint8_t> bytes);
// For developers: these write the scrambled form to the console.
void EncodeString(std::string_view text);
void EncodeString2(std::string_view text);
void EncodeString3(std::string_view text);
void EncodeByteArray(std::span<const uint8_t> bytes);

}  // namespace game::Util
