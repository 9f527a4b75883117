#pragma once

#include <cstdint>

namespace game {

// Which configuration this device holds. It is kept in a file, which each change of the minor number writes.
struct DataVersion {
    static void Init();
    static int32_t VersionMajor();
    static void VersionMajor(int32_t major);  // without saving
    static int32_t VersionMinor();
    static void VersionMinor(int32_t minor);
    static void Save();
};

}  // namespace game
