#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

// Which configuration is cached.
struct DataVersion {
    PENDING("the data's version record");
    static void Init() {}
    static int32_t Major() { return m_major; }
    static int32_t Minor() { return m_minor; }
    static void SetMajor(int32_t major) { m_major = major; }
    static void SetMinor(int32_t minor) { m_minor = minor; }
    // The one that the server wants. It counts once that configuration has been read completely.
    static void SetWantedMinor(int32_t) {}

  private:
    static inline int32_t m_major = 1, m_minor = 1;
};

}  // namespace game
