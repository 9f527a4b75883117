#pragma once

// Trigonometry for the game's rules. The C library's functions differ in their last bits between systems, which would
// make a replay run differently from its battle. These use only the operations that IEEE 754 defines exactly.
// Angles are in radians.
namespace engine {

float Sin(float angle);
float Cos(float angle);
float Atan2(float y, float x);  // -pi to pi; 0 for the zero vector
float Acos(float cosine);       // clamps its argument to [-1, 1]

}  // namespace engine
