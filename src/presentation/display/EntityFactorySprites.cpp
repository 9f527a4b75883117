/*
 * Hands out and takes back sprites, progress bars, pick markers and instances of templates. A
 * request looks in the matching pool first and builds a new object if nothing usable is there.
 * Sprites are pooled under their object name, so the name carried at dismissal decides which later
 * request can receive them. The queues give out the oldest object first, the template stacks the
 * newest. All of them live in one static SpritePools.
 */
#include <deque>
#include <vector>

#include "battle/session/NoTroopsZoneManager.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "engine/Assets.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/effects/Blinkers.h"
#include "presentation/sprites/ImageConfig.h"
#include "presentation/sprites/SpriteConfig.h"
#include "presentation/sprites/UtilSprites.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/OverlayTemplates.h"
#include "ui/overlays/ProgressBarController.h"
#include "world/entity/EntityController.h"

// Sprites, progress bars, pick markers and instances of templates. Objects destroyed while pooled are skipped.
namespace game {

namespace {

using ObjectQueue = std::deque<engine::Ref<engine::SceneObject>>;

struct SpritePools {
    // The functions that take a SpriteConfig use its path as the key.
    SmallerDictionary<std::string, ObjectQueue> m_availableSpritePool;  // by name: the image, or the collection
    SmallerDictionary<std::string, engine::Ref<engine::SceneObject>> m_spriteCache;  // loaded, by image
    SmallerDictionary<TagEnum, ObjectQueue> m_availableProgressBarPool;
    SmallerDictionary<GuitarPick::Icon, ObjectQueue> m_guitarPickPools;
    ObjectQueue m_guitarPickV2Pool;
    SmallerDictionary<uint64_t, std::vector<engine::Ref<engine::SceneObject>>> m_templatePool;  // by template
};

SpritePools& PoolsOfSprites() {
    static SpritePools pools;
    return pools;
}

engine::SceneObject* TakeFirst(ObjectQueue* queue) {
    // A null queue is allowed, since Find gives null for a key that was never pooled. IsDying
    // catches objects already marked for destruction whose reference still works.
    while (queue && !queue->empty()) {
        engine::SceneObject* object = queue->front().Get();
        queue->pop_front();
        if (object && !object->IsDying()) return object;
    }
    return nullptr;
}

void PutAway(engine::SceneObject& object, ObjectQueue& queue) {
    queue.emplace_back(&object);
    object.SetActive(false);
    // A pooled object must not stay below its former parent, or it would share that parent's fate.
    object.SetParent(nullptr, false);
}

void DestroyAll(ObjectQueue& queue) {
    for (const auto& object : queue)
        if (object) object->Destroy();
    queue.clear();
}

// Effect files, the template objects of the image table. A failed load isn't remembered.
engine::SceneObject* FindTemplate(const ImageConfig& image) {
    // This refers to the slot in the map itself, so the assignment below fills the cache. Nothing
    // may add to m_spriteCache in between, as that could move the slot. A template destroyed in
    // the meantime reads as null and is loaded again.
    engine::Ref<engine::SceneObject>& known = PoolsOfSprites().m_spriteCache.GetOrAdd(image.id);
    if (known) return known.Get();
    const std::string path = image.collection + "/" + image.collectionId;
    const std::string file = engine::Assets::Resolve(path + ".xml");
    if (file.empty()) {
        DBG::Log("Missing template: {0}", DBG::ERROR, DBG::System, path);
        return nullptr;
    }
    known = engine::ParticleEmitter::LoadEffect(file, image.id);
    return known.Get();
}

engine::SceneObject* MakeImageObject(const ImageConfig& image) {
    switch (image.type) {
        case TagEnum::animation:
            return Util::CreateAnimatedSprite(image.collection, image.collectionId);
        case TagEnum::static_image:
            return Util::CreateSprite(image.collection, image.collectionId);
        case TagEnum::static_prefab: {
            const engine::SceneObject* original = FindTemplate(image);
            // Callers get a copy, so moving or destroying it leaves the cached original untouched.
            return original ? original->Clone() : nullptr;
        }
        default:
            DBG::Log("The image {0} has no kind that a sprite can be made of", DBG::ERROR, DBG::System, image.id);
            return nullptr;
    }
}

// The previous user may have left it mirrored, fading or blinking.
void MakeFresh(engine::SceneObject& object) {
    // Tweens stop first, or one still running could overwrite the values restored below.
    engine::Tween::StopAll(&object);
    StripEffects(object);
    object.SetLayer(0, true);
    object.SetLocalScale(1);
    if (auto* look = object.GetComponent<SpriteLook>()) look->Reset();
    // Mirroring is done in two ways, by flipping the mesh of an animated sprite or by a negative x
    // scale on a static one, and both must be undone. A turret's body, for one, may come back with
    // a scale of -1.
    if (auto* animated = object.GetComponent<engine::AnimatedSprite>()) animated->SetMeshFlipped(false);
    if (auto* sprite = object.GetComponent<engine::Sprite>()) sprite->SetScale({1, 1});
}

// Whether the sprite's picture was missing. Such an object mustn't go to a pool, from which sprites with a picture are
// taken.
bool LacksPicture(const engine::SceneObject& object) {
    // An object without a SpriteLook isn't counted as lacking a picture, so it can still be
    // pooled.
    return object.GetComponent<SpriteLook>() && !object.GetComponent<engine::Sprite>();
}

engine::Vector3 PlaceOfNewBar(TagEnum kind) {
    static constexpr std::pair<TagEnum, float> HEIGHTS[] = {{TagEnum::progress_bar_research, 85},
                                                            {TagEnum::progress_bar_university, 60},
                                                            {TagEnum::progress_bar_expedition, 130},
                                                            {TagEnum::deploy_timer, 25}};
    // A deploy_timer bar is placed at {0, 25, 0}. A kind that isn't listed stays at the origin.
    for (const auto& [bar, height] : HEIGHTS)
        if (bar == kind) return {0, height, 0};
    return {};
}

int QueueLength(const std::string& key) {
    const ObjectQueue* queue = PoolsOfSprites().m_availableSpritePool.Find(key);
    // Entries whose object was destroyed while queued are counted too, so fewer usable sprites may
    // be there than this says.
    return queue ? static_cast<int>(queue->size()) : 0;
}

}  // namespace

engine::SceneObject* EntityFactory::CreateNewSprite(const std::string& imageId) {
    const auto image = ImageConfig::Require(imageId);
    engine::SceneObject* object = image ? MakeImageObject(*image) : nullptr;
    if (!object) return nullptr;
    object->SetName(imageId);
    // DismissSprite pools nothing without this component: it returns and leaves such an object as
    // it is.
    object->GetOrAddComponent<SpritePoolable>();
    return object;
}

engine::SceneObject* EntityFactory::createSpriteByConfig(const std::string& imageId) {
    const auto image = ImageConfig::Require(imageId);
    if (!image) return nullptr;
    // Any idle sprite of a collection can show any of its frames.
    const bool isStatic = image->type == TagEnum::static_image;
    // If two static images are frames of one collection, a sprite dismissed after showing the
    // first can serve the second. Animations and prefabs are reused only for the same image.
    const std::string& poolKey = isStatic ? image->collection : imageId;
    engine::SceneObject* object = GetFromSpritePool(poolKey);
    if (!object) object = CreateNewSprite(imageId);
    if (!object) return nullptr;
    // A pooled static sprite may still show another frame of the collection, so the wanted one is
    // set each time.
    if (auto* sprite = object->GetComponent<engine::Sprite>(); sprite && isStatic)
        sprite->SetFrame(image->collectionId);
    // DismissSprite files the object under this name. CreateNewSprite named it after the image, so
    // a static sprite has to be renamed to its collection to be found again.
    object->SetName(poolKey);
    MakeFresh(*object);
    object->SetActive(false);
    return object;
}

engine::SceneObject* EntityFactory::GetFromSpritePool(const std::string& poolKey) {
    return TakeFirst(PoolsOfSprites().m_availableSpritePool.Find(poolKey));
}

engine::SceneObject* EntityFactory::CreateNewSpriteByImageConfig(const SpriteConfig& config) {
    // Path is dereferenced below, which needs this check.
    if (!config.HasPath()) return nullptr;
    const std::string animation = config.Animation.value_or("");
    engine::SceneObject* object = config.Type == SpriteType::Animated
                                      ? Util::CreateAnimatedSprite(*config.Path, animation)
                                      : Util::CreateSprite(*config.Path, animation);
    object->SetName(*config.Path);
    return object;
}

engine::SceneObject* EntityFactory::CreateSpriteByImageConfig(const SpriteConfig& config) {
    if (!config.HasPath()) return nullptr;
    engine::SceneObject* object = GetFromSpritePool(*config.Path);
    if (!object) object = CreateNewSpriteByImageConfig(config);
    if (object) MakeFresh(*object);
    return object;
}

void EntityFactory::DismissSprite(engine::SceneObject& sprite, bool pool) {
    if (!pool) return sprite.Destroy();
    // Objects that weren't marked as poolable are left untouched, not destroyed.
    if (!sprite.GetComponent<SpritePoolable>()) return;
    if (!LacksPicture(sprite)) return PutAway(sprite, PoolsOfSprites().m_availableSpritePool.GetOrAdd(sprite.Name()));
    // Detached here because this branch doesn't go through PutAway, so the former parent is rid of
    // the sprite whenever the destruction takes effect.
    sprite.SetParent(nullptr, false);
    sprite.Destroy();
}

void EntityFactory::AllocateSpritePool(const std::string& imageId, int wanted) {
    // The shortfall is worked out once and counted down: 5 wanted with 2 queued gives 3 rounds.
    for (int missing = wanted - QueueLength(imageId); missing > 0; --missing) {
        engine::SceneObject* sprite = CreateNewSprite(imageId);
        // The same image would fail in each further round as well.
        if (!sprite) return;
        DismissSprite(*sprite);
    }
}

void EntityFactory::AllocateSpritePool(const SpriteConfig& config, int wanted) {
    if (!config.HasPath()) return;
    // The result can be dereferenced because creation returns null only for a configuration
    // without a path, which was ruled out above.
    for (int missing = wanted - QueueLength(*config.Path); missing > 0; --missing)
        DismissSprite(*CreateNewSpriteByImageConfig(config));
}

void EntityFactory::ClearSpriteCache() {
    for (const auto& [image, object] : PoolsOfSprites().m_spriteCache)
        if (object) object->Destroy();
    // With the entries gone, the next FindTemplate for an image loads its effect file anew.
    PoolsOfSprites().m_spriteCache.Clear();
}

engine::SceneObject* EntityFactory::CreateProgressBar(TagEnum kind) {
    engine::SceneObject* bar = GetFromProgressBarPool(kind);
    if (!bar) {
        bar = MakeOverlay(ProgressBarController::GetTemplate(kind));
        if (!bar) return nullptr;
        // Place and type are set only on a new bar. A pooled one got both when it was built, and
        // the pools are separated by kind.
        bar->SetLocalPosition(PlaceOfNewBar(kind));
        if (auto* controller = bar->GetComponent<ProgressBarController>()) controller->type = kind;
    }
    // Needed for pooled bars, which PutAway has deactivated.
    bar->SetActive(true);
    return bar;
}

engine::SceneObject* EntityFactory::GetFromProgressBarPool(TagEnum kind) {
    return TakeFirst(PoolsOfSprites().m_availableProgressBarPool.Find(kind));
}

void EntityFactory::DissmissProgressBar(TagEnum kind, engine::SceneObject& bar) {
    // The kind must be the one the bar was created for, or CreateProgressBar would later hand it
    // out as a bar of another kind.
    PutAway(bar, PoolsOfSprites().m_availableProgressBarPool.GetOrAdd(kind));
}

GuitarPickController* EntityFactory::GetGuitarPick(EntityController& entity, GuitarPick::Icon icon) {
    engine::SceneObject* object = TakeFirst(PoolsOfSprites().m_guitarPickPools.Find(icon));
    auto* pick = object ? object->GetComponent<GuitarPickController>() : nullptr;
    if (!pick) return GuitarPickController::InstantiateGuitarPick(entity, icon);
    // Gives the pick an owner again, after DismissGuitarPick cleared the previous one.
    pick->AttachToEntity(&entity);
    return pick;
}

GuitarPickControllerV2* EntityFactory::GetGuitarPickV2(EntityController& entity, CommandManager::CommandType action,
                                                       const std::string& sprite) {
    // One queue serves all these picks, because Init sets entity, action and sprite at each use.
    // The older picks keep their icon and so need a queue for each.
    engine::SceneObject* object = TakeFirst(&PoolsOfSprites().m_guitarPickV2Pool);
    auto* pick =
        object ? object->GetComponent<GuitarPickControllerV2>() : GuitarPickControllerV2::InstantiateGuitarPickV2();
    if (pick) pick->Init(entity, action, sprite);
    return pick;
}

// Clears the pick's owner, so that anyone who still refers to it notices.
void EntityFactory::DismissGuitarPick(engine::SceneObject& pick, bool pool) {
    auto* controller = pick.GetComponent<GuitarPickController>();
    // Without a controller there is no way to tell which queue the object belongs to, so it is
    // destroyed even if pooling was asked for.
    if (!pool || !controller) return pick.Destroy();
    controller->AttachToEntity(nullptr);
    SpritePools& pools = PoolsOfSprites();
    // The newer controller derives from the older one, so the lookup above finds both and the cast
    // tells them apart. In an icon queue, a newer pick could be handed out by GetGuitarPick.
    PutAway(pick, dynamic_cast<GuitarPickControllerV2*>(controller)
                      ? pools.m_guitarPickV2Pool
                      : pools.m_guitarPickPools.GetOrAdd(controller->icon));
}

engine::SceneObject* EntityFactory::GetOneFromTemplate(engine::SceneObject& templateObject) {
    auto& stack = PoolsOfSprites().m_templatePool.GetOrAdd(engine::Ref(&templateObject).Id());
    while (!stack.empty()) {
        engine::SceneObject* instance = stack.back().Get();
        stack.pop_back();
        // The instance comes back in the state in which it was put away, without the cleaning that
        // pooled sprites get, so the caller has to set it up.
        if (instance) return instance;
    }
    return templateObject.Clone();
}

void EntityFactory::PutOneBackFromTemplate(engine::SceneObject& templateObject, engine::SceneObject& instance) {
    // Takes the same template that the instance was made from, since its id selects the stack.
    PoolsOfSprites().m_templatePool.GetOrAdd(engine::Ref(&templateObject).Id()).emplace_back(&instance);
}

engine::SceneObject* EntityFactory::createEmpty() {
    return engine::SceneObject::CreateInactive("empty");
}

engine::SceneObject* EntityFactory::CreateNoTroopsZoneCell() {
    engine::SceneObject* cell = engine::SceneObject::Create("no troops zone cell");
    cell->AddComponent<NoTroopsZoneCell>();
    return cell;
}

void EntityFactory::FlushSpritePool() {
    for (auto&& [key, queue] : PoolsOfSprites().m_availableSpritePool) DestroyAll(queue);
    // Comes after the queues are emptied, as pooled sprites may be the last users of their
    // pictures.
    Util::UnloadUnusedSprites();
}

void EntityFactory::FlushProgressBarPool() {
    for (auto&& [kind, queue] : PoolsOfSprites().m_availableProgressBarPool) DestroyAll(queue);
}

void EntityFactory::FlushGuitarPickPool() {
    // Picks with the newer controller wait in m_guitarPickV2Pool, which this leaves alone.
    for (auto&& [icon, queue] : PoolsOfSprites().m_guitarPickPools) DestroyAll(queue);
}

void EntityFactory::Reset() {
    FlushEntityPool();
    // Replaces the pools without destroying the objects in them, unlike the flushes. The count of
    // newly built entities isn't set back either.
    PoolsOfSprites() = {};
}

}  // namespace game
