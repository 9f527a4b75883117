#include <cmath>

#include "core/DBG.h"
#include "engine/Pending.h"
#include "liveops/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "presentation/GameInputArbitrator.h"
#include "world/HelperCalls.h"
#include "world/StatsHelper2.h"
#include "world/UtilWorldQueries.h"

// What an entity stores, what can be collected from it, and what attackers take.
namespace game {

namespace {

// The last helper of the list that the entity has overrides the earlier ones.
bool LastCanHarvest(const EntityController& entity, std::span<const HelperKind> kinds) {
    bool can = false;
    for (HelperKind kind : kinds) {
        const EntityHelper* helper = entity.Find(kind);
        // The upgrade of a town hall is collected: a new age.
        if (helper && (kind != HelperKind::UpgradeHelper || entity.HasTag(TagEnum::town_hall)))
            can = helper->CanHarvest();
    }
    return can;
}

bool CanHarvestNow(const EntityController& entity, HelperKind kind) {
    const EntityHelper* helper = entity.Find(kind);
    return helper && helper->CanHarvest();
}

}  // namespace

int EntityController::GetResourceAvailable(TagEnum type) const {
    return m_stats->Get(type);
}

void EntityController::AddResource(TagEnum type, int amount) {
    m_stats->Add(type, amount);
}

void EntityController::SetResource(TagEnum type, int amount) {
    m_stats->Set(type, amount);
}

void EntityController::RemoveResource(TagEnum type, int amount) {
    m_stats->Remove(type, amount);
}

int EntityController::GetMaxResource(TagEnum type) const {
    const int base = m_maxStats->Get(type);
    float bonus = VipBonusConfig::GetLevelBonus(type);  // percent
    if (entityId == TagEnum::command_post) {
        if (type == TagEnum::GOLD) bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_gold));
        if (type == TagEnum::FOOD) bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_food));
        if (type == TagEnum::OIL) bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_oil));
        if (type == TagEnum::RUBIES)
            bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_ruby) +
                                        OwnerTotal(TagEnum::TECH_RUBY_STORAGE_BONUS_PERCENTAGE));
    }
    return base + engine::RoundDown(bonus / 100 * static_cast<float>(base));
}

int EntityController::GetPercentFull(TagEnum type) const {
    const int64_t capacity = GetMaxResource(type);
    return capacity == 0 ? 0 : static_cast<int>(int64_t{GetResourceAvailable(type)} * 100 / capacity);
}

bool EntityController::HasResourceType(TagEnum type) const {
    const EntityHelper* container = Find(HelperKind::ResourceContainerHelper);
    return container && container->HasResourceType(type);
}

bool EntityController::IsPlayerStatContainer(TagEnum statName) const {
    return HasTag(TagEnum::storage) && HasResourceType(statName);
}

// The player's stores are spread over storages by these three.
static bool CanHoldPlayerStats(const EntityController& entity) {
    if (entity.Has<UpgradeHelper>() || entity.Has<WonderHelper>()) return true;
    DBG::WriteToConsole(DBG::INFO, "Trying to resource edit non upgrade/wonder");
    return false;
}

int EntityController::PSCGet(TagEnum statName) const {
    return CanHoldPlayerStats(*this) ? m_stats->Get(statName) : 0;
}

int EntityController::PSCAdd(TagEnum statName, int amount) {
    if (!CanHoldPlayerStats(*this)) return 0;
    const int fit = std::min(amount, GetMaxResource(statName) - GetResourceAvailable(statName));
    m_stats->Add(statName, fit);
    return amount - fit;
}

int EntityController::PSCRemove(TagEnum statName, int amount) {
    if (!CanHoldPlayerStats(*this)) return 0;
    const int taken = std::min(m_stats->Get(statName), amount);
    m_stats->Remove(statName, taken);
    return amount - taken;
}

TagEnum EntityController::GetHarvestResourceType() const {
    return Ask(*this, HelperAnswers::HARVEST_TYPE, &EntityHelper::GetHarvestResourceType);
}

