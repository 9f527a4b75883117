#pragma once

#include "server/RequestLock.h"

namespace game {

// Keeps a button's request from being sent twice: a new one has to wait for the answer to the last one, and for two
// seconds.
class RequestGuard {
  public:
    bool TryBegin();  // false: the player is told to wait
    void End() { m_request.Release(); }
    bool IsUnderWay() const { return m_request.IsHeld(); }

  private:
    double m_begunAt = -1e9;  // game seconds
    RequestLock m_request;
};

}  // namespace game
