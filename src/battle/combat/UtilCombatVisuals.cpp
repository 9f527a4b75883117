/*
 * Turns hits, heals and buffs into particles, sprite clips and tints. A hit picks an effect from
 * the source's kind and level and from the target's tags, then a place on the target, and projects
 * that to the screen. Sprite clips all pass through the longest ShowAnimation, which enforces the
 * limits with a shared list of running clips and dismisses each when its time is up. Buffs are
 * driven by one table, read both when a buff is shown and when it is hidden.
 */
#include "battle/combat/UtilCombatVisuals.h"

#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "battle/combat/UtilTargets.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/Util.h"
#include "engine/Tween.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sprite.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/EntityController.h"

namespace game::Util {
namespace {
namespace CombatLooks {

using enum TagEnum;

// --- hits

engine::Vector3 Scattered(const EntityController& target, int cells) {
    // Draws points in a cube until one falls inside the unit sphere, then drops the height. The
    // result lies at most `cells` from the target's position, more often near the middle than at
    // the rim; with 0 cells it is the position itself.
    engine::Vector3 offset;
    do {
        offset = {UnseededRandomFloat() * 2 - 1, UnseededRandomFloat() * 2 - 1, UnseededRandomFloat() * 2 - 1};
    } while (offset.LengthSquared() > 1);
    return target.isobody->position() + engine::Vector3(offset.XY()) * static_cast<float>(cells);
}

engine::Vector3 HitPlace(const EntityController& source, const EntityController& target) {
    // The division is whole: a footprint of 4 gives 0 and hits the exact middle, while 10 scatters
    // up to 2 cells.
    if (!target.HasTag(bastion)) return Scattered(target, target.GetFootprintSize() / 5);
    return GetTargetLocation(target, (target.isobody->position() - source.isobody->position()).Normalized());
}

TagEnum HitEffect(const EntityController& source, const EntityController& target) {
    const TagEnum kind = source.entityId;
    if (source.HasTag(uses_tank_hit_particle)) return tank_hit;
    if (kind == rangedsiege) return source.GetLevel() >= 4 ? tank_hit : NULL_TAG;
    if (kind == cavalry) return source.GetLevel() >= 6 ? tank_hit : NULL_TAG;
    // Comes after the tagged, siege and cavalry cases, so those keep their heavy hit on a weak
    // device, while everything below is dropped there.
    if (ScalabilityMgr::IsLowEndDevice()) return NULL_TAG;
    if (!target.HasTag(building) && !target.HasTag(wall)) return Unit_Hit;
    const bool isTank =
        kind == heavytank || kind == merc_industrial_heavytank || kind == defender_merc_industrial_heavytank;
    return isTank ? tank_hit : Building_Hit;
}

void ShowHit(const EntityController& source, EntityController& target) {
    const int size = target.GetFootprintSize();
    const auto play = [&](TagEnum effect) {
        // Building_Hit spreads wider than the rest: with a footprint of 15 it lands within 5
        // cells, other effects within 3. It also scatters over a bastion, where the others use the
        // side that was struck.
        const engine::Vector3 place = effect == Building_Hit ? Scattered(target, size / 3) : HitPlace(source, target);
        ParticleEffectsMgr::Play(effect, IsoTransform::iso2Screen(place), size, ParticleEffectsMgr::WHOLE_EFFECT,
                                 &target);
    };
    // A decoy shows its own hit or none, never the ordinary effects.
    if (target.HasTag(decoy_troop)) {
        if (target.entityId == decoy_tank) play(decoy_tank_hit);
        if (target.entityId == decoy_soldier) play(decoy_soldier_hit);
        return;
    }
    // An extra effect on top of the ordinary one, played only while the ram's skill is unused.
    if (source.IsBatteringRam() && !source.HasUsedBatteringRamSkill() && target.HasTag(wall)) play(sapper_hit);
    play(HitEffect(source, target));
}

// --- animations

struct CappedAnimation {
    // A running clip that counts towards the limits. The Ref is tested for emptiness, so a sprite
    // that has been destroyed stops counting.
    int uniqueId;
    engine::Ref<engine::SceneObject> sprite;
};

std::vector<CappedAnimation>& CappedAnimations() {
    static std::vector<CappedAnimation> showing;
    return showing;
}

bool HasRoomForAnimation(int uniqueId) {
    auto& showing = CappedAnimations();
    // Entries whose sprite is gone are cleared first; otherwise they would hold their places and
    // block new clips.
    std::erase_if(showing, [](const CappedAnimation& animation) { return !animation.sprite; });
    return std::ssize(showing) < GlobalVars::MAX_CONCURRENT_HEAL_PARTICLES &&
           std::ranges::count(showing, uniqueId, &CappedAnimation::uniqueId) <
               GlobalVars::MAX_HEAL_PARTICLES_SINGLE_TARGET;
}

// --- buffs

struct BuffLook {
    // NULL_TAG as particle means a tint alone, and a null tint means a particle alone. The tint is
    // a pointer, so the colour is read when the buff is shown.
    TagEnum buff, particle;
    const engine::Color* tint = nullptr;
};

// Each buff has one row, since FindBuff stops at the first match; several buffs may share a
// particle.
constexpr BuffLook BUFFS[] = {
    {boost_attack_damage, troop_buff_attack},
    {boost_attack_resources, troop_buff_attack},
    {PEACE_TREATY_CANCEL_ATTACK_BONUS, troop_buff_attack},
    {boost_attack_hitpoints, troop_buff_health},
    {boost_air_unit_hitpoints, troop_buff_health},
    {STAT_GERMAN_VICTORY_BONUS_EARNED, troop_buff_teutonic},
    {empower, empower_buff, &GlobalVars::EmpowerColor},
    {enraged, empower_buff, &GlobalVars::EmpowerColor},
    {quick_march, rally_buff, &GlobalVars::QuickMarchColor},
    {invulnerable, invulnerability_buff, &GlobalVars::InvulnerableColor},
    {protection, invulnerability_buff, &GlobalVars::InvulnerableColor},
    {Buff, Buff, &GlobalVars::InvulnerableColor},
    {trample, NULL_TAG, &GlobalVars::TrampleColor},
    {troop_aura_type_buff_damage, NULL_TAG, &GlobalVars::EmpowerColor},
    {alerted, tripwire_buff},
    {weakened, tripwire_buff},
    {F117, F117},
    {ScoutPlane, ScoutPlane},
    {FX_scoutplane, FX_scoutplane},
    {betrayal_debuff, betrayal_debuff},
    {troop_buff_coalition, troop_buff_coalition},
    {troop_buff_leader, troop_buff_leader},
    {boost_coalition_barracks_troop_attack, troop_buff_coalition},
    {boost_coalition_mercenary_attack, troop_buff_coalition},
    {boost_coalition_supply_wagon_healing, troop_buff_coalition},
    {boost_coalition_barracks_troop_health, troop_buff_coalition},
    {boost_coalition_factory_troop_attack, troop_buff_coalition},
    {boost_coalition_airplane_health, troop_buff_coalition},
    {boost_coalition_factory_troop_health, troop_buff_coalition},
    {boost_coalition_general_attack, troop_buff_coalition},
};

const BuffLook* FindBuff(TagEnum buff) {
    const auto found = std::ranges::find(BUFFS, buff, &BuffLook::buff);
    return found != std::end(BUFFS) ? found : nullptr;
}

}  // namespace CombatLooks
}  // namespace

bool IsBattleSeen() {
    return engine::Renderer::Mode() != engine::RenderMode::None;
}

void ShowDamageAnimation(const EntityController& source, EntityController& target) {
    if (IsBattleSeen()) CombatLooks::ShowHit(source, target);
}

void ShowEffectAt(TagEnum effect, engine::Vector3 isoPosition, int size) {
    if (IsBattleSeen()) ParticleEffectsMgr::Play(effect, IsoTransform::iso2Screen(isoPosition), size);
}

void ShowImpact(TagEnum effect, engine::Vector3 isoPosition, int size) {
    // The sound is requested even without a renderer; only the effect is held back.
    AudioMgr::Play(TagEnum::cannon_impact);
    ShowEffectAt(effect, isoPosition, size);
}

void ShowHealAnimation(const EntityController& entity, float heightOffset) {
    // The height is added in iso space, before projection, and the entity's id puts the clip under
    // the limits.
    ShowAnimation(entity.uniqueId(), "heal", entity.isobody->position() + engine::Vector3{0, 0, heightOffset});
}

void ShowAnimation(const EntityController& entity, const std::string& name) {
    ShowAnimation(-1, name, entity.isobody->position());
}

void ShowAnimation(int uniqueId, const std::string& name, engine::Vector3 isoPosition) {
    ShowAnimation(uniqueId, name, IsoTransform::iso2Screen(isoPosition), 1, 1, Z_PROJECTILES_LAYER);
}

void ShowAnimation(int uniqueId, const std::string& name, engine::Vector3 screenPosition, float time, float scale,
                   float layer) {
    const bool isCapped = uniqueId != -1;
    // The limits are checked before a sprite is made, so a refused clip takes none from the
    // factory.
    if (!IsBattleSeen() || (isCapped && !CombatLooks::HasRoomForAnimation(uniqueId))) return;
    engine::SceneObject* sprite = EntityFactory::createSpriteByConfig(name);
    if (!sprite) return;
    sprite->SetLocalPosition(screenPosition + engine::Vector3{0, 0, layer});
    sprite->SetLocalScale(scale);
    sprite->SetActive(true);
    RestartPicture(*sprite);
    if (isCapped) CombatLooks::CappedAnimations().push_back({uniqueId, sprite});
    // The tween changes nothing and serves as a timer lasting `time`. On completion the entry is
    // erased by hand, because a dismissed sprite can live on for reuse and its Ref would then go
    // on counting.
    engine::Tween::Value<float>(sprite, "animation", 0, 1, time, [](const float&) {}).OnComplete([sprite] {
        std::erase_if(CombatLooks::CappedAnimations(), [sprite](const auto& shown) { return shown.sprite == sprite; });
        EntityFactory::DismissSprite(*sprite);
    });
}

void RestartPicture(engine::SceneObject& picture) {
    if (auto* animated = picture.GetComponent<engine::AnimatedSprite>()) {
        animated->SetClipTime(0);
        animated->Play();
    }
    // Particles left from an earlier use are wiped before the emitters start again.
    engine::ParticleEmitter::ClearAll(picture);
    engine::ParticleEmitter::PlayAll(picture);
}

TagEnum GetParticleFromBuff(TagEnum buff) {
    const auto* look = CombatLooks::FindBuff(buff);
    return look ? look->particle : TagEnum::NULL_TAG;
}

void ShowBuffEffect(EntityController& ec, TagEnum buff, bool isPersistentBattleFx, TagEnum overrideParticle) {
    const auto* look = CombatLooks::FindBuff(buff);
    if (!look) return;
    // Tinting comes before the particle test, so trample, which has no particle, still colours the
    // unit. A defender under quick_march is not tinted but still gets the particle.
    if (look->tint && !(buff == TagEnum::quick_march && ec.HasTag(TagEnum::defender))) ec.SetEntityColor(*look->tint);
    if (look->particle == TagEnum::NULL_TAG) return;
    // An override replaces a particle that the table provides; it cannot add one to a buff that
    // has none. The persistent flag takes effect for ScoutPlane alone.
    ec.PlayParticle(overrideParticle != TagEnum::NULL_TAG ? overrideParticle : look->particle,
                    isPersistentBattleFx && buff == TagEnum::ScoutPlane);
}

void HideBuffEffect(EntityController& ec, TagEnum buffEffect) {
    const TagEnum particle = GetParticleFromBuff(buffEffect);
    if (particle != TagEnum::NULL_TAG) ec.StopParticle(particle);
    // Units get their colour reset even when the buff has no row in the table; buildings are left
    // as they are.
    if (!ec.IsBuilding()) ShowSideColor(ec);
}

void ShowSideColor(EntityController& unit) {
    // At a peaceful home the defender tag is ignored.
    unit.SetEntityColor(Main::IsAtPeacefulHome()         ? GlobalVars::GoodGuyColor
                        : unit.HasTag(TagEnum::defender) ? GetDefenderColor()
                                                         : GetAttackerColor());
}

}  // namespace game::Util
