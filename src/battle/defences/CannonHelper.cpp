/*
 * Runs the weapon of a firing building: it finds a target, fires as time allows and deals the
 * damage when a shot lands. On a simulation tick, SimTick picks the target, adds the step to a
 * time account and hands over to FireShotsThatAreDue once more than one period has built up.
 * Landing is delayed, so the callbacks hold a reference to the tower and do nothing if it is gone.
 * Shots at a target end in OnHit, shots at a point in DealDamageAtCoordinate, and both can spread
 * damage through Splash. Range, period and damage are worked out afresh from level stats and
 * bonuses whenever they are asked for.
 */
#include "battle/defences/CannonHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/ai/AoeManager.h"
#include "battle/combat/Projectile.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/defences/RotatingShooterHelperConfig.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/UtilBXml.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/boosts/BoostsInRange.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"

namespace game {

namespace {

constexpr Defence::TagBonus CANNON_RANGE_BONUSES[] = {
    {TagEnum::castle, TagEnum::TECH_CASTLE_RANGE_BONUS},
    {TagEnum::defender_tower_archer, TagEnum::TECH_TOWER_RANGE_BONUS},
};
// Percent off the period; the first row that fits counts.
constexpr Defence::TagBonus CANNON_SPEED_BONUSES[] = {
    {TagEnum::cannon, TagEnum::TECH_CANNON_ATTACK_SPEED_BONUS},
    {TagEnum::defender_tower_heavy, TagEnum::TECH_DEFENDER_TOWER_HEAVY_ATTACK_SPEED_BONUS},
    {TagEnum::defender_tower_sniper, TagEnum::TECH_SNIPER_TOWER_ATTACK_SPEED_BONUS},
};
constexpr Defence::TagBonus CANNON_DAMAGE_BONUSES[] = {
    {TagEnum::castle, TagEnum::TECH_CASTLE_ATTACK_BONUS},
    {TagEnum::defender_tower_archer, TagEnum::TECH_TOWER_ATTACK_BONUS},
    {TagEnum::cannon, TagEnum::TECH_CANNON_ATTACK_BONUS},
    {TagEnum::tower_air, TagEnum::TECH_TOWER_AIR_ATTACK_BONUS},
    {TagEnum::defender_tower_heavy, TagEnum::TECH_TOWER_HEAVY_ATTACK_BONUS},
    {TagEnum::defender_tower_sniper, TagEnum::TECH_SNIPER_TOWER_DAMAGE_BONUS},
    {TagEnum::tower_silo, TagEnum::TECH_TOWER_SILO_ATTACK_BONUS},
};
// These count towards damage only while the building is connected to the town hall; see
// GetDamageBonus.
constexpr Defence::TagBonus CANNON_ROAD_BONUSES[] = {
    {TagEnum::tower_air, TagEnum::TECH_RADAR_AIR_DEFENSE_DAMAGE_BONUS},
    {TagEnum::defender_tower_heavy, TagEnum::TECH_RADAR_BALLISTA_TOWER_DAMAGE_BONUS},
    {TagEnum::defender_tower_archer, TagEnum::TECH_RADAR_TOWER_DAMAGE_BONUS},
    {TagEnum::cannon, TagEnum::TECH_RADAR_CATAPULT_DAMAGE_BONUS},
};
// Buildings whose hits shake the camera and show an explosion. The parliament does so too, but
// ShowImpact knows it by its id, not by a tag.
constexpr TagEnum WITH_EXPLODING_SHOTS[] = {
    TagEnum::cannon,
    TagEnum::event_bazooka_tower,
    TagEnum::stronghold,
    TagEnum::event_fortified_strongpoint,
    TagEnum::event_bazooka_sentry,
    TagEnum::global_expiration_event_bazooka_sentry,
};
constexpr int FIRST_CANNON_LEVEL_WITH_POWDER = 5;
constexpr float IMPACT_SHAKE_INTENSITY = 12, IMPACT_SHAKE_DECAY = 24;

void PlayEffectOnGround(TagEnum effect, engine::Vector3 place) {
    ParticleEffectsMgr::Play(effect, IsoTransform::iso2Screen(place), 1);
}

}  // namespace

// The offset defaults to zero, which FireProjectileAtCoordinate reads as "not set" and replaces
// with the turret's.
CannonHelperConfig::CannonHelperConfig(const BXmlNode& node)
    : WeaponConfig(node),
      projectiles2ByLevel(node, "projectile2"),
      requiresTech(Util::BXmlTagEnumNoEdit(node, "requiresTech")),
      sourceOffset(Util::BXmlVector3(node, "sourceOffsetX", "sourceOffsetY", "sourceOffsetZ", 0, 0, 0)),
      matchRotatingShooterOffset(Util::BXmlBool(node, "matchRotatingShooterOffset", false)),
      missileZHeight(Util::BXmlFloat(node, "missileZHeight", 0)) {}

const CannonHelperConfig& CannonHelper::Config() const {
    return *ec.c->cannonHelperConfig;
}

void CannonHelper::Reset() {
    Weapon::Reset();
    // Any value above 0 will do: FireShotsThatAreDue holds its fire at 0 or below.
    m_expectedHealth = 1;
}

void CannonHelper::OnAddedToSimulation() {
    Defence::Watch(ec, Config().targetType, GetMinRange(), GetRange());
}

// --- aiming

void CannonHelper::SimTick() {
    if (Main::IsAtPeacefulHome()) return;
    if (ec.IsDead()) return EndSuppression();
    if (!HasMetRequirements() || ec.IsUpgrading() || !AdvanceClock()) return;
    if (EntityController* target = FindTarget())
        ec.SetTarget(target);
    else
        m_currentTarget = nullptr;
    m_sigmaDelta += Main::FIXED_UPDATE_TIME;
    const float period = UsablePeriod(Slowed(GetFireRateWithBonus()));
    if (m_sigmaDelta > period) FireShotsThatAreDue(period);
}

// Only one candidate is taken from AoeManager. If it is dead, still falling or beyond GetRange,
// the result is null and no second one is tried. A target at exactly the full range still counts.
EntityController* CannonHelper::FindTarget() const {
    const bool ignoreStealth = ec.HasTag(TagEnum::ignore_stealth);
    EntityController* target = !ec.HasTag(TagEnum::has_min_range) ? AoeManager::GetClosestReceiver(ec, ignoreStealth)
                               : ec.HasTag(TagEnum::prioritize_farthest_target)
                                   ? AoeManager::GetFarthestReceiverInRange(ec, GetMinRange(), ignoreStealth)
                                   : AoeManager::GetClosestReceiverInRange(ec, GetMinRange(), ignoreStealth);
    if (!target || target->IsDead() || target->IsFallingParatrooper()) return nullptr;
    const float distance = engine::Vector3::Distance(target->isobody->position(), ec.isobody->position());
    return distance <= GetRange() ? target : nullptr;
}

void CannonHelper::FireShotsThatAreDue(float period) {
    // The silo launches one missile and drops any time left over, so it can't fire twice in a
    // tick.
    if (ec.HasTag(TagEnum::tower_silo)) {
        ec.FireProjectile();
        m_sigmaDelta = 0;
        return;
    }
    // Fires as many shots as whole periods fit and keeps the rest: 2.5 seconds with a period of 1
    // gives two rounds and leaves 0.5.
    for (int shots = engine::RoundTowardZero(m_sigmaDelta / period); shots > 0; --shots) {
        if (!m_currentTarget) {
            if (ec.HasTag(TagEnum::tower_air)) ec.StopTargetedParticle();
        } else if (m_expectedHealth > 0) {
            ec.FireProjectile();
            // Stops the tower from wasting shots on a target that the last one should kill. With
            // 50 health and 60 damage this becomes -10, and no further shot leaves until SetTarget
            // or Reset raises it.
            m_expectedHealth = m_currentTarget->GetHealth() - GetDamage();
        }
        // The time is spent even when no shot was fired. Otherwise an idle tower would save up
        // periods and let them all go in a burst at the next target.
        m_sigmaDelta -= period;
    }
}

void CannonHelper::SetTarget(EntityController* target) {
    if (!target) return;
    m_currentTarget = target;
    m_expectedHealth = target->GetHealth();
}

void CannonHelper::Taunt(EntityController& taunter) {
    ec.SetTarget(&taunter);
}

void CannonHelper::SetSuppressed(double duration, int amount) {
    if (!ec.HasTag(TagEnum::tower_air)) Weapon::SetSuppressed(duration, amount);
}

// --- numbers

bool CannonHelper::HasMetRequirements() const {
    // Without the required stat the building doesn't fire, reports a damage range of 0 and shows
    // no info rows.
    return Config().requiresTech == TagEnum::NULL_TAG || OwnerTotal(Config().requiresTech) > 0;
}

float CannonHelper::GetMinRange() const {
    return Stat(TagEnum::MIN_RANGE) + static_cast<float>(Defence::SumOfBonuses(ec, CANNON_RANGE_BONUSES));
}

float CannonHelper::GetRange() const {
    const int ofParliament = ec.entityId == TagEnum::parliament ? OwnerTotal(TagEnum::parliamentary_defenses_range) : 0;
    return Stat(TagEnum::RANGE) + static_cast<float>(Defence::SumOfBonuses(ec, CANNON_RANGE_BONUSES) + ofParliament);
}

float CannonHelper::GetFireRateWithBonus() const {
    // The stat is in tenths of a second. A value of 20 is a period of 2 seconds, and a 25 percent
    // bonus shortens it to 1.5.
    const float base = Stat(TagEnum::ATTACK_SPEED) / 10;
    const auto shortenedBy = [&](TagEnum stat) { return static_cast<float>(100 - OwnerTotal(stat)) / 100 * base; };
    for (const auto& [tag, stat] : CANNON_SPEED_BONUSES)
        if (ec.HasTag(tag)) return shortenedBy(stat);
    // For the silo the bonus is taken off in seconds, not percent: a base of 20 with a bonus of 5
    // gives 15.
    if (ec.HasTag(TagEnum::tower_silo))
        return base - static_cast<float>(OwnerTotal(TagEnum::TECH_TOWER_SILO_ATTACK_SPEED_BONUS));
    return ec.entityId == TagEnum::parliament ? shortenedBy(TagEnum::parliamentary_defenses_speed) : base;
}

// The general's bonus, for a castle with an active general, is added before the percentage
// applies: (100 + 20) at 150 percent is 180.
float CannonHelper::GetDamage() const {
    const bool hasGeneral = ec.HasTag(TagEnum::castle) && !ec.GetActiveGenerals().empty();
    const float damage = Stat(TagEnum::DAMAGE) + (hasGeneral ? Stat(TagEnum::GENERAL_DAMAGE_BONUS) : 0);
    return damage * static_cast<float>(GetDamageBonus()) / 100;
}

int CannonHelper::GetDamageBonus() const {
    // Bonuses are summed, not multiplied with one another: 10 from research and 20 from boosts
    // make 130 percent. The battle bonuses come last, on top of that sum.
    int percent = 100 + Defence::SumOfBonuses(ec, CANNON_DAMAGE_BONUSES) + GetBoostBonus() + GetUniversityDamageBonus();
    if (ec.entityId == TagEnum::parliament) percent += OwnerTotal(TagEnum::parliamentary_defenses_damage);
    if (m_isConnectedToTownHall) percent += Defence::SumOfBonuses(ec, CANNON_ROAD_BONUSES);
    return WithBattleBonuses(percent);
}

int CannonHelper::GetBoostBonus() const {
    // The power plant's share goes to every building here. Those tagged tower_air then add all
    // boost buildings, others the boosts that BoostsInRange finds, and a town hall nothing more.
    // CannonHelperInfo.cpp also uses the result to decide whether to colour a number.
    int percent = GetPowerPlantBonus();
    if (ec.HasTag(TagEnum::tower_air)) {
        for (const auto& boost : TagQuery::All(TagEnum::boost))  // at any distance
            percent += boost->GetBoostAmount(TagEnum::boost_air_defense_damage);
    } else if (!ec.HasTag(TagEnum::town_hall)) {
        percent += BoostsInRange::GetAmount(ec, TagEnum::boost_defensive);
    }
    return percent;
}

int CannonHelper::GetUniversityDamageBonus() const {
    return ec.HasTag(TagEnum::defender_tower_heavy) ? OwnerTotal(TagEnum::TECH_BALLISTA_ATTACK_BONUS) : 0;
}

void CannonHelper::OnRoadConnectionBuffAdd(bool showMessage) {
    SetConnected(true, showMessage, CANNON_ROAD_BONUSES);
}

void CannonHelper::OnRoadConnectionBuffRemove(bool showMessage) {
    SetConnected(false, showMessage, CANNON_ROAD_BONUSES);
}

// --- shots at a target

engine::Vector3 CannonHelper::GetTurretOffset() const {
    const RotatingShooterHelperConfig* turret = ec.c->rotatingShooterHelperConfig.Get();
    return turret && Config().matchRotatingShooterOffset ? turret->GetSourceOffset(ec.GetLevel()) : engine::Vector3();
}

void CannonHelper::FireProjectile(engine::Vector3 origin) {
    if (!m_currentTarget) return;
    // Here the turret's offset wins if the config asks for it. FireProjectileAtCoordinate goes the
    // other way round and prefers a sourceOffset that isn't zero.
    if (origin == engine::Vector3())
        origin =
            ec.isobody->position() + (Config().matchRotatingShooterOffset ? GetTurretOffset() : Config().sourceOffset);
    if (ec.HasTag(TagEnum::cannon) && ec.GetLevel() >= FIRST_CANNON_LEVEL_WITH_POWDER)
        PlayEffectOnGround(TagEnum::on_cannon_fire, origin);
    if (ec.HasTag(TagEnum::tower_air)) ec.TargetWithParticle(TagEnum::attack_antiair, *m_currentTarget, 0);
    // The target's position is recorded at firing, so splash and explosion are centred on where it
    // stood then, even if it has walked on.
    Projectile::Fire(GetProjectile(), origin, *m_currentTarget,
                     [tower = engine::Ref(&ec), shotPosition = m_currentTarget->isobody->position()] {
                         if (tower) tower->Get<CannonHelper>()->OnHit(shotPosition);
                     });
}

// The shot damages the tower's current target, which may not be the one that it was fired at.
void CannonHelper::OnHit(engine::Vector3 shotPosition) {
    if (const auto target = m_currentTarget) {
        // The damage is matched to the current target even when Splash goes on to spread it over
        // other units. Without a current target nobody is hurt, but the impact is still shown.
        const float damage = Config().DamageAgainst(*target, GetDamage());
        if (Stat(TagEnum::SPLASH_RADIUS) > 0) {
            Splash(shotPosition, damage, false);
        } else {
            Hurt(*target, damage);
            Util::ShowDamageAnimation(ec, *target);
        }
    }
    ShowImpact(shotPosition);
}

// A shell spares aircraft and weakens with the distance. A missile does neither.
void CannonHelper::Splash(engine::Vector3 center, float damage, bool isMissile) {
    const int radius = ec.GetStats().Get(TagEnum::SPLASH_RADIUS);
    const auto units = World::GetUnitsInAreaOfType(World::GamePosToWorldPosX(center), World::GamePosToWorldPosY(center),
                                                   radius, TagEnum::player_troop);
    for (const auto& unit : units->List) {
        if (!unit || (!isMissile && unit->IsAirUnit())) continue;
        // Measured before the knockback, which could move the unit and so change its share.
        const float distance = engine::Vector3::Distance(unit->isobody->position(), center);
        if (!unit->HasTag(TagEnum::knockback_immune)) unit->Knockback(center);
        // With a radius of 4, a unit at distance 1 takes 0.75 of the damage. At distance 4 or more
        // the share is 0 or less, so it is pushed back but not hurt.
        const float share = isMissile ? 1 : 1 - distance / static_cast<float>(radius);
        if (share > 0) Hurt(*unit, damage * share);
    }
}

void CannonHelper::ShowImpact(engine::Vector3 shotPosition) const {
    if (ec.entityId != TagEnum::parliament &&
        std::ranges::none_of(WITH_EXPLODING_SHOTS, [this](TagEnum tag) { return ec.HasTag(tag); }))
        return;
    AudioMgr::Play(TagEnum::cannon_impact);
    Util::CameraShake(IMPACT_SHAKE_INTENSITY, IMPACT_SHAKE_DECAY);
    PlayEffectOnGround(TagEnum::cannonExplosion, shotPosition);
}

// --- shots at a point

void CannonHelper::FireProjectileAtCoordinate(engine::Vector3 point) {
    if (ec.HasTag(TagEnum::tower_silo)) return LaunchMissile(point);
    const engine::Vector3 offset =
        Config().sourceOffset != engine::Vector3() ? Config().sourceOffset : GetTurretOffset();
    Projectile::Fire(GetProjectile(), ec.isobody->position() + offset, point, [tower = engine::Ref(&ec), point] {
        if (tower) tower->Get<CannonHelper>()->DealDamageAtCoordinate(point);
    });
}

// No projectile travels here. All effects start at once, and the damage and the camera shake
// follow after the flight time. The wait is deterministic because the damage is part of the
// simulation.
void CannonHelper::LaunchMissile(engine::Vector3 point) {
    ShowThreatTargetMarker(point);
    AudioMgr::Play(TagEnum::launchSound);
    PlayEffectOnGround(GetProjectile(), ec.isobody->position());
    for (TagEnum effect : {GetSecondaryProjectile(), TagEnum::missile_silo_drop_smoke, TagEnum::missile_silo_hit})
        PlayEffectOnGround(effect, point);
    BattleMgr::WaitSecondsDeterministic(MISSILE_FLIGHT_TIME, [silo = engine::Ref(&ec), point] {
        if (!silo) return;
        silo->Get<CannonHelper>()->DealDamageAtCoordinate(point);
        Util::CameraShake(IMPACT_SHAKE_INTENSITY, IMPACT_SHAKE_DECAY);
    });
}

void CannonHelper::DealDamageAtCoordinate(engine::Vector3 point) {
    // Every unit reached takes the full damage, with no adjustment by DamageAgainst. A splash
    // radius below 1 means that the shot does nothing.
    if (Stat(TagEnum::SPLASH_RADIUS) >= 1) Splash(point, GetDamage(), true);
}

void CannonHelper::ShowThreatTargetMarker(engine::Vector3 point) const {
    PlayEffectOnGround(TagEnum::reticle_silo, point);
}

REGISTER_HELPER(CannonHelper, CannonHelperConfig);

}  // namespace game
