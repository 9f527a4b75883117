#pragma once

#include <cstdint>

namespace game {

// Held while a request waits for the server's answer, so that a second tap doesn't send or pay it again.
class RequestLock {
  public:
    static void FreeAll();  // what waited has been dropped, and won't be answered

    bool IsHeld() const;
    bool TryHold();  // false: it is held already
    void Release() { m_time = FREE; }

  private:
    static constexpr int32_t FREE = -1;
    int32_t m_time = FREE;  // when it was taken: after how many times that all were freed
};

}  // namespace game
