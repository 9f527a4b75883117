#pragma once

namespace game {

// Keeps a button's request from being sent twice: a new one has to wait for the answer to the last one, and for two
// seconds. A request without an answer times out.
class RequestGuard {
  public:
    bool TryBegin();  // false: the player is told to wait
    void End() { m_isUnderWay = false; }
    bool IsUnderWay() const;

  private:
    double m_begunAt = -1e9;  // game seconds
    bool m_isUnderWay = false;
};

}  // namespace game
