#pragma once
#include <cmath>
#include <cstdint>

namespace databuilder {

// Smooth irregularity for coasts and land: always the same for one seed.
class Noise {
  public:
    explicit Noise(uint32_t seed) : m_seed(seed) {}

    // From -1 to 1, smooth over the given length.
    double At(double x, double y, double length) const {
        x = x / length + 100;
        y = y / length + 100;
        const auto smooth = [](double value) {
            const double part = value - std::floor(value);
            return part * part * (3 - 2 * part);
        };
        const auto row = [&](int down) {
            return std::lerp(Chance(int(x), int(y) + down), Chance(int(x) + 1, int(y) + down), smooth(x));
        };
        return 2 * std::lerp(row(0), row(1), smooth(y)) - 1;
    }

    // From 0 to 1, and always the same for a pair of numbers.
    double Chance(int x, int y) const {
        uint32_t bits = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + m_seed * 2246822519u;
        bits = (bits ^ bits >> 13) * 1274126177u;
        return ((bits ^ bits >> 16) & 0xffff) / 65535.0;
    }

  private:
    uint32_t m_seed;
};

}  // namespace databuilder
