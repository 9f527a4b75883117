/*
 * Keeps a list of the particle effects that run on an entity and shows or hides its range circles.
 * GrowRangeCircles takes the radii from the entity's helpers and starts a tween for each circle
 * that exists; HideRangeCircles switches the same four circles off again.
 */
#include <algorithm>
#include <cmath>

#include "engine/Pending.h"
#include "engine/Tween.h"
#include "world/HelperCalls.h"

// Particle effects that belong to an entity, and the circles that show its ranges.
namespace game {

void EntityController::TrackParticleEffect(TagEnum particleName) {
    m_particleEffectsTracking.push_back(particleName);
}

// The list may hold the same effect several times. Only one entry is erased, so each tracking
// needs its own untracking; a name that is not in the list is ignored.
void EntityController::UntrackParticleEffect(TagEnum particleName) {
    const auto found = std::find(m_particleEffectsTracking.begin(), m_particleEffectsTracking.end(), particleName);
    if (found != m_particleEffectsTracking.end()) m_particleEffectsTracking.erase(found);
}

int EntityController::NumParticlesTracked(TagEnum particleName) const {
    return static_cast<int>(
        std::count(m_particleEffectsTracking.begin(), m_particleEffectsTracking.end(), particleName));
}

void EntityController::PlayParticle(TagEnum particleName, bool) {
    StopParticle(particleName);
    PENDING("ParticleEffectsMgr::Play, and where each effect has its place on the entity");
}

void EntityController::StopParticle(TagEnum) {
    PENDING("ParticleEffectsMgr::StopLoopedParticle");
}

// Each grows from a dot to its radius, so that the eye finds it.
void EntityController::GrowRangeCircles() {
    const auto grow = [](const engine::Ref<engine::SceneObject>& circle, float radius, bool shown) {
        if (!circle) return;
        constexpr float CELLS_OF_THE_PICTURE = 3.5f;
        // The picture has a radius of 3.5 cells at scale 1, so a radius of 7 gives a scale of 2.
        const float scale = radius / CELLS_OF_THE_PICTURE;
        circle->SetLocalScale({0.1f, 0.1f, 1});
        engine::Tween::Scale(circle.Get(), {scale, scale, 1}, 0.25f);
        circle->SetActive(shown);
    };
    const bool isSeat = HasTag(TagEnum::town_hall) || HasTag(TagEnum::parliament);
    const EntityHelper* guards = Find(HelperKind::DefenderFactoryHelper);
    // Mills and markets show their range only once the owner has the matching bonus.
    const bool shown = IsMill()     ? OwnerTotal(TagEnum::TECH_FRUIT_TREE_MILL_BONUS) >= 1
                       : IsMarket() ? OwnerTotal(TagEnum::TECH_GOLD_MINE_MARKET_BONUS) >= 1
                                    : true;
    // A town hall or parliament takes the range of its defenders as it is, or 0 without them.
    // Others round up, so 6.3 is drawn as 7.
    grow(m_rangeRadiusGraphic, isSeat ? (guards ? guards->GetRange() : 0) : std::ceil(GetRange()), shown);
    grow(m_minRangeRadiusGraphic, GetMinRange(), true);
    const float damageRange = Ask(*this, HelperAnswers::DAMAGE_RANGE, &EntityHelper::GetDamageRange);
    grow(m_damageRangeRadiusGraphic, damageRange, damageRange > 0);
    const EntityHelper* wonder = Find(HelperKind::WonderHelper);
    grow(m_burjHouseRangeRadiusGraphic, wonder ? wonder->GetRange() : 0, true);
}

void EntityController::HideRangeCircles() {
    for (const auto& circle :
         {m_rangeRadiusGraphic, m_minRangeRadiusGraphic, m_damageRangeRadiusGraphic, m_burjHouseRangeRadiusGraphic})
        if (circle) circle->SetActive(false);
}

void EntityController::HideRangeRadiusGraphic() {
    if (m_rangeRadiusGraphic) m_rangeRadiusGraphic->SetActive(false);
}

}  // namespace game
