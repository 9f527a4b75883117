#pragma once

#include <string>

#include "content/texts/LocStorageFile.h"

namespace game {

// The files through which texts reach the game. docs/texts.md tells their formats.
struct LocSerializer {
    // The English texts of the configuration. A broken file reads as an empty map.
    static bool SaveDictionary(const std::string& path, const LocTexts& texts);
    static LocTexts LoadDictionary(const std::string& path);
    // Replaces the English texts by those of a language file, as far as it has them. After a failure some are replaced.
    static bool LoadCSVIntoEnglish(const std::string& path, LocTexts& texts);
};

}  // namespace game
