/*
 * Takes a tactic from the request to cast it to the moment its effects apply, both for the
 * player's casts and for those of units. Either path fills a SpellCast, checks it, shows its
 * effect and then applies it, or schedules a second call of itself with castInstantly set when the
 * tactic has a delay. The checks also write to the cast: the target and the decoy's drop result
 * that they find travel with it into ApplyEffects. Cooldown, statistics and threat are recorded
 * for the player's casts alone, and only after the effects were applied.
 */
#include <algorithm>
#include <limits>

#include "app/Main.h"
#include "battle/combat/CombatProgress.h"
#include "battle/combat/TurtleShipHelper.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellEffects.h"
#include "battle/tactics/SpellMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

// The checks that a cast passes before its effects apply. Their order is part of every stored replay.
namespace game {
namespace {

using DropResult = Util::TroopDropResult;

// An old replay may name a tactic or a level that the configuration no longer has.
const SpellConfig* FindCastable(TagEnum spellName, int32_t level) {
    const SpellConfig* spell = SpellConfig::Get(spellName);
    // Both the tactic and this level of it must exist, so a caller that gets a config back can
    // rely on the level being there.
    if (spell && spell->GetSpellLevel(level)) return spell;
    DBG::Log("Spell level {0} not present in spell {1}", DBG::ERROR, DBG::Main, level, spellName);
    return nullptr;
}

// The same checks run again while a replay is shown, but nobody is casting then, so the message is
// left out.
void TellCaster(std::string_view message) {
    if (!Main::IsInReplay()) GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message));
}

// Applies one of three placement rules. A refusal pulses the no-troops zones only if the tactic is
// bound to places where troops may stand, since those zones explain nothing for the others.
bool AcceptLocation(SpellCast& cast) {
    const SpellConfig& spell = cast.spell;
    bool isAccepted = false;
    if (!spell.needsValidTroopLocation) {
        isAccepted = Util::CanCastSpell(cast.location) == DropResult::CanPlace;
    } else if (spell.name == TagEnum::trade_decoy) {
        // The decoy is the one tactic that passes with results other than CanPlace; just
        // InvalidLocation stops it. The result is kept in the cast, which goes on to ApplyEffects.
        cast.decoyDropResult = Util::CanDropAt(cast.location);
        isAccepted = cast.decoyDropResult != DropResult::InvalidLocation;
    } else {
        isAccepted = Util::CanPlaceTroops(cast.location) == DropResult::CanPlace;
    }
    if (isAccepted) return true;
    if (spell.needsValidTroopLocation) NoTroopsZoneManager::Pulse();
    TellCaster(spell.summonTroops ? "input_invalid_drop" : "invalid_cast_location");
    return false;
}

// Settles whom the tactic hits. A radius of 1 or less means a single target: the given one,
// otherwise the nearest valid one, and none at all is fine if the place itself can be targeted. A
// wider tactic only needs somebody valid in its area, and that is not asked again when
// castInstantly is set, so a delayed cast isn't lost because its targets moved away meanwhile.
bool AcceptTarget(SpellCast& cast, bool castInstantly) {
    const SpellConfig& spell = cast.spell;
    if (cast.HasEffect("target_radial")) {
        if (!SpellEffects::HasValidTargets(cast)) return false;
        // Replaces a target that was passed in. The 0 forces a search right at the location, where
        // the default of -1 would use the tactic's own radius. Finding nobody there doesn't refuse
        // the cast.
        cast.target = SpellMgr::GetValidTarget(cast.caster, cast.location, spell, 0);
    } else if (spell.radius <= 1) {
        if (!cast.target) cast.target = SpellMgr::GetValidTarget(cast.caster, cast.location, spell);
        return cast.target || spell.canTargetLocation || SpellMgr::IsOffensiveMissileSpell(spell.name);
    } else if (!castInstantly && !SpellEffects::HasValidTargets(cast)) {
        if (spell.summonTroops) TellCaster("input_invalid_drop");
        return false;
    }
    return true;
}

