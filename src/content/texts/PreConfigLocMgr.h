#pragma once

#include <string>
#include <string_view>

namespace game {

// The few texts that are needed before there is a configuration, built in for every language.
struct PreConfigLocMgr {
    static void Load(std::string_view languageCode);
    static bool TryGetValue(std::string_view key, std::string& text);
    static std::string LoadFromLanguage(std::string_view key, std::string_view languageCode);
    static void Reset();  // for tests
};

}  // namespace game
