/*
 * Keeps the amounts an entity holds in m_stats, with base limits in m_maxStats, and decides what
 * can be harvested from it and when it is full. The PSC functions let a caller spread an amount
 * over several storages, as each returns what it could not place or take. Questions about
 * harvesting go to the helpers, but the order matters: a helper of the first-time steps comes
 * first, and upgrades, museums and town halls have rules of their own. IsFull weighs queues and
 * population against capacity, and for some buildings it counts over all buildings of a tag.
 */
#include "battle/TroopMgr.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "core/DBG.h"
#include "liveops/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "presentation/GameInputArbitrator.h"
#include "world/HelperCalls.h"
#include "world/HelperForwards.h"
#include "world/StatsHelper2.h"

// What an entity stores, and what can be collected from it.
namespace game {

namespace {

// The last helper of the list that the entity has overrides the earlier ones.
bool LastCanHarvest(const EntityController& entity, std::span<const HelperKind> kinds) {
    // A later no also beats an earlier yes. Without a fitting helper the answer is no.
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
    // The percentages are added up before they are applied, so they do not compound. With a base
    // of 1050, a level bonus of 10 and a command post bonus of 5, 15 percent is 157.5, rounded
    // down to 157, which makes 1207.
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
    // The product is taken in 64 bits because 30,000,000 times 100 would overflow an int. A
    // capacity of 0 counts as 0 percent, which also avoids dividing by it.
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

// Returns the part that did not fit, for the caller to place elsewhere. With a limit of 1000 and
// 900 held, adding 250 stores 100 and returns 150.
int EntityController::PSCAdd(TagEnum statName, int amount) {
    if (!CanHoldPlayerStats(*this)) return 0;
    const int fit = std::min(amount, GetMaxResource(statName) - GetResourceAvailable(statName));
    m_stats->Add(statName, fit);
    return amount - fit;
}

// Returns the part still owed. Asked for 200 while holding 80, it takes 80 and returns 120, so the
// store does not go below zero.
int EntityController::PSCRemove(TagEnum statName, int amount) {
    if (!CanHoldPlayerStats(*this)) return 0;
    const int taken = std::min(m_stats->Get(statName), amount);
    m_stats->Remove(statName, taken);
    return amount - taken;
}

// A generator may name its resource, or the kind that makes it.
template <class Generator, class Question>
static int AskGeneratorOf(const EntityController& entity, TagEnum resource, TagEnum kind, const Question& question) {
    // A generator of another type answers 0, so the functions below can be asked of an entity
    // whatever it makes. For food, both FOOD and food_mine count as a match.
    return AskFirst<Generator>(entity, 0, [&](auto& generator) {
        const TagEnum type = generator.GetHarvestResourceType();
        return type == resource || type == kind ? static_cast<int>(question(generator)) : 0;
    });
}

// These are generic so that the same two questions fit both HarvestHelper and ServerHarvestHelper,
// which need only have methods of these names.
static constexpr auto WHAT_WAITS = [](auto& generator) { return generator.GetHarvestResourceAvailable(); };
static constexpr auto WHAT_IT_HOLDS = [](auto& generator) { return generator.GetMaxResourceAmount(); };

int EntityController::GetFoodAvailableInGenerator() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::FOOD, TagEnum::food_mine, WHAT_WAITS);
}

int EntityController::GetGoldAvailableInGenerator() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::GOLD, TagEnum::caravan, WHAT_WAITS);
}

int EntityController::GetOilAvailableInGenerator() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::OIL, TagEnum::oil_mine, WHAT_WAITS);
}

int EntityController::GetGeneratorFoodCap() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::FOOD, TagEnum::food_mine, WHAT_IT_HOLDS);
}

int EntityController::GetGeneratorGoldCap() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::GOLD, TagEnum::caravan, WHAT_IT_HOLDS);
}

int EntityController::GetGeneratorOilCap() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::OIL, TagEnum::oil_mine, WHAT_IT_HOLDS);
}

int EntityController::GetFragmentAvailable() const {
    return AskGeneratorOf<ServerHarvestHelper>(*this, TagEnum::MYSTERIOUS_FRAGMENT, TagEnum::museum, WHAT_WAITS);
}

int EntityController::GetFragmentCap() const {
    return AskGeneratorOf<ServerHarvestHelper>(*this, TagEnum::MYSTERIOUS_FRAGMENT, TagEnum::museum, WHAT_IT_HOLDS);
}

double EntityController::GetTimeUntilCap() const {
    // A negative time tells a missing generator apart from one that is already at its cap.
    constexpr double NO_GENERATOR = -1;
    return AskFirst<HarvestHelper, ServerHarvestHelper>(*this, NO_GENERATOR,
                                                        [](auto& generator) { return generator.GetTimeUntilCap(); });
}

TagEnum EntityController::GetHarvestResourceType() const {
    return Ask(*this, HelperAnswers::HARVEST_TYPE, &EntityHelper::GetHarvestResourceType);
}

