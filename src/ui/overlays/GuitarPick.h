#pragma once

#include <cstdint>
#include <string_view>

namespace game {

struct GuitarPick {
    enum class Icon : int32_t;  // GuitarPickIcons.h has the values
};

bool FromText(std::string_view text, GuitarPick::Icon& icon);

}  // namespace game
