#include "core/UtilMemory.h"

#include <malloc.h>

#include "app/Main.h"
#include "content/BundleMgr.h"
#include "core/ApplicationHooks.h"
#include "core/ArrayPool.h"
#include "engine/Assets.h"
#include "engine/Component.h"
#include "engine/Pending.h"
#include "presentation/EntityFactory.h"
#include "presentation/ParticleEffectsMgr.h"
#include "ui/GameObjectPool.h"
#include "world/CitizenManager.h"

namespace game::Util {

void FlushAllPools() {
    EntityFactory::FlushSpritePool();
    ParticleEffectsMgr::FlushAllPools();
    PENDING("battles: empty the pools of projectiles and of the arrows that show where units go");
    EntityFactory::FlushEntityPool();
    EntityFactory::FlushProgressBarPool();
    GameObjectPool::ResetPools(GameObjectPool::Category::UI_FX);
}

void OnLowMemoryNotification() {
    PENDING("window manager: free inactive windows");
    FreeUpMemory();
}

void FreeUpMemory() {
    EntityFactory::FlushGuitarPickPool();
    FlushAllPools();
    EntityFactory::ClearSpriteCache();
    if (!Main::IsAtPeacefulHome() && !Main::IsInHomeDefense()) CitizenManager::Reset();
    if (engine::Component* application = Application().GetInstance()) application->StartTask(FreeUpResources());
}

engine::Task FreeUpResources() {
    co_await engine::NextFrame();
    BundleMgr::CleanupAssets();
    co_await engine::NextFrame();
    engine::Assets::UnloadUnused();
    ArrayPoolMgr::ResetAll();
    malloc_trim(0);
}

}  // namespace game::Util
