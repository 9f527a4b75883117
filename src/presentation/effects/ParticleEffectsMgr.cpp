/*
 * Plays particle effects and recycles their objects. Play finds or loads the template for an
 * effect and size, takes a free instance or clones one, and enters it in the looped or unlooped
 * list. StepTick counts the unlooped ones down and ends them, while looped ones run until they are
 * stopped; both normally return to the free list of their template. Entities count the effects
 * playing on them, so each counted start needs an Untrack. All of this shares one EffectsState,
 * and destroyed instances remove themselves from it through ParticleInfo.
 */
#include "presentation/effects/ParticleEffectsMgr.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "content/bundles/BundleMgr.h"
#include "core/io/UtilAssets.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/Blinkers.h"
#include "presentation/effects/ParticleConfig.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

using EffectRef = engine::Ref<engine::SceneObject>;
using InfoRef = engine::Ref<ParticleInfo>;

constexpr float SHADOW_LAYER_Z = 450, AIR_OBJECT_LAYER_Z = -60;
// Only new clones are simulated for this time, before their first use.
constexpr float WARM_UP_SECONDS = 0.005f;
constexpr std::string_view DEVICE_WITHOUT_EFFECTS = "samsung SM-T110";

// There is one per file, so effects and sizes that name the same file share its instances.
// `object` is only cloned and isn't played itself; `free` holds the instances that wait for their
// next use.
struct EffectTemplate {
    std::string fileName;
    EffectRef object;
    bool isMissing = false;  // couldn't be loaded, and was logged
    std::vector<EffectRef> free;
};

struct EffectsState {
    // Allocated separately, because instances keep pointers to them.
    std::vector<std::unique_ptr<EffectTemplate>> templates;
    // Tells from an instance's id where it goes back to. The pointers are bare, so this must be
    // emptied whenever the templates are.
    SmallerDictionary<uint64_t, EffectTemplate*> poolOfInstance;
    // An instance that plays is in one of these. Only `unlooped` is counted down by StepTick.
    std::vector<InfoRef> unlooped, looped;
    // By path. The pools are flushed before each battle, and no battle shall wait for the disk.
    SmallerDictionary<std::string, std::shared_ptr<std::string>> texts;
};
// The state is deliberately not deleted, so it can still be reached by objects that are destroyed
// while the program ends.
EffectsState& TheEffects() {
    static auto* state = new EffectsState;
    return *state;
}

std::vector<engine::ParticleEmitter*> EmittersOf(const engine::SceneObject& effect) {
    std::vector<engine::ParticleEmitter*> emitters;
    effect.GetComponentsInChildren(emitters, true);
    return emitters;
}

// The first emitter defines the effect's length, whether it loops, and what grows with an amount.
engine::ParticleEmitter* MainEmitter(const engine::SceneObject& effect) {
    return effect.GetComponentInChildren<engine::ParticleEmitter>(true);
}

engine::SceneObject* LoadEffect(const std::string& fileName) {
    if (!engine::IsRelativeName(fileName)) {
        engine::ReportRefusedName(fileName);
        return nullptr;
    }
    const std::string path = GlobalVars::PARTICLES_FILE_PATH + fileName;
    const auto text = Util::LoadResourceAndCacheBundle<std::string>(path);
    if (text) TheEffects().texts.Set(path, text);
    engine::SceneObject* effect = text ? engine::ParticleEmitter::ReadEffect(*text, path, fileName) : nullptr;
    // A file without an emitter counts as a failure, because Play and GetFromPool use the main
    // emitter without a check.
    if (effect && MainEmitter(*effect)) {
        BundleMgr::AddRef(path, *effect, false);
        return effect;
    }
    DBG::Log("The particle effect \"{0}\" can't be loaded.", DBG::ERROR, DBG::Main, path);
    if (effect) effect->Destroy();
    return nullptr;
}

