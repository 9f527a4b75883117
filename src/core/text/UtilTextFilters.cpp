/*
 * Masks or detects listed words and emojis in text, and cleans it of characters that draw nothing.
 * Word searches run on lowercase UTF-16 copies of both text and list, while the emoji functions
 * look at UTF-8 bytes directly. ProfanityFilter and ProfanityCheck load a list by the kind of text
 * and hand it to MaskWords and ContainsWord, which read it anew on each call.
 */
#include "core/text/UtilTextFilters.h"

#include <unicode/uchar.h>

#include <unicode/utf8.h>
#include <vector>

#include "core/log/DBG.h"
#include "core/text/Utf8.h"
#include "engine/Assets.h"

namespace game::Util {
namespace {

// Unit by unit, so that positions stay the same.
std::u16string LowerWithSameLength(std::u16string text) {
    // Only mappings of one unit to one unit are applied: MaskWords uses a position found in the
    // lowercase copy to write into the original.
    for (char16_t& unit : text) {
        if (U16_IS_SURROGATE(unit)) continue;
        const UChar32 lower = u_tolower(unit);
        if (lower <= 0xFFFF) unit = static_cast<char16_t>(lower);
    }
    return text;
}

// Blank lines are no words: everything would contain them.
std::vector<std::u16string> ReadWordList(std::string_view list) {
    const std::u16string all = LowerWithSameLength(ToUtf16(list));
    std::vector<std::u16string> words;
    for (size_t start = 0; start < all.size();) {
        size_t end = all.find(u'\n', start);
        if (end == std::u16string::npos) end = all.size();
        // Trimming also drops the "\r" of lines that end in "\r\n", which would otherwise keep the
        // word from matching.
        size_t first = start, last = end;
        while (first < last && u_isUWhiteSpace(all[first])) ++first;
        while (last > first && u_isUWhiteSpace(all[last - 1])) --last;
        // An empty word would also keep the search in MaskWords at the same position for ever.
        if (first < last) words.push_back(all.substr(first, last - first));
        start = end + 1;
    }
    return words;
}

std::string LoadWordList(bool isName) {
    const char* const name = isName ? "texts/CurseWordListName" : "texts/CurseWordList";
    const auto list = engine::Assets::Load<std::string>(name);
    // Without the asset the list is empty, so no word is masked or found and the text passes as it
    // is.
    if (list) return *list;
    DBG::Log("Texts are not filtered: {0} is missing", DBG::ERROR, DBG::Main, name);
    return {};
}

// A lead byte from 0xF0 on starts a four-byte sequence, a character above U+FFFF. Symbols below
// that, such as U+2764 with three bytes, don't count.
bool IsEmojiStart(char byte) {
    return static_cast<unsigned char>(byte) >= 0xF0;
}

}  // namespace

std::string MaskWords(std::string_view text, std::string_view wordList) {
    std::u16string units = ToUtf16(text);
    std::u16string lower = LowerWithSameLength(units);
    bool isMasked = false;
    for (const std::u16string& word : ReadWordList(wordList)) {
        for (size_t at = lower.find(word); at != std::u16string::npos; at = lower.find(word, at + word.size())) {
            units.replace(at, word.size(), word.size(), u'*');
            // The copy is masked too, so later words can't match letters already covered: with
            // "abc" before "bcd" in the list, "abcd" becomes "***d".
            lower.replace(at, word.size(), word.size(), u'*');
            isMasked = true;
        }
    }
    // Untouched text is returned byte for byte; masked text has been through UTF-16, where
    // malformed bytes became U+FFFD.
    return isMasked ? FromUtf16(units) : std::string(text);
}

bool ContainsWord(std::string_view text, std::string_view wordList) {
    const std::u16string lower = LowerWithSameLength(ToUtf16(text));
    for (const std::u16string& word : ReadWordList(wordList)) {
        if (lower.find(word) != std::u16string::npos) return true;
    }
    return false;
}

std::string ProfanityFilter(std::string_view text, bool isName) {
    return MaskWords(text, LoadWordList(isName));
}
bool ProfanityCheck(std::string_view text, bool isName) {
    return !ContainsWord(text, LoadWordList(isName)) && EmojiCheck(text);
}

bool EmojiCheck(std::string_view text) {
    for (const char byte : text) {
        if (IsEmojiStart(byte)) return false;
    }
    return true;
}

std::string EmojiFilter(std::string_view text) {
    std::string filtered;
    filtered.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        if (!IsEmojiStart(text[i])) {
            filtered += text[i++];
            continue;
        }
        filtered += '*';
        // Skips at most three continuation bytes and stops early at a cut-off sequence, so the
        // character after it is kept.
        const size_t end = i + 4;
        for (++i; i < text.size() && i < end && (text[i] & 0xC0) == 0x80;) ++i;
    }
    return filtered;
}

std::string Capitalized(std::string_view text) {
    std::u16string units = ToUtf16(text);
    // Looks at the first unit alone: a leading blank or digit means that nothing changes.
    if (!units.empty()) units[0] = static_cast<char16_t>(u_toupper(units[0]));
    return FromUtf16(units);
}

char32_t FilterOutUnsupportedEmojis(std::string_view, int, char32_t addedChar) {
    // Refuses a character above U+FFFF whether it arrives whole or as surrogate halves.
    const bool isSurrogate = addedChar >= 0xD800 && addedChar <= 0xDFFF;
    return isSurrogate || addedChar > 0xFFFF ? 0 : addedChar;
}

std::string RemoveInvisibleCharacters(std::string_view text) {
    std::string visible;
    for (size_t next = 0; next < text.size();) {
        const size_t start = next;
        UChar32 character = 0;
        U8_NEXT(text.data(), next, text.size(), character);
        // The property also covers joiners and variation selectors, so an emoji joined by U+200D
        // falls into its parts.
        if (!u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
            visible += text.substr(start, next - start);
    }
    return visible;
}

}  // namespace game::Util
