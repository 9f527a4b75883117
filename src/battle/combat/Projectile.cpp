/*
 * Keeps the list of shots in flight and runs their callbacks when they hit. Fire works out the
 * time of the hit and, if the battle is seen, also sends off a picture; StepTick counts the time
 * down, lands the shot and keeps its entry until the smoke has faded. The countdown never asks the
 * picture, so a battle runs the same with or without one.
 */
#include "battle/combat/Projectile.h"

#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "battle/combat/ProjectilePicture.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

struct ProjectileFlight {
    float m_TTL = 0;  // seconds until the hit; after it, until the smoke has faded
    bool m_isAlive = true;
    // The battle in which the shot was fired; a callback from another battle is dropped.
    int m_validBattleCounter = 0;
    Projectile::Action m_onProjectileExpire;
    engine::Ref<ProjectilePicture> picture;
};

std::vector<ProjectileFlight>& ActiveProjectiles() {
    static std::vector<ProjectileFlight> flights;
    return flights;
}

const ProjectileConfig* UsableProjectile(TagEnum kind) {
    const ProjectileConfig* config = ProjectileConfig::Get(kind);
    // The flight time divides by the square of the speed, so a speed of 0 can't be used.
    if (config && config->speed > 0) return config;
    static std::vector<TagEnum> s_reported;
    if (std::ranges::count(s_reported, kind) == 0) {
        s_reported.push_back(kind);
        DBG::Log("The projectile {0} has no definition, or no speed", DBG::ERROR, DBG::Main, kind);
    }
    return nullptr;
}

// Returns the callback, if it still counts. Nothing may change a battle's result once it is being completed.
Projectile::Action LandProjectile(ProjectileFlight& flight) {
    constexpr float SECONDS_OF_SMOKE = 1.5f;
    flight.m_isAlive = false;
    if (flight.picture) flight.picture->Land();
    // Without smoke the time left is 0, and the entry goes at the end of the same step.
    flight.m_TTL = flight.picture && flight.picture->HasSmoke() ? SECONDS_OF_SMOKE : 0;
    // The callback is moved out of the list, because running it may fire new shots, and a growing
    // vector would move the entry from under it.
    Projectile::Action onHit = std::move(flight.m_onProjectileExpire);
    const bool counts = flight.m_validBattleCounter == BattleMgr::battleCounter && !GlobalVars::isInBattleCompletion();
    return counts ? std::move(onHit) : nullptr;
}

}  // namespace

void Projectile::Fire(TagEnum animationName, engine::Vector3 isoSrcLoc, engine::Vector3 isoDestLoc, Action OnComplete) {
    Fire(animationName, isoSrcLoc, isoDestLoc, nullptr, std::move(OnComplete));
}

// The target's place is read once, at the launch. Only the picture of a heat-seeking kind follows
// it later.
void Projectile::Fire(TagEnum animationName, engine::Vector3 isoSrcLoc, EntityController& target, Action OnComplete) {
    Fire(animationName, isoSrcLoc, target.isobody->position(), &target, std::move(OnComplete));
}

void Projectile::Fire(TagEnum animationName, engine::Vector3 isoSrcLoc, engine::Vector3 isoDestLoc,
                      EntityController* target, Action OnComplete) {
    constexpr float SECONDS_WITHOUT_CONFIG = 0.5f;
    const ProjectileConfig* config = UsableProjectile(animationName);
    ProjectilePicture* picture =
        config && Util::IsBattleSeen() ? ProjectilePicture::GetFreeProjectile(*config) : nullptr;
    if (picture) {
        // Flak aims at where its target will be in a second.
        if (animationName == TagEnum::Ammo_Antiair && target)
            isoDestLoc += target->isobody->direction().Normalized() * target->isobody->speed;
        picture->Go({isoSrcLoc, isoDestLoc}, target);
    }
    // A speed of 10 gives a flight of 70 / 100 = 0.7 seconds, and a delay of 0.3 puts the hit 1
    // second after the launch. The picture waits and flies by the same two values.
    ActiveProjectiles().push_back({.m_TTL = config ? config->FlightTime() + config->delay : SECONDS_WITHOUT_CONFIG,
                                   .m_validBattleCounter = BattleMgr::battleCounter,
                                   .m_onProjectileExpire = std::move(OnComplete),
                                   .picture = picture});
}

void Projectile::StepTick() {
    // The size is read again on each round because a callback may also empty the list through
    // StopAllProjectiles. The reference to the flight must not be used after the callback.
    auto& flights = ActiveProjectiles();
    // By index: a hit may fire new ones, which start counting in the next step.
    for (size_t i = 0, count = flights.size(); i < std::min(count, flights.size()); ++i) {
        ProjectileFlight& flight = flights[i];
        flight.m_TTL -= Main::FIXED_UPDATE_TIME;
        if (!flight.m_isAlive || flight.m_TTL > 0) continue;
        if (const Action onHit = LandProjectile(flight)) onHit();
    }
    const auto isOver = [](const ProjectileFlight& flight) { return !flight.m_isAlive && flight.m_TTL <= 0; };
    // Pictures go back to their pool before the entries that refer to them are erased. Erasing
    // keeps the order of the rest, and with it the order of the hits.
    for (const ProjectileFlight& flight : flights)
        if (isOver(flight) && flight.picture) flight.picture->RepoolProjectile();
    std::erase_if(flights, isOver);
}

void Projectile::StopAllProjectiles() {
    // The list is emptied first, and the callbacks are destroyed with the old one without being
    // run.
    for (const ProjectileFlight& flight : std::exchange(ActiveProjectiles(), {}))
        if (flight.picture) flight.picture->RepoolProjectile();
}

void Projectile::FlushPool() {
    ProjectilePicture::FlushPool();
}

void Projectile::PreloadAnimation(TagEnum animationName) {
    const ProjectileConfig* config = ProjectileConfig::Get(animationName);
    if (config && !config->imageId.empty()) EntityFactory::AllocateSpritePool(config->imageId, 1);
}

}  // namespace game
