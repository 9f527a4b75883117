#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;

// A number of units of one kind and level: in an army, in a battle's record, donated.
class TroopModel {
  public:
    enum class TroopSource { DONATED, TROOP_TACTIC, TRAINED, UNKNOWN };  // how it came into the battle

    TroopModel() = default;  // for LoadObject
    TroopModel(TagEnum type, int32_t level, TagEnum nation, int32_t numTroops, TagEnum summoningEntity,
               bool isMinionInReplay, int32_t numOffset, int32_t targetUniqueId, int32_t masterBattleId);
    TroopModel(TagEnum type, int32_t level, TagEnum nation, int32_t numTroops, int32_t numOffset = 0,
               int32_t targetUniqueId = -1)
        : TroopModel(type, level, nation, numTroops, TagEnum::NULL_TAG, false, numOffset, targetUniqueId, -1) {}
    // Called by another unit.
    TroopModel(TagEnum type, int32_t level, TagEnum nation, int32_t numTroops, bool isMinionInReplay, int32_t numOffset,
               int32_t targetUniqueId, int32_t masterBattleId)
        : TroopModel(type, level, nation, numTroops, TagEnum::NULL_TAG, isMinionInReplay, numOffset, targetUniqueId,
                     masterBattleId) {}
    // Called by a tactic.
    TroopModel(TagEnum type, int32_t level, TagEnum nation, int32_t numTroops, TagEnum summoningEntity,
               int32_t numOffset, int32_t targetUniqueId)
        : TroopModel(type, level, nation, numTroops, summoningEntity, false, numOffset, targetUniqueId, -1) {}

    void SetTroopSource(TroopSource value) { source = value; }
    JsonValue GetSaveObject() const;
    // False, logged and unchanged without kind, level, nation or number, or with a value of the wrong sort.
    bool LoadObject(const JsonValue& save);

    TroopSource source = TroopSource::DONATED;
    TagEnum nation = TagEnum::DEFAULT;
    int32_t level = 0;
    TagEnum troopType{};
    int32_t numTroops = 0;  // of a donated unit: the room that it takes
    // Of a donated unit: the housing that research saves. Of an aircraft in a battle's record: how many have flown.
    int32_t numOffset = 0;
    int32_t targetUniqueId = -1;
    TagEnum summoningEntity{};      // the tactic that called it
    bool isMinionInReplay = false;  // called by another unit
    int32_t donorId = 0, masterBattleId = -1;
};

// A donation that answers an ally's request for troops.
struct TroopRequestFulfillmentModel {
    TroopModel troopModel;
    std::string troopRequestId;  // the message in the chat
    int32_t requesterId = 0;
    double requesterTime = 0;
    int32_t donaterId = 0;
    double time = 0;
    std::string donaterName;
    double processed = 0;
};

}  // namespace game