bool EntityController::ShouldHarvestOnTap() const {
    const EntityHelper* firstTimeStep = Find(HelperKind::FTUEHelper);
    if (firstTimeStep && firstTimeStep->ShouldHarvestOnTap()) return true;
    if (const EntityHelper* helper = FirstOf(HelperAnswers::HARVEST_ON_TAP_FIRST)) return helper->ShouldHarvestOnTap();
    if (HasTag(TagEnum::town_hall)) {
        const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper);
        return upgrade && upgrade->ShouldHarvestOnTap();
    }
    if (const EntityHelper* helper = FirstOf(HelperAnswers::HARVEST_ON_TAP)) return helper->ShouldHarvestOnTap();
    const EntityHelper* museum = Find(HelperKind::MuseumHelper);
    const EntityHelper* generator = Find(HelperKind::ServerHarvestHelper);
    return (museum && museum->ShouldHarvestOnTap()) || (generator && generator->ShouldHarvestOnTap());
}

bool EntityController::CanHarvest() const {
    if (CanHarvestNow(*this, HelperKind::FTUEHelper)) return true;
    const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper);
    if (!upgrade) return LastCanHarvest(*this, HelperAnswers::CAN_HARVEST);
    const bool museumCan = CanHarvestNow(*this, HelperKind::MuseumHelper);
    if (!upgrade->IsUpgrading()) return LastCanHarvest(*this, HelperAnswers::CAN_HARVEST_UPGRADABLE) || museumCan;
    return Find(HelperKind::MuseumHelper) ? museumCan
                                          : LastCanHarvest(*this, HelperAnswers::CAN_HARVEST_WHILE_UPGRADING);
}

void EntityController::DoHarvest(bool single, bool showParticles) {
    if (CanHarvestNow(*this, HelperKind::FTUEHelper)) {
        GameInputArbitrator::DoUnselect(false);
        return Find(HelperKind::FTUEHelper)->DoHarvest(single, showParticles);
    }
    for (HelperKind kind : HelperAnswers::DO_HARVEST) {
        if (kind == HelperKind::UpgradeHelper && !HasTag(TagEnum::town_hall)) continue;
        if (EntityHelper* helper = Find(kind)) helper->DoHarvest(single, showParticles);
    }
}

int EntityController::GetHarvestAmount() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestAmount);
}

int EntityController::GetHarvestCapUnBoosted() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestCapUnBoosted);
}

float EntityController::GetHarvestTime() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestTime);
}

float EntityController::GetHarvestTimeUnBoosted() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestTimeUnBoosted);
}

void EntityController::SetHideGuitarPick(bool hide) {
    Tell(*this, HelperAnswers::HIDE_GUITAR_PICK, &EntityHelper::SetHideGuitarPick, hide);
}

void EntityController::SetHideDisabledPick(bool hide) {
    Tell(*this, HelperAnswers::HIDE_DISABLED_PICK, &EntityHelper::SetHideDisabledPick, hide);
}

int EntityController::GetAvailableBattleResources(TagEnum type) const {
    // A caravan carries what its generator made.
    if (const EntityHelper* generator = Find(HelperKind::HarvestHelper)) {
        const EntityHelper* caravan = Find(HelperKind::CaravanHelper);
        return (caravan ? caravan : generator)->GetAvailableBattleResources(type);
    }
    return Ask(*this, HelperAnswers::LOOT, &EntityHelper::GetAvailableBattleResources, type);
}

int EntityController::GetInitialBattleResourcesAvailable(TagEnum type) const {
    return Ask(*this, HelperAnswers::INITIAL_LOOT, &EntityHelper::GetInitialBattleResourcesAvailable, type);
}

void EntityController::StealResource(TagEnum type, float delta, PlayerModel* thief) {
    if (type == TagEnum::OIL && !Util::ShouldShowOil(true)) return;
    PlayResourceStolen(type, delta);
    const int amount = engine::RoundTowardZero(delta);
    if (thief) thief->OnResourceLooted(type, amount, IsResourceContainer());
    if (EntityHelper* store = FirstOf(HelperAnswers::STEAL)) store->StealResource(type, amount);
}

}  // namespace game
