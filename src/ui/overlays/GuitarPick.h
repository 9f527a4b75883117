#pragma once

#include <cstdint>
#include <string_view>

namespace game {

struct GuitarPick {
    enum class Icon : int32_t {
#define GUITAR_PICK(icon, templateName) icon,
#include "ui/overlays/GuitarPicks.inc"
    };
};

bool FromText(std::string_view text, GuitarPick::Icon& icon);

}  // namespace game
