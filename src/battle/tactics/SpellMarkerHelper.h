#pragma once

#include <string>
#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct SpellEffectConfig;

class SpellMarkerHelperConfig {};

// A tactic that stays on the ground and acts in pulses: a field that heals or harms, or decoys that draw the defenders.
class SpellMarkerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    // Call one of them before the marker enters the simulation. A field's amount is the percentage of a unit's maximum
    // health for each pulse; a decoy marker's is the number of its decoys.
    void InitMarker(TagEnum type, float amount, double duration, float range, const SpellEffectConfig& se,
                    engine::Vector3 location, int possibleTargets);
    void InitDecoyMarker(TagEnum type, int amount, double duration, float range, const SpellEffectConfig& se,
                         engine::Vector3 location, int possibleTargets, TagEnum particleEffect);
    void ReportDecoyDeath(EntityController& decoy);

    void Reset() override { m_cast = {}; }
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    float GetRange() const override { return m_cast.range; }

  private:
    struct Cast {
        TagEnum markerType{}, decoyParticle{};
        float amount = 0;
        int possibleTargets = 0;
        float duration = 0, pulse = 0, range = 0, speedBonus = 0;
        float battleTimer = 0, pulseStart = 0;  // seconds on the marker's own clock
        bool isDecoy = false, isOver = false;
        std::string animation;
        std::vector<engine::Ref<EntityController>> decoyTroops;  // the living ones
    };

    void UpdateMarkerDisplay() const;
    void SpawnDecoy(TagEnum kind, engine::Vector3 position, TagEnum tactic);
    void Pulse() const;
    void DoHeal(EntityController& unit) const;
    void DoAoeDamage(EntityController& unit) const;
    void DoDecoy() const;
    void Cleanup();

    Cast m_cast;
};

}  // namespace game