bool EntityController::ShouldHarvestOnTap() const {
    const EntityHelper* firstTimeStep = Find(HelperKind::FTUEHelper);
    // Only a yes from this helper ends the search; a no falls through to the others.
    if (firstTimeStep && firstTimeStep->ShouldHarvestOnTap()) return true;
    // From here on the first helper found settles it, even with a no. A town hall likewise listens
    // to its upgrade alone and does not reach the lists below.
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
    // A yes from the first-time step wins over everything else. After it there are three cases: no
    // upgrade helper, one that is idle, and one that is upgrading.
    if (CanHarvestNow(*this, HelperKind::FTUEHelper)) return true;
    const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper);
    if (!upgrade) return LastCanHarvest(*this, HelperAnswers::CAN_HARVEST);
    const bool museumCan = CanHarvestNow(*this, HelperKind::MuseumHelper);
    // An idle upgradable building can be harvested if either its list or its museum says so.
    if (!upgrade->IsUpgrading()) return LastCanHarvest(*this, HelperAnswers::CAN_HARVEST_UPGRADABLE) || museumCan;
    // During an upgrade a museum alone decides; the list is asked only if there is no museum.
    return Find(HelperKind::MuseumHelper) ? museumCan
                                          : LastCanHarvest(*this, HelperAnswers::CAN_HARVEST_WHILE_UPGRADING);
}

void EntityController::DoHarvest(bool single, bool showParticles) {
    // This harvest replaces the usual one: the entity is unselected and the loop over the other
    // helpers is not reached.
    if (CanHarvestNow(*this, HelperKind::FTUEHelper)) {
        GameInputArbitrator::DoUnselect(false);
        return Find(HelperKind::FTUEHelper)->DoHarvest(single, showParticles);
    }
    // A museum shows its new artifacts before it hands out fragments.
    const bool keepsFragments = AskFirst<MuseumHelper>(*this, false, [](auto& museum) {
        return museum.MeetsUpgradeFtueRequirements() || !museum.Entity().pm->sm.GetUpgradedArtifacts().empty();
    });
    // Every helper of the list that the entity has is told to harvest, not just the first. An
    // upgrade is passed over unless it belongs to a town hall, as in LastCanHarvest.
    for (HelperKind kind : HelperAnswers::DO_HARVEST) {
        if (kind == HelperKind::UpgradeHelper && !HasTag(TagEnum::town_hall)) continue;
        if (kind == HelperKind::ServerHarvestHelper && keepsFragments) continue;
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

// Of all buildings with that tag together.
template <class Factory, class Count>
static int SumOfQueues(TagEnum tag, const Count& count) {
    int sum = 0;
    // A tagged building without this factory adds 0.
    for (const EntityController::Ref& building : TagQuery::All(tag)) sum += AskFirst<Factory>(*building, 0, count);
    return sum;
}

bool EntityController::IsFull() const {
    // A building that is being upgraded is never reported as full, whatever its queue holds.
    if (IsUpgrading()) return false;
    const bool isFort = HasTag(TagEnum::fort), isAirstrip = HasTag(TagEnum::air_barracks);
    const auto areBarracksFull = [this](TagEnum tag) {
        // The stat that names the capacity comes from this building's factory, while the queues
        // are summed over all buildings of the tag. They therefore fill up together.
        const TagEnum cap =
            AskFirst<TroopFactoryHelper>(*this, TagEnum::NULL_TAG, [](auto& factory) { return factory.CapStat(); });
        const int enqueued =
            SumOfQueues<TroopFactoryHelper>(tag, [](auto& factory) { return factory.GetEnqueuedTroopPopulation(); });
        // Queued troops count as if already housed. With a capacity of 200 and 180 housed, 20 in
        // the queues make it full and 19 do not. The sum is taken in 64 bits so that it cannot
        // overflow.
        return int64_t{enqueued} + TroopMgr::GetTotalTroopPopulation(cap) >= TroopMgr::GetTroopCapacity(cap);
    };
    // Forts and airstrips are kept out even if they have a troop factory, as they are measured by
    // their own rules further down.
    if (Has<TroopFactoryHelper>() && !isFort && !isAirstrip) return areBarracksFull(TagEnum::ground_factory);
    if (Has<SpellFactoryHelper>()) {
        const int enqueued = SumOfQueues<SpellFactoryHelper>(
            TagEnum::spell_factory, [](auto& factory) { return factory.GetEnqueuedSpellCount(); });
        // Spells queued in all spell factories and those the player already has are held together
        // against the queue capacity of this one building.
        return AskFirst<SpellFactoryHelper>(*this, false, [enqueued](auto& factory) {
            return enqueued + factory.Entity().pm->GetTotalSpellCount() >= factory.GetQueueCapacity();
        });
    }
    if (Has<TroopSpellContainerHelper>())
        return AskFirst<TroopSpellContainerHelper>(*this, false,
                                                   [](auto& store) { return store.IsAtTroopSpellCapacity(); });
    if (HasTag(TagEnum::mercenary_camp)) {
        // They are housed in blocks.
        const int block = std::max(1, GlobalVars::MercArmyBlockSize);
        // Only whole blocks count. With blocks of 10 and a cap of 105, a population of 100 is
        // already full, since both give 10, while 99 gives 9 and is not. The block size is at
        // least 1, so a setting of 0 cannot cause a division by zero.
        return TroopMgr::GetTotalMercenaryPopulation() / block >= GetMercenaryCap() / block;
    }
    if (isFort) {
        const auto count = AskFirst<GeneralHelper, GeneralDefenderHelper>(
            *this, size_t{0}, [](auto& generals) { return generals.GetActiveGenerals().size(); });
        // Without an owner a fort is not full. With neither generals helper the count is 0.
        return pm && static_cast<int>(count) >= pm->GetTotalMaxStat(TagEnum::GENERALS);
    }
    // What is left is full only if it is an airstrip whose queues and troops reach the capacity;
    // other buildings answer no.
    return isAirstrip && areBarracksFull(TagEnum::air_barracks);
}

}  // namespace game
