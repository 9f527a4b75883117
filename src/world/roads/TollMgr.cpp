/*
 * Works out the toll from elapsed time instead of counting it up. What is stored is the owner's
 * collect time; the amount follows from the seconds since then, the generators, the rate and the
 * bonuses, up to a cap. A harvest goes from TakeIntoStorage through CollectToll to
 * RemovePercentage, which moves the collect time forward by the share that was taken. FixedUpdate
 * puts a collector on the map once enough has accrued.
 */
#include "world/roads/TollMgr.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/rules/UtilLootBonuses.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/grid/WorldGrid.h"
#include "world/roads/RoadMgr.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilResourceMessages.h"

namespace game::TollMgr {
namespace {

constexpr float spawnPercentage = 0.25f;
constexpr float TOLL_HOUR = 3600;  // seconds

// Null without roads.
PlayerModel* RoadOwner() {
    const auto road = TagQuery::First(TagEnum::road);
    return road ? road->pm : nullptr;
}

// The first road found speaks for all, which relies on the network having a single level.
int32_t RoadStat(TagEnum stat) {
    const auto road = TagQuery::First(TagEnum::road);
    return road ? road->GetMaxStats().Get(stat) : 0;
}

// Each source adds to exactly one of the three sums, so they can be added up without counting a
// source twice.
void AddBoost(const EntityController& source, Boosts& boosts) {
    if (source.HasTag(TagEnum::wonder_lotus_temple))
        boosts.wonders += source.GetLotusTempleBoostAmount(TagEnum::TOLL_GOLD);
    else
        (source.HasTag(TagEnum::event_boost_funky) ? boosts.eventPass : boosts.blessings) +=
            source.GetBoostAmount(TagEnum::boost_toll_bonus);
}

bool IsCollectorDue() {
    if (GlobalVars::isInBattleCompletion() || GlobalVars::inPersistenceError || GlobalVars::inMapEditorMode ||
        GlobalVars::isResetting() || GlobalVars::isLoadingFromFile || !GlobalVars::isWorldFinishedPopulating ||
        !Main::IsAtPeacefulHome() || Main::IsInReplay())
        return false;
    // The cap stays 0 when nothing has accrued, which also keeps the division below from having a
    // zero divisor. With a cap of 1000, the collector is due from 250 on. Those still in the queue
    // count too, or a second one could be made before the first enters the simulation.
    const int32_t accrued = GetResourceAvailable(), cap = accrued < 1 ? 0 : GetAllMaxTollGold();
    return cap >= 1 && static_cast<float>(accrued) / static_cast<float>(cap) >= spawnPercentage &&
           Main::GetNumInSimulationAndQueue(TagEnum::toll_collector) == 0;
}

// A random free road, which is then marked as occupied; else a place beside the town hall.
engine::Vector3 TakeCollectorPlace() {
    std::vector<engine::Ref<EntityController>> untried;
    for (const auto& generator : TagQuery::All(TagEnum::toll_generator)) untried.push_back(generator);
    while (!untried.empty()) {
        const auto drawn = untried.begin() + Util::RandomRange(0, static_cast<int32_t>(untried.size()));
        EntityController& generator = **drawn;
        // Each draw leaves the list, so the loop ends after at most one try for each road. The
        // iterator is invalid from here on, but the reference is to the entity and not to the
        // list's element.
        untried.erase(drawn);
        const engine::Vector3 place = generator.isobody->GetBaseCenter();
        if (generator.IsOccupied() || World::IsWall(World::GamePosToWorldPosX(place), World::GamePosToWorldPosY(place)))
            continue;
        generator.SetOccupied(true);
        return place;
    }
    const auto townHall = TagQuery::First(TagEnum::town_hall);
    return townHall ? Util::GetRandomOnBoundsEdge(townHall->isobody->GetBaseBounds(), false)
                    : Util::GetRandomPointInSpawnableArea();
}

}  // namespace

Boosts GetBoosts() {
    Boosts boosts;
    for (const auto& source : TagQuery::All(TagEnum::boost)) AddBoost(*source, boosts);
    for (const auto& source : TagQuery::All(TagEnum::player_boost))
        if (!source->HasTag(TagEnum::boost)) AddBoost(*source, boosts);
    return boosts;
}

// A factor, not a percentage: boosts of 15 and player stats of 35 give 1.5. Away from the peaceful
// home, the stats are those of the defender.
float GetTollBonus() {
    const Boosts boosts = GetBoosts();
    const PlayerModel* player = Main::IsAtPeacefulHome() ? Main::pm() : BattleMgr::GetDefenderModel();
    const int32_t percent =
        boosts.wonders + boosts.eventPass + boosts.blessings + (player ? Util::GetTollBonus(*player) : 0);
    return static_cast<float>(percent + 100) / 100;
}

int32_t GetTollRate() {
    const PlayerModel* owner = RoadOwner();
    return RoadStat(TagEnum::GOLD_RATE) + (owner ? owner->GetTotalStat(TagEnum::TECH_INCREASE_ROAD_GOLD_RATE) : 0);
}

int32_t GetMaxTollGold() {
    return engine::RoundTowardZero(static_cast<float>(RoadStat(TagEnum::TOLL_GOLD)) * GetTollBonus());
}

int32_t GetAllMaxTollGold() {
    return TagQuery::All(TagEnum::road).Count() * GetMaxTollGold();
}

int32_t GetAllTollRate() {
    return engine::RoundTowardZero(static_cast<float>(TagQuery::All(TagEnum::road).Count() * GetTollRate()) *
                                   GetTollBonus());
}

double GetHarvestDeltaTime(double lastTimeCollected) {
    // During a fight or a replay the clock stands at the start of the battle, so the toll doesn't
    // grow while it goes on.
    const bool isFought = Main::IsInAttackState() || Main::IsInReplay() || Main::IsInFriendlyBattle();
    return (isFought ? Main::GetOriginalBattleStartTime() : Main::getTime()) - lastTimeCollected;
}

int32_t GetResourceAvailable() {
    const PlayerModel* owner = RoadOwner();
    if (!owner || RoadMgr::IsRoadNetworkUpgrading() || !owner->ValidTollCollectTime()) return 0;
    const auto generators = static_cast<float>(TagQuery::All(TagEnum::toll_generator).Count());
    const auto seconds = static_cast<float>(GetHarvestDeltaTime(owner->GetTollCollectTime()));
    // 10 generators at a rate of 20 make 100 in 1800 seconds, and 150 with a factor of 1.5. The
    // lower bound of 0 covers a collect time that lies in the future.
    const float accrued = GetTollBonus() * (generators * seconds * static_cast<float>(GetTollRate()) / TOLL_HOUR);
    return std::max(0, std::min(engine::RoundDown(accrued), GetAllMaxTollGold()));
}

int32_t GetResourceAvailable(TagEnum resource) {
    return resource == TagEnum::GOLD ? GetResourceAvailable() : 0;
}

int32_t GetPercentageAmount(float share) {
    return std::max(0, engine::RoundDown(static_cast<float>(GetResourceAvailable()) * share));
}

int32_t CollectToll(float share) {
    // Has to be read before RemovePercentage, which changes the time it is computed from. Below 1
    // the time is left alone, so a fraction goes on growing.
    const int32_t amount = GetPercentageAmount(share);
    if (amount < 1) return 0;
    if (engine::Component* application = Main::GetInstance()) application->StartTask(DoRoadBubbleText(amount));
    RemovePercentage(share);
    return amount;
}

// A full stock counts only from the time at which it became full.
void RemovePercentage(float share) {
    if (!TagQuery::First(TagEnum::road)) return DBG::Log("RemovePercentage() called with no roads!");
    PlayerModel* owner = RoadOwner();
    const int32_t rate = engine::RoundTowardZero(GetTollBonus() * static_cast<float>(GetTollRate()));
    if (!owner || !owner->ValidTollCollectTime() || rate < 1) return;
    const double now = Main::getTime();
    // Example in hours: a road holds 600 at a rate of 100, so it is full after 6. If the last
    // collection was at 0 and it is now 10, full is 4. Taking half moves the time to 7, which
    // leaves 3 hours or 300. Counted from 0, it would leave 500.
    const double full = now - static_cast<float>(GetMaxTollGold()) * TOLL_HOUR / static_cast<float>(rate);
    const double start = std::max(full, owner->GetTollCollectTime());
    owner->SetTollCollectTime(start + (now - start) * share);
}

void ResetHarvestTime() {
    if (PlayerModel* owner = RoadOwner()) owner->ResetTollCollectTime();
}

bool CanHarvest() {
    // An amount of 1 or more implies an owner, so the order of the two conditions spares a null
    // check.
    return GetResourceAvailable() >= 1 && RoadOwner()->CanHoldMoreResource(TagEnum::GOLD);
}

Harvest TakeIntoStorage(bool countsForEvent) {
    PlayerModel* owner = RoadOwner();
    if (!owner) return {};
    const int32_t accrued = GetResourceAvailable();
    const int32_t room = owner->GetMaxResourceQuantity(TagEnum::GOLD) - owner->GetTotalStat(TagEnum::GOLD);
    const bool fits = room >= accrued;
    // With room for 100 of 400 accrued, the share is 0.25 and the rest goes on waiting. A stock
    // above its maximum makes the share negative, which GetPercentageAmount turns into 0.
    const int32_t amount = CollectToll(fits ? 1 : static_cast<float>(room) / static_cast<float>(std::max(1, accrued)));
    if (amount < 1) return {0, fits};
    Analytics::EarnEvent(Analytics::EarnOf(*TagQuery::First(TagEnum::road), {.action = "harvest",
                                                                             .category = "building",
                                                                             .classification = "economy",
                                                                             .currency = TagEnum::GOLD,
                                                                             .free_amount = amount,
                                                                             .base_amount = amount}));
    // Only what is left after subtracting the result of SimAdd counts for the event; the caller
    // gets the full amount taken.
    const int32_t stored = amount - owner->SimAdd(TagEnum::GOLD, amount);
    if (countsForEvent) Util::UpdateResourceEventProgress(TagEnum::GOLD, stored);
    return {amount, fits};
}

void FixedUpdate() {
    if (!IsCollectorDue()) return;
    EntityController* collector = EntityFactory::CreateEntityByConfig(TagEnum::toll_collector, *Main::pm());
    if (!collector) return;
    // The place is chosen only once the collector exists, because choosing it marks a road as
    // occupied.
    collector->UpdatePositionAndWorldGrid(TakeCollectorPlace());
    Main::AddToSimulation(collector);
    if (Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_ROAD) < 1) collector->ReadyFTUE({}, GuitarPick::Icon::FTUE);
}

engine::Task DoRoadBubbleText(int32_t amount) {
    // The task runs over many frames, so it keeps its own list of references and checks each one
    // before use: a road may be gone by its turn.
    std::vector<engine::Ref<EntityController>> roads;
    for (const auto& road : TagQuery::All(TagEnum::road)) roads.push_back(road);
    if (roads.empty()) co_return;
    // Each road shows an equal part without its fraction: 100 over 8 roads reads 12 on each.
    const std::string text = Util::AmountWithIcon(amount / static_cast<int32_t>(roads.size()), TagEnum::GOLD);
    for (const auto& road : roads) {
        if (!Main::IsAtPeacefulHome()) break;
        if (road)
            BubbleText::Fire(text, IsoTransform::iso2Screen(road->isobody->position()) -
                                       engine::Vector3{0, BubbleText::Y_OFFSET, 0});
        // One road per frame, so the bubbles appear one after another.
        co_await engine::NextFrame();
    }
}

}  // namespace game::TollMgr
