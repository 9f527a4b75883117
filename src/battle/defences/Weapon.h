#pragma once

#include <span>
#include <utility>
#include <vector>

#include "battle/defences/DefenceRules.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// The kinds of projectile of a building, by the lowest level that fires each.
class ProjectilesByLevel {
  public:
    ProjectilesByLevel(const BXmlNode& helper, std::string_view element);
    TagEnum For(const EntityController& building) const;  // NULL_TAG, logged, when no level fits

  private:
    std::vector<std::pair<int, TagEnum>> m_entries;  // in the document's order
};

// Settings shared by CannonHelper and DoDamageAoEHelper.
struct WeaponConfig {
    explicit WeaponConfig(const BXmlNode& node);
    float DamageAgainst(const EntityController& target, float damage) const;

    ProjectilesByLevel projectilesByLevel;
    TagEnum targetType;
    TagEnum damageBonusTarget;
    float damageBonusAmount;  // a factor; counts only above 0
};

// The base of CannonHelper and DoDamageAoEHelper: a building's weapon that can be locked down and suppressed. Both are
// timed by the weapon's own clock, which runs only while it can fight.
class Weapon : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    bool IsLockdown() const override { return m_lockdown; }
    void SetLockdown(bool onOff, double duration) override;
    bool IsSuppressed() const { return m_suppressed; }
    void SetSuppressed(double duration, int amount) override;
    float GetTotalDamageDealt() const override { return m_damageDealt; }
    bool IsConnectedToTownHall() const override { return m_isConnectedToTownHall; }

  protected:
    bool AdvanceClock();  // by one fixed step; false while the weapon is locked down
    void EndSuppression();
    float Slowed(float period) const { return m_suppressed ? period * static_cast<float>(m_suppressedAmount) : period; }
    static float UsablePeriod(float period);  // logs one of 0 or less, and returns 1 for it
    float Stat(TagEnum stat) const;
    void Hurt(EntityController& unit, float damage) { m_damageDealt += Defence::ChangeHealth(unit, -damage); }

    int GetPowerPlantBonus() const;
    // Adds what coalitions, artifacts and a war give or take, and applies the lower limit.
    int WithBattleBonuses(int percent) const;
    void SetConnected(bool connected, bool showMessage, std::span<const Defence::TagBonus> bonuses);

    float m_sigmaDelta = 0;  // seconds towards the next attack
    engine::Ref<EntityController> m_currentTarget;
    bool m_isConnectedToTownHall = false;

  private:
    float m_attackTime = 0;
    float m_damageDealt = 0;
    bool m_lockdown = false, m_suppressed = false;
    float m_startLockdownTime = 0, m_durationLockdown = 0;
    float m_startSuppressedTime = 0, m_durationSuppressed = 0;
    int m_suppressedAmount = 1;
};

}  // namespace game
