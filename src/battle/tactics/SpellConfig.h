#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "battle/tactics/SpellLevelConfig.h"
#include "config/bxml/LocID.h"

namespace game {

// A tactic, as the configuration defines it. Times are seconds.
struct SpellConfig {
    TagEnum name{};
    LocID displayNameID{}, descriptionID{}, preferredTargetDescID{}, damageBonusDescID{}, weaknessDescID{};
    int32_t popValue = 1;    // the room that one takes
    bool capExempt = false;  // doesn't count toward the player's room for tactics
    TagEnum troopGate{};
    std::vector<SpellLevelConfig> spellLevels;

    // --- what sort it is
    bool combatTactic = false, troopTactic = false, generalAbility = false;
    bool summonTroops = false, alternate = true, strongholdSpell = false, wwDonatable = false;

    // --- casting it
    float cooldown = 0;         // a whole number
    float initialCooldown = 0;  // of a general's ability, when the battle begins
    double effectDelay = 0;
    int32_t radius = 0;
    TagEnum targetType{}, targetEntity{};
    bool selfCast = false, recursiveCast = false, instantCast = false, forceNonInstant = false;
    bool canTargetLocation = false, needsValidTroopLocation = false, contributesThreat = false;

    // --- looks
    int32_t altSpriteLevel = 0;  // from here on it has another picture; 0: never
    bool showTroopFlagContainer = false, screenShake = false, manualParticles = false;
    TagEnum particleName{}, ammoParticleName{};
    int32_t ammoRadius = 0;
    TagEnum projectileAnimation{}, projectileHitAnimation{}, forwardAttackParticle{};
    float projectileAnimationHeightOffset = 0, projectileOffsetX = 0, projectileOffsetY = 0;
    float forwardAttackParticleHeightOffset = 0, forwardAttackParticleOffsetX = 0, forwardAttackParticleOffsetY = 0;
    std::string highlightType;

    using List = std::vector<std::shared_ptr<const SpellConfig>>;
    static SpellConfig GetByXml(const BXmlNode& node);
    static List GetManyByXml(const BXmlNodeIterator& nodes);
    static List GetCombatTactics(const List& spells);
    static List GetTroopTactics(const List& spells);
    static List GetGeneralAbilities(const List& spells);

    static const SpellConfig* Get(TagEnum name);  // of the configuration in use; null: no such tactic
    // The effects that the player's research allows; empty if the tactic or the level isn't defined.
    static std::vector<const SpellEffectConfig*> GetEffects(TagEnum name, int32_t level);
    static const SpellEffectConfig* GetSummonTroopEffect(TagEnum name);  // of its first level, or null

    int32_t GetMaxLevel() const { return static_cast<int32_t>(spellLevels.size()); }
    // A level above the highest gives the highest. Null if there is none.
    const SpellLevelConfig* GetSpellLevel(int32_t level) const;

    std::string GetDisplayName() const;
    std::string GetDescription() const;
    std::string GetPreferredTargetDesc() const;
    std::string GetDamageBonusDesc() const;
    std::string GetWeaknessDesc() const;

    // --- percent that a player adds (SpellConfigBonuses.cpp); without one, the home player
    static int32_t GetTechEffectBonus(TagEnum name, const PlayerModel* pm = nullptr);
    static int32_t GetDamageBonus(TagEnum name, const PlayerModel* pm = nullptr);
    static int32_t GetConvertBonus(TagEnum name, const PlayerModel* pm = nullptr);
    static int32_t GetTechDurationBonus(TagEnum name, const PlayerModel* pm = nullptr);
    static int32_t GetDurationBonus(TagEnum name, bool includeOwnBonus, const PlayerModel* pm = nullptr);
    static int32_t GetDecoyHitPointBonus(const PlayerModel* pm = nullptr);
    static float GetAssaultRallyBonusMultiplier(TagEnum name, const PlayerModel* pm = nullptr);
    static int32_t GetTotalDecoyHealthAmountWithBonus(int32_t level);  // of all the decoys of one cast
};

}  // namespace game
