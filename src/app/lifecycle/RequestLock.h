#pragma once

#include <cstdint>

namespace game {

// Held while a request waits for the server's answer, so that a second tap doesn't send or pay it again. A restart of
// the game frees it: the answer won't come any more.
class RequestLock {
  public:
    bool IsHeld() const;
    bool TryHold();  // false: it is held already
    void Release() { m_run = FREE; }

  private:
    static constexpr int32_t FREE = -1;
    int32_t m_run = FREE;  // the run of the game in which it was taken
};

}  // namespace game
