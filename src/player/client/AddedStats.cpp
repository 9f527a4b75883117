/*
 * Moves a player's stats from one set of bonuses to the next by applying only the differences.
 */
#include "player/client/AddedStats.h"

#include "player/client/ClientModel.h"

namespace game {

void AddedStats::Set(ClientModel& player, const Amounts& wanted) {
    for (const auto& [stat, amount] : wanted) {
        const int32_t* before = m_added.Find(stat);
        // With 10 added before, wanting 15 adds 5 and wanting 4 adds -6.
        const int32_t change = amount - (before ? *before : 0);
        if (change != 0) player.AddNonPersistent(stat, change);
    }
    for (const auto& [stat, amount] : m_added)
        if (!wanted.Find(stat) && amount != 0) player.SubtractNonPersistent(stat, amount);
    m_added = wanted;
}

}  // namespace game
