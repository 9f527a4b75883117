/*
 * Checks the collision test for polygons with unit squares and one triangle.
 */
#include "ui/toolkit/Polygon.h"

#include <gtest/gtest.h>

namespace game {
namespace {

Polygon Square(float x, float y) {
    return Polygon({{x, y}, {x + 1, y}, {x + 1, y + 1}, {x, y + 1}});
}

TEST(PolygonTest, CollidesWhenItTouches) {
    EXPECT_TRUE(Square(0, 0).CollidesWith(Square(1, 0)));
    EXPECT_FALSE(Square(0, 0).CollidesWith(Square(1.001f, 0)));
    const Polygon triangle({{0, 0}, {4, 0}, {0, 4}});
    EXPECT_FALSE(triangle.CollidesWith(Square(2.5f, 2.5f))) << "only their bounds overlap";
    // This square's nearest corner has x + y = 3, within the slanted edge at 4; the one before had
    // 5.
    EXPECT_TRUE(triangle.CollidesWith(Square(1.5f, 1.5f)));
    EXPECT_TRUE(Polygon().CollidesWith(Polygon()));
}

}  // namespace
}  // namespace game
