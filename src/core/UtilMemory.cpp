/*
 * Gives memory back by emptying pools and caches. A low memory notification first turns to the
 * windows, then to FreeUpMemory, which flushes pools and caches at once and leaves unused assets
 * to a task over the next two frames. FlushAllPools empties pools only.
 */
#include "core/UtilMemory.h"

#include "app/Main.h"
#include "content/BundleMgr.h"
#include "core/ArrayPool.h"
#include "core/RunGuarded.h"
#include "engine/Assets.h"
#include "engine/Pending.h"
#include "presentation/EntityFactory.h"
#include "presentation/ParticleEffectsMgr.h"
#include "presentation/SpriteConversionMgr.h"
#include "ui/GameObjectPool.h"
#include "ui/MovableArrows.h"
#include "ui/WinMgr.h"
#include "world/CitizenManager.h"

namespace game::Util {
namespace {

void FlushBattlePools() {
    PENDING("battles: the pools of projectiles and health bars");
    MovableArrows::FlushPool();
}

}  // namespace

void FlushAllPools() {
    EntityFactory::FlushSpritePool();
    RunGuarded("particle pools", &ParticleEffectsMgr::FlushAllPools);
    FlushBattlePools();
    EntityFactory::FlushEntityPool();
    EntityFactory::FlushProgressBarPool();
    GameObjectPool::ResetPools(GameObjectPool::Category::UI_FX);
}

void OnLowMemoryNotification() {
    WinMgr::TryToFreeUpMemory();
    FreeUpMemory();
}

void FreeUpMemory() {
    Main* application = Main::GetInstance();
    // Nothing is flushed without the application object, which also has to run the task at the
    // end.
    if (!application) return;
    EntityFactory::FlushGuitarPickPool();
    EntityFactory::FlushProgressBarPool();
    ParticleEffectsMgr::FlushAllPools();
    FlushBattlePools();
    EntityFactory::FlushSpritePool();
    EntityFactory::FlushEntityPool();
    GameObjectPool::ResetPools(GameObjectPool::Category::UI_FX);
    EntityFactory::ClearSpriteCache();
    SpriteConversionMgr::ClearCache();
    // Citizens are reset only away from both the peaceful home and home defense.
    if (!Main::IsAtPeacefulHome() && !Main::IsInHomeDefense()) CitizenManager::Reset();
    application->StartTask(FreeUpResources());
}

engine::Task FreeUpResources() {
    co_await engine::NextFrame();
    BundleMgr::CleanupAssets();
    co_await engine::NextFrame();
    engine::Assets::UnloadUnused();
    // Frees the spare arrays of this thread only. Arrays in use stay, and a pool registers again
    // when it is next used.
    ArrayPoolMgr::ResetAll();
    Main::NativeGC();
}

}  // namespace game::Util