// A healing field's effect lasts as long as the field.
float SecondsShown(const SpellCast& cast) {
    // Heal effects of 5 and 8 seconds give 8. Without a heal effect the result stays 0, which is
    // also PlayEffect's default for durationOverride.
    int32_t seconds = 0;
    for (const SpellEffectConfig* effect : cast.Effects())
        if (effect->markerType == TagEnum::heal) seconds = std::max(seconds, effect->duration);
    return static_cast<float>(seconds);
}

// Calls `again` with the target and the caster after the tactic's delay. A cast whose caster is gone by then is
// dropped.
template <class Again>
void CastAfterDelay(const SpellCast& cast, Again again) {
    const bool isAttackers = &cast.casterModel == BattleMgr::GetAttackerModel();
    // The attacker's casts go through AwaitEffect, which keeps the battle from ending for lack of
    // troops while the effect is pending. The defender's use the plain battle timer.
    const auto wait = isAttackers ? &SpellMgr::AwaitEffect : &BattleMgr::WaitSecondsDeterministic;
    // Target and caster are held as references because either may be gone when the delay ends. An
    // empty caster alone is ambiguous, so hadCaster tells a cast that never had one, which goes
    // ahead, from one that lost it. An empty target is passed on as null, and a single-target
    // tactic then looks for a new one.
    wait(static_cast<float>(cast.spell.effectDelay),
         [again, target = EntityController::Ref(cast.target), caster = EntityController::Ref(cast.caster),
          hadCaster = bool(cast.caster)] {
             if (caster || !hadCaster) again(target.Get(), caster.Get());
         });
}

void RecordCast(const SpellCast& cast, bool ignoreCooldown) {
    const SpellConfig& spell = cast.spell;
    BattleMgr::OnSpellDeployed(spell.name, cast.level);
    SpellMgr::GetPlayerModel()->OnSpellCast(spell.name);
    // Tactics that summon are left out of the tactic count below, as are combat tactics. The
    // terracotta army is the exception: it summons but isn't treated as such here.
    const bool summons = spell.name != TagEnum::wonder_summon_terracottaarmy && cast.HasEffect("summon");
    if (!spell.combatTactic && !summons) CombatProgress::CountTacticCast(spell.popValue);
    // For a delayed tactic the cooldown starts when the effects apply, not when the cast is
    // accepted. One that is already running is left alone rather than started over.
    if (spell.cooldown > 0 && !ignoreCooldown && !SpellMgr::OnCooldown(spell.name)) SpellMgr::StartCooldown(spell.name);
    if (spell.contributesThreat) BattleMgr::UpdateThreatTrackers_Spell(spell.name);
}

// Walls are targets for both sides, which is why they are tested before no_target and before the
// side.
bool IsTacticTarget(const EntityController& entity, bool isAttackers) {
    if (entity.HasTag(TagEnum::wall)) return true;
    // The player_troop tag marks the attacker's units. With isAttackers true, entities that have
    // it are skipped as friends; with false, those that lack it are.
    if (entity.HasTag(TagEnum::no_target) || entity.HasTag(TagEnum::player_troop) == isAttackers) return false;
    return !isAttackers || entity.CanBeAttacked();
}

// The ship performs the attack in place of the caster, with the cast's level and location. If no
// ship can be summoned, nothing is fired.
void FireFromTurtleShip(const SpellCast& cast) {
    if (EntityController* ship = TurtleShipHelper::Summon(cast.casterModel))
        ship->PerformSpellAttack(cast.spell, cast.level, cast.location, &cast.casterModel);
}

}  // namespace

