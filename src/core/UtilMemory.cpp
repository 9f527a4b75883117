#include "core/UtilMemory.h"

#include <malloc.h>

#include "core/ApplicationHooks.h"
#include "core/ArrayPool.h"
#include "engine/Assets.h"
#include "engine/Component.h"
#include "engine/Pending.h"
#include "presentation/EntityFactory.h"

namespace game::Util {
namespace {

bool HasParticleEffectManager() {
    PENDING("the particle-effect manager");
    return false;
}

}  // namespace

void FlushAllPools() {
    EntityFactory::FlushSpritePool();
    PENDING("particle-effect manager, if there is one: empty all pools; an error goes to the console and no further");
    PENDING("empty the projectile pool, then the move-arrow pool");
    EntityFactory::FlushEntityPool();
    EntityFactory::FlushProgressBarPool();
    PENDING("reset the scene-object pools of the UI-effects category");
}

void OnLowMemoryNotification() {
    PENDING("window manager: free inactive windows");
    FreeUpMemory();
}

void FreeUpMemory() {
    if (!HasParticleEffectManager()) return;
    EntityFactory::FlushGuitarPickPool();
    EntityFactory::FlushProgressBarPool();
    PENDING("empty the pools of particles, projectiles, move arrows and health bars");
    EntityFactory::FlushSpritePool();
    EntityFactory::FlushEntityPool();
    PENDING("reset the pools of the UI-effects category");
    EntityFactory::ClearSpriteCache();
    PENDING("clear the cache of sprite conversions");
    PENDING("neither at the peaceful home nor in a home defence: reset the citizen manager");
    if (engine::Component* application = Application().GetInstance()) application->StartTask(FreeUpResources());
}

engine::Task FreeUpResources() {
    co_await engine::NextFrame();
    PENDING("bundle manager: clean up the loaded assets");
    co_await engine::NextFrame();
    engine::Assets::UnloadUnused();
    ArrayPoolMgr::ResetAll();
    malloc_trim(0);
}

}  // namespace game::Util
