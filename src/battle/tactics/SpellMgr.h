#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;
class PlayerModel;
struct SpellConfig;
struct TroopRequest;

// A missile whose target was chosen when the battle's world was loaded.
struct MissileCastInfo {
    TagEnum missileSpellName{};
    engine::Vector3 location;
    engine::Ref<engine::SceneObject> reticle;  // hidden until the battle screen shows it; may be missing
};

// Tactics: casting them in battle, and what they cost at home. Places are iso positions; times are battle seconds.
// A cast without a caster is the attacker's.
struct SpellMgr {
    static void Init();
    static void Reset();  // before each world and each replay

    static PlayerModel* GetPlayerModel();  // at home the player, otherwise the attacker, if there is one
    static int32_t GetSpellLevel(TagEnum spellName, bool isAttacking);
    static TagEnum ActiveSpell();  // selected in the tray, or NULL_TAG
    static void ActiveSpell(TagEnum spellName);

    // --- cooldowns (SpellMgr.cpp)
    static float GetCooldownStart(TagEnum spellName);
    static float HelpGetCooldownRemaining(TagEnum spellName);  // the length of the whole cooldown, despite the name
    static bool OnCooldown(TagEnum spellName);
    static double CooldownRemaining(TagEnum spellName);  // negative once it is over
    static void StartCooldown(TagEnum spellName);
    static bool AnyCooldownActive();

    // --- tactics that take effect later. The battle doesn't end for lack of troops before.
    static void AwaitEffect(float seconds, std::function<void()> effect);  // counted in fixed steps
    static bool IsAwaitingEffect();

    // --- the player's casts (SpellMgrCasting.cpp). True: applied, or scheduled after the tactic's delay.
    static bool CastSpell(TagEnum spellName, engine::Vector3 targetLocation, EntityController* caster,
                          bool ignoreCooldown) {
        return CastSpell(spellName, targetLocation, nullptr, caster, false, ignoreCooldown);
    }
    static bool CastSpell(TagEnum spellName, engine::Vector3 targetLocation, EntityController* target,
                          EntityController* caster, bool castInstantly, bool ignoreCooldown);
    static void CastInstantSpell(const SpellConfig& spellConfig, bool isAttacking);  // queues it
    static bool IsSingleUseAbility(const SpellConfig& spellConfig);  // the tray disables it once it is cast
    static bool ShouldDisplayTacticCastFailed(TagEnum spell);
    static bool SpellHasRadialRally(const SpellConfig& spell, int32_t spellLevel);
    static EntityController* GetValidTarget(const EntityController* caster, engine::Vector3 targetLocation,
                                            const SpellConfig& spell, int32_t forceRadius = -1);
    static bool HasValidTargets(engine::Vector3 targetLocation, const SpellConfig& spell,
                                PlayerModel* casterModel = nullptr);
    static void PlayEffect(const SpellConfig& spell, int32_t spellLevel, engine::Vector3 targetLocation,
                           float durationOverride = 0);

    // --- the casts of units: no cooldown, no bonuses, no statistics
    static bool CastUnitSpell(TagEnum spellName, int32_t spellLevel, engine::Vector3 targetLocation,
                              EntityController* caster) {
        return CastUnitSpell(spellName, spellLevel, targetLocation, nullptr, caster, false, false);
    }
    static bool CastUnitSpell(TagEnum spellName, int32_t spellLevel, engine::Vector3 targetLocation,
                              EntityController* target, EntityController* caster, bool castInstantly,
                              bool forceTroopsOnly);

    // --- summons (SpellMgrSummons.cpp)
    static bool HelpCastSummonSpell(const SpellConfig& spell, EntityController* caster, engine::Vector3 targetLocation,
                                    int32_t spellLevel, bool forceTroopsOnly, int32_t overrideSummonAmount);
    static void PlayTroop(const TroopRequest& request);
    static engine::Vector3 FindDecoyPlacement(engine::Vector3 targetLocation, EntityController& marker);

    // --- missiles (SpellMgrMissiles.cpp)
    using MissileCasts = std::vector<std::pair<TagEnum, std::vector<MissileCastInfo>>>;
    static void SelectMissileTargets();  // when a battle's world is loaded
    static bool HasOffensiveMissileSpell(const PlayerModel* pm);
    static bool HasEventOffensiveMissileSpell(const PlayerModel* pm);
    static bool IsOffensiveMissileSpell(TagEnum spellName) {
        return spellName == TagEnum::offensive_missile || spellName == TagEnum::event_offensive_missile;
    }
    static int32_t GetNumMissiles(TagEnum missileSpell, const PlayerModel& pm);
    static const MissileCasts& GetMissileCastLocations();
    static const std::vector<MissileCastInfo>& GetMissileCastLocations(TagEnum missileSpell);
    static void CastMissileSpell(int32_t index, TagEnum spellName);

    // --- of the player's level (SpellMgrCosts.cpp); a tactic that isn't defined is logged. Times are seconds.
    static std::string GetDisplayName(TagEnum name);
    static std::string GetDisplayLevel(TagEnum name);
    static TagEnum GetBuildCostKey(TagEnum spellName);
    static int32_t GetBuildCostAmount(TagEnum spellName);
    static double GetBuildTime(TagEnum spellName);
    static bool HasBuildTimeBoost();
    static bool IsMaxLevel(TagEnum spellName);

    // --- researching the next one; at the highest there is nothing to pay or to wait for
    static TagEnum GetUpgradeCostKey(TagEnum spellName);
    static int32_t GetOriginalUpgradeCostAmount(TagEnum spellName);
    static int32_t GetUpgradeCostAmount(TagEnum spellName);
    static int32_t GetUpgradePercentDiscount(TagEnum spellName);
    static double GetUpgradeTime(TagEnum spellName);
    static double GetUpgradeTimeScale(TagEnum spellName);
};

}  // namespace game
