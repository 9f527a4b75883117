#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "battle/army/TroopModel.h"
#include "battle/tactics/SpellBucket.h"
#include "config/tags/TagEnum.h"
#include "server/PlayerID.h"
#include "social/alliance/AllianceRecord.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class AttackHistoryData;
class JsonValue;
class SpyData;

// A participant of a war, with their base: a dot on the war's map. The object stays the same as long as its war, and is
// loaded again with each answer of the server.
struct WorldWarDotData {
    ClanMember clanMember;
    std::string position;       // its territory, such as "north07"; also the name of its dot
    std::string donateMessage;  // the request for troops, as it was typed
    int32_t offensiveLevel = 0, defensiveLevel = 0;

    PlayerID bestAttackPlayer;  // id -1: nobody has attacked
    std::shared_ptr<AttackHistoryData> bestAttackHistory;
    int32_t bestAttackDamage = 0;                                 // percent
    std::vector<std::shared_ptr<AttackHistoryData>> attacksDone;  // by this participant, the oldest first
    int32_t totalDefenses = 0, successfulDefenses = 0;            // successful: the attacker won no star
    int32_t stars = 0;                                            // of the best attack

    std::vector<TroopModel> currentDonatedTroops;
    int32_t totalDonatedTroops = 0;  // the room for them
    std::vector<SpellBucket> currentDonatedTroopSpells;
    int32_t totalDonatedTroopSpells = 0;
    TagCounts m_troopSpaceDeductions;

    int32_t goldAvailable = 0, foodAvailable = 0, oilAvailable = 0, rubiesAvailable = 0;  // the war's loot of this base
    TagCounts activeCoalitions;                                                           // with their levels
    bool successfulAttackXPAwarded = false;
    int32_t allianceXPEarned = 0;
    int32_t parliamentLevel = 0;  // 0: none
    std::shared_ptr<SpyData> spyData;

    WorldWarDotData();
    // Also adds the participant's attacks to the war's totals. Throws an Error for a record that lacks what it needs.
    void LoadObject(const JsonValue& record);
    void LoadSpyData(const JsonValue& record);

    const PlayerID& Player() const { return clanMember.id; }
    std::string Name() const;  // for a label: its letters can't be taken for markup
    bool IsGoodGuy() const;    // of the player's alliance
    bool CanAttack() const { return !IsGoodGuy(); }
    bool IsPlayer() const;
    bool HasMaxStars() const;
    bool HasParliament() const { return parliamentLevel > 0; }

    std::vector<TagEnum> GetActiveCoalitions() const;
    const TagCounts& GetActiveCoalitionLevels() const { return activeCoalitions; }
    int32_t GetActiveCoalitionLevel(TagEnum coalition) const;  // 1 for one that isn't active
    std::vector<TagEnum> GetOffensiveCoalitions() const;
    std::vector<TagEnum> GetDefensiveCoalitions() const;
    TagCounts GetOffensiveCoalitionsAndLevels() const;
    TagCounts GetDefensiveCoalitionsAndLevels() const;
    int32_t GetTroopSpaceDeduction(TagEnum troopType) const;

    // Returns how many of its rubies an attacker gets who is `ageGap` ages above it.
    int32_t GetRubiesLoot(int32_t ageGap, bool withBonus) const;

  private:
    void LoadMember(const JsonValue& record);
    void LoadBattles(const JsonValue& record);
    void LoadDonations(const JsonValue& record);
    void LoadMessage(const JsonValue& record);
    void LoadOwnTotals(const JsonValue& record) const;
    void AddToSides(int32_t attackCount) const;
};
using WorldWarDot = std::shared_ptr<WorldWarDotData>;

}  // namespace game
