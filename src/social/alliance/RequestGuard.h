#pragma once

namespace game {

// Keeps a button's request from being sent twice: none while the last one is under way, or within two seconds of it. A
// request whose answer never comes ends by itself.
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
