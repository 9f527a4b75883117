#pragma once

#include <string>

#include "features/events/EventSchedule.h"
#include "liveops/events/EventData.h"

namespace gameserver {

// A player's progress in a round, counted by the client's own rules. Reading it for the first time begins it.
class EventProgress {
  public:
    EventProgress(Call& call, int64_t player, const EventRound& round) : EventProgress(call, player, round, call.now) {}
    EventProgress(Call& call, int64_t player, const EventRound& round, int64_t time);  // of what is to be counted
    void Save();

    game::EventData& Data() { return m_data; }
    const game::EventConfig& Config() const { return *m_definition->config; }
    const EventDefinition& Definition() const { return *m_definition; }
    // Lets the player claim the rewards of the round's boards, once these are closed.
    void EarnBoardRewards();

    // 1 for the best; 0: not on that board.
    int64_t GlobalRank() const;
    int64_t GroupRank() const;

  private:
    int64_t CountBetter(const std::string& group) const;
    void JoinGroup();

    Call& m_call;
    const int64_t m_player;
    const EventRound& m_round;
    const EventDefinition* m_definition = nullptr;
    game::EventData m_data;
    int64_t m_xpTime = 0;  // when the player reached the present XP
    int32_t m_savedXp = 0;
};

// Players who are too young for events may read about them, but earn nothing.
bool TakesPartInEvents(Call& call, int64_t player);

}  // namespace gameserver
