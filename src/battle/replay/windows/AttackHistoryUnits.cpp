/*
 * Condenses what an attacker used into a short list of tiles, one for each distinct sprite name
 * within a group, with an amount. List runs the passes in display order and they append to one
 * vector through FindOrAddTile. Blessings are filtered by ConsumedInBattle, which checks them
 * against the units and tactics of the same record.
 */
#include "battle/replay/windows/AttackHistoryUnits.h"

#include <algorithm>

#include "battle/replay/AttackHistoryData.h"
#include "battle/rules/UtilTroopKinds.h"
#include "world/rules/UtilSpriteNames.h"

namespace game::AttackHistoryUnits {
namespace {

using Tile = HistorySlotUnitSpriteModel;

constexpr const char* UNKNOWN_ARMY_SPRITE = "event_summon_unknown_army";

// The sprite name is the merge key, and the first entry's kind and model stay with the tile. A new
// tile has amount 0, so the caller must raise it. Use the reference before the next call, which
// may reallocate the vector.
Tile& FindOrAddTile(std::vector<Tile>& tiles, Tile::Kind kind, std::string spriteName, const TroopModel& model) {
    if (model.troopType == TagEnum::unknown_army) spriteName = UNKNOWN_ARMY_SPRITE;
    const auto found = std::ranges::find(tiles, spriteName, &Tile::spriteName);
    if (found != tiles.end()) return *found;
    if (spriteName == UNKNOWN_ARMY_SPRITE) kind = Tile::Kind::Unknown;
    return tiles.emplace_back(Tile{kind, std::move(spriteName), model, 0});
}

// An aircraft flies many sorties; each entry tells how many of its kind were in use by then.
void AddUnits(std::vector<Tile>& tiles, const AttackHistoryData& record) {
    for (const TroopModel& unit : record.troopsUsed) {
        if (Util::KindHasTag(unit.troopType, TagEnum::hidden_in_attack_history)) continue;
        Tile& tile = FindOrAddTile(tiles, Tile::Kind::Unit,
                                   Util::GetUnitSpriteName(unit.troopType, unit.level, ToText(unit.nation)), unit);
        // Aircraft take the highest numOffset seen, at least 1: offsets 0, 2, 1 give 1, 2, 2.
        // Other units are counted, so three entries give 3.
        tile.amount = Util::IsAirUnit(unit.troopType) ? std::max({1, tile.amount, unit.numOffset}) : tile.amount + 1;
    }
}

void AddTactics(std::vector<Tile>& tiles, const AttackHistoryData& record) {
    // Collected apart so that they follow the tactics and don't merge with aircraft among the
    // units. Tactic, aircraft, same tactic becomes tactic x2, aircraft x1.
    std::vector<Tile> aircraft;
    for (const TagEnum tactic : record.tacticsUsed) {
        if (tactic == TagEnum::NULL_TAG || tactic == TagEnum::perpetual_rally || Util::IsGeneralAbility(tactic))
            continue;
        // A tactic without a recorded level counts as level 1.
        const int32_t* level = record.tacticsUsedLevels.Find(tactic);
        const TroopModel model(tactic, level ? *level : 1, TagEnum::DEFAULT, 1);
        if (Util::IsStrongholdAirMerc(tactic))
            ++FindOrAddTile(aircraft, Tile::Kind::Unit, Util::GetUnitSpriteName(tactic, model.level), model).amount;
        else
            ++FindOrAddTile(tiles, Tile::Kind::Tactic, ToText(tactic), model).amount;
    }
    std::ranges::move(aircraft, std::back_inserter(tiles));
}

bool IsFromBarracks(const TroopModel& unit) {
    return Util::IsBarracksUnit(unit.troopType) || Util::IsEventTroop(unit.troopType) ||
           Util::KindHasTag(unit.troopType, TagEnum::expedition_troop);
}

}  // namespace

// An air boost needs an air unit in the battle; a barracks boost needs a barracks unit or a troop
// spell. Other blessings always count. Units hidden from the list count here too.
bool ConsumedInBattle(TagEnum blessing, const AttackHistoryData& record) {
    if (Util::IsAirUnitsBoost(blessing))
        return std::ranges::any_of(record.troopsUsed, &Util::IsAirUnit, &TroopModel::troopType);
    if (!Util::IsBarrackUnitsBoost(blessing)) return true;
    return std::ranges::any_of(record.troopsUsed, &IsFromBarracks) ||
           std::ranges::any_of(record.tacticsUsed, [](TagEnum tactic) { return Util::IsTroopSpell(tactic); });
}

std::vector<Tile> List(const AttackHistoryData& record) {
    std::vector<Tile> tiles;
    AddUnits(tiles, record);
    AddTactics(tiles, record);
    for (const TagEnum blessing : record.blessingsUsed) {
        if (blessing != TagEnum::NULL_TAG && ConsumedInBattle(blessing, record))
            ++FindOrAddTile(tiles, Tile::Kind::Blessing, ToText(blessing), {blessing, 1, TagEnum::DEFAULT, 1}).amount;
    }
    return tiles;
}

}  // namespace game::AttackHistoryUnits
