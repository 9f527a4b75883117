/*
 * Checks that a Ref reads as empty once its object is destroyed or invalidated, even after another
 * object was created.
 */
#include "engine/Ref.h"

#include <gtest/gtest.h>

#include <memory>

namespace engine {
namespace {

struct Thing : Referable {
    int value = 1;
};

TEST(Ref, DestroyedAndPooledObjectsAreMissingForWhoeverHeldThem) {
    auto thing = std::make_unique<Thing>();
    const Ref<Thing> first = thing.get();
    EXPECT_EQ(first->value, 1);
    thing->InvalidateRefs();
    // Taken after InvalidateRefs, so it finds the object that first has lost.
    const Ref<Thing> second = thing.get();
    EXPECT_FALSE(first);
    EXPECT_TRUE(second);
    thing.reset();
    EXPECT_TRUE(second == nullptr);
    Thing reusesTheSlot;
    EXPECT_FALSE(first || second);
    EXPECT_TRUE(Ref<Thing>(&reusesTheSlot) == &reusesTheSlot);
}

}  // namespace
}  // namespace engine
