#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Pending.h"

namespace game {

// The texts in the player's language.
struct LocMgr {
    PENDING("texts in several languages");
    static std::string GetDeviceLanguage() { return "en-us"; }
    static void SetLanguage(std::string_view) {}
    static std::string GetLanguage() { return "en-us"; }
    static int32_t GetVersion() { return 0; }
    static void Close() {}
    // Between these the configuration's readers hand over their English texts.
    static void BeginTextHandoff() {}
    static void EndTextHandoff() {}
};

}  // namespace game