// Runs twice for a tactic with a delay. The first call checks everything, shows the effect,
// schedules the second and returns true without recording anything. The second skips the cooldown
// and the display, checks the location and the target again, and applies the effects, so true from
// the first call doesn't promise that they will happen.
bool SpellMgr::CastSpell(TagEnum spellName, engine::Vector3 targetLocation, EntityController* target,
                         EntityController* caster, bool castInstantly, bool ignoreCooldown) {
    // castInstantly passes because the cooldown may have started during the delay of a cast that
    // was already accepted.
    if (OnCooldown(spellName) && !ignoreCooldown && !castInstantly) return false;
    const bool isAttacking = !caster || caster->pm == BattleMgr::GetAttackerModel();
    PlayerModel* casterModel = isAttacking ? BattleMgr::GetAttackerModel() : BattleMgr::GetDefenderModel();
    const int32_t level = GetSpellLevel(spellName, isAttacking);
    const SpellConfig* spell = FindCastable(spellName, level);
    // GetSpellLevel answers 1 when a side has no model, so a valid level doesn't prove that there
    // is one.
    if (!spell || !casterModel) return false;

    SpellCast cast{*spell, level, targetLocation, *casterModel, caster, target};
    cast.applyBonuses = !spell->generalAbility;
    if (!AcceptLocation(cast) || !AcceptTarget(cast, castInstantly)) return false;
    if (!castInstantly) PlayEffect(*spell, level, targetLocation, SecondsShown(cast));
    if (!castInstantly && spell->effectDelay > 0) {
        // Captures the arguments and not the cast, which lives on this call's stack and is gone
        // when the delay ends. The second call builds its own.
        CastAfterDelay(cast, [=](EntityController* laterTarget, EntityController* laterCaster) {
            CastSpell(spellName, targetLocation, laterTarget, laterCaster, true, false);
        });
        return true;
    }
    // When the effects refuse the cast, nothing is recorded, so no cooldown starts.
    if (!SpellEffects::ApplyEffects(cast)) return false;
    RecordCast(cast, ignoreCooldown);
    return true;
}

// Takes the level from the caller and the side from the caster's own model. The location isn't
// checked and RecordCast isn't called; otherwise the course is that of CastSpell, with a second
// call after the delay.
bool SpellMgr::CastUnitSpell(TagEnum spellName, int32_t spellLevel, engine::Vector3 targetLocation,
                             EntityController* target, EntityController* caster, bool castInstantly,
                             bool forceTroopsOnly) {
    PlayerModel* casterModel = caster ? caster->pm : BattleMgr::GetAttackerModel();
    const SpellConfig* spell = FindCastable(spellName, spellLevel);
    if (!spell || !casterModel) return false;

    SpellCast cast{*spell, spellLevel, targetLocation, *casterModel, caster, target};
    cast.forceTroopsOnly = forceTroopsOnly;
    // The ship carries out this cast, so none of the steps below run and the caller gets false.
    if (spellName == TagEnum::trade_turtle_boat) {
        FireFromTurtleShip(cast);
        return false;
    }
    // Follows AcceptTarget's rules for one target and for an area, except that a summoning tactic
    // goes ahead with nobody in its area.
    if (spell->radius <= 1) {
        if (!target) cast.target = GetValidTarget(caster, targetLocation, *spell);
        if (!cast.target && !spell->canTargetLocation) return false;
    } else if (!castInstantly && !SpellEffects::HasValidTargets(cast) && !spell->summonTroops) {
        return false;
    }
    if (!castInstantly) PlayEffect(*spell, spellLevel, targetLocation);
    if (!castInstantly && spell->effectDelay > 0) {
        CastAfterDelay(cast, [=](EntityController* laterTarget, EntityController* laterCaster) {
            CastUnitSpell(spellName, spellLevel, targetLocation, laterTarget, laterCaster, true, false);
        });
        return true;
    }
    if (!SpellEffects::ApplyEffects(cast)) return false;
    AudioMgr::Play(Util::GetAudioTag(spellName), AudioClipAction::Place);
    return true;
}

