/*
 * Empties pools and caches to give memory back. A low-memory notice frees windows first and then
 * calls FreeUpMemory, which flushes the pools at once and leaves the costly steps to the
 * FreeUpResources task. FlushAllPools clears pools only, without touching caches or starting that
 * task.
 */
#include "app/lifecycle/UtilMemory.h"

#include "app/Main.h"
#include "app/lifecycle/MainMemory.h"
#include "battle/combat/HealthBarMgr.h"
#include "battle/combat/Projectile.h"
#include "content/bundles/BundleMgr.h"
#include "core/collections/ArrayPool.h"
#include "core/log/RunGuarded.h"
#include "engine/Assets.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/sprites/SpriteConversionMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/MovableArrows.h"
#include "ui/toolkit/GameObjectPool.h"
#include "world/citizens/CitizenManager.h"

namespace game::Util {
namespace {

void FlushBattlePools() {
    Projectile::FlushPool();
    HealthBarMgr::FlushPool();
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
    Main::Driver* application = Main::GetInstance();
    // The task at the end needs the application to run on, so without one nothing is flushed
    // either.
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
    // Citizens are kept at a peaceful home and during a home defense.
    if (!Main::IsAtPeacefulHome() && !Main::IsInHomeDefense()) CitizenManager::Reset();
    application->StartTask(FreeUpResources());
}

engine::Task FreeUpResources() {
    // Lets FreeUpMemory return before the costly work begins.
    co_await engine::NextFrame();
    BundleMgr::CleanupAssets();
    co_await engine::NextFrame();
    engine::Assets::UnloadUnused();
    ArrayPoolMgr::ResetAll();
    // Comes last because trimming the heap can only return what the steps before it have freed.
    Main::NativeGC();
}

}  // namespace game::Util
