#pragma once

#include <string_view>

#include "engine/Pending.h"

namespace game {

// Colours of texts, as markup.
struct UIMarkup {
    PENDING("the other colours");
    static constexpr std::string_view captchaColor = "[ffc000]", errorColor = "[f65940]", endMarkup = "[-]";
};

}  // namespace game
