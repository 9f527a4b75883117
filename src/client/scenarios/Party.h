#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace client {

// The clients of a scenario with several players. Each is a process of its own and plays its own lines of the one
// script. One at a time runs, and who is next follows from their clocks and lines alone: so a run can be repeated
// exactly, however busy the machine is. They share a small mapped file. Times are milliseconds.
class Party {
  public:
    static constexpr size_t MOST_PLAYERS = 8;

    // Without a file the player is alone and never waits. Throws when the file can't be mapped.
    Party(const std::string& file, size_t players, size_t seat);
    ~Party();
    Party(const Party&) = delete;

    bool IsShared() const { return m_players > 1; }

    // Sets the player's next line. It begins once the others have finished all their lines before the index `after`.
    // Without a line, the player waits until the others have ended.
    void SetNextLine(size_t index, size_t after, bool isLine);
    bool AreOthersPast(size_t index) const;

    // False when another player has failed.
    bool WaitForTurn();
    void PassTurn();  // if somebody else is next

    void SetTime(int64_t time);  // also says that this client runs
    void Leave();                // until the next line has its turn
    int64_t Time() const;        // the latest of all clocks
    // Players who start together do so at the time of the one who was away longest: the clock of one who had started
    // earlier would jump during the login.
    void SetReturn(int64_t time);  // before the turn is passed
    int64_t StartTime() const;

    void Fail();

  private:
    struct Shared;
    bool WantsTurn(size_t seat) const;
    bool AreOthersPast(size_t seat, size_t index) const;

    Shared* m_shared;
    size_t m_players, m_seat;
};

}  // namespace client
