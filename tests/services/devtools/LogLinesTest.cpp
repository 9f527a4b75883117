#include "services/devtools/LogLines.h"

#include <gtest/gtest.h>

namespace game {
namespace {

std::string Parsed(std::string_view line) {
    std::string text;
    for (const auto& [key, value] : SplunkKeyValueDataParser::Parse(line)) text += key + ":" + value + " ";
    return text;
}

TEST(LogLinesTest, ReadsPairs) {
    EXPECT_EQ(Parsed(R"(a="1" b="x y" a="3")"), "a:3 b:xy ");
    EXPECT_EQ(Parsed(R"(a=xy" b="lost)"), "a:y ");
    EXPECT_EQ(Parsed("nothing"), "");
}

TEST(LogLinesTest, ASampleIsReadAsItWasWritten) {
    const PrintProfileSample sample("InitAssets", 7, 1000.5, 1002.25);
    const auto read = PrintProfileSample::ParseLogOutput("log: " + sample.GetLogOutput());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->name, "InitAssets");
    EXPECT_EQ(read->id, 7);
    EXPECT_EQ(read->Duration(), 1.75);
    EXPECT_FALSE(PrintProfileSample::ParseLogOutput(PrintProfileSample("a|b", 1, 0, 1).GetLogOutput()));
    EXPECT_FALSE(PrintProfileSample::ParseLogOutput(PrintProfileSample::GetLogHeader()));
}

}  // namespace
}  // namespace game
