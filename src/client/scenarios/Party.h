#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace client {

// Keeps the clients of a scenario with several players in step. Each is a process of its own and plays its own lines of
// the one script. They share a small mapped file with each one's next line and clock. Times are milliseconds.
class Party {
  public:
    static constexpr size_t MOST_PLAYERS = 8;
    static constexpr int64_t MOST_LEAD = 600;  // how far a clock may be ahead of another running client's

    // Without a file the player is alone and never waits. Throws when the file can't be mapped.
    Party(const std::string& file, size_t players, size_t seat);
    ~Party();
    Party(const Party&) = delete;

    bool IsShared() const { return m_players > 1; }

    void SetNextLine(size_t index);
    bool AreOthersPast(size_t index) const;  // they have done all their lines before it

    void SetTime(int64_t time);  // also says that this client runs
    void Leave();                // the others no longer wait for its clock
    void RaiseTime(int64_t time);
    int64_t Time() const;  // the latest of all clocks
    bool IsAhead(int64_t time) const;

    void Fail();
    bool HasFailed() const;
    static void Pause();  // between two looks at the others

  private:
    struct Shared;
    Shared* m_shared;
    size_t m_players, m_seat;
};

}  // namespace client
