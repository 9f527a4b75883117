#pragma once

namespace game {

class EntityController;

// Lets a paratrooper fall from the height of a transport plane. Its AI ticks this, and does nothing else meanwhile.
class ParatrooperTroopUnitHelper {
  public:
    explicit ParatrooperTroopUnitHelper(EntityController& unit) : ec(unit) {}

    void DeployFromTransport();  // once the unit is in the battle
    void SimTick();
    void Reset() { m_isFalling = false; }
    bool IsFalling() const { return m_isFalling; }

  private:
    void Fall();

    EntityController& ec;
    bool m_isFalling = false;
    float m_distanceToFall = 0;
};

}  // namespace game
