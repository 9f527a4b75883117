/*
 * Lays out text with LayoutText and checks the resulting lines, glyph positions and sizes, then
 * draws such blocks offscreen and counts pixels. A TextBlock keeps all glyphs in one list, and
 * each line names its part of it by a first index and a count. Most tests compare one layout with
 * another instead of with fixed widths, so they hold for whichever font is loaded. Only the
 * drawing test needs a running Renderer.
 */
#include "engine/text/Font.h"

#include <gtest/gtest.h>

#include "support/Reports.h"

namespace engine {
namespace {

// Turns one line of glyphs back into text, in the order in which they are placed. Codes from 128
// up appear as numbers in braces, so alef becomes {1488} and a failed comparison stays readable.
std::string Shown(const TextBlock& block, size_t line = 0) {
    std::string shown;
    for (uint32_t i = 0; i < block.lines.at(line).count; ++i) {
        const char32_t code = block.glyphs[block.lines[line].first + i].code;
        shown += code < 128 ? std::string(1, static_cast<char>(code)) : "{" + std::to_string(code) + "}";
    }
    return shown;
}

TEST(Font, WidthGrowsWithTheSizeAndKerningCounts) {
    const TextBlock small = LayoutText("AVATAR 1,234", {.size = 10});
    const TextBlock large = LayoutText("AVATAR 1,234", {.size = 80});
    EXPECT_NEAR(small.size.x * 8, large.size.x, 0.01f);
    EXPECT_LT(LayoutText("AV", {}).size.x, LayoutText("A", {}).size.x + LayoutText("V", {}).size.x);
    EXPECT_GT(LayoutText("Gold", {.bold = true}).size.x, LayoutText("Gold", {}).size.x);
}

TEST(Font, BreaksLinesAtWordsAndSplitsOnlyWhatIsTooLong) {
    // Exactly the width of three words. The blank after "brown" still belongs to the first line
    // but does not count towards its width, otherwise the line would have to break earlier.
    const float width = LayoutText("the quick brown", {}).size.x;
    const TextBlock block = LayoutText("the quick brown fox jumps\nover", {.maxWidth = width});
    ASSERT_EQ(block.lines.size(), 3u);
    EXPECT_EQ(Shown(block, 0), "the quick brown ");
    EXPECT_EQ(Shown(block, 2), "over");
    EXPECT_NEAR(block.size.x, width, 0.01f);
    EXPECT_NEAR(block.size.y, 3 * LineHeight(20), 0.01f);

    const TextBlock split = LayoutText("Donaudampfschiff", {.maxWidth = 40});
    EXPECT_GT(split.lines.size(), 2u);
    EXPECT_LE(split.size.x, 40.01f);
    // This text has no blanks and may break between its characters. A width of 1 is less than any
    // of them needs, yet each still gets a line, which makes six.
    EXPECT_EQ(LayoutText("日本語の文章", {.maxWidth = 1}).lines.size(), 6u);
    EXPECT_EQ(LayoutText("", {}).lines.size(), 1u);
    EXPECT_EQ(LayoutText("a\n", {}).lines.size(), 2u);
}

TEST(Font, PicturesStayOnTheLineOfTheirNumber) {
    // U+FFFC holds the place of a picture in the text, and this function tells the layout how wide
    // the picture is.
    const InlineWidth width = [](uint32_t) { return 10.0f; };
    for (const std::string text : {"5,000\uFFFC 2,500\uFFFC", "\uFFFC5,000 \uFFFC2,500", "5,000\uFFFC? 2,500\uFFFC?",
                                   "(\uFFFC5,000) (\uFFFC2,500)"}) {
        const size_t blank = text.find(' ');
        const float room = LayoutText(text.substr(0, blank), {}, width).size.x;
        const float rest = LayoutText(text.substr(blank), {}, width).size.x;
        // Room for nothing else, for a picture, for some digits, for all but the end.
        for (const float more : {1.0f, 12.0f, 25.0f, rest - 1}) {
            const TextBlock block = LayoutText(text, {.maxWidth = room + more}, width);
            ASSERT_EQ(block.lines.size(), 2u) << text;
            // The expected line is laid out without a limit and ends with the blank. A break
            // between a number and its picture, or before a bracket or question mark, would give
            // another line.
            EXPECT_EQ(Shown(block, 0), Shown(LayoutText(text.substr(0, blank + 1), {}, width)));
        }
    }
}

TEST(Font, RightToLeftTextStandsInTheOrderItIsRead) {
    // Hebrew alef, bet, then a number and brackets that turn round.
    const TextBlock block = LayoutText("a (\u05d0\u05d1) 12", {});
    // The text begins with a Latin letter and so runs left to right. Only the two Hebrew letters
    // change places: bet, 1489, is placed before alef, 1488.
    EXPECT_EQ(Shown(block), "a ({1489}{1488}) 12");
    // Lam and alef join into one sign.
    const TextBlock arabic = LayoutText("\u0644\u0627", {});
    // The list still has one glyph for each of the two characters, and one of them carries the
    // joined sign.
    EXPECT_EQ(arabic.glyphs.size(), 2u);
    EXPECT_NE(Shown(arabic).find("{65275}"), std::string::npos);
}

TEST(Font, KeepsRoomForPicturesAndSurvivesBrokenText) {
    const InlineWidth width = [](uint32_t source) { return source == 1 ? 30.0f : 0.0f; };
    const TextBlock block = LayoutText(
        "a\uFFFC"
        "b",
        {}, width);
    ASSERT_EQ(block.glyphs.size(), 3u);
    EXPECT_NEAR(block.glyphs[2].position.x - block.glyphs[1].position.x, 30, 0.01f);
    // The byte ff can never begin a character and c3 lacks the byte that should follow. Each
    // becomes a glyph of its own, so with the x there are three.
    EXPECT_EQ(LayoutText("x\xff\xc3", {}).glyphs.size(), 3u);
}

TEST(Font, DrawsAtEveryScaleWithOutlineAndShadow) {
    ASSERT_TRUE(Renderer::Start({.mode = RenderMode::Offscreen, .width = 640, .height = 360}));
    const auto draw = [] {
        Renderer::Clear({0.24f, 0.42f, 0.36f, 1});
        float y = 355;
        for (const float size : {11.0f, 14.0f, 17.5f, 24.0f, 36.0f, 70.0f}) {
            const TextBlock block = LayoutText("Hamburg 1,250 AVAST 日 \u05e9\u05dc\u05d5\u05dd", {.size = size});
            DrawText(block, {8, y}, {.outline = size / 12, .shadowColor = {0, 0, 0, 0.5f}, .shadow = {0, -size / 10}});
            y -= block.size.y + 4;
        }
        Renderer::Present();
    };
    // The first round makes the glyphs, the second finds them ready. The batches are counted for
    // the second.
    draw();
    draw();
    EXPECT_EQ(Renderer::Stats().batches, 1);  // once the glyphs are made, all text is one batch
    const Picture picture = Renderer::ReadPixels();
    if (const char* path = std::getenv("TEXT_PICTURE")) picture.SavePng(path);
    int white = 0, black = 0;
    for (size_t i = 0; i < picture.pixels.size(); i += 4) {
        // One channel is enough: the background's red is about 61 of 255, so it counts neither as
        // the white of the letters nor as the black of their outlines.
        white += picture.pixels[i] > 250;
        black += picture.pixels[i] < 5;
    }
    EXPECT_GT(white, 2000);
    EXPECT_GT(black, 2000);
    Renderer::Stop();
}

TEST(Font, MissingFontFileLeavesTextMeasurable) {
    tests::Reports reports;
    SetFontFiles({.regular = "/no/such.ttf", .bold = "/no/such-bold.ttf"});
    EXPECT_GT(LayoutText("text", {}).size.x, 0);
    EXPECT_EQ(reports.Count(Severity::Error), 2);
    // The font files are shared by all tests, so the wrong paths must not stay set.
    SetFontFiles({});
}

}  // namespace
}  // namespace engine
