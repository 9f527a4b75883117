/*
 * Fixes the behaviour that callers lean on in the dictionary: its slot order, its errors, and what
 * may happen to it in the middle of a walk or a destructor. Entries live in numbered slots, which
 * removal frees for later additions, and an enumerator fails once the map has changed under it.
 * Further tests reach the data through copies, restored snapshots and an untyped view, and the
 * last one compares long random work with std::unordered_map.
 */
#include "core/collections/SmallerDictionary.h"

#include <gmock/gmock.h>

#include <memory>
#include <random>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/collections/SmallerDictionaryExtensions.h"
#include "core/collections/UntypedDictionary.h"

namespace game {
namespace {

using testing::ElementsAre;

template <class Map>
auto KeysOf(const Map& map) {
    // The key type comes from an expression inside decltype, which is not evaluated, so naming the
    // first entry is fine for an empty map as well.
    std::vector<std::remove_cvref_t<decltype((*map.begin()).Key())>> keys;
    for (const auto& key : map.Keys()) keys.push_back(key);
    return keys;
}

TEST(SmallerDictionary, WalksInSlotOrderAndReusesFreedSlots) {
    SmallerDictionary<std::string, int> map;
    for (const char* name : {"A", "B", "C"}) map.Add(name, name[0]);
    EXPECT_TRUE(map.Remove("B"));
    EXPECT_FALSE(map.Remove("B"));
    EXPECT_THAT(KeysOf(map), ElementsAre("A", "C"));
    map.Add("D", 'D');
    map.Set("A", 1);
    // D took slot 1, which B had left, and setting A again kept its place.
    EXPECT_THAT(KeysOf(map), ElementsAre("A", "D", "C"));
    const auto copy = map;
    EXPECT_THAT(KeysOf(copy), ElementsAre("A", "D", "C"));
    map.Remove("A");
    map.Remove("C");
    // Slot 0 was freed before slot 2, so E goes to 2 and F to 0.
    map.Add("E", 0);
    map.Add("F", 0);
    EXPECT_THAT(KeysOf(map), ElementsAre("F", "D", "E"));  // the slot freed last is taken first
    map.Clear();
    map.Add("G", 0);
    // After Clear, filling starts again at the first slot, whatever was used before.
    EXPECT_EQ(map.SlotCount(), 1);
}

TEST(SmallerDictionary, MissingAndPresentKeysFailWithTheirNames) {
    SmallerDictionary<std::string, int> map{{"gold", 5}};
    try {
        map["food"];
        ADD_FAILURE();
    } catch (const KeyNotFoundError& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("food"));
    }
    const int generation = map.Generation();
    EXPECT_THROW(map.Add("gold", 6), ArgumentError);
    EXPECT_EQ(map["gold"], 5);
    // A refused Add leaves both the value and the generation as they were.
    EXPECT_EQ(map.Generation(), generation);
    int value = 7;
    EXPECT_FALSE(map.TryGetValue("food", value));
    // A miss overwrites the caller's 7 with the default.
    EXPECT_EQ(value, 0);
    SmallerDictionary<int*, int> pointers;
    EXPECT_THROW(pointers.ContainsKey(nullptr), ArgumentNullError);
    EXPECT_THROW((SmallerDictionary<int, int>(-1)), ArgumentOutOfRangeError);
}

TEST(SmallerDictionary, WalkOverAChangingMapFailsAndAnIndexWalkGoesOn) {
    SmallerDictionary<int, int> map{{1, 1}, {2, 2}, {3, 3}};
    // Writing through the reference does not count as a change, unlike Set and Remove.
    for (auto& [key, value] : map) value *= 10;
    EXPECT_EQ(map[3], 30);
    const auto removeFirst = [&] {
        for (auto& [key, value] : map) map.Remove(key);
    };
    EXPECT_THROW(removeFirst(), InvalidOperationError);
    // The first Remove was carried out; the failure came with the step to the next entry.
    EXPECT_EQ(map.Count(), 2);
    // Setting a key that is already present adds nothing, yet it ends the walk too.
    EXPECT_THROW(for (int key : map.Keys()) map.Set(key, 0), InvalidOperationError);
    // Removal leaves the other entries in their slots, so a walk by index may remove as it goes,
    // provided that it skips unused slots.
    for (int slot = 0; slot < map.SlotCount(); ++slot)
        if (map.IsSlotUsed(slot)) map.Remove(map.EntryAt(slot).Key());
    EXPECT_EQ(map.Count(), 0);
}

TEST(SmallerDictionary, HoldsMoveOnlyValuesAndItsOwnKind) {
    struct Node {
        // Node is still incomplete here, so declaring the map as a member must not need the size
        // of its value type.
        SmallerDictionary<std::string, Node> children;
        std::unique_ptr<int> value;
    };
    Node root;
    for (int i = 0; i < 100; ++i) {
        Node& node = root.children.GetOrAdd(std::to_string(i));
        node.value = std::make_unique<int>(i);
        // This adds to the inner map, so node stays valid; another GetOrAdd on root.children could
        // move it.
        node.children.GetOrAdd("leaf").value = std::make_unique<int>(-i);
    }
    Node moved = std::move(root);
    EXPECT_EQ(*moved.children["42"].children["leaf"].value, -42);
    EXPECT_EQ(root.children.Count(), 0);
    root.children.GetOrAdd("again");
    EXPECT_EQ(root.children.Count(), 1);
}

TEST(SmallerDictionary, ArgumentsMayReferIntoTheMap) {
    SmallerDictionary<std::string, std::string> map;
    map.Add("key 0", "a text too long to stand inside the string object itself");
    // The value refers into the map, which may grow during this very Add, so it must be copied
    // before the old storage goes. The text is too long for the string object itself, which makes
    // a late read more likely to show.
    for (int i = 1; i < 500; ++i) map.Add("key " + std::to_string(i), map["key " + std::to_string(i - 1)]);
    EXPECT_EQ(map["key 499"], map["key 0"]);
    // The key passed in is part of the entry being removed. Nothing was freed during filling, so
    // slot i holds key i.
    for (int i = 0; i < 500; ++i) EXPECT_TRUE(map.Remove(map.EntryAt(i).Key()));
    EXPECT_EQ(map.Count(), 0);
}

// A value whose destructor comes back to the map that held it.
struct ComesBack {
    SmallerDictionary<int, std::unique_ptr<ComesBack>>* map = nullptr;
    int other = 0;
    // Removing the next entry may run this destructor for that value too, so the calls nest. The
    // null values put in have nothing to destroy, which ends the chain.
    ~ComesBack() {
        map->Remove(other);
        map->Set(1000 + other, nullptr);
    }
};

TEST(SmallerDictionary, DestructorsOfValuesMayChangeTheMap) {
    SmallerDictionary<int, std::unique_ptr<ComesBack>> map;
    const auto fill = [&] {
        for (int i = 0; i < 10; ++i) {
            auto value = std::make_unique<ComesBack>();
            value->map = &map;
            value->other = i + 1;
            map.Set(i, std::move(value));
        }
    };
    fill();
    map.Remove(0);  // takes all others with it
    // Value 0 removes key 1, whose value removes key 2, and so on up to key 10, which is missing.
    // On the way back keys 1010 down to 1001 are set, which makes ten entries.
    EXPECT_EQ(map.Count(), 10);
    fill();
    map.Clear();
    for (int key : map.Keys()) EXPECT_GE(key, 1000);
    // The values left are null, so this time nothing is put back.
    map.Clear();
    EXPECT_EQ(map.Count(), 0);
}

TEST(SmallerDictionary, EntriesOfDestroyedObjectsStayRemovable) {
    struct Thing : engine::Referable {};
    SmallerDictionary<engine::Ref<Thing>, int> map;
    auto first = std::make_unique<Thing>(), second = std::make_unique<Thing>();
    const engine::Ref<Thing> refs[] = {first.get(), second.get()};
    map.Add(refs[0], 1);
    map.Add(refs[1], 2);
    // The refs stay in the map after their objects die, so hashing and comparing them must not
    // depend on a living object.
    first.reset();
    second.reset();
    EXPECT_EQ(map[refs[1]], 2);
    EXPECT_TRUE(map.Remove(refs[0]));
    EXPECT_EQ(map.Count(), 1);
    // An empty ref is a null key, unlike one whose object is gone.
    EXPECT_THROW(map.Set(engine::Ref<Thing>(), 3), ArgumentNullError);
}

TEST(SmallerDictionary, EnumeratorAndCopiesReportMisuse) {
    SmallerDictionary<int, std::string> map{{1, "a"}, {2, "b"}};
    auto enumerator = map.GetEnumerator();
    EXPECT_THROW(enumerator.CurrentKey(), InvalidOperationError);
    EXPECT_TRUE(enumerator.MoveNext());
    EXPECT_EQ(enumerator.CurrentValue(), "a");
    map.Set(2, "c");
    EXPECT_THROW(enumerator.MoveNext(), InvalidOperationError);
    // After a change the current entry can still be read; moving on and not reading is what fails.
    EXPECT_EQ(enumerator.Current().Key(), 1);
    enumerator.Dispose();
    EXPECT_THROW(enumerator.Reset(), ObjectDisposedError);
    auto empty = SmallerDictionary<int, int>();
    auto atOnce = empty.GetEnumerator();
    EXPECT_FALSE(atOnce.MoveNext());
    EXPECT_THROW(atOnce.CurrentKey(), InvalidOperationError);

    std::vector<std::string> values(3);
    map.Values().CopyTo(values, 1);
    EXPECT_THAT(values, ElementsAre("", "a", "c"));
    // Two values need two places: index 1 of 3 fits, 2 does not, 4 lies past the end, and -1 is a
    // different error.
    EXPECT_THROW(map.Values().CopyTo(values, 2), ArgumentError);
    EXPECT_THROW(map.Values().CopyTo(values, 4), ArgumentError);
    EXPECT_THROW(map.Values().CopyTo(values, -1), ArgumentOutOfRangeError);
    EXPECT_FALSE(map.RemovePair(1, "x"));
    EXPECT_TRUE(map.RemovePair(1, "a"));

    const SmallerDictionary<int, std::string> restored(map.GetObjectData());
    EXPECT_EQ(restored[2], "c");
    EXPECT_EQ(
        SmallerDictionaryExtensions::GetSmallerDictionary(SmallerDictionaryExtensions::GetRegularDictionary(map))[2],
        "c");
}

TEST(SmallerDictionary, CanBeSeenWithoutItsTypes) {
    SmallerDictionary<std::string, int> map{{"gold", 5}};
    UntypedDictionary<std::string, int> untyped(map);
    untyped.Set(Object("food"), Object(7));
    EXPECT_EQ(map["food"], 7);
    EXPECT_EQ(*untyped.Get(Object("gold")).As<int>(), 5);
    // Get treats a key of the wrong type, or an empty one, as a miss. Contains refuses the empty
    // key, and writes refuse wrong types.
    EXPECT_FALSE(untyped.Get(Object(5)));
    EXPECT_FALSE(untyped.Get(Object()));
    EXPECT_FALSE(untyped.Contains(Object(5)));
    EXPECT_THROW(untyped.Contains(Object()), ArgumentNullError);
    EXPECT_THROW(untyped.Add(Object(5), Object(5)), ArgumentError);
    EXPECT_THROW(untyped.Set(Object("oil"), Object("much")), ArgumentError);

    const auto entries = untyped.GetEnumerator();
    EXPECT_THROW(entries->Entry(), InvalidOperationError);
    ASSERT_TRUE(entries->MoveNext());
    EXPECT_EQ(entries->Entry(), IDictionary::Entry(Object("gold"), Object(5)));
    untyped.Remove(Object("food"));
    EXPECT_THROW(entries->MoveNext(), InvalidOperationError);
}

TEST(SmallerDictionary, AgreesWithTheStandardMapOverRandomWork) {
    std::mt19937 random(7);
    SmallerDictionary<int, std::string> map;
    std::unordered_map<int, std::string> expected;
    for (int i = 0; i < 200000; ++i) {
        // The cast comes before the subtraction, as an unsigned remainder below 2500 would wrap.
        // The 5000 possible keys come up about 40 times each.
        const int key = static_cast<int>(random() % 5000) - 2500;
        switch (random() % 4) {
            case 0:
                EXPECT_EQ(map.Remove(key), expected.erase(key) == 1);
                break;
            case 1:
                map.Set(key, std::to_string(i)), expected[key] = std::to_string(i);
                break;
            case 2:
                EXPECT_EQ(map.ContainsKey(key), expected.contains(key));
                break;
            default:
                if (map.Count() > 4000 && random() % 100 == 0) map.Clear(), expected.clear();
                if (const std::string* value = map.Find(key)) EXPECT_EQ(*value, expected.at(key));
        }
    }
    ASSERT_EQ(map.Count(), static_cast<int>(expected.size()));
    // Equal counts and a match for each entry together mean equal maps.
    for (auto& [key, value] : map) EXPECT_EQ(expected.at(key), value);
}

}  // namespace
}  // namespace game