// Null means that the configuration has nothing for this effect. If the file couldn't be loaded,
// the template is returned all the same, with an empty `object`, so callers must test both.
EffectTemplate* TemplateOf(TagEnum effectName, int32_t size) {
    const auto config = ParticleConfig::Get(effectName);
    const ParticleVariationConfig* variation = config ? config->GetVariation(size) : nullptr;
    if (!variation) return nullptr;
    auto& templates = TheEffects().templates;
    auto known =
        std::ranges::find_if(templates, [&](const auto& item) { return item->fileName == variation->fileName; });
    if (known == templates.end()) {
        templates.push_back(std::make_unique<EffectTemplate>());
        known = templates.end() - 1;
        (*known)->fileName = variation->fileName;
    }
    EffectTemplate& found = **known;
    // A template whose object was destroyed is loaded again, but a file that failed isn't tried a
    // second time until FlushAllPools forgets the templates.
    if (!found.object && !found.isMissing) {
        found.object = LoadEffect(found.fileName);
        found.isMissing = !found.object;
    }
    return &found;
}

// Returns the number of particles. It approaches PARTICLE_MAX_EMISSION: 1,000 gives 16, 10,000 gives 41.
int32_t BurstOf(float amount) {
    // Amount 0 gives a share of 0. The result is cut, not rounded, so a small amount may give no
    // particle at all.
    const float share = 1 - 1 / (amount * GlobalVars::PARTICLE_GROWTH_COEFFICIENT + 1);
    return engine::RoundTowardZero(share * GlobalVars::PARTICLE_MAX_EMISSION);
}

// The counterpart of TrackParticleEffect in Play. The entity may have gone before its effect, and
// then there is nothing to count.
void Untrack(const ParticleInfo& info) {
    if (info.assignedEntity) info.assignedEntity->UntrackParticleEffect(info.effect);
}

// A bomber's effect isn't used again.
void EndEffect(ParticleInfo& info) {
    // The callers have already taken the effect out of its list, and they decide what becomes of
    // onFinish; it isn't run here.
    engine::SceneObject& object = info.Object();
    object.SetActive(false);
    Untrack(info);
    if (info.effect == TagEnum::attack_bomber)
        object.Destroy();
    else
        ParticleEffectsMgr::AddBackToPool(object);
}

// An effect that is in both lists gets the depth of the shadows.
float DepthOf(TagEnum effectName) {
    return ParticleEffectsMgr::IsShadowLayerParticle(effectName)      ? SHADOW_LAYER_Z
           : ParticleEffectsMgr::IsAirObjectLayerParticle(effectName) ? AIR_OBJECT_LAYER_Z
                                                                      : 0;
}

engine::Vector3 PlaceOf(const EntityController& entity) {
    return entity.isobody ? IsoTransform::iso2Screen(entity.isobody->position()) : engine::Vector3();
}

// The size only selects a variation; nothing is scaled by it. A box of 2.9 counts as 2, and an
// entity without a body as 1.
int32_t SizeOf(const EntityController& entity) {
    return entity.isobody ? engine::RoundTowardZero(entity.isobody->box().x) : 1;
}

// An entity may have several effects, and an effect may run on several entities, so both must
// match. The first match is returned, and references to destroyed effects are passed over.
std::vector<InfoRef>::iterator FindEffect(std::vector<InfoRef>& effects, TagEnum effect,
                                          const EntityController& entity) {
    return std::ranges::find_if(effects, [&](const InfoRef& info) {
        return info && info->effect == effect && info->assignedEntity.Get() == &entity;
    });
}

}  // namespace

void ParticleInfo::OnDestroy() {
    // An effect can be destroyed from outside, for example together with the entity it is attached
    // to. Without this its id would stay in the pool's dictionary.
    ParticleEffectsMgr::RemoveParticle(*this);
}

// --- playing

