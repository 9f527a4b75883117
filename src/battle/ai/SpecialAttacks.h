#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace game {

class TroopHelper;
class UnitAI;

// Counts a unit's attacks towards the tactic that it casts with every n-th one, and scatters the casts.
struct CastOnAttackCounter {
    void DrawPattern();                    // from the battle stream, when the unit enters the simulation
    void Count(const TroopHelper& troop);  // back to 0 instead, while the unit's counting is blocked
    bool IsDue(const TroopHelper& troop, int32_t ahead = 0) const;
    engine::Vector3 Scatter(const TroopHelper& troop, engine::Vector3 position) const;
    void Cast(TroopHelper& troop, engine::Vector3 position) const;

    int32_t mAttackCount = 0, m_patternRand = 0;
};

// The attacks of the extended soldiers, on either side: bursts of quick shots, volleys at one spot, and tactics cast on
// attack. A burst takes precedence over a volley, and both over casting.
class SpecialAttacks {
  public:
    explicit SpecialAttacks(UnitAI& ai);

    // Such a unit keeps acting during its cooldown, and keeps its target during an attack.
    bool HasSpecialAttacks() const { return mIsMultiAttack || m_hasBurstAttack; }

    void OnAddedToSimulation() { m_casts.DrawPattern(); }
    void OnTargetDropped();  // cancels a burst
    void Reset() { m_casts.mAttackCount = 0; }
    void CountDown();

    void Start(engine::Vector3 targetPosition, float interval);  // also sets the AI's cooldown
    void ContinueVolley(bool castsAfterwards);

  private:
    void StartBurstStep();
    void DoCastOnAttack(engine::Vector3 position);

    UnitAI& m_ai;
    TroopHelper& troop;
    const bool mIsMultiAttack, m_hasBurstAttack;
    CastOnAttackCounter m_casts;
    int32_t mMultiAttackCount = 0, mNonBurstAttackCount = 0;
    float mMultiAttackCooldown = 0;
    engine::Vector3 mVolleyTarget;
};

}  // namespace game
