#pragma once

#include <deque>

#include "world/entity/EntityHelper.h"

namespace game {

class ReinforcementHelperConfig {};  // a marker

// Brings units in from the edge of the map once the attacker has somebody on the ground: reinforcements for the
// defender, and invaders that an artifact grants the attacker.
class ReinforcementHelper final : public EntityHelper {
  public:
    static constexpr float DEPLOY_RATE = 0.375f;  // seconds between two reinforcements

    using EntityHelper::EntityHelper;
    static bool IsGroundUnitDeployed();

    void Reset() override;
    void SimTick() override;

  private:
    struct PairTroopTypeLevel {
        TagEnum m_type;
        int m_level;
    };
    using Queue = std::deque<PairTroopTypeLevel>;

    void Gather();
    void GatherInvaders();
    void GatherCoalitionTroops();
    int CountCavalry() const;
    void SendReinforcement();
    void SendInvader();

    bool m_hasDeployedTroops = false;
    float m_deployCooldown = 0;
    Queue m_reinforcements, m_invaders;
    engine::Vector3 m_spawnLoc, m_invaderSpawnLoc;
};

}  // namespace game