engine::SceneObject* ParticleEffectsMgr::Play(TagEnum effectName, engine::Vector3 location, int32_t size, float amount,
                                              EntityController* entity, bool forcePlay, Action callback,
                                              float durationOverride) {
    if (effectName == TagEnum::NULL_TAG) return nullptr;
    // The same effect doesn't start twice on one entity unless it is forced. Effects without an
    // entity aren't limited.
    if (!forcePlay && entity && !ShouldPlay(effectName, *entity)) return nullptr;
    // The model is asked for once, at the first call that gets this far.
    static const bool s_isWithoutEffects = engine::Device::Model() == DEVICE_WITHOUT_EFFECTS;
    if (s_isWithoutEffects) return nullptr;
    engine::SceneObject* instance =
        GetFromPool(effectName, location, size, entity, std::move(callback), durationOverride);
    if (!instance) return nullptr;
    instance->SetActive(true);
    // Counted only now that there is an instance: had a failed start been counted, no Untrack
    // would follow, and ShouldPlay would refuse the effect from then on.
    if (entity) entity->TrackParticleEffect(effectName);
    // The z of the location is dropped, as the effect's name alone decides its layer.
    instance->SetLocalPosition({location.x, location.y, DepthOf(effectName)});
    // With an amount only the main emitter takes part, with a single burst; the others stay
    // silent.
    if (amount == WHOLE_EFFECT)
        engine::ParticleEmitter::PlayAll(*instance);
    else
        MainEmitter(*instance)->Emit(BurstOf(amount));
    // The list decides how the effect ends: StepTick doesn't look at `looped`, so such an effect
    // needs StopLoopedParticle or ClearAllParticleSystems.
    auto& list = MainEmitter(*instance)->Settings().loops ? TheEffects().looped : TheEffects().unlooped;
    list.emplace_back(instance->GetComponent<ParticleInfo>());
    return instance;
}

engine::SceneObject* ParticleEffectsMgr::Play(TagEnum effectName, EntityController& entity, bool forcePlay) {
    return Play(effectName, PlaceOf(entity), SizeOf(entity), WHOLE_EFFECT, &entity, forcePlay, {}, 0);
}

void ParticleEffectsMgr::PlayBuffParticle(TagEnum effectName, EntityController& entity) {
    // Fruit trees ask for the variation of size 3, whatever the size of their box.
    constexpr int32_t FRUIT_TREE_SIZE = 3;
    Play(effectName, PlaceOf(entity), entity.IsFruitTree() ? FRUIT_TREE_SIZE : SizeOf(entity), WHOLE_EFFECT, &entity);
}

void ParticleEffectsMgr::PlayBuffParticle(TagEnum effectName, EntityController& entity, bool attachToEntity) {
    engine::SceneObject* effect = Play(effectName, entity);
    // Without an instance there is nothing to attach. If the entity has no suitable child, the
    // effect still plays, but stays where Play put it.
    if (!effect || !attachToEntity) return;
    const auto& children = entity.Object().Children();
    // The effect itself is skipped, as it can't become its own parent.
    const auto child = std::ranges::find_if(children, [effect](const auto* object) { return object != effect; });
    if (child == children.end())
        return DBG::Log("The entity {0} has no child object to attach an effect to.", DBG::ERROR, DBG::Main,
                        entity.Name());
    effect->SetPosition((*child)->Position());
    effect->SetParent(*child);
}

void ParticleEffectsMgr::PlayResourceStolen(TagEnum resourceType, float amount, EntityController& entity) {
    struct Theft {
        TagEnum resource, effect, sound;  // the effect whose sound is played
    };
    static constexpr Theft THEFTS[] = {
        {TagEnum::GOLD, TagEnum::gold_damage, TagEnum::gold_damage},
        {TagEnum::FOOD, TagEnum::food_damage, TagEnum::food_damage},
        {TagEnum::OIL, TagEnum::oil_damage, TagEnum::oil_damage},
        {TagEnum::RUBIES, TagEnum::ruby_burst, TagEnum::gold_damage},
        {TagEnum::MYSTERIOUS_FRAGMENT, TagEnum::fragment_burst, TagEnum::gold_damage},
    };
    const auto theft = std::ranges::find(THEFTS, resourceType, &Theft::resource);
    // For other resources nothing is shown and nothing is heard.
    if (theft == std::end(THEFTS)) return;
    // Cut once for both uses, so that 99.7 counts as 99 for the burst and for the sound. The sound
    // is played even if Play returns nothing.
    const auto whole = static_cast<float>(engine::RoundTowardZero(amount));
    Play(theft->effect, PlaceOf(entity), 1, whole, &entity);
    Util::PlayParticleResourceAudio(theft->sound, static_cast<int32_t>(whole));
}

