#pragma once

#include <cstdint>
#include <string>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"

namespace game {

class PlayerModel;

// Something that a master of the university teaches, level by level.
struct MasterySkillConfig {
    int32_t id = 0;
    std::string nameA;  // of a troop, a tactic or a building, or plain text; it comes before the name
    LocID nameBID{}, descriptionID{};
    TagEnum target{};  // the stat that it raises
    int32_t growthId = 0, costId = 0;
    GameConfig::List<MasterySkillCostConfig> costs;      // of costId, by level: at least maxLevel
    GameConfig::List<MasterySkillGrowthConfig> growths;  // of growthId
    std::string spriteA, spriteB;                        // its own picture, and that of its bonus
    int32_t maxLevel = 0;
    int32_t reqUnivLevel = 0;                            // of the building
    int32_t reqLeaderLv = 0;                             // for a capstone: levels of its master learnt in all
    SmallerDictionary<int32_t, int32_t> requirements;    // for others: skills, with the levels that they need
    int32_t civilianCost = 0, overrideCivilianCost = 0;  // citizens; the latter while TimeCitizenConfigEnabled is on
    int32_t masterId = 0;
    bool isCapstone = false;
    bool affectsResearch = true;  // its bonus counts for what is researched after it
    bool isFlatBonus = false;     // an amount instead of percent
    bool hideInfoBar = false;     // its bonus isn't told as a figure

    static MasterySkillConfig GetByXml(const BXmlNode& cell, const GameConfig& gc);
    static const MasterySkillConfig* Get(int32_t id);  // null for an unknown one

    std::string GetDisplayName() const;
    std::string GetDescription() const;
    std::string GetObjectName() const;  // for analytics

    // --- by level; one beyond the table counts as the nearest
    TagEnum GetCostType() const;
    // The stats that make the research of skills with this cost type cheaper and faster; may be missing.
    TagEnum GetCostBonusStat() const;
    TagEnum GetTimeBonusStat() const;
    int32_t GetLevelResearchTime(int32_t level) const;  // seconds
    int32_t GetLevelXPReward(int32_t level) const;
    float GetLevelBonus(int32_t level) const;  // in all
    // With the player's bonuses. A research keeps those that counted when it began.
    int32_t GetLevelCostAmount(int32_t level) const;  // for the home player
    double GetLevelResearchTimeWithBonus(const PlayerModel& pm, int32_t level) const;
    int32_t GetCitizenCostWithBonus(const PlayerModel& pm) const;
};

}  // namespace game
