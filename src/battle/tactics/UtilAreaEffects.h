/*
 * Declares the effects that can be laid on one entity or on all that stand around a point, from
 * healing and shields to orders and damage. A caller supplies the place, the reach and the tag to
 * look for, and each call acts on whoever is found at that moment. The caster's model decides
 * whose units a buff reaches, while the player doing the damage is passed along with every hit.
 * Callers that look inside entities, players or spell settings need those headers too.
 */
#pragma once

#include <span>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

// Names alone are enough for the references, pointers and spans below, so these headers stay out
// of every includer.
class EntityController;
class PlayerModel;
struct SpellEffectConfig;

// Area effects of tactics, auras and blessings. Durations are battle seconds; a troop or building type of
// NULL_TAG means any. A bool result tells whether anything was affected.
namespace Util {

// --- one unit
void DoHeal(EntityController& target, float damage, bool isBlessing);  // the living and wounded only
// The amount is given as positive damage, not as a negative heal.
void DoReverseHeal(EntityController& target, float damage, PlayerModel* attackingModel);
// Takes the amount before the target, the other way round from DoHeal.
void DoAuraHeal(float amount, EntityController& target);
void DoAuraInvulnerable(EntityController& target, double duration);
bool DoTargetedInvulnerable(EntityController& target, double duration, double durationBlocksCastOnAttackCounting);
void DoAuraQuickMarch(EntityController& target, double duration, float speedBonus);

// --- the caster's own ground units, decoys excepted
void DoAoeHeal(float amount, float radius, engine::Vector3 targetLocation, const PlayerModel* casterModel);
bool DoAoeInvulnerable(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration,
                       double durationBlocksCastOnAttackCounting, const PlayerModel* casterModel);
bool DoAoeProtection(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration, float protection,
                     const PlayerModel* casterModel);
// Speed comes before damage in the bonuses; both are floats, so a mix-up compiles.
bool DoAoeEmpower(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration,
                  float attackSpeedBonus, float damageBonus, const PlayerModel* casterModel, TagEnum overrideParticle);
bool DoAoeQuickMarch(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration, float speedBonus,
                     const PlayerModel* casterModel);

// --- the city's defenders and buildings
void DoAoeWeaken(float amount, float amountWalls, double duration, float radius, engine::Vector3 targetLocation);
// An amount below 1 still converts one unit if there is one. Generals are passed over.
bool DoAoeConvert(float radius, engine::Vector3 targetLocation, TagEnum troopType, int amount,
                  float convertReduction_attackSpeed, float convertReduction_Health);
bool DoAoeLockdown(float radius, engine::Vector3 targetLocation, TagEnum buildType, double duration);
bool DoAoeHaltDefenderProduction(float radius, engine::Vector3 targetLocation, TagEnum buildType, double duration);
void DoAoeReveal(float radius, engine::Vector3 targetLocation, TagEnum targetType, const std::string& glowType);

// --- orders to the attacker's troops
bool DoSetTroopsTarget(engine::Vector3 targetLocation, float range, TagEnum troopTag);
bool DoSetTroopsTarget(EntityController& victim, float range, TagEnum troopTag);
// The caller picks the troops for the two rally functions; neither checks range or side.
void DoRallyToLocation(std::span<const engine::Ref<EntityController>> hits, engine::Vector3 targetLocation);
void DoRallyToTarget(std::span<const engine::Ref<EntityController>> hits, EntityController& target);
bool DoVolleyTarget(EntityController& victim, float range, TagEnum troopTag);
bool DoSetTroopsPeference(engine::Vector3 targetLocation, TagEnum pref, float range);

// --- damage
void DoAoeDamage(const SpellEffectConfig& se, float amount, float radius, engine::Vector3 isoLocation,
                 PlayerModel* playerDoingDamage);
// The damage multiplier in the settings acts as a plain factor here, and as a percentage on top in
// DoAoeDamage. The same number therefore means different things to the two.
void DoAoeDamageDefender(const SpellEffectConfig& se, float amount, float radius, engine::Vector3 isoLocation,
                         PlayerModel* playerDoingDamage);
void DoNukeDamage(std::span<const engine::Ref<EntityController>> hits, TagEnum damageMultiplierTarget, float amount,
                  float damageMultiplierAmount, PlayerModel* playerDoingDamage);
// Radii and amounts come from the settings alone. The target, if given, is a building that the
// outer ring skips.
void DoAoeDamageWithFalloff(const SpellEffectConfig& se, TagEnum spellName, engine::Vector3 isoLocation,
                            const EntityController* target, PlayerModel* playerDoingDamage, bool isWorldWar);

}  // namespace Util
}  // namespace game
