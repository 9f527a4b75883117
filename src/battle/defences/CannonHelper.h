#pragma once

#include "battle/defences/Weapon.h"

namespace game {

class CannonHelperConfig : public WeaponConfig {
  public:
    explicit CannonHelperConfig(const BXmlNode& node);

    ProjectilesByLevel projectiles2ByLevel;  // the falling missile of a silo
    TagEnum requiresTech;                    // a stat that the owner needs above 0
    engine::Vector3 sourceOffset;            // where shots begin, from the building's position
    bool matchRotatingShooterOffset;         // shots begin at the turret instead
    float missileZHeight;
};

// A building that fires projectiles at attackers: towers, cannons, the town hall, the missile silo.
class CannonHelper final : public Weapon {
  public:
    // The silo's missile lands after so many seconds of fixed steps. Its effects in data/effects are timed to match.
    static constexpr float MISSILE_FLIGHT_TIME = 2;

    using Weapon::Weapon;
    const CannonHelperConfig& Config() const;

    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;

    bool HasMetRequirements() const;
    float GetRange() const override;
    float GetMinRange() const override;
    float GetDamageRange() const override { return HasMetRequirements() ? GetRange() : 0; }
    void SetTarget(EntityController* target);  // null is ignored
    bool CanBeTaunted() const override { return true; }
    void Taunt(EntityController& taunter) override;
    void SetSuppressed(double duration, int amount) override;

    float GetFireRateWithBonus() const;  // seconds between shots
    float GetDamage() const;             // of one shot
    int GetDamageBonus() const;          // percent of the level's damage
    int GetUniversityDamageBonus() const;

    void FireProjectile(engine::Vector3 origin);  // at the current target; a zero origin means the building's own
    void FireProjectileAtCoordinate(engine::Vector3 point);
    void DealDamageAtCoordinate(engine::Vector3 point);
    void ShowThreatTargetMarker(engine::Vector3 point) const;
    TagEnum GetProjectile() const { return Config().projectilesByLevel.For(ec); }
    TagEnum GetSecondaryProjectile() const { return Config().projectiles2ByLevel.For(ec); }

    void OnRoadConnectionBuffAdd(bool showMessage);
    void OnRoadConnectionBuffRemove(bool showMessage);

    // CannonHelperInfo.cpp
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    EntityController* FindTarget() const;
    void FireShotsThatAreDue(float period);
    int GetBoostBonus() const;  // of boost buildings and power plants
    engine::Vector3 GetTurretOffset() const;
    void LaunchMissile(engine::Vector3 point);
    void OnHit(engine::Vector3 shotPosition);
    void Splash(engine::Vector3 center, float damage, bool isMissile);
    void ShowImpact(engine::Vector3 shotPosition) const;

    std::string Boosted(const std::string& text) const;
    InfoBarData MissileDamageRow() const;
    InfoBarData MissileIntervalRow() const;
    InfoBarData RangeRow() const;
    InfoBarData DamageTypeRow() const;

    float m_expectedHealth = 1;  // of the target, after the shots that are on their way
};

}  // namespace game
