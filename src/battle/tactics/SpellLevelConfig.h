#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class PlayerModel;

// One thing that a level of a tactic does. Times are seconds.
struct SpellEffectConfig {
    std::string type;  // "summon", "spell_marker" …: it decides which of the other fields count
    TagEnum troopType{}, targetType{}, markerType{};
    int32_t amount = 0, radius = 0, duration = 0, pulse = 0;
    int32_t falloffAmount = 0, falloffRadius = 0, blocksCastOnAttackCountingDuration = 0;
    float amountBonusVsWalls = 0, stunRadius = 0;
    float attackSpeedBonus = 1, damageBonus = 0, speedBonus = 0;
    float damageMultiplierAmount = 1;  // in whole hundredths
    TagEnum damageMultiplierTarget{};

    TagEnum decoyType{};
    int32_t decoyRingRadius = 1, decoyTankAmount = 0;

    // The units that it summons, as parallel lists with one entry for each kind.
    std::vector<TagEnum> summonedTroopKeys, summonedTroopNations;
    std::vector<int32_t> summonedTroopAmounts, summonedTroopLevels;
    bool troopLevelIsSpellLevel = false;
    int32_t spawnRadius = 0;

    TagEnum artifactModifier{};
    TagEnum excludeIfResearched{}, includeIfResearched{};  // stats of the caster

    std::string animation;
    TagEnum overrideParticle{};
    bool skipInInfoWins = false;

    static SpellEffectConfig GetByXml(const BXmlNode& node);
    static std::vector<SpellEffectConfig> GetManyByXml(const BXmlNodeIterator& nodes);

    std::string GetDamageMultiplierDesc() const;  // the name of a text
};

// A level of a tactic: making one of it, researching it, and what it does.
struct SpellLevelConfig {
    int32_t level = 0;
    TagEnum buildCostKey{}, upgradeCostKey{};
    int32_t buildCostAmount = 0, upgradeCostAmount = 0;
    int32_t originalUpgradeCostAmount = 0;  // before a price cut
    double buildTime = 0, upgradeTime = 0;  // whole seconds
    double upgradeTimeScale = 1;
    int32_t xp = 0;
    TagEnum particleNameOverride{};

    static SpellLevelConfig GetByXml(const BXmlNode& node);
    static std::vector<SpellLevelConfig> GetManyByXml(const BXmlNodeIterator& nodes);

    // Those that the caster's research allows. Without a caster: the player at home, the attacker in a battle.
    std::vector<const SpellEffectConfig*> GetSpellEffects(const PlayerModel* caster = nullptr) const;

  private:
    std::vector<SpellEffectConfig> m_effects;
};

}  // namespace game
