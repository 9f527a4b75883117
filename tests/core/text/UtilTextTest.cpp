/*
 * Checks the filters for words and emojis in what players write, first with a small list made up
 * here and then with the lists of the game. The Mask and Filter functions return a changed text,
 * while the Check functions return true for a text that may pass.
 */
#include <gtest/gtest.h>

#include "core/text/UtilTextFilters.h"
#include "engine/Assets.h"

namespace game {
namespace {

TEST(TextFilters, MasksWordsInsideOfTexts) {
    // The list mixes both line endings, an empty line, blanks around a word and a capital outside
    // ASCII.
    const char* list = "darn\r\n\n  heck \n*\nÄrger\n";
    EXPECT_EQ(Util::MaskWords("DARN it, darned heck!", list), "**** it, ****ed ****!");
    // One star stands for a character, not a byte: "ärger" has six bytes and becomes five stars.
    EXPECT_EQ(Util::MaskWords("so ein ärger 😀", list), "so ein ***** 😀");
    EXPECT_EQ(Util::MaskWords("clean **", list), "clean **");
    EXPECT_TRUE(Util::ContainsWord("OH HECK", list));
    EXPECT_FALSE(Util::ContainsWord("fine", list)) << "an empty line is no word";
}

TEST(TextFilters, TheGamesOwnLists) {
    // The lists are read as assets, so a root is needed first; it is removed again so that later
    // tests don't find it.
    engine::Assets::AddRoot(SOURCE_DIR "/data");
    EXPECT_EQ(Util::ProfanityFilter("What BULLSHIT, moderator", false), "What ********, moderator");
    EXPECT_TRUE(Util::ProfanityCheck("Moderator of Essex", false));
    // With true the check is stricter: "Moderator" passes without it and is refused here.
    EXPECT_FALSE(Util::ProfanityCheck("Moderator of Essex", true));
    EXPECT_FALSE(Util::ProfanityCheck("Nice 😀", true));
    engine::Assets::RemoveRoots();
}

TEST(TextFilters, Emojis) {
    EXPECT_EQ(Util::EmojiFilter("a😀b"), "a*b");
    EXPECT_EQ(Util::EmojiFilter("äß€中"), "äß€中");
    // Half an emoji, two of its four bytes, becomes a single star instead of broken UTF-8.
    EXPECT_EQ(Util::EmojiFilter("cut \xF0\x9F"), "cut *");
    EXPECT_TRUE(Util::EmojiCheck("äß€中"));
    EXPECT_FALSE(Util::EmojiCheck("a😀"));
    // A refused character comes back as 0, whether it arrives as half of a surrogate pair or as a
    // whole code point.
    EXPECT_EQ(Util::FilterOutUnsupportedEmojis("", 0, 0xD83D), 0u);
    EXPECT_EQ(Util::FilterOutUnsupportedEmojis("", 0, 0x1F600), 0u);
    EXPECT_EQ(Util::FilterOutUnsupportedEmojis("", 0, 0x4E2D), 0x4E2Du);
}

}  // namespace
}  // namespace game
