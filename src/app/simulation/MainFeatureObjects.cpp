#include "app/simulation/MainFeatureObjects.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "engine/Pending.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/visitors/SupplyDropSpawnerHelper.h"

// Objects that a city has without buying them.
namespace game {
namespace {

constexpr int32_t AGE_OF_THE_DOCK = 3;

// An entity that every such city shows at one place.
void EnsureFeature(TagEnum kind, engine::Vector3 place, PlayerModel* owner, int32_t level, bool persists) {
    const Main::EntityRef existing = Main::Context().tagQuery->GetOne(kind);
    if (existing && existing->isobody && existing->isobody->position() == place) return;
    if (!existing && !owner) return;
    EntityController* entity = existing ? existing.Get() : EntityFactory::CreateEntityByConfig(kind, *owner);
    if (!entity) return;
    if (!existing && level > 0) entity->SetLevel(level);
    entity->ForcePosition(place);
    entity->SyncLayouts();
    if (!existing) Main::AddToSimulation(entity);  // in its place: elsewhere a foreign city would refuse it
    if (!persists) return;
    if (existing)
        Main::UpdateEntity(*entity);
    else
        Main::InsertEntity(*entity);
}

bool ShowsForeignCity() {
    return Main::IsInRealMultiplayerPlayerAttack() || Main::IsVisiting() || Main::IsInReplay() ||
           Main::IsInFriendlyBattle();
}

void EnsureEmbassy(PlayerModel* owner, bool persists) {
    if (GlobalVars::EmbassyEnable) EnsureFeature(TagEnum::embassy, GlobalVars::EmbassyLocation, owner, 0, persists);
}

void EnsureExpansions(PlayerModel& owner, bool isAtHome) {
    if (owner.GetTotalStat(TagEnum::STAT_MAP_EXPANSION) < 1) {
        Main::FillInExpansions(owner, isAtHome, false);
        if (isAtHome) {
            owner.SimAdd(TagEnum::STAT_MAP_EXPANSION, 1);
            Main::SavePlayerModel();
        }
    } else if (isAtHome) {
        Main::RemoveOverlappingForests();
    }
    Main::TryPlaceMuseum();
    Main::PlaceCrownDock();
}

bool ShowsMeadow() {
    const auto& tilesets = Main::Context().tilesets;
    const engine::SceneObject* meadow = tilesets ? tilesets->FindChild("default") : nullptr;
    return meadow && meadow->IsActiveSelf();
}

}  // namespace

void Main::AddNewFeatureObjectsCheck() {
    const bool isAtHome = IsAtPeacefulHome();
    PlayerModel* owner = isAtHome ? pm() : BattleMgr::GetDefenderModel();
    if (isAtHome) {
        EnsureEmbassy(owner, true);
        if (owner->GetAge() >= AGE_OF_THE_DOCK) CheckDockOnBlob();
        TryPlaceEventFunkyBoost();
        SupplyDropSpawnerHelper::EnsureSpawner();
    } else if (ShowsForeignCity()) {
        EnsureEmbassy(owner, false);
        if (GlobalVars::EnableExpeditions)
            EnsureFeature(TagEnum::leagueDock, GlobalVars::LeagueDockLoc, pm(), 1, false);
    }
    if (!GlobalVars::DoMapExpansion || !owner) return;
    if (!IsInSinglePlayerAttack())
        EnsureExpansions(*owner, isAtHome);
    else if (ShowsMeadow())
        FillInExpansions(*owner, false, true);
}

void Main::CheckDockOnBlob() {
    if (GlobalVars::EnableExpeditions) EnsureFeature(TagEnum::leagueDock, GlobalVars::LeagueDockLoc, pm(), 1, true);
}

// Where the configuration names no place for it, the market sells it.
void Main::TryPlaceMuseum() {
    if (GlobalVars::MuseumLocation != engine::Vector3() && pm() &&
        pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0)
        EnsureFeature(TagEnum::museum, GlobalVars::MuseumLocation, pm(), 0, IsAtPeacefulHome());
}

PENDING("land, leagues, live events, blessings and bought deals: placing their entities");
void Main::EnsurePurchases() {}
void Main::EnsureIndustrialBlessing() {}
void Main::TryPlaceEventFunkyBoost() {}
void Main::FillInExpansions(PlayerModel&, bool, bool) {}
void Main::RemoveOverlappingForests() {}
void Main::PlaceCrownDock() {}

}  // namespace game
