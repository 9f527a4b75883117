/*
 * Tests a dictionary that reads its keys from config nodes at once but builds a value when it is
 * first asked for, then shares it from a cache. The two lambdas supply key and value, and the flag
 * and counter they use show when building happens.
 */
#include "config/bxml/DeferredConfigDictionary.h"

#include <gmock/gmock.h>

#include "config/bxml/BXmlDocument.h"
#include "config/bxml/UtilBXml.h"

namespace game {
namespace {

TEST(DeferredConfigDictionaryTest, BuildsEachValueWhenItIsFirstAskedFor) {
    const BXmlDocument document;
    for (const char* name : {"soldier", "archer", "soldier"}) {
        const BXmlNode troop = document.Root().AppendChild("troop");
        troop.AppendAttribute("name", name);
        // The count includes the node just added, so the places are 3, 4 and 5 and tell the two
        // soldiers apart.
        troop.AppendAttribute("place", std::to_string(document.NodeCount()));
    }
    int built = 0;
    bool fails = true;
    DeferredConfigDictionary<TagEnum, std::string> troops(
        document.Root().FindChildren("troop"), [](auto& node) { return Util::BXmlTagEnumNoEdit(node, "name"); },
        [&](auto& node) {
            if (fails) throw InvalidOperationError("broken");
            ++built;
            return std::make_shared<std::string>(Util::BXmlString(node, "place", ""));
        });

    EXPECT_EQ(troops.Count(), 2);
    EXPECT_TRUE(troops.ContainsKey(TagEnum::soldier));
    // A failed build leaves nothing in the cache, so the next request tries again.
    EXPECT_THROW(troops.At(TagEnum::soldier), InvalidOperationError);
    EXPECT_EQ(troops.CachedCount(), 0);

    fails = false;
    const auto soldier = troops.At(TagEnum::soldier);
    EXPECT_EQ(*soldier, "5");  // the later of the two
    EXPECT_EQ(troops.At(TagEnum::soldier), soldier);
    EXPECT_EQ(built, 1);
    EXPECT_EQ(troops.CachedCount(), 1);

    // Clearing drops the values but keeps the keys, so the value is built a second time.
    troops.ClearCache();
    EXPECT_EQ(troops.Count(), 2);
    EXPECT_EQ(*troops.TryGetValue(TagEnum::soldier), *soldier);
    EXPECT_EQ(built, 2);

    EXPECT_EQ(troops.TryGetValue(TagEnum::spy), nullptr);
    EXPECT_THROW(troops.At(TagEnum::spy), KeyNotFoundError);
}

}  // namespace
}  // namespace game
