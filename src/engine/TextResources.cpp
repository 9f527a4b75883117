/*
 * Loads texts by a name without an ending, from one folder, after refusing names that would lead
 * out of it.
 */
#include "engine/TextResources.h"

#include <filesystem>

#include "engine/Files.h"

namespace engine {
namespace {

std::string& TextResourceFolder() {
    static std::string folder = "data";
    return folder;
}

bool IsTextResourceName(std::string_view name) {
    const std::filesystem::path path(name);
    // A zero character would cut the path short when it is handed to the system.
    if (name.empty() || name.find('\0') != std::string_view::npos || path.is_absolute()) return false;
    // Compares whole parts: "a/../b" is refused, "a..b" is not.
    for (const auto& part : path)
        if (part == "..") return false;
    return true;
}

}  // namespace

void TextResources::SetFolder(std::string folder) {
    TextResourceFolder() = std::move(folder);
}

std::optional<std::string> TextResources::Load(std::string_view name) {
    if (!IsTextResourceName(name)) return std::nullopt;
    // The first readable file wins, so .xml goes before .txt and .json.
    for (const char* ending : {".xml", ".txt", ".json"}) {
        const std::string path = TextResourceFolder() + "/" + std::string(name) + ending;
        std::string text;
        std::error_code error;
        if (std::filesystem::is_regular_file(path, error) && ReadFile(path, text)) return text;
    }
    return std::nullopt;
}

}  // namespace engine
