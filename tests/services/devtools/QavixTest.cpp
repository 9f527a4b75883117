#include "services/devtools/Qavix.h"

#include <gtest/gtest.h>

#include "core/log/Errors.h"

namespace game {
namespace {

using Bytes = std::vector<uint8_t>;

TEST(QavixMemoryStreamTest, GrowsAndForgetsWhatWasCutOff) {
    QavixMemoryStream stream;
    const Bytes ten(10, 7), many(290, 8);
    stream.Write(ten.data(), 10);
    EXPECT_EQ(stream.Capacity(), 256);
    stream.Write(many.data(), 290);
    EXPECT_EQ(stream.Capacity(), 512);
    EXPECT_EQ(stream.Length(), 300);

    stream.SetLength(0);
    stream.Write(ten.data(), 4);
    stream.SetLength(6);
    EXPECT_EQ(stream.ToArray(), (Bytes{7, 7, 7, 7, 0, 0}));
}

TEST(QavixMemoryStreamTest, ReadsFromWhereItWasSetTo) {
    QavixMemoryStream stream(Bytes{1, 2, 3});
    EXPECT_EQ(stream.Seek(-1, QavixMemoryStream::SeekOrigin::End), 2);
    EXPECT_EQ(stream.ReadByte(), 3);
    EXPECT_EQ(stream.ReadByte(), -1);
    stream.Seek(100, QavixMemoryStream::SeekOrigin::Begin);
    EXPECT_EQ(stream.ReadByte(), -1);
    EXPECT_THROW(stream.Seek(-1, QavixMemoryStream::SeekOrigin::Begin), InvalidOperationError);
    EXPECT_THROW(stream.SetLength(4), NotSupportedError) << "it lies over given bytes";
    EXPECT_THROW(QavixMemoryStream(Bytes{1}, false).WriteByte(1), NotSupportedError);
}

TEST(QavixTest, TestCasesAreReadAsTheyWereWritten) {
    TestCaseListSpec list;
    list.TestCases.push_back({.id = 5'000'000'000, .name = "raid", .tags = {"a", "b"}, .params = {{.fieldId = 3}}});
    const std::string text = list.ToJsonString();
    const auto read = TestCaseListSpec::FromJson(text);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ToJsonString(), text);
    EXPECT_EQ(read->TestCases[0].params[0].fieldRequired, "true");
    EXPECT_FALSE(TestCaseListSpec::FromJson(R"({"TestCases":[7]})"));
}

}  // namespace
}  // namespace game
