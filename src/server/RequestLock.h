#pragma once

#include <cstdint>

namespace game {

// Held while a request waits for the server's answer, so that a second tap doesn't send or pay it again.
class RequestLock {
  public:
    static void FreeAll();  // called when the waiting requests are dropped, as no answer will free their locks

    bool IsHeld() const;
    bool TryHold();  // false: it is held already
    void Release() { m_time = FREE; }

  private:
    static constexpr int32_t FREE = -1;
    int32_t m_time = FREE;  // the number of FreeAll calls before it was taken
};

}  // namespace game
