#pragma once

#include <cstdint>

namespace game {

// The version of the client's save and data formats, as log lines name it. The application raises it once, by the kind
// of build, when it sets up its server layer.
class SaveDataUtil {
  public:
    static constexpr int32_t METADATA_VERSION = 3;
    // Raise it when cities can hold something new: units, tactics, research, goals or achievements. Games that don't
    // know it yet would drop it from a city, so they ask for an update instead of opening one with a higher number.
    static constexpr int32_t CONTENT_VERSION = 1;
    static int32_t NEW_DEV_SAVE_VERSION() { return m_saveVersion; }
    static void NEW_DEV_SAVE_VERSION(int32_t version) { m_saveVersion = version; }

  private:
    static constexpr int32_t internalNEW_DEV_SAVE_VERSION = 90;
    static inline int32_t m_saveVersion = internalNEW_DEV_SAVE_VERSION;
};

}  // namespace game
