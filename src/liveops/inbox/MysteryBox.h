#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/Pending.h"

namespace game {

// A box whose contents the server draws when it is opened.
struct MysteryBox {
    PENDING("mystery boxes: what a payload says of its box");
    static std::optional<MysteryBox> GetFromPayload(std::string_view payload) { return {}; }

    std::string sprite;
};

}  // namespace game
