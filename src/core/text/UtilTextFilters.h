#pragma once

#include <string>
#include <string_view>

// Checks and filters for text that players type. Lengths count UTF-16 units, as everywhere in the game; an emoji
// is a character that takes two.
namespace game::Util {

// Each listed word becomes as many "*" as it is long, inside of other words too and whatever its case.
std::string ProfanityFilter(std::string_view text, bool isName);
bool ProfanityCheck(std::string_view text, bool isName);  // false with a listed word or an emoji

bool EmojiCheck(std::string_view text);          // false with an emoji
std::string EmojiFilter(std::string_view text);  // each emoji becomes one "*"

std::string Capitalized(std::string_view text);  // its first letter, of whichever alphabet

// For text fields: the typed character, or 0 to refuse it.
char32_t FilterOutUnsupportedEmojis(std::string_view text, int charIndex, char32_t addedChar);

// The two filters with a list of one's own, one word a line.
std::string MaskWords(std::string_view text, std::string_view wordList);
bool ContainsWord(std::string_view text, std::string_view wordList);

// Removes the characters that draw nothing, such as zero-width spaces and direction marks.
std::string RemoveInvisibleCharacters(std::string_view text);

}  // namespace game::Util
