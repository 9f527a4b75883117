#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "battle/army/TroopModel.h"

namespace game {

class AttackHistoryData;

// One tile in the list of what an attacker used.
struct HistorySlotUnitSpriteModel {
    enum class Kind : uint8_t { Unit, Tactic, Blessing, Unknown };

    Kind kind = Kind::Unit;
    std::string spriteName;  // tiles with the same one are merged
    TroopModel troopModel;   // its kind and level, also of a tactic or blessing
    int32_t amount = 0;
};

namespace AttackHistoryUnits {

// Units, tactics, aircraft that tactics have called, and then the blessings that mattered.
std::vector<HistorySlotUnitSpriteModel> List(const AttackHistoryData& record);
bool ConsumedInBattle(TagEnum blessing, const AttackHistoryData& record);

}  // namespace AttackHistoryUnits
}  // namespace game
