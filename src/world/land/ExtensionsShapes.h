#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/Math.h"
#include "world/land/ExpansionDisplayQuadrant.h"

namespace game::Extensions {

constexpr engine::Vector3 WithX(engine::Vector3 vector, float x) {
    return {x, vector.y, vector.z};
}
constexpr engine::Vector3 WithY(engine::Vector3 vector, float y) {
    return {vector.x, y, vector.z};
}
constexpr engine::Vector3 WithZ(engine::Vector3 vector, float z) {
    return {vector.x, vector.y, z};
}

std::vector<engine::Vector2> ToVector2(std::span<const engine::Vector3> vectors);
// Lower left, upper left, upper right, lower right. The second and fourth lie at z = 0.
std::array<engine::Vector3, 4> ToCorners(const engine::Bounds& box);
// Alpha doesn't count.
constexpr bool IsColorEqual(engine::Color a, engine::Color b) {
    return a.r == b.r && a.g == b.g && a.b == b.b;
}
// The centre of a quadrant as seen from the expansion's own.
engine::Vector2 GetPosition(Quadrant quadrant);

}  // namespace game::Extensions
