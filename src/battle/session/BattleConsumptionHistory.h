#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class JsonValue;
class TroopModel;

// The loot, losses and rewards of the local player's latest attack, and the surviving army. It is written while the
// battle goes on and saved with the player, so that a battle that ends with the program counts at the next start, too.
class BattleConsumptionHistory {
  public:
    using Counts = SmallerDictionary<std::string, int32_t>;  // by the tag's name, as a tag may no longer exist

    int32_t foodLooted = 0, goldLooted = 0, oilLooted = 0;
    int32_t storedGoldLooted = 0, storedFoodLooted = 0, storedOilLooted = 0;  // the part of it that lay in storages
    int32_t findNextMatchCost = 0;                                            // of all searches for an opponent
    int32_t starRating = 0, defenderAge = 0, generalHealthPercent = 100;
    bool returningFromBattle = false, usedBarracksUnit = false, usedAirUnit = false, mercsConsumed = false,
         donatedTroopsConsumed = false, defensiveBonus = false, foodBonus = false, goldBonus = false, oilBonus = false;
    bool isWorldWar = false;  // never saved
    TagCounts unitsLost;      // removed from the camps when the city was loaded; never saved
    Counts tradeGoodsLooted, troopsConsumed, spellsConsumed, generalHealthPercents, survivors, leagueBattleRewards;
    Counts dead_air_units, active_air_units;

    void Reset() { *this = {}; }

    void UpdateTradeGoodsLooted(TagEnum good, int32_t amount) { Add(tradeGoodsLooted, good, amount); }
    void UpdateTroopConsumption(TagEnum unit) { Add(troopsConsumed, unit, 1); }
    void SetTroopsConsumed(const TroopModel& troops);
    void UpdateSpellConsumption(TagEnum tactic) { Add(spellsConsumed, tactic, 1); }
    void UpdateLeagueBattleRewards(TagEnum reward, int32_t amount) { Add(leagueBattleRewards, reward, amount); }
    void UpdateSurvivor(TagEnum unit, int32_t delta);  // only a positive delta adds an entry; one that falls to 0 stays
    void ClearSurvivorsByType(TagEnum unit);
    void UpdateSurvivors(const TagCounts& units) { survivors = ByName(units); }
    void UpdateDeadAirUnits(const TagCounts& units) { dead_air_units = ByName(units); }
    void UpdateActiveAirUnits(const TagCounts& units) { active_air_units = ByName(units); }
    void UpdateGeneralHealthPercents(TagEnum general, int32_t percent);
    int32_t GetGeneralHealthPercent(TagEnum general) const;  // 100 for one that wasn't hurt

    TagCounts GetTradeGoodsLooted() const { return ByTag(tradeGoodsLooted); }
    TagCounts GetSpellsConsumed() const { return ByTag(spellsConsumed); }
    TagCounts GetTroopsConsumed() const { return ByTag(troopsConsumed); }
    TagCounts GetSurvivors() const { return ByTag(survivors); }
    TagCounts GetLeagueBattleRewards() const { return ByTag(leagueBattleRewards); }

    JsonValue GetSaveObject() const;
    bool LoadObject(const JsonValue& save);  // into a fresh record; a damaged value is logged and left out

  private:
    static void Add(Counts& counts, TagEnum tag, int32_t amount);
    static Counts ByName(const TagCounts& counts);
    static TagCounts ByTag(const Counts& counts);
};

}  // namespace game
