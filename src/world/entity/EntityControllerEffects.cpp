/*
 * Plays, places and stops an entity's particle effects, and manages up to four circles that show
 * its ranges. An effect is either aimed through a rotated container or attached directly to the
 * display, and fields keep the latest ones so that they can be stopped or turned later. A list of
 * tracked names tells StopParticle whether there is something to stop. The circles are created
 * hidden by InitRangeRadiusGraphic; other methods size, show or hide those that exist, and
 * OnRemoveFromSimulation gives them back.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "engine/Tween.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/effects/RangeRadiusGraphic.h"
#include "presentation/sprites/ConfigMgr.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"

// Particle effects that belong to an entity, and the circles that show its ranges.
namespace game {

namespace {

// The radius of a unit that continuously damages its surroundings.
float PersistentAttackRadius(const EntityController& entity) {
    // Entities without a troop helper give 0, which SizeRangeCircle takes as having no such
    // radius.
    return AskFirst<TroopHelper>(entity, 0.0f, [](auto& troop) { return troop.persistentAttackRadius(); });
}

}  // namespace

void EntityController::TrackParticleEffect(TagEnum particleName) {
    // A name can be in the list several times, once for each call.
    m_particleEffectsTracking.push_back(particleName);
}

void EntityController::UntrackParticleEffect(TagEnum particleName) {
    const auto found = std::find(m_particleEffectsTracking.begin(), m_particleEffectsTracking.end(), particleName);
    // Removes a single entry: if a name was tracked twice, it still counts once afterwards. An
    // unknown name changes nothing.
    if (found != m_particleEffectsTracking.end()) m_particleEffectsTracking.erase(found);
}

int EntityController::NumParticlesTracked(TagEnum particleName) const {
    return static_cast<int>(
        std::count(m_particleEffectsTracking.begin(), m_particleEffectsTracking.end(), particleName));
}

// Plays the effect inside a container that is rotated towards the target. `degrees` is 0 for straight up. Returns null
// if nothing was played.
engine::SceneObject* EntityController::PlayTargetedParticle(TagEnum particleName, float degrees,
                                                            engine::Vector3 holderPlace, bool force) {
    if (!display) return nullptr;
    // Made once, under the display, and used again for later effects; only its angle and place
    // change.
    if (!m_targetedParticleContainer)
        m_targetedParticleContainer = engine::SceneObject::Create("TargetedParticleContainer", display->display.Get());
    m_targetedParticleContainer->SetLocalEulerAngles({0, 0, degrees});
    m_targetedParticleContainer->SetLocalPosition(holderPlace);
    // There is one field for the targeted effect, so the old effect is stopped before its
    // reference is overwritten and lost.
    StopTargetedParticle();
    m_targetedParticle = ParticleEffectsMgr::Play(particleName, *this, force);
    if (!m_targetedParticle) return nullptr;
    m_targetedParticle->SetParent(m_targetedParticleContainer.Get(), false);
    // Clears the effect's own rotation, so that the container alone decides where it points.
    m_targetedParticle->SetLocalRotation({});
    return m_targetedParticle.Get();
}

void EntityController::FireParticleInForward(TagEnum particleName, float heightOffset, float offsetX, float offsetY) {
    if (!isobody) return;
    const engine::Vector3 facing = isobody->direction();
    // The facing is a direction on the map and has to be projected to the screen before its angle
    // means anything there.
    const engine::Vector3 onScreen = IsoTransform::iso2Screen({facing.x, facing.y, 0});
    // atan2 counts from the right, while the effect counts from straight up, hence the 90. Facing
    // right on the screen gives 0 - 90 = -90, and facing up gives 90 - 90 = 0.
    const float degrees = std::atan2(onScreen.y, onScreen.x) / engine::DEG_TO_RAD - 90;
    // The offset lies inside the rotated container, so it turns along with the facing.
    if (engine::SceneObject* effect = PlayTargetedParticle(particleName, degrees, {0, heightOffset, 0}, true))
        effect->SetLocalPosition({offsetX, offsetY, 0});
}

void EntityController::TargetWithParticle(TagEnum particleName, EntityController& target, float heightOffset) {
    // A target without a body has no position to aim at, and nothing is played.
    if (target.isobody) TargetWithParticle(particleName, target.isobody->position(), heightOffset);
}

void EntityController::TargetWithParticle(TagEnum particleName, engine::Vector3 targetPosition, float heightOffset) {
    if (!isobody) return;
    const engine::Vector3 way = targetPosition - isobody->position();
    const bool isRedoubt = HasTag(TagEnum::tower_redoubt);
    // Only a redoubt makes use of heightOffset; the others have a fixed place for the container.
    const engine::Vector3 holderPlace = isRedoubt ? engine::Vector3{0, heightOffset + 100, 0}
                                        : HasTag(TagEnum::event_dozari_large) ? engine::Vector3{0, 60, 0}
                                                                              : engine::Vector3{-50, 50, 0};
    // This angle comes from map positions without a projection to the screen, so the correction
    // differs from the one in FireParticleInForward. A target along the x axis gives 0 - 45 = -45,
    // and one equally far along x and y gives 45 - 45 = 0.
    const float degrees = std::atan2(way.y, way.x) / engine::DEG_TO_RAD - 45;
    const bool force = isRedoubt || HasTag(TagEnum::force_play_particles);
    // Moves the effect within the container but keeps the depth it came with. For a redoubt the
    // height is added here as well as to the container: an offset of 20 gives 120 in both.
    if (engine::SceneObject* effect = PlayTargetedParticle(particleName, degrees, holderPlace, force))
        effect->SetLocalPosition({0, isRedoubt ? heightOffset + 100 : 0, effect->LocalPosition().z});
}

void EntityController::StopTargetedParticle() {
    if (m_targetedParticle) ParticleEffectsMgr::Stop(*m_targetedParticle);
}

// Returns the position of an effect on the entity.
engine::Vector3 EntityController::PlaceOfParticle(TagEnum particleName, engine::Vector3 ownPlace) const {
    const float level = static_cast<float>(GetLevel());
    switch (particleName) {
        case TagEnum::boat_wake:
            // The wake moves outwards as the boat grows: level 3 gives 110 and 80, level 4 gives
            // 120 and 85.
            return {80 + 10 * level, 65 + 5 * level, 600};
        case TagEnum::Smoketrail_boat:
            if (!HasTag(TagEnum::expeditionBoat)) return ownPlace;
            return level == 9 ? engine::Vector3{171, 344, ownPlace.z} : engine::Vector3{50, 230, ownPlace.z};
        case TagEnum::invulnerability_buff:
            // Anything but a general falls through and gets the effect at the default place, the
            // origin of its parent.
            if (HasTag(TagEnum::general)) return {5, 75, ownPlace.z};
            [[fallthrough]];
        default:
            // Only x and y are reset; the effect's own depth is kept.
            return {0, 0, ownPlace.z};
    }
}

void EntityController::PlayParticle(TagEnum particleName, bool isPersistentBattleFx) {
    // An effect of the same name that is still tracked is stopped, so the new one replaces it.
    StopParticle(particleName);
    m_particle = ParticleEffectsMgr::Play(particleName, *this);
    if (!m_particle) return;
    if (display) m_particle->SetParent(display->display.Get(), false);  // which moves with the entity
    // Comes after SetParent, since the place is meant relative to the display.
    m_particle->SetLocalPosition(PlaceOfParticle(particleName, m_particle->LocalPosition()));
    // A second reference is needed because the next effect overwrites m_particle, while
    // UpdatePersistentBattleFxParticle must still be able to turn this one.
    if (isPersistentBattleFx) m_particlePersistentBattleFx = m_particle;
}

void EntityController::StopParticle(TagEnum particleType) {
    // NULL_TAG stands for the effect that was played last, whatever its name. Any other name is
    // passed on only while it is tracked.
    if (particleType == TagEnum::NULL_TAG) {
        if (m_particle) ParticleEffectsMgr::Stop(*m_particle);
    } else if (NumParticlesTracked(particleType) > 0) {
        ParticleEffectsMgr::StopLoopedParticle(particleType, *this);
    }
}

void EntityController::UpdatePersistentBattleFxParticle(TagEnum direction) {
    if (!m_particlePersistentBattleFx) return;
    // The troop itself decides whether its effect turns; without a troop helper it keeps its
    // angle. The number of directions is passed along so that the angle fits the one the display
    // uses.
    if (AskFirst<TroopHelper>(*this, false,
                              [](auto& troop) { return troop.ShouldUpdateRotationOfPersistentBattleFx(); }))
        m_particlePersistentBattleFx->SetLocalEulerAngles(
            ConfigMgr::GetParticleRotation(direction, UseSixteenDirections()));
}

void EntityController::FireDestroyParticles(engine::Vector3 location, int radius) {
    ParticleEffectsMgr::Play(IsBastion() ? TagEnum::bastion_death : TagEnum::destruction, location, radius);
}

void EntityController::InitRangeRadiusGraphic() {
    // A circle that exists is recoloured and hidden but not made again, so the method can be
    // called more than once. If none could be attached the field stays null, and the methods that
    // use the circles test for that.
    const auto create = [this](engine::Ref<engine::SceneObject>& circle, engine::Color color) {
        if (!circle) circle = Util::AttachRangeRadiusToGameObject(*this);
        if (!circle) return;
        Util::ChangeColor(circle.Get(), color);
        circle->SetActive(false);
    };
    static constexpr HelperKind WITH_A_RANGE[] = {
        HelperKind::DoDamageAoEHelper, HelperKind::DefenderFactoryHelper,
        HelperKind::CannonHelper,      HelperKind::TrapHelper,
        HelperKind::WonderHelper,      HelperKind::SpellMarkerHelper,
        HelperKind::PowerPlantHelper,  HelperKind::EventGeneralBuildingHelper,
    };
    // Other entities leave this null and qualify through the mill, market or helper tests instead.
    const auto troop = IsTroop() ? TroopConfig::Get(entityId) : nullptr;
    if ((troop && troop->hasRangeRadiusGraphic) || IsMill() || IsMarket() ||
        std::any_of(std::begin(WITH_A_RANGE), std::end(WITH_A_RANGE),
                    [this](HelperKind kind) { return HasHelper(kind); }))
        create(m_rangeRadiusGraphic, {1, 1, 1, 1});
    // Each further circle has its own condition, so an entity can have several at once. Colours
    // tell them apart: white for the range, red for the minimum range, yellow for damage and green
    // for the last.
    if (HasTag(TagEnum::has_min_range)) create(m_minRangeRadiusGraphic, {1, 0, 0, 1});
    if (HasTag(TagEnum::trap_claymore) || HasTag(TagEnum::town_hall)) create(m_damageRangeRadiusGraphic, {1, 1, 0, 1});
    if (entityId == TagEnum::wonder_burj_al_arab) create(m_burjHouseRangeRadiusGraphic, {0, 1, 0, 1});
}

// For units, such as helicopters, when they enter a battle.
void EntityController::ShowRangeRadiusGraphic() {
    // Sets colour, place and visibility only. The size has to come from SizeRangeCircle or
    // GrowRangeCircles.
    if (!m_rangeRadiusGraphic) return;
    constexpr engine::Color WHITE{1, 1, 1, 1}, RED{1, 0, 0, 1};
    // Red marks a unit that damages its surroundings within a radius of 1 or more.
    Util::ChangeColor(m_rangeRadiusGraphic.Get(), PersistentAttackRadius(*this) < 1 ? WHITE : RED);
    m_rangeRadiusGraphic->SetLocalPosition({0, c->displayConfig ? c->displayConfig->rangeRadiusGraphicY : 0, 0});
    m_rangeRadiusGraphic->SetActive(true);
}

// The circles go back to the pool of sprites.
void EntityController::OnRemoveFromSimulation() {
    // Goes through the addresses of the fields, so that the fields themselves are cleared and not
    // copies. A cleared field keeps later calls away from a sprite that now belongs to the pool,
    // and lets InitRangeRadiusGraphic create a new circle.
    for (engine::Ref<engine::SceneObject>* circle : {&m_rangeRadiusGraphic, &m_minRangeRadiusGraphic,
                                                     &m_damageRangeRadiusGraphic, &m_burjHouseRangeRadiusGraphic}) {
        if (!*circle) continue;
        Util::RemoveRangeRadiusFromGameObject(*this, circle->Get());
        EntityFactory::DismissSprite(**circle);
        *circle = nullptr;
    }
}

void EntityController::SizeRangeCircle() {
    if (!m_rangeRadiusGraphic) return;
    const float attackRadius = PersistentAttackRadius(*this);
    // A radius of continuous damage takes the place of the range. The scale is relative to the
    // size of the graphic: if that constant were 5, a radius of 10 would give a scale of 2.
    const float scale = (attackRadius > 0 ? attackRadius : GetRange()) / Main::RANGE_RADIUS_GRAPHIC;
    m_rangeRadiusGraphic->SetLocalScale({scale, scale, 1});
}

// Each grows from a dot to its radius, so that the eye finds it.
void EntityController::GrowRangeCircles() {
    const auto grow = [](const engine::Ref<engine::SceneObject>& circle, float radius, bool shown) {
        if (!circle) return;
        const float scale = radius / Main::RANGE_RADIUS_GRAPHIC;
        // The small scale must be set before the tween starts, as that is where the growth begins.
        circle->SetLocalScale({0.1f, 0.1f, 1});
        engine::Tween::Scale(circle.Get(), {scale, scale, 1}, 0.25f);
        circle->SetActive(shown);
    };
    const bool isSeat = HasTag(TagEnum::town_hall) || HasTag(TagEnum::parliament);
    const EntityHelper* guards = Find(HelperKind::DefenderFactoryHelper);
    // The circle of a mill or market is shown only if the owner's total for its technology is at
    // least 1. Otherwise it is switched off, even if it was visible before.
    const bool shown = IsMill()     ? OwnerTotal(TagEnum::TECH_FRUIT_TREE_MILL_BONUS) >= 1
                       : IsMarket() ? OwnerTotal(TagEnum::TECH_GOLD_MINE_MARKET_BONUS) >= 1
                                    : true;
    // A town hall or parliament shows the range of its guards, or 0 if it has none. Other ranges
    // are rounded up, so 4.2 is drawn as 5.
    grow(m_rangeRadiusGraphic, isSeat ? (guards ? guards->GetRange() : 0) : std::ceil(GetRange()), shown);
    grow(m_minRangeRadiusGraphic, GetMinRange(), true);
    const float damageRange = Ask(*this, HelperAnswers::DAMAGE_RANGE, &EntityHelper::GetDamageRange);
    // Without a damage range the circle is hidden, so no dot remains.
    grow(m_damageRangeRadiusGraphic, damageRange, damageRange > 0);
    const EntityHelper* wonder = Find(HelperKind::WonderHelper);
    grow(m_burjHouseRangeRadiusGraphic, wonder ? wonder->GetRange() : 0, true);
}

void EntityController::HideRangeCircles() {
    // Copies of the references are enough here, because the circles change and the fields don't.
    for (const auto& circle :
         {m_rangeRadiusGraphic, m_minRangeRadiusGraphic, m_damageRangeRadiusGraphic, m_burjHouseRangeRadiusGraphic})
        if (circle) circle->SetActive(false);
}

void EntityController::HideRangeRadiusGraphic() {
    // The counterpart of ShowRangeRadiusGraphic: the other three circles stay as they are.
    if (m_rangeRadiusGraphic) m_rangeRadiusGraphic->SetActive(false);
}

}  // namespace game