// --- stopping

void ParticleEffectsMgr::Stop(engine::SceneObject& effect) {
    // Only the emitters are stopped. The instance stays in its list and stays counted by its
    // entity, so this alone doesn't bring it back to the pool.
    engine::ParticleEmitter::StopAll(effect);
}

void ParticleEffectsMgr::RequestStopUnloopedParticle(TagEnum effect, const EntityController& entity) {
    auto& effects = TheEffects().unlooped;
    const auto found = FindEffect(effects, effect, entity);
    // The next StepTick brings the duration below 0 and ends the effect in the usual way,
    // including its callback and the return to the pool.
    if (found != effects.end()) (*found)->duration = 0;
}

void ParticleEffectsMgr::StopLoopedParticle(TagEnum effect, EntityController& entity) {
    auto& effects = TheEffects().looped;
    const auto found = FindEffect(effects, effect, entity);
    if (found == effects.end()) return;
    // A copy, because erasing makes `found` invalid and the effect is still needed. Its onFinish
    // isn't called on this way.
    const InfoRef info = *found;
    effects.erase(found);
    info->Object().SetActive(false);
    Untrack(*info);
    AddBackToPool(info->Object());
}

// Each list is emptied before its effects end. Ending one may destroy it, and RemoveParticle then
// erases from the same lists, which would upset a loop that runs over them. The callbacks aren't
// run.
void ParticleEffectsMgr::ClearAllParticleSystems() {
    EffectsState& state = TheEffects();
    for (auto* list : {&state.looped, &state.unlooped})
        for (const InfoRef& info : std::exchange(*list, {}))
            if (info) EndEffect(*info);
}

void ParticleEffectsMgr::FlushAllPools() {
    EffectsState& state = TheEffects();
    // Templates and dictionary are emptied before anything is destroyed. RemoveParticle then finds
    // no pool for an instance and leaves `free` alone while the loop below walks it. The local
    // variable keeps the templates alive until the end.
    const auto templates = std::exchange(state.templates, {});
    state.poolOfInstance = {};
    for (const auto& item : templates) {
        if (item->object) item->object->Destroy();
        for (const EffectRef& instance : item->free)
            if (instance) instance->Destroy();
    }
    for (auto* list : {&state.unlooped, &state.looped})
        for (const InfoRef& info : std::exchange(*list, {})) {
            if (!info) continue;
            // Destroying an effect doesn't change the entity's count, so that must happen here.
            // Otherwise the entity would refuse the effect after the flush.
            Untrack(*info);
            info->Object().Destroy();
        }
}

// Runs in three passes: count down, end, call back. Nothing is erased while the list is being
// walked, and the callbacks come when all ended effects are out of it.
void ParticleEffectsMgr::StepTick() {
    std::vector<Action> finished;
    auto& playing = TheEffects().unlooped;
    std::vector<InfoRef> ended;
    // A duration of 0.05 with a step of 0.02 leaves 0.03, 0.01 and -0.01, so the effect ends on
    // the third tick.
    for (const InfoRef& info : playing)
        if (info && (info->duration -= engine::Clock::FixedStep()) <= 0) ended.push_back(info);
    for (const InfoRef& info : ended) {
        std::erase(playing, info);
        // Taken out before EndEffect, which gives the instance away or destroys it. The exchange
        // also leaves no old callback behind in a pooled instance.
        finished.push_back(std::exchange(info->onFinish, {}));
        EndEffect(*info);
    }
    // The callbacks may play and stop effects.
    for (const Action& onFinish : finished)
        if (onFinish) onFinish();
}

// --- the pools

engine::SceneObject* ParticleEffectsMgr::GetTemplateFromPool(TagEnum effectName, int32_t size) {
    // This is the template itself, not an instance of it: a change to it would show in all later
    // clones.
    const EffectTemplate* found = TemplateOf(effectName, size);
    return found ? found->object.Get() : nullptr;
}

