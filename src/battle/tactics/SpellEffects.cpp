/*
 * Decides whether a tactic has a reason to be cast at a place, and carries out its effects. Each
 * effect names its type as a string, and KindOf finds the row of EFFECT_KINDS with a test for
 * targets and a function that applies it. HasValidTargets runs the tests and ApplyEffects the
 * functions, both over the list from SpellCast::Effects. Neither calls the other, so a caller that
 * wants the check has to make it first. The applying functions report whether they took hold,
 * which decides the result and the screen shake.
 */
#include "battle/tactics/SpellEffects.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/AoeManager.h"
#include "battle/army/TroopConfig.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/combat/WeakenedDamage.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMarkerHelper.h"
#include "battle/tactics/SpellMgr.h"
#include "battle/tactics/UtilAreaEffects.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/camera/CameraShake.h"
#include "presentation/display/EntityFactory.h"
#include "progression/museum/UtilArtifacts.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"

namespace game {

std::vector<const SpellEffectConfig*> SpellCast::Effects() const {
    const SpellLevelConfig* config = spell.GetSpellLevel(level);
    // The caster's model goes along here, which SpellConfig::GetEffects doesn't do. An undefined
    // level gives an empty list, so such a cast has no targets and applies nothing.
    return config ? config->GetSpellEffects(&casterModel) : std::vector<const SpellEffectConfig*>();
}

bool SpellCast::HasEffect(std::string_view type) const {
    // Compares the plain type, so it also finds types like "charge" that have nothing to apply.
    return std::ranges::count(Effects(), type, &SpellEffectConfig::type) > 0;
}

namespace SpellEffects {
namespace {

using Effect = const SpellEffectConfig&;
using Cast = const SpellCast&;

bool IsDecoyTactic(Cast cast) {
    return cast.spell.name == TagEnum::trade_decoy || cast.spell.name == TagEnum::trade_decoy_assassin;
}

bool IsAttackers(Cast cast) {
    // Compares addresses, not contents: a copy of the attacker's model would not count as the
    // attacker.
    return &cast.casterModel == BattleMgr::GetAttackerModel();
}

// --- amounts

float Raised(Cast cast, int32_t amount, int32_t percent) {
    const auto plain = static_cast<float>(amount);
    // An amount of 200 with 15 percent becomes 200 * 115 / 100 = 230, or stays 200 when the cast
    // applies no bonuses.
    return cast.applyBonuses ? plain * (100 + static_cast<float>(percent)) / 100 : plain;
}

// The percentages are summed and then applied once, so they don't compound: 10, 5 and 20 percent
// turn 100 into 135.
float Potency(Cast cast, Effect effect) {
    const PlayerModel& caster = cast.casterModel;
    int32_t percent = caster.GetTotalStat(TagEnum::TECH_TACTIC_DAMAGE);
    if (Main::ShouldApplyCoalitions() && !IsDecoyTactic(cast))
        percent += caster.GetTotalStat(TagEnum::boost_coalition_tactics_damage);
    // Only these two tactics add their own research to the amount. The radial rally also has a row
    // in that table, but its bonus goes into the speed in SpeedUp.
    if (cast.spell.name == TagEnum::trade_heal || cast.spell.name == TagEnum::trade_sabotage)
        percent += SpellConfig::GetTechEffectBonus(cast.spell.name, &caster);
    return Raised(cast, effect.amount, percent);
}

// A timed effect has its seconds in `amount`.
float Seconds(Cast cast, Effect effect) {
    // Includes the tactic's own duration bonus. PlaceMarker leaves that out and takes its time
    // from another field, so it doesn't use this function.
    return Raised(cast, effect.amount, SpellConfig::GetDurationBonus(cast.spell.name, true, &cast.casterModel));
}

// This is the tactic's area, which the target tests search. The overload for an effect gives that
// effect's own radius, which can differ, so the argument decides which area is meant.
float Radius(Cast cast) {
    return static_cast<float>(cast.spell.radius);
}

float Radius(Effect effect) {
    return static_cast<float>(effect.radius);
}

// --- whether the area holds a target

template <class Test>
bool AnyInArea(Cast cast, TagEnum tag, Test test) {
    const auto entities = Util::GetEntitiesInIsoAreaOfType(cast.location, Radius(cast), tag);
    return std::ranges::any_of(entities->List, [&test](const EntityController::Ref& entity) { return test(*entity); });
}

bool Anywhere(Cast) {
    return true;
}

bool OnOwnTroops(Cast cast) {
    const bool isDefenders = &cast.casterModel == BattleMgr::GetDefenderModel();
    // A caster who isn't the defender is taken to own the player_troop units. Air units and decoys
    // alone are no reason to cast.
    return AnyInArea(cast, isDefenders ? TagEnum::defender : TagEnum::player_troop,
                     [](auto& unit) { return !unit.IsAirUnit() && !unit.IsDecoy(); });
}

bool OnEnemies(Cast cast) {
    // For the defender, living troops of the attacker count. A caster on neither side has no
    // enemies, and the area isn't searched.
    if (!IsAttackers(cast))
        return &cast.casterModel == BattleMgr::GetDefenderModel() &&
               AnyInArea(cast, TagEnum::player_troop, [](auto& unit) { return !unit.IsDead(); });
    // The search isn't narrowed to one tag, because attackers may hit different sorts of entity;
    // the test then leaves out their own troops, the dead and whatever can't be attacked.
    return AnyInArea(cast, TagEnum::NULL_TAG, [](auto& entity) {
        return !entity.HasTag(TagEnum::player_troop) && entity.CanBeAttacked() && !entity.IsDead();
    });
}

bool OnDefenders(Cast cast) {
    return AnyInArea(cast, TagEnum::defender,
                     [](auto& unit) { return TroopConfig::GetType(unit.entityId) != TagEnum::general; });
}

// The tag is a template parameter so that each variant is a plain function, which the pointers in
// EFFECT_KINDS need.
template <TagEnum REQUIRED>
bool OnDefences(Cast cast) {
    return AnyInArea(cast, TagEnum::building, [](auto& building) {
        return !building.IsDead() && building.CanBeLockDowned() && building.HasTag(REQUIRED);
    });
}

bool OnBuildings(Cast cast) {
    return AnyInArea(cast, TagEnum::building,
                     [](auto& building) { return !building.IsDead() && building.HasTag(TagEnum::attackable); });
}

bool OnFreeGround(Cast cast) {
    const Util::TroopDropResult result = Util::CanPlaceTroops(cast.location);
    // This test has a visible side effect: a refusal because of the zone makes the zone pulse for
    // the player. Other refusals don't.
    if (result == Util::TroopDropResult::NoTroopZone) NoTroopsZoneManager::Pulse();
    return result == Util::TroopDropResult::CanPlace;
}

// --- summons

bool Summon(Cast cast, Effect) {
    return SpellMgr::HelpCastSummonSpell(cast.spell, cast.caster, cast.location, cast.level, cast.forceTroopsOnly, 0);
}

bool SummonTroopsOnly(Cast cast, Effect) {
    // Same as Summon, but troops only is forced, whatever the cast says.
    return SpellMgr::HelpCastSummonSpell(cast.spell, cast.caster, cast.location, cast.level, true, 0);
}

// Each age from the fifth on has a tactic of its own; the artifact decides how many units come.
bool SummonByArtifact(Cast cast, Effect effect) {
    constexpr int32_t AGES_WITHOUT_ARTIFACTS = 4;
    // Age 7 gives "3", so the tactic looked up has the cast tactic's name followed by "_level_3".
    // If none is defined, nothing is summoned.
    const std::string level = std::to_string(cast.casterModel.GetAge() - AGES_WITHOUT_ARTIFACTS);
    const SpellConfig* ofAge = SpellConfig::Get(Tag::FindByParts({ToText(cast.spell.name), "_level_", level}));
    return ofAge &&
           SpellMgr::HelpCastSummonSpell(*ofAge, cast.caster, cast.location, 1, cast.forceTroopsOnly,
                                         Util::GetActiveModifierMaxLevel(effect.artifactModifier, cast.casterModel));
}

// --- orders

bool Rally(Cast cast, Effect effect) {
    // A target entity takes precedence over the location.
    return cast.target ? Util::DoSetTroopsTarget(*cast.target, Radius(effect), effect.targetType)
                       : Util::DoSetTroopsTarget(cast.location, Radius(effect), effect.targetType);
}

bool Volley(Cast cast, Effect effect) {
    // Needs a target entity: a cast on bare ground does nothing, even if OnBuildings found a
    // building nearby.
    return cast.target && Util::DoVolleyTarget(*cast.target, Radius(effect), effect.targetType);
}

bool SetPreference(Cast cast, Effect effect) {
    return Util::DoSetTroopsPeference(cast.location, effect.targetType, Radius(effect));
}

// --- help for the caster's side

bool Protect(Cast cast, Effect effect) {
    return Util::DoAoeProtection(Radius(effect), cast.location, effect.targetType, Seconds(cast, effect),
                                 effect.damageBonus, &cast.casterModel);
}

bool Empower(Cast cast, Effect effect) {
    return Util::DoAoeEmpower(Radius(effect), cast.location, effect.targetType, Seconds(cast, effect),
                              effect.attackSpeedBonus, effect.damageBonus, &cast.casterModel, effect.overrideParticle);
}

bool SpeedUp(Cast cast, Effect effect) {
    float bonus = effect.speedBonus;
    if (cast.spell.name == TagEnum::trade_radial_rally)
        bonus = SpellConfig::GetAssaultRallyBonusMultiplier(cast.spell.name, &cast.casterModel) * (bonus - 1) + 1;
    return Util::DoAoeQuickMarch(Radius(effect), cast.location, effect.targetType, Seconds(cast, effect), bonus,
                                 &cast.casterModel);
}

bool MakeInvulnerable(Cast cast, Effect effect) {
    // Uses the tactic's radius, unlike the three functions above, which use the effect's own.
    return Util::DoAoeInvulnerable(Radius(cast), cast.location, effect.targetType, Seconds(cast, effect),
                                   effect.blocksCastOnAttackCountingDuration, &cast.casterModel);
}

bool MakeTargetInvulnerable(Cast cast, Effect effect) {
    return cast.target &&
           Util::DoTargetedInvulnerable(*cast.target, Seconds(cast, effect), effect.blocksCastOnAttackCountingDuration);
}

bool Heal(Cast cast, Effect effect) {
    Util::DoAoeHeal(Potency(cast, effect), Radius(cast), cast.location, &cast.casterModel);
    // Counts as having taken hold even if nobody was there to heal.
    return true;
}

bool HealTarget(Cast cast, Effect effect) {
    constexpr float ANIMATION_HEIGHT = 2;
    if (!cast.target) return false;
    Util::DoAuraHeal(Potency(cast, effect), *cast.target);
    Util::ShowHealAnimation(*cast.target, ANIMATION_HEIGHT);
    return true;
}

// --- harm for the other side

bool Damage(Cast cast, Effect effect) {
    float amount = Potency(cast, effect);
    if (cast.target) {
        // On a single target the multiplier applies only if the target carries the tag, and the
        // factor for weakened targets comes on top. In the area branches the effect is handed over
        // and nothing is multiplied here.
        if (cast.target->HasTag(effect.damageMultiplierTarget)) amount *= effect.damageMultiplierAmount;
        cast.target->ApplyAttackDamage(amount * WeakenedDamageFactor(*cast.target), &cast.casterModel);
    } else if (IsAttackers(cast)) {
        Util::DoAoeDamage(effect, amount, Radius(cast), cast.location, &cast.casterModel);
    } else if (&cast.casterModel == BattleMgr::GetDefenderModel()) {
        Util::DoAoeDamageDefender(effect, amount, Radius(cast), cast.location, &cast.casterModel);
    } else {
        DBG::Log("Spell caster is neither attacker or defender. No aoe damage processed!", DBG::ERROR);
        return false;
    }
    return true;
}

bool LaunchMissile(Cast cast, Effect effect) {
    constexpr float SHAKE_INTENSITY = 12, SHAKE_DECAY = 24;
    Util::DoAoeDamageWithFalloff(effect, cast.spell.name, cast.location, cast.target, &cast.casterModel,
                                 BattleMgr::IsWorldWar());
    // The missile shakes the camera itself. If the tactic also has screenShake set, ApplyEffects
    // asks for a second shake.
    Util::CameraShake(SHAKE_INTENSITY, SHAKE_DECAY);
    AudioMgr::Play(TagEnum::offensive_missile);
    return true;
}

bool LockDown(Cast cast, Effect effect) {
    // The target type comes from the tactic here, not from the effect; HaltDefenders does the
    // same.
    return Util::DoAoeLockdown(Radius(cast), cast.location, cast.spell.targetType, Seconds(cast, effect));
}

bool HaltDefenders(Cast cast, Effect effect) {
    return Util::DoAoeHaltDefenderProduction(Radius(cast), cast.location, cast.spell.targetType, Seconds(cast, effect));
}

bool Convert(Cast cast, Effect effect) {
    // The stat is added as a number and not as a percentage: an amount of 5 and a total of 2 give
    // 7.
    const int32_t most = effect.amount + SpellMgr::GetPlayerModel()->GetTotalStat(TagEnum::CONVERT_BONUS);
    return Util::DoAoeConvert(Radius(cast), cast.location, effect.targetType, most, effect.attackSpeedBonus,
                              effect.damageBonus);
}

bool Weaken(Cast cast, Effect effect) {
    // Amount and duration go in as configured, without the caster's bonuses.
    Util::DoAoeWeaken(static_cast<float>(effect.amount), effect.amountBonusVsWalls, effect.duration, Radius(cast),
                      cast.location);
    return true;
}

bool Reveal(Cast cast, Effect effect) {
    Util::DoAoeReveal(Radius(effect), cast.location, effect.targetType, cast.spell.highlightType);
    return true;
}

// --- effects that stay

bool PlaceMarker(Cast cast, Effect effect) {
    EntityController* marker = EntityFactory::CreateEntityByConfig(TagEnum::spell_marker, cast.casterModel);
    if (!marker) return false;
    // The marker stands at the chosen spot before FindDecoyPlacement is asked, since that function
    // receives the marker itself.
    marker->ForcePosition(cast.location);
    // Only decoys are moved, and only when the cast recorded that they were dropped in the zone
    // where troops aren't allowed. Other markers stay where they were aimed.
    const bool isInTheWay = IsDecoyTactic(cast) && cast.decoyDropResult == Util::TroopDropResult::NoTroopZone;
    const engine::Vector3 place = isInTheWay ? SpellMgr::FindDecoyPlacement(cast.location, *marker) : cast.location;
    // A marker needs `amount` for its strength, so its time is in `duration`. Only the general
    // duration bonus applies to it.
    const float seconds =
        Raised(cast, effect.duration, SpellConfig::GetDurationBonus(cast.spell.name, false, &cast.casterModel));
    // A marker of type dot is aimed at the other side, any other at the caster's own. For an
    // attacker, dot gives DefenderGround and the rest PlayerGround; for the defender it is the
    // reverse.
    const bool hitsAttackers = IsAttackers(cast) != (effect.markerType == TagEnum::dot);
    const int targets = hitsAttackers ? AoeManager::PlayerGround : AoeManager::DefenderGround;
    const float amount = Potency(cast, effect);
    // The decoy amount is cut to a whole number: 4 raised by 15 percent is 4.6 and gives 4.
    if (IsDecoyTactic(cast))
        marker->InitDecoyMarker(effect.markerType, engine::RoundTowardZero(amount), seconds, Radius(cast), effect,
                                place, targets, cast.spell.particleName);
    else
        marker->Get<SpellMarkerHelper>()->InitMarker(effect.markerType, amount, seconds, Radius(cast), effect, place,
                                                     targets);
    // Comes last, so that the simulation gets the marker only once it is fully set up.
    Main::AddToSimulation(marker);
    return true;
}

struct EffectKind {
    std::string_view type;
    bool (*hasTargets)(Cast);     // null: it gives no reason to cast
    bool (*apply)(Cast, Effect);  // null: it does nothing
};

// The strings must match the effect types in the configuration. A tactic whose effects all have a
// null test never passes HasValidTargets, while "charge" and "decoy" permit the cast but apply
// nothing.
constexpr EffectKind EFFECT_KINDS[] = {
    {"summon", OnFreeGround, Summon},
    {"summon_troops_only_forced", Anywhere, SummonTroopsOnly},
    {"artifact_summon", nullptr, SummonByArtifact},
    {"target", Anywhere, Rally},
    {"target_radial", OnOwnTroops, Rally},
    {"volley", OnBuildings, Volley},
    {"combat_tactic", nullptr, SetPreference},
    {"protection", OnOwnTroops, Protect},
    {"empower", OnOwnTroops, Empower},
    {"speed_boost", OnOwnTroops, SpeedUp},
    {"invulnerable", OnOwnTroops, MakeInvulnerable},
    {"invulnerable_self", nullptr, MakeTargetInvulnerable},
    {"heal", OnOwnTroops, Heal},
    {"heal_self", nullptr, HealTarget},
    {"damage", OnEnemies, Damage},
    {"missile_launch", Anywhere, LaunchMissile},
    {"event_missile_launch", Anywhere, LaunchMissile},
    {"lockdown", OnDefences<TagEnum::building>, LockDown},
    {"halt_defender_production", OnDefences<TagEnum::disabled_by_blitzkrieg>, HaltDefenders},
    {"convert", OnDefenders, Convert},
    {"weaken", Anywhere, Weaken},
    {"reveal", Anywhere, Reveal},
    {"spell_marker", Anywhere, PlaceMarker},
    {"charge", Anywhere, nullptr},
    {"decoy", Anywhere, nullptr},
};

EffectKind KindOf(Effect effect) {
    const auto found = std::ranges::find(EFFECT_KINDS, effect.type, &EffectKind::type);
    // An unknown type gets two null pointers, so it neither justifies a cast nor does anything,
    // and the other effects go on as usual.
    return found != std::end(EFFECT_KINDS) ? *found : EffectKind{};
}

}  // namespace

bool HasValidTargets(const SpellCast& cast) {
    // The order of the effects matters. One effect with targets is enough, but a summon on
    // forbidden ground ends the search: "summon" before "target" gives false there, while "target"
    // before "summon" has already given true.
    for (const SpellEffectConfig* effect : cast.Effects()) {
        const auto hasTargets = KindOf(*effect).hasTargets;
        if (hasTargets && hasTargets(cast)) return true;
        if (hasTargets == OnFreeGround) return false;  // no later effect makes up for a summon in the wrong place
    }
    return false;
}

bool ApplyEffects(const SpellCast& cast) {
    bool tookHold = false;
    // The |= still calls apply after an earlier success. Written with ||, it would skip the
    // remaining effects once one took hold.
    for (const SpellEffectConfig* effect : cast.Effects())
        if (const auto apply = KindOf(*effect).apply) tookHold |= apply(cast, *effect);
    // A cast that achieved nothing doesn't shake the screen.
    if (tookHold && cast.spell.screenShake)
        Util::CameraShake(CameraShake::DEFAULT_SHAKE_INTENSITY, CameraShake::DEFAULT_SHAKE_DECAY);
    return tookHold;
}

}  // namespace SpellEffects
}  // namespace game
