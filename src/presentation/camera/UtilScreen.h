#pragma once

#include "engine/Device.h"

namespace game::Util {

// How far apart the screen's dots are: 1 on a usual tablet, less on a finer screen. 1 too where nobody knows.
inline float DpiFactor() {
    constexpr float USUAL_DPI = 264;
    const float dpi = engine::Device::Dpi();
    return dpi > 0 ? USUAL_DPI / dpi : 1;
}

}  // namespace game::Util
