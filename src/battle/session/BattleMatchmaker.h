#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace game {

class PlayerStatusModel;

// Finds the next player to attack. The server offers a batch and holds its players; they are shown one at a time, and
// released when the player moves on, attacks or goes home. A search session lasts from the first search to the attack,
// and never offers anybody twice.
class BattleMatchmaker {
  public:
    static constexpr int32_t FIRST_AGE = 3;  // in which players attack each other

    static void FindNextMatchButtonPress();
    static void FindNextMatch(bool first);
    static void ClearTreaty();  // gives up the player's treaty, and searches
    static void UnlockRemainingPlayers(bool unlockLastPlayer);
    static void Shutdown();

    // How much the player lacks for a search. Earlier searches of this trip are only paid at home, and count too.
    static int32_t GetMissingMatchCost();
    static bool RefuseWhenUnavailable();  // tells the player; true: matchmaking is switched off
    static bool RefuseWithoutTroops();    // likewise
    static void EndOwnTreaty();

  private:
    using Match = std::shared_ptr<PlayerStatusModel>;
    using Matches = std::vector<Match>;

    static void StartSession();
    static bool RefuseSearch();
    static void Search(bool first);
    static void OnPeopleFound(std::optional<Matches> found, bool first);
    static void OfferNextMatch(bool first);
    static void GiveUp(bool serverAnswered);
    static void Unlock(const Matches& players);

    static inline Matches m_possibleMatches;
    static inline std::vector<int32_t> m_excludedPlayers;
    static inline Match m_lastPlayer;
    static inline bool m_matchFound = false;
    static inline int32_t m_numLockedPlayers = 0;
};

}  // namespace game
