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
    static constexpr int32_t FIRST_AGE = 3;       // in which players attack each other
    static constexpr int32_t PRACTICE_COST = 10;  // in crowns, for an attack on one's own city

    static void FindNextMatchButtonPress();
    static void FindNextMatch(bool first);
    // The server refuses a look at the opponent, who has come back meanwhile. False if that player didn't come from a
    // search.
    static bool ReplaceOpponent(int32_t opponent);
    static void PaySearch(int32_t opponent);  // whose city has come; nothing if the player didn't search
    static void UnlockRemainingPlayers(bool unlockLastPlayer);
    static void Shutdown();

    // How much the player lacks for a search. Earlier searches of this trip are only paid at home, and count too.
    static int32_t GetMissingMatchCost();
    static bool RefuseWhenUnavailable();  // tells the player; true: matchmaking is switched off
    static bool RefuseWithoutTroops();    // likewise
    static void EndOwnTreaty();           // with the first troop or tactic: a look at a city doesn't end it
    static void RestoreOwnTreaty();       // there was no attack after all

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
    static inline bool m_mayEndTreaty = false;  // the player has agreed
    static inline bool m_isFirst = false;       // the search began at home
    static inline int32_t m_numLockedPlayers = 0;
};

}  // namespace game
