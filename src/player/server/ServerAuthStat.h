#pragma once

#include <cstdint>
#include <utility>

#include "config/tags/TagEnum.h"

namespace game {

// An amount that the game server owns and this client may change ahead of it. The server's next value after such a
// change may be older than the change, so it is dropped; the one after that counts.
class ServerAuthStat {
  public:
    TagEnum tag{};
    int32_t amount = 0;

    void SimAdd(int32_t value) {
        amount = static_cast<int32_t>(static_cast<uint32_t>(amount) + static_cast<uint32_t>(value));
        m_dirty = true;
    }
    void SimSub(int32_t value) { SimAdd(static_cast<int32_t>(0u - static_cast<uint32_t>(value))); }
    void Set(int32_t value) {  // from the server
        if (!std::exchange(m_dirty, false)) amount = value;
    }
    bool IsDirty() const { return m_dirty; }

  private:
    bool m_dirty = false;
};

}  // namespace game
