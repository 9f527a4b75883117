#include <gtest/gtest.h>

#include "services/devtools/MessageListContainer.h"
#include "services/platform/DeepLinkHandler.h"

namespace game {
namespace {

std::string Parameters(std::string_view url) {
    std::string text;
    for (const auto& [key, value] : DeepLinkHandler::GetParams(url)) text += key + ":" + value + " ";
    return text;
}

TEST(DeepLinkTest, ReadsTheLastPartOfThePath) {
    EXPECT_EQ(Parameters("city://open/type=war?utm_source=x"), "type:war ");
    EXPECT_EQ(Parameters("city://open/?type=war"), "");
    EXPECT_EQ(Parameters("https://a/type=promo&promoType=sale&id=abc&id=def"), "type:promo promoType:sale id:abc ");
    EXPECT_EQ(Parameters("a/type=museum&junk&promoType=x"), "type:museum ");
    EXPECT_EQ(Parameters("a/type=b=c&"), "type:b ");
    EXPECT_EQ(Parameters(""), "");
}

TEST(MessageListTest, ScrollsWithinItsLines) {
    MessageListContainer list(10);
    EXPECT_TRUE(list.GetViewableLines().empty());
    for (int i = 0; i < 25; ++i) list.AddString(std::to_string(i), "");
    const auto first = [&list] { return list.GetViewableLines().front().text; };
    EXPECT_EQ(first(), "15");
    list.ScrollDown();
    EXPECT_EQ(first(), "15");
    list.PageUp();
    EXPECT_EQ(first(), "5");
    list.PageUp();
    EXPECT_EQ(first(), "0");
    EXPECT_EQ(list.GetViewableLines().size(), 10u);
}

}  // namespace
}  // namespace game
