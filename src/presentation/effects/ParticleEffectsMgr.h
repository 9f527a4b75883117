#pragma once

#include <cstdint>
#include <functional>

#include "config/tags/TagEnum.h"
#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

// Component of every effect, both playing and pooled.
class ParticleInfo : public engine::Component {
  public:
    engine::Ref<EntityController> assignedEntity;
    TagEnum effect{};
    float duration = 0;  // seconds left
    std::function<void()> onFinish;

    void OnDestroy() override;
};

// Effects by name: bursts that end by themselves, and loops that play until they are stopped. Positions are in the
// scene: see IsoTransform::iso2Screen. Each function returns the effect's object, or null if nothing plays.
//
//     ParticleEffectsMgr::Play(TagEnum::buildingTap, entity);
//
// An entity shows each effect once at a time, unless it is forced.
struct ParticleEffectsMgr {
    using Action = std::function<void()>;
    static constexpr float WHOLE_EFFECT = -1;  // as an amount; any other gives a burst that grows with it

    static engine::SceneObject* Play(TagEnum effectName, engine::Vector3 location, int32_t size, float amount,
                                     EntityController* entity, bool forcePlay, Action callback, float durationOverride);
    static engine::SceneObject* Play(TagEnum effectName, engine::Vector3 location, int32_t size,
                                     float amount = WHOLE_EFFECT, EntityController* entity = nullptr,
                                     float durationOverride = 0) {
        return Play(effectName, location, size, amount, entity, false, {}, durationOverride);
    }
    static engine::SceneObject* Play(TagEnum effectName, EntityController& entity, bool forcePlay = false);
    static void PlayBuffParticle(TagEnum effectName, EntityController& entity);
    static void PlayBuffParticle(TagEnum effectName, EntityController& entity, bool attachToEntity);
    static void PlayResourceStolen(TagEnum resourceType, float amount, EntityController& entity);

    static void Stop(engine::SceneObject& effect);                                            // lets it run out
    static void RequestStopUnloopedParticle(TagEnum effect, const EntityController& entity);  // ends at the next step
    static void StopLoopedParticle(TagEnum effect, EntityController& entity);
    static void ClearAllParticleSystems();  // before another world; no callback runs
    static void FlushAllPools();            // when memory is needed
    static void StepTick();                 // once per fixed step

    // --- the pools
    static engine::SceneObject* GetFromPool(TagEnum effectName, engine::Vector3 location, int32_t size,
                                            EntityController* entity, Action onFinish, float durationOverride);
    static engine::SceneObject* GetTemplateFromPool(TagEnum effectName, int32_t size);  // loads it on first use
    static void AddBackToPool(engine::SceneObject& instance);
    static void RemoveParticle(ParticleInfo& info);  // its object is being destroyed

    static bool IsShadowLayerParticle(TagEnum effectName);
    static bool IsAirObjectLayerParticle(TagEnum effectName);
    static bool ShouldPlay(TagEnum effectName, const EntityController& entity);
    static bool ShouldPlay(TagEnum) { return true; }
};

}  // namespace game
