/*
 * Gives the codes that colour a text from where they stand up to endMarkup; being views, they must
 * become a std::string before joining with +.
 */
#pragma once

#include <string>
#include <string_view>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// Colours of texts, as markup.
struct UIMarkup {
    PENDING("the other colours");
    static constexpr std::string_view captchaColor = "[ffc000]", errorColor = "[f65940]", bonusColor = "[5cf75c]",
                                      endMarkup = "[-]";
    static std::string GetResourceTextIcon(TagEnum) { return {}; }
    static std::string GetResourceTextName(TagEnum) { return {}; }
};

}  // namespace game
