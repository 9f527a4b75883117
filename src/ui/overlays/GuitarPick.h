#pragma once

#include <cstdint>

namespace game {

struct GuitarPick {
    enum class Icon : int32_t {
#define GUITAR_PICK(icon, templateName) icon,
#include "ui/overlays/GuitarPicks.inc"
    };
};

}  // namespace game
