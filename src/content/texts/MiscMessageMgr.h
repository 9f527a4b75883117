#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/text/InternedText.h"
#include "core/text/TextFormat.h"

namespace game {

// The texts of the interface, by name: labels, buttons, popups. They are written in data/texts.
struct MiscMessageMgr {
    // Empty, with a warning, when there is no such text. Before the texts are loaded, those for the start are there.
    static std::string GetWithLoc(std::string_view id) { return Find(id).value_or(std::string()); }
    // With {0}, {1} and so on replaced.
    template <class First, class... Rest>
    static std::string GetWithLoc(std::string_view id, const First& first, const Rest&... rest) {
        const auto text = Find(id);
        return text ? TextFormat::Format(*text, first, rest...) : std::string();
    }
    // For callers that distinguish a missing text from an empty one.
    static std::optional<std::string> Find(std::string_view id);
    // For callers that run in every step: the text is looked up once, and again only after other texts were loaded.
    static InternedText GetInterned(std::string_view id);
    static void ForgetInterned();
};

// Texts that only add to the mood. Not every name has one.
struct FlavorTextMgr {
    static std::string GetWithLoc(std::string_view id);
};

}  // namespace game
