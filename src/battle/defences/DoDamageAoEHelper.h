#pragma once

#include <string>

#include "battle/defences/Weapon.h"

namespace game {

class DoDamageAoEHelperConfig : public WeaponConfig {
  public:
    explicit DoDamageAoEHelperConfig(const BXmlNode& node);

    int garrisonedLevel;                 // from which a machine-gun tower also fires its garrison's projectile
    TagEnum garrisonedProjectile;        // an effect that is aimed at the target
    float garrisonedOffset;              // its height
    int arcAngle;                        // degrees to each side of the aim; 360 hits all around
    TagEnum aoeParticle;                 // loops around the building during a battle
    std::string aoeTickParticle;         // shows on each unit that is hit; the flame of a flamethrower
    float pulseCooldown, pulseDuration;  // seconds, of a flamethrower
};

// A building that hurts, or heals, everybody within an arc at once: machine-gun towers, flamethrowers, healers.
class DoDamageAoEHelper final : public Weapon {
  public:
    enum class EPulseState { ready, pulsing, cooldown };
    static constexpr float PULSE_RATE = 0.1f;  // shorter than a step: a pulse burns in each one
    static constexpr float MIN_PULSE_DURATION = 1, MIN_PULSE_COOLDOWN = 1;

    using Weapon::Weapon;
    const DoDamageAoEHelperConfig& Config() const;

    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;

    float GetRange() const override;
    float GetDamage() const;     // of one hit
    int GetDamageBoost() const;  // percent, of boost buildings and power plants
    int GetDamageBonus() const { return GetDamageBonus(GetDamageBoost()); }
    int GetDamageBonus(int boost) const;  // percent of the level's damage
    TagEnum GetProjectile() const { return Config().projectilesByLevel.For(ec); }

    void OnRoadConnectionBuffAdd(bool showMessage);
    void OnRoadConnectionBuffRemove(bool showMessage);
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    bool IsFlamethrower() const;
    bool IsHealer() const;
    float GetPulseDuration() const;
    float GetPulseFireRate();  // seconds to the next attack; also ends a flamethrower's pulse or cooldown
    void Attack();
    void ChooseTarget();
    bool IsInArc(const EntityController& unit) const;
    void Hit(EntityController& unit, float damage);
    void ShowFiring();
    void StartPulseAttack();
    InfoBarData RangeRow() const;

    float m_range = 0;
    bool mPlayingAoeParticle = false;
    EPulseState m_pulse_state = EPulseState::ready;
    float m_pulse_sigma_delta = 0;  // seconds of the current pulse
    engine::Vector3 m_last_pulse_target_location;
};

}  // namespace game
