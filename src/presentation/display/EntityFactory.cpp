/*
 * Builds entities and recycles them through one stack for each kind. CreateEntityByConfig takes a
 * pooled entity or builds one, then registers it with the player, resets it, loads a saved record
 * if given and finishes it. DismissObject is the way back: it either destroys the entity or cuts
 * its ties, stacks it and deactivates it. All functions share one static set of pools.
 */
#include "presentation/display/EntityFactory.h"

#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/EntityController.h"

// Entities. They are handed out last in, first out, and reset then, not when they come back.
namespace game {

namespace {

struct EntityPools {
    using Stack = std::vector<engine::Ref<EntityController>>;  // an entity's old references are invalidated first
    int createNewEntityCount = 0;
    SmallerDictionary<TagEnum, Stack> m_availableEntityPool;
};

EntityPools& PoolsOfEntities() {
    // Built at the first call, so other static objects can use the pools during their own
    // construction.
    static EntityPools pools;
    return pools;
}

}  // namespace

EntityController* EntityFactory::CreateNewEntity(TagEnum kind) {
    // Counted before initialisation, so an attempt that fails below counts as well.
    ++PoolsOfEntities().createNewEntityCount;
    // Inactive until it enters the simulation, so nothing of it runs yet.
    engine::SceneObject* object = engine::SceneObject::CreateInactive("entity");
    auto* entity = object->AddComponent<EntityController>();
    object->AddComponent<Display>();
    object->AddComponent<IsoBody>();
    object->AddComponent<Overlay>();
    if (!entity->InitOnceOnCreateNew(kind)) {
        object->DestroyNow();
        return nullptr;
    }
    // A new entity should have no owner yet. A nonzero owner is only reported; the entity is
    // returned all the same.
    if (entity->initialOwnerId != 0) {
        DBG::Log("Initial owner ID error", DBG::ERROR);
        DBG::WriteToConsole(DBG::ERROR, "Initial owner problem");
    }
    return entity;
}

EntityController* EntityFactory::GetFromEntityPool(TagEnum kind) {
    EntityPools::Stack* stack = PoolsOfEntities().m_availableEntityPool.Find(kind);
    // Entities destroyed while pooled read as null and are dropped on the way. If the top one is
    // gone and the next is alive, the next is returned and both entries are removed.
    while (stack && !stack->empty()) {
        EntityController* entity = stack->back().Get();
        stack->pop_back();
        if (entity) return entity;
    }
    return nullptr;
}

EntityController* EntityFactory::GetOrCreateFromEntityPool(TagEnum kind) {
    EntityController* entity = GetFromEntityPool(kind);
    return entity ? entity : CreateNewEntity(kind);
}

EntityController* EntityFactory::CreateEntityByConfig(TagEnum kind, PlayerModel& player, const JsonValue* saved,
                                                      bool loadAssets) {
    EntityController* entity = GetOrCreateFromEntityPool(kind);
    if (!entity) return nullptr;
    player.RegisterObject(*entity);
    // Comes before loading, so that saved values land on a reset entity and aren't wiped
    // afterwards.
    entity->Reset(loadAssets);
    // A damaged record costs this entity only; its stored copy stays as it is.
    if (saved && !entity->LoadPersistenceData(*saved)) {
        DismissObject(*entity);
        return nullptr;
    }
    entity->FinalFactoryCall();
    return entity;
}

EntityController* EntityFactory::CreateEmissaryAndAddToSim(TagEnum kind) {
    PlayerModel* player = Main::GetCurrentPlayerModel();
    EntityController* entity = player ? CreateEntityByConfig(kind, *player) : nullptr;
    if (!entity) return nullptr;
    Main::AddToSimulation(entity);
    entity->ForcePosition(GlobalVars::EmissarySpawnLocation);
    // Follows ForcePosition, so that the spawn location is the position being marked.
    if (entity->isobody) entity->isobody->MarkPositionSafeForPersistence();
    Main::InsertEntity(*entity);
    return entity;
}

void EntityFactory::DismissObject(EntityController& entity, bool pool) {
    // Sent while the entity is still intact, whether it is then destroyed or pooled.
    Main::SendQueuedUpdate(entity);
    if (!pool) {
        entity.Object().Destroy();
        return;
    }
    // Group ties are cut in both directions, or the next user of this entity would inherit them.
    entity.GetGroupChild().isChild = false;
    entity.ReleaseGroupChildren();
    // Stacks are filed by entityId but searched by kind, so the two must agree for the entity to
    // be found again.
    EntityPools::Stack& stack = PoolsOfEntities().m_availableEntityPool.GetOrAdd(entity.entityId);
    // A second entry would hand the same entity to two callers, so a repeated dismissal is only
    // reported.
    if (std::ranges::find(stack, &entity) != stack.end()) {
        DBG::WriteToConsole(DBG::WARN, "Logic Mistake: the entity factory tried re-pooling " + entity.Name());
    } else {
        if (entity.isobody) entity.isobody->LeaveWorldGrid();  // while the grid still knows it
        // Must precede emplace_back: the stack's own reference has to be made after the
        // invalidation to remain usable.
        entity.InvalidateRefs();
        stack.emplace_back(&entity);
    }
    entity.Object().SetActive(false);
}

void EntityFactory::AllocateEntityPool(TagEnum kind, int wanted) {
    // With 10 wanted and 7 pooled this makes 3. With 12 pooled the count is -2 and nothing
    // happens; the pool is never shrunk.
    AllocateNewEntitiesToPool(wanted - PooledEntities(kind), kind);
}

void EntityFactory::AllocateNewEntitiesToPool(int count, TagEnum kind) {
    for (; count > 0; --count) {
        EntityController* entity = CreateNewEntity(kind);
        // The same kind would fail again, so the first failure ends the loop.
        if (!entity) return;
        DismissObject(*entity);
    }
}

void EntityFactory::Wakeup(TagEnum kind, PlayerModel& player) {
    // Runs the whole creation once and pools the result, so a later request for this kind finds an
    // entity that has already been through it.
    if (EntityController* entity = CreateEntityByConfig(kind, player))
        DismissObject(*entity);
    else
        DBG::Log("Failed creating go: {0} : it has no definition", DBG::ERROR, DBG::Main, kind);
}

int EntityFactory::CreateNewEntityCount() {
    return PoolsOfEntities().createNewEntityCount;
}

int EntityFactory::PooledEntities(TagEnum kind) {
    const EntityPools::Stack* stack = PoolsOfEntities().m_availableEntityPool.Find(kind);
    // Counts entries, including those whose entity has been destroyed since.
    return stack ? static_cast<int>(stack->size()) : 0;
}

void EntityFactory::FlushEntityPool() {
    // The pools are moved out first, so that anything touching them during the destruction can't
    // disturb the loop.
    const auto pools = std::move(PoolsOfEntities().m_availableEntityPool);
    PoolsOfEntities().m_availableEntityPool = {};
    for (const auto& [kind, stack] : pools)
        for (const auto& entity : stack)
            if (entity) entity->Object().Destroy();
}

}  // namespace game