engine::SceneObject* ParticleEffectsMgr::GetFromPool(TagEnum effectName, engine::Vector3 location, int32_t size,
                                                     EntityController* entity, Action onFinish,
                                                     float durationOverride) {
    EffectTemplate* pool = TemplateOf(effectName, size);
    if (!pool || !pool->object) return nullptr;
    engine::SceneObject* instance = nullptr;
    // The instance that has waited longest comes first. References to instances destroyed in the
    // meantime are dropped on the way.
    while (!instance && !pool->free.empty()) {
        instance = pool->free.front().Get();
        pool->free.erase(pool->free.begin());
    }
    if (!instance) {
        instance = pool->object->Clone();
        instance->SetLocalPosition(location);
        instance->SetActive(true);
        for (engine::ParticleEmitter* emitter : EmittersOf(*instance)) emitter->Simulate(WARM_UP_SECONDS, false);
        // Added only to new clones. Instances from the pool still have theirs, as StripEffects
        // doesn't take it away.
        instance->AddComponent<ParticleInfo>();
    }
    TheEffects().poolOfInstance.Set(EffectRef(instance).Id(), pool);
    // A used instance still carries the values of its last use, so all four are written again.
    auto& info = *instance->GetComponent<ParticleInfo>();
    info.assignedEntity = entity;
    info.effect = effectName;
    info.onFinish = std::move(onFinish);
    // An override counts from 1 on and loses its fraction: 2.7 becomes 2, while 0.5 and 0 leave
    // the main emitter's own duration.
    info.duration = durationOverride >= 1 ? std::floor(durationOverride) : MainEmitter(*instance)->Settings().duration;
    return instance;
}

// Expects an instance that is no longer in a playing list and no longer counted by its entity, as
// it changes neither.
void ParticleEffectsMgr::AddBackToPool(engine::SceneObject& instance) {
    EffectTemplate* const* pool = TheEffects().poolOfInstance.Find(EffectRef(&instance).Id());
    instance.SetActive(false);
    // An instance that no pool knows, such as one from before a flush, has nowhere to go back to.
    if (!pool) return instance.Destroy();
    engine::ParticleEmitter::StopAll(instance);
    engine::ParticleEmitter::ClearAll(instance);
    // It may have been attached to an entity, and blink or be rotated with it.
    StripEffects(instance);
    // Parent, rotation and scale may come from the last use. The position needs no reset, since
    // Play sets it each time.
    instance.SetParent(nullptr, false);
    instance.SetLocalRotation({});
    instance.SetLocalScale(1);
    // If an instance is returned twice, it must still be listed once, or two effects would later
    // share one object.
    if (std::ranges::count((*pool)->free, EffectRef(&instance)) == 0) (*pool)->free.emplace_back(&instance);
}

// Clears every trace of an instance that is being destroyed. The pool has to be found before the
// dictionary entry goes, because that entry is the only way to it.
void ParticleEffectsMgr::RemoveParticle(ParticleInfo& info) {
    EffectsState& state = TheEffects();
    for (auto* list : {&state.unlooped, &state.looped}) std::erase(*list, InfoRef(&info));
    const EffectRef instance = &info.Object();
    if (EffectTemplate* const* pool = state.poolOfInstance.Find(instance.Id())) std::erase((*pool)->free, instance);
    state.poolOfInstance.Remove(instance.Id());
}

bool ParticleEffectsMgr::IsShadowLayerParticle(TagEnum effectName) {
    return std::ranges::count(GlobalVars::particlesShadowLayer, effectName) > 0;
}

bool ParticleEffectsMgr::IsAirObjectLayerParticle(TagEnum effectName) {
    return std::ranges::count(GlobalVars::particlesAirObjectLayer, effectName) > 0;
}

// Relies on starts and ends being counted in pairs. One missing Untrack would keep the effect from
// this entity for good, unless it is forced.
bool ParticleEffectsMgr::ShouldPlay(TagEnum effectName, const EntityController& entity) {
    return entity.NumParticlesTracked(effectName) < 1;
}

}  // namespace game
