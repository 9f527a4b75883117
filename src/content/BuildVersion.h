/*
 * Answers with constants and keeps no state: major version 1 on the Development branch, which the
 * asset bundles share, so Init has nothing to do.
 */
#pragma once

#include <cstdint>
#include <string>

#include "engine/Pending.h"

namespace game {

// Which build this is.
struct BuildVersion {
    PENDING("the build's version record");
    static void Init() {}
    static int32_t Major() { return 1; }
    static std::string Branch() { return "Development"; }
    static std::string AssetBundlesBranch() { return Branch(); }
    static std::string OverrideConfig() { return {}; }
};

}  // namespace game
