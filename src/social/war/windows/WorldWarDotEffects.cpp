/*
 * Plays and keeps the particle effects that belong to a dot's sign. PlayAtMap starts one effect
 * and hangs it on the sign; ShowEffect and HideEffect build on it for the looping ones, which are
 * kept in members and reused. Because a kept reference can outlive its loan from the pool,
 * IsOwnEffect is asked before a kept effect is touched.
 */
#include <algorithm>
#include <vector>

#include "engine/graphics/Particles.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WorldWarDotController.h"
#include "social/war/windows/WorldWarWinController.h"

// The effects of a dot on the war's map. They are made for its lengths, and only its camera shows them.
namespace game {
namespace {

constexpr int32_t EFFECT_SIZE = 3;
constexpr engine::Vector3 AT_BASE{0, -0.5f, 0};

}  // namespace

engine::SceneObject* WorldWarDotController::PlayAtMap(TagEnum tag, engine::Vector3 place,
                                                      engine::SceneObject& below) const {
    // The effect starts at a world position and is then moved under its parent, where the place
    // counts in the parent's lengths. The layer is set last and for the children too, or the map's
    // camera would miss them. Null means that no effect was played.
    engine::SceneObject* effect = ParticleEffectsMgr::Play(tag, below.Position(), EFFECT_SIZE);
    if (!effect) return nullptr;
    effect->SetParent(&below, false);
    effect->SetLocalPosition(place);
    effect->SetLayer(WorldWarWinController::LAYER, true);
    return effect;
}

// An effect with another parent was returned to its pool, and may belong to another dot by now.
bool WorldWarDotController::IsOwnEffect(const Effect& effect) const {
    return effect && effect->Parent() == &m_info->Object();
}

// A missing or lost effect is played anew, a visible one is left running, and a hidden one is
// switched on and its emitters restarted. Repeated calls are therefore harmless, and UpdateSprite
// can make them on each refresh.
void WorldWarDotController::ShowEffect(Effect& effect, TagEnum tag) {
    if (!IsOwnEffect(effect)) {
        effect = PlayAtMap(tag, AT_BASE, m_info->Object());
        return;
    }
    if (effect->IsActiveSelf()) return;
    effect->SetActive(true);
    std::vector<engine::ParticleEmitter*> emitters;
    effect->GetComponentsInChildren(emitters, true);
    for (engine::ParticleEmitter* emitter : emitters) emitter->Play(false);
}

void WorldWarDotController::HideEffect(const Effect& effect) {
    // The reference is kept, so that ShowEffect can wake the same effect later.
    if (IsOwnEffect(effect)) effect->SetActive(false);
}

void WorldWarDotController::PlayDamage() const {
    const WorldWarConfig& config = WorldWarMgr::GetConfig();
    // Equality makes each effect play once, on the star that reaches the requirement. With
    // requirements of 1 and 3, star 1 plays the damage, star 2 nothing and star 3 the conquest.
    if (m_currentStarCount == config.ConquerStarReq)
        PlayAtMap(TagEnum::world_war_conquer_node, AT_BASE, m_info->Object());
    else if (m_currentStarCount == config.ContentionStarReq)
        PlayAtMap(TagEnum::world_war_damage_node, AT_BASE, m_info->Object());
}

void WorldWarDotController::RecommendedOn() {
    ShowEffect(m_recommendedParticle, TagEnum::world_war_target);
}
void WorldWarDotController::RecommendedOff() {
    HideEffect(m_recommendedParticle);
}
bool WorldWarDotController::IsRecommended() const {
    return IsOwnEffect(m_recommendedParticle) && m_recommendedParticle->IsActiveSelf();
}

void WorldWarDotController::PlayStarBurst(const engine::SceneObject& star) {
    engine::SceneObject& sign = m_info->Object();
    // PlayAtMap expects a place in the sign's own lengths, so the star's world position is
    // converted first.
    PlayAtMap(TagEnum::world_war_star_burst, sign.InverseTransformPoint(star.Position()), sign);
}

}  // namespace game
