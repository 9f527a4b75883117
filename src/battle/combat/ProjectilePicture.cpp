/*
 * Shows a projectile in flight and reuses its objects afterwards. A picture is taken from the pool
 * or built, sent off by Go, moved by Update frame by frame, and handed back by RepoolProjectile
 * once its smoke is no longer needed. Landing and handing back are separate steps, so that the
 * smoke can fade where the image vanished.
 */
#include "battle/combat/ProjectilePicture.h"

#include <cmath>

#include "app/MainTypes.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Trig.h"
#include "engine/graphics/Particles.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

SmallerDictionary<TagEnum, std::vector<engine::Ref<ProjectilePicture>>>& IdleProjectiles() {
    static SmallerDictionary<TagEnum, std::vector<engine::Ref<ProjectilePicture>>> pool;
    return pool;
}

}  // namespace

// An arch is a free fall that ends at the destination, so the launch angle cancels out: slower shots fly higher.
engine::Vector3 ProjectilePath::At(const ProjectileConfig& config, float seconds) const {
    constexpr float HALF_GRAVITY = 4.9f;
    const float total = config.FlightTime(), share = seconds / total;
    const engine::Vector2 ground = engine::Lerp(source.XY(), destination.XY(), share);
    if (!config.arcPath) return {ground, source.z};
    // The second term is 0 at both ends of the flight, and heights are negative, so subtracting it
    // lifts the path. At a speed of 10 the flight takes 0.7 seconds and rises 4.9 * 0.35 * 0.35 =
    // 0.6 at its middle; at a speed of 5 it takes 2.8 seconds and rises 9.6.
    const float straight = engine::Lerp(source.z + config.heightOffset, destination.z, share);
    return {ground, straight - HALF_GRAVITY * seconds * (total - seconds)};
}

ProjectilePicture* ProjectilePicture::GetFreeProjectile(const ProjectileConfig& config) {
    // Idle pictures may have been destroyed meanwhile, so dead references are dropped until a live
    // one turns up.
    for (auto& idle = IdleProjectiles().GetOrAdd(config.name); !idle.empty();) {
        ProjectilePicture* picture = idle.back().Get();
        idle.pop_back();
        if (picture) return picture;
    }
    auto* picture = engine::SceneObject::CreateInactive(ToText(config.name))->AddComponent<ProjectilePicture>();
    // The picture keeps its own copy, so it doesn't depend on the caller's configuration while it
    // flies or waits in the pool.
    picture->config = config;
    picture->m_image = picture->AddPart(config.imageId);
    picture->m_smoke = picture->AddPart(config.smokeImageId);
    return picture;
}

engine::SceneObject* ProjectilePicture::AddPart(const std::string& imageId) {
    // A kind may lack an image or smoke; the part is then null, and the code that uses it checks
    // for that.
    engine::SceneObject* part = imageId.empty() ? nullptr : EntityFactory::createSpriteByConfig(imageId);
    if (!part) return nullptr;
    part->SetParent(&Object(), false);
    part->SetLocalPosition({0, 0, Z_PROJECTILES_LAYER});
    return part;
}

void ProjectilePicture::RepoolProjectile() {
    // To be called once per flight: a picture that is in the pool twice would be given to two
    // shots at a time.
    Land();
    if (m_smoke) m_smoke->SetActive(false);
    Object().SetActive(false);
    IdleProjectiles().GetOrAdd(config.name).emplace_back(this);
}

void ProjectilePicture::FlushPool() {
    // Each list is emptied before its pictures are destroyed, so the pool keeps no references to
    // them.
    for (auto&& [kind, idle] : IdleProjectiles())
        for (const auto& picture : std::exchange(idle, {}))
            if (picture) picture->Object().Destroy();
}

void ProjectilePicture::Go(const ProjectilePath& path, EntityController* target) {
    m_path = path;
    m_target = target;
    // With a delay of 0.3 the clock starts at -0.3, and the picture stays hidden until it reaches
    // 0.
    m_timeElapsed = -config.delay;
    m_enabled = true;
    m_visible = false;
    Object().SetActive(true);
}

void ProjectilePicture::Land() {
    // Both Update and the simulation may land the same picture, whichever comes first, and a
    // second call changes nothing more. The object itself stays active for the smoke.
    m_enabled = false;
    if (m_image) m_image->SetActive(false);
    if (m_smoke) engine::ParticleEmitter::StopAll(*m_smoke);
}

void ProjectilePicture::Update(float seconds) {
    if (!m_enabled) return;
    if (m_timeElapsed >= config.FlightTime()) return Land();
    if (m_timeElapsed >= 0) {
        // The picture is moved before it appears, or a reused one would show up for a moment where
        // its last flight ended.
        MoveTo(m_timeElapsed);
        if (!std::exchange(m_visible, true)) Appear();
    }
    m_timeElapsed += seconds;
}

void ProjectilePicture::MoveTo(float seconds) {
    constexpr float LOOK_AHEAD = 0.01f;
    // Once the target is gone, the last known destination stays.
    if (config.heatSeeking && m_target) m_path.destination = m_target->isobody->position();
    const engine::Vector3 place = IsoTransform::iso2Screen(m_path.At(config, seconds));
    Object().SetLocalPosition(place);
    if (!config.pointsAtTarget || !m_image) return;
    // The angle is taken between two points on the screen, since the iso projection changes
    // directions. A motion of (1, 1) turns the image by 45 degrees; the smoke isn't turned.
    const engine::Vector3 motion = IsoTransform::iso2Screen(m_path.At(config, seconds + LOOK_AHEAD)) - place;
    m_image->SetLocalEulerAngles({0, 0, engine::Atan2(motion.y, motion.x) / engine::DEG_TO_RAD});
}

void ProjectilePicture::Appear() {
    for (const ObjectRef& part : {m_image, m_smoke}) {
        if (!part) continue;
        part->SetActive(true);
        Util::RestartPicture(*part);
    }
}

}  // namespace game
