#include "core/UtilMemory.h"

#include <malloc.h>

#include "core/ApplicationHooks.h"
#include "core/ArrayPool.h"
#include "engine/Assets.h"
#include "engine/Component.h"
#include "engine/Pending.h"

namespace game::Util {
namespace {

bool HasParticleEffectManager() {
    PENDING("the particle-effect manager");
    return false;
}

}  // namespace

void FlushAllPools() {
    PENDING("entity factory: empty the sprite pool");
    PENDING("particle-effect manager, if there is one: empty all pools; an error goes to the console and no further");
    PENDING("empty the projectile pool, then the move-arrow pool");
    PENDING("entity factory: empty the entity pool and the progress-bar pool");
    PENDING("reset the scene-object pools of the UI-effects category");
}

void OnLowMemoryNotification() {
    PENDING("window manager: free inactive windows");
    FreeUpMemory();
}

void FreeUpMemory() {
    if (!HasParticleEffectManager()) return;
    PENDING("empty the pools of guitar picks, progress bars, particles, projectiles, move arrows and health bars");
    PENDING("empty the pools of sprites and entities, and reset those of the UI-effects category");
    PENDING("clear the caches of sprites, display materials, animations and sprite conversions");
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
