#pragma once

#include <cstdint>
#include <limits>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// Counts the aircraft of one kind. They return to the tray and fly again, so what a battle spends is the largest number
// that was out at once, not the number of sorties.
class AirTroopBattleMgrHelper {
  public:
    using Counts = SmallerDictionary<TagEnum, int32_t>;

    AirTroopBattleMgrHelper() = default;
    // Made right after the kind's first unit has left the tray.
    AirTroopBattleMgrHelper(TagEnum troopType, bool canSurvive);

    void OnTroopDeployed(int32_t forceMaxTrayCount);  // a replay has no tray, and passes the recorded count
    void OnUnitReturnsToTray();
    bool HasUniqueBeenDeployed() const { return NumUniqueThreatCounted < NumDeployed; }
    void UpdateNumUniqueThreatCounted() { ++NumUniqueThreatCounted; }
    int32_t MaxUniqueDeployed() const { return maxUniqueDeployed; }
    void SaveSpent() const;  // with the attacker's record, from which a battle that is cut off is settled
    void BookSpent() const;  // at the battle's end
    void AddInUse(Counts& inUse, const Counts& deadAirUnits) const;  // those that are alive, also back in the tray

    int32_t NumDeployed = 0;  // out of the tray now
    int32_t MinTrayCount = std::numeric_limits<int32_t>::max();
    int32_t MaxTrayCount = std::numeric_limits<int32_t>::min();
    int32_t NumUniqueThreatCounted = 0;

  private:
    int32_t CountSpent() const;

    TagEnum m_troopType{};
    bool m_canSurvive = false;
    int32_t maxUniqueDeployed = 0;
};

}  // namespace game
