#pragma once

#include <cstdint>

#include "config/TagEnum.h"

namespace game {

class JsonValue;

// A number of units of one kind and level: in an army, in a battle's record, donated.
class TroopModel {
  public:
    enum class TroopSource { DONATED, TROOP_TACTIC, TRAINED, UNKNOWN };  // how it came into the battle

    TroopModel() = default;  // for LoadObject
    TroopModel(TagEnum type, int32_t level, TagEnum nation, int32_t numTroops)
        : source(TroopSource::UNKNOWN), nation(nation), level(level), troopType(type), numTroops(numTroops) {}

    void SetTroopSource(TroopSource value) { source = value; }
    JsonValue GetSaveObject() const;
    bool LoadObject(const JsonValue& save);  // false, and logged, without kind, level, nation or number

    TroopSource source = TroopSource::DONATED;
    TagEnum nation = TagEnum::DEFAULT;
    int32_t level = 0;
    TagEnum troopType{};
    int32_t numTroops = 0;  // of a donated unit: the room that it takes
    int32_t numOffset = 0;  // by how much research has made it smaller
    int32_t targetUniqueId = -1;
    TagEnum summoningEntity{};      // the tactic that called it
    bool isMinionInReplay = false;  // called by another unit
    int32_t donorId = 0, masterBattleId = -1;
};

}  // namespace game
