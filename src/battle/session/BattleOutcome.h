#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

class PlayerModel;

// What statistics, quests and events count of the player's latest attack, as far as it went. Together with
// BattleConsumptionHistory it is saved while the battle goes on, as an attribute of the player. It is counted when the
// fighting ends, or at the next start if the program ended first.
struct BattleOutcome {
    using Counts = SmallerDictionary<std::string, int32_t>;  // by the tag's name, as a tag may no longer exist

    bool isRaid = false, isWorldWar = false;  // a raid is an attack on another player's city, also in a war
    bool isUnderdog = false, isTownHallDestroyed = false;
    bool isSettled = false;     // it has been counted
    bool isResultSeen = false;  // otherwise the next start reports the battle
    std::string victoryStat;    // counts victories on the campaign's map; empty for the usual one
    Counts goods, unitsUsed;    // trade goods that the victory brings; units that an event may ask for

    static std::optional<BattleOutcome> Read(const PlayerModel& player);  // none before the first troop
    void Write(PlayerModel& player) const;
    static void Forget(PlayerModel& player);

    static void Note();  // how far the running battle went
    // Acts once for an attack. Returns the trade good that the victory brings as a bonus.
    static std::pair<TagEnum, int32_t> Count(PlayerModel& home);
};

namespace BattleSession {
void FinishUnseen();  // the game closes or starts anew: the attack counts as it stands
// Loot that is home already may have to go back (RefusedPayments.h), but not what found no room and is lost.
void NoteLostLoot(PlayerModel& home, const SmallerDictionary<TagEnum, int32_t>& lost);
void TakeBackLoot(TagEnum resource, int32_t amount);
}  // namespace BattleSession

}  // namespace game
