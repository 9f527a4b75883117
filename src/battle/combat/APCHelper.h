#pragma once

#include <vector>

#include "engine/Ref.h"

namespace game {

class EntityController;
class TroopHelper;

// An armoured carrier unloads units in waves while it fights. The AI of a unit tagged has_apc owns one.
class APCHelper {
  public:
    APCHelper(TroopHelper& troop, EntityController& carrier) : m_ec(carrier), m_troop(troop) {}

    void Reset();
    void OnAddedToSimulation() { Reset(); }
    void SimTick();
    void OnDeath();
    void OnMinionSpawn(EntityController& minion);
    void OnMinionDeath(EntityController& minion);
    void DirectMinionsToAttack(EntityController* target);

  private:
    struct Pulse {
        float m_timeLastStart = 0, m_delay = 0;
        bool CanTrigger(float now) const { return m_delay <= now - m_timeLastStart; }
    };

    void SetupTimers();
    void ShowProgress(const Pulse& pulse) const;
    void HideProgress() const;
    void OnFirstWave(bool isOnlyWave);
    int SpawnUnits();  // returns how many

    EntityController& m_ec;
    TroopHelper& m_troop;
    Pulse m_unitSpawnPulse, mFirstSpawnPulse;
    float m_timer = 0;          // seconds in battle
    bool m_FirstSpawn = false;  // the first wave is still to come
    std::vector<engine::Ref<EntityController>> m_minions;
    int numCurOffenseUnits = 0, numCurDefenseUnits = 0;  // unloaded and alive
};

}  // namespace game
