/*
 * Compares a table of untyped keys and values with std::unordered_map under heavy collisions, then
 * checks its errors, enumerators and copies. A synchronized wrapper shares the table it was made
 * from, while a clone stands on its own. Keys are unordered, so the final comparison ignores their
 * order.
 */
#include "core/collections/SmallerHashtable.h"

#include <gmock/gmock.h>

#include <random>
#include <unordered_map>

#include "core/log/Errors.h"

namespace game {
namespace {

TEST(SmallerHashtable, KeepsKeysFindableOverRandomWork) {
    // Few hashes, so that most keys stand in each other's way.
    SmallerHashtable table(0, 1.0f, [](const Object& key) { return static_cast<uint32_t>(*key.As<int>() % 7); });
    std::unordered_map<int, int> expected;
    std::mt19937 random(3);
    for (int i = 0; i < 20000; ++i) {
        const int key = static_cast<int>(random() % 100);
        if (random() % 2)
            table.Set(Object(key), Object(i)), expected[key] = i;
        else
            table.Remove(Object(key)), expected.erase(key);
        const int probe = static_cast<int>(random() % 100);
        const Object found = table.Get(Object(probe));
        // The values stored here are never empty, so an empty result means that the key is absent.
        ASSERT_EQ(static_cast<bool>(found), expected.contains(probe));
        if (found) ASSERT_EQ(*found.As<int>(), expected[probe]);
    }
    EXPECT_EQ(table.Count(), static_cast<int>(expected.size()));
}

TEST(SmallerHashtable, FailsWithItsReasonsAndCopies) {
    SmallerHashtable table;
    table.Add(Object("a"), Object(1));
    try {
        table.Add(Object("a"), Object(2));
        ADD_FAILURE();
    } catch (const ArgumentError& error) {
        EXPECT_STREQ(error.what(), "Key duplication when adding: a");
    }
    EXPECT_THROW(table.Get(Object()), ArgumentNullError);
    EXPECT_THROW(SmallerHashtable(1, 0.05f), ArgumentOutOfRangeError);
    auto entries = table.GetEnumerator();
    EXPECT_TRUE(entries.MoveNext());
    EXPECT_EQ(entries.Key(), Object("a"));

    const auto synchronized = SmallerHashtable::Synchronized(table);
    // The wrapper writes into table itself, which ends the walk begun above. An empty value is
    // legal, so ContainsKey is what tells it from an absent key.
    synchronized->Set(Object(2.5), Object());
    EXPECT_THROW(entries.MoveNext(), InvalidOperationError);
    EXPECT_TRUE(table.ContainsKey(Object(2.5)));
    EXPECT_TRUE(table.ContainsValue(Object()));
    const auto clone = synchronized->Clone();
    clone->Remove(Object("a"));
    EXPECT_EQ(table.Count(), 2);

    SmallerHashtable::Snapshot info;
    table.GetObjectData(info);
    const SmallerHashtable restored(info);
    EXPECT_EQ(restored.Get(Object("a")), Object(1));
    std::vector<Object> keys(2);
    restored.Keys().CopyTo(keys, 0);
    EXPECT_THAT(keys, testing::UnorderedElementsAre(Object("a"), Object(2.5)));
    // Two keys do not fit into two places from index 1 on.
    EXPECT_THROW(restored.Keys().CopyTo(keys, 1), ArgumentError);
}

}  // namespace
}  // namespace game
