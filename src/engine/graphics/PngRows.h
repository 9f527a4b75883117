#pragma once

#include <cstdint>
#include <span>

namespace engine {

// Decodes a PNG straight into rows of red, green, blue and alpha bytes, the top row first. There must be as many as the
// picture has, each as wide as it. False when it is broken: the rows may then hold anything.
bool ReadPngRows(std::span<const uint8_t> bytes, std::span<uint8_t* const> rows);

}  // namespace engine
