/*
 * Checks the positions of quadrants and the corners made from a box, by a few samples.
 */
#include <gtest/gtest.h>

#include "core/log/Errors.h"
#include "world/land/ExtensionsShapes.h"

namespace game::Extensions {
namespace {

TEST(Shapes, QuadrantsAndCorners) {
    EXPECT_EQ(GetPosition(Quadrant::Three), (engine::Vector2{-1.5f, 1.5f}));
    EXPECT_THROW(GetPosition(static_cast<Quadrant>(4)), ArgumentOutOfRangeError);
    // Corner 2 reaches the height 5 + 3 = 8, while corner 1 stays at 0.
    const auto corners = ToCorners({{0, 0, 5}, {1, 2, 3}});
    EXPECT_EQ(corners[1], engine::Vector3(-1, 2, 0));
    EXPECT_EQ(corners[2], engine::Vector3(1, 2, 8));
}

}  // namespace
}  // namespace game::Extensions