void SpellMgr::CastInstantSpell(const SpellConfig& spellConfig, bool isAttacking) {
    if (spellConfig.targetEntity == TagEnum::NULL_TAG)
        return DBG::Log("We do not currently support instantCast spells without a targetEntity!", DBG::ERROR);
    const PlayerModel* side = isAttacking ? BattleMgr::GetAttackerModel() : BattleMgr::GetDefenderModel();
    // The first living match on the right side casts from where it stands; further ones with the
    // same tag are ignored.
    for (const EntityController::Ref& caster : TagQuery::All(spellConfig.targetEntity))
        if (caster->pm == side)
            return Main::QueueSpellCast(spellConfig.name, caster->isobody->position(), caster.Get(), false);
    DBG::Log("DeployTroopsWinControler.QueueSpellToCast(): targetEntity is null (probably dead)");
}

// True just for the tactic of general_kavrel, and only while the attacker's TECH_LEADER_KAVREL
// total is below 1.
bool SpellMgr::IsSingleUseAbility(const SpellConfig& spellConfig) {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    return spellConfig.targetEntity == TagEnum::general_kavrel && attacker &&
           attacker->GetTotalStat(TagEnum::TECH_LEADER_KAVREL) < 1;
}

bool SpellMgr::ShouldDisplayTacticCastFailed(TagEnum spell) {
    return spell != TagEnum::trade_decoy && !Util::IsTroopSpell(spell);
}

bool SpellMgr::SpellHasRadialRally(const SpellConfig& spell, int32_t spellLevel) {
    return std::ranges::count(SpellConfig::GetEffects(spell.name, spellLevel), "target_radial",
                              &SpellEffectConfig::type) > 0;
}

bool SpellMgr::HasValidTargets(engine::Vector3 targetLocation, const SpellConfig& spell, PlayerModel* casterModel) {
    if (!casterModel) casterModel = BattleMgr::GetAttackerModel();
    if (!casterModel) return false;
    const int32_t level = casterModel->GetSpellLevel(spell.name);
    // The level has to be confirmed first, as the temporary cast is built on it. That cast has no
    // caster, so targets are judged for the model's side without one.
    return FindCastable(spell.name, level) &&
           SpellEffects::HasValidTargets({spell, level, targetLocation, *casterModel});
}

// Returns the valid entity closest to the location, or null. Of two at the same distance the
// earlier in the list wins, so the list's order affects the result.
EntityController* SpellMgr::GetValidTarget(const EntityController* caster, engine::Vector3 targetLocation,
                                           const SpellConfig& spell, int32_t forceRadius) {
    const bool isAttackers = !caster || caster->HasTag(TagEnum::player_troop);
    // Only -1 stands for the tactic's own radius; 0 is a real radius and stays 0.
    const auto radius = static_cast<float>(forceRadius == -1 ? spell.radius : forceRadius);
    const auto candidates = Util::GetEntitiesInIsoAreaOfType(targetLocation, radius, spell.targetType);
    EntityController* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const EntityController::Ref& candidate : candidates->List) {
        const float distance = engine::Vector3::Distance(candidate->isobody->position(), targetLocation);
        if (distance >= least || !IsTacticTarget(*candidate, isAttackers)) continue;
        nearest = candidate.Get();
        least = distance;
    }
    return nearest;
}

void SpellMgr::PlayEffect(const SpellConfig& spell, int32_t spellLevel, engine::Vector3 targetLocation,
                          float durationOverride) {
    const SpellLevelConfig* level = spell.GetSpellLevel(spellLevel);
    if (spell.manualParticles || !level) return;
    const bool isOverridden = level->particleNameOverride != TagEnum::NULL_TAG;
    // A level's override beats the ammo particle, which beats the general one. The ammo radius
    // goes with the ammo particle alone: a level that overrides the particle is drawn at
    // spell.radius even if the tactic has an ammo particle.
    const bool showsAmmo = !isOverridden && spell.ammoParticleName != TagEnum::NULL_TAG;
    const TagEnum effect = isOverridden ? level->particleNameOverride
                           : showsAmmo  ? spell.ammoParticleName
                                        : spell.particleName;
    ParticleEffectsMgr::Play(effect, IsoTransform::iso2Screen(targetLocation),
                             showsAmmo ? spell.ammoRadius : spell.radius, ParticleEffectsMgr::WHOLE_EFFECT, nullptr,
                             durationOverride);
}

}  // namespace game
