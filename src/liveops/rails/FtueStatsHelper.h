#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;
class PlayerModel;

// Which of the tutorial's milestones (GlobalVars::FtueStats) a player has reached: one bit for each, in the list's
// order.
class FtueStatsHelper {
  public:
    void Reset() { m_ftueFields.clear(); }
    int32_t GetFtueStat(TagEnum stat) const;  // 0 or 1
    void AddFtueStat(TagEnum stat);           // a stat that isn't on the list changes nothing
    void SubtractFtueStat(TagEnum stat);      // refused: a milestone stays reached

    // The home player's flags and stats are compared, and what either of them knows is kept.
    JsonValue GetSaveObject(const PlayerModel& player) const;
    void LoadObject(const JsonValue& save, PlayerModel& player);

  private:
    using Words = std::vector<uint32_t>;
    // Adds what the player's stats know. Returns whether the two differed.
    static bool AddReachedTo(Words& words, const PlayerModel& player, const char* occasion);

    Words m_ftueFields;  // as long as it needs to be
};

}  // namespace game
