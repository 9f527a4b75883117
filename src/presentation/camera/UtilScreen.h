#pragma once

#include "engine/Device.h"

namespace game::Util {

// The screen's pixel spacing relative to an average tablet: 1 there, less on a denser screen. 1 if the density is
// unknown.
inline float DpiFactor() {
    constexpr float USUAL_DPI = 264;
    const float dpi = engine::Device::Dpi();
    return dpi > 0 ? USUAL_DPI / dpi : 1;
}

}  // namespace game::Util
