/*
 * Records the state of the city before the fighting: the goal buildings, the levels of the
 * defenders, the health behind the damage percentage and the tactics that the attacker brings.
 * BattleMgr::GatherStartingStats runs these steps in order and leaves the results in BattleState.
 * In a single player attack it first gives the map its name and resources, before the loot is
 * distributed. The getters at the end return what was gathered.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "progression/collections/CollectibleConfig.h"
#include "services/devtools/ReplayTester.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResources.h"

// Takes stock of the city before the battle: goals, defender levels and the health that damage is measured against.
namespace game {
namespace {

// The goals stay as they were when the battle was prepared, whatever the tag query returns later
// on.
BattleMgr::Entities CopyOfTagged(TagEnum tag) {
    BattleMgr::Entities entities;
    for (const BattleMgr::EntityRef& entity : TagQuery::All(tag)) entities.push_back(entity);
    return entities;
}

void GatherGoals(BattleState& battle) {
    battle.m_civicBuildings = CopyOfTagged(TagEnum::attack_goal_civic);
    battle.m_foodBuildings = CopyOfTagged(TagEnum::attack_goal_food);
    battle.m_goldBuildings = CopyOfTagged(TagEnum::attack_goal_gold);
    battle.m_oilBuildings = CopyOfTagged(TagEnum::attack_goal_oil);
    battle.m_defensiveBuildings = CopyOfTagged(TagEnum::attack_goal_defensive);
    // An unfinished wonder is no defensive goal, so the attacker needn't destroy it for the
    // defensive bonus.
    std::erase_if(battle.m_defensiveBuildings, [](const BattleMgr::EntityRef& building) {
        return building->HasTag(TagEnum::wonder) && !building->IsConstructed();
    });
}

void GatherDefenderLevels(BattleState& battle, const PlayerModel& defender) {
    battle.m_forestDefendersLevel = Util::GetHighestForestDefenderLevel();
    battle.m_highestGarrisonDefenderLevel = Util::GetHighestGarrisonDefenderLevel();
    battle.m_uniqueUnitDefenderLevel = Util::GetUniqueDefenderLevel(defender.GetNation());
    battle.m_highestHeavyTankDefenderLevel = Util::GetHighestHeavyTankDefenderLevel();
    battle.m_highestDefenderMercIndustrialHeavyTankDefenderLevel =
        Util::GetHighestMercIndustrialHeavyTankDefenderLevel();
}

// A campaign map holds its rewards, less what earlier attempts took.
void StockCampaignMap(const CampaignDotConfig& dot, const std::string& mapId, PlayerModel& defender) {
    const bool wasPlayed = CampaignMgr::HasSavedCampaignResources(mapId);
    // The first attempt finds the full reward, a later one the saved rest. If 2,000 of 5,000 gold
    // were left, the map now holds 2,000. Collectibles are set on the defender's model, other
    // resources without one.
    for (const DeltaConfig& reward : dot.rewards)
        Util::SetResource(reward.tag,
                          wasPlayed ? CampaignMgr::GetResourceForCampaign(mapId, reward.tag) : reward.amount,
                          Util::IsCollectible(reward.tag) ? &defender : nullptr);
    // After an earlier attempt every configured good is restored from the save, including those
    // that aren't among the map's rewards.
    for (const auto& good : Main::gameConfig().collectibles)
        if (wasPlayed) Util::SetResource(good->tag, CampaignMgr::GetResourceForCampaign(mapId, good->tag), &defender);
    // A basic resource that the map doesn't offer is set to zero, so that no amount from before
    // remains in the city.
    for (const TagEnum resource : {TagEnum::FOOD, TagEnum::GOLD, TagEnum::OIL})
        if (!std::ranges::count(dot.rewards, resource, &DeltaConfig::tag)) Util::SetResource(resource, 0);
}

void SetUpCampaignBattle(BattleState& battle, PlayerModel& defender) {
    const std::shared_ptr<const CampaignDotConfig> dot = CampaignMgr::activeDot;
    // Without an active map the battle only gets a default name and id, and no resources are set.
    if (!dot) {
        battle.m_name = battle.m_mapId = "Barbarians";
        return;
    }
    battle.m_victoryLifetimeStat = dot->lifetimeStat;
    battle.m_name = LocMgr::Get(dot->displayNameID);
    battle.m_mapId = CampaignMgr::GetCurrentMapID();
    StockCampaignMap(*dot, battle.m_mapId, defender);
}

// An entity counts once, however many of the counted tags it has.
void CountHealth(BattleState& battle, const EntityController& entity) {
    if (battle.healthAtStart.ContainsKey(entity.battleId)) return;
    // The same whole number goes into the entry and the total, so the entries add up to the total
    // exactly. Healths of 100.9 and 50.8 count as 100 and 50, which makes 150 and not 151.
    const int32_t health = engine::RoundTowardZero(entity.GetHealth());
    battle.healthAtStart.Add(entity.battleId, health);
    battle.m_startingHP += health;
    if (BattleSession::IsLogging())
        ReplayTester::RecordReplayCall("starting_health",
                                       TextFormat::Format("{0}{1}_{2}", entity.entityId, entity.battleId, health));
}

void GatherStartingHealth(BattleState& battle) {
    for (const BattleMgr::EntityRef& building : TagQuery::All(TagEnum::building))
        if (building->HasTag(TagEnum::attackable)) CountHealth(battle, *building);
    // Caravans needn't be tagged as attackable to count, but one that is being upgraded is left
    // out.
    for (const BattleMgr::EntityRef& caravan : TagQuery::All(TagEnum::caravan))
        if (!caravan->IsUpgrading()) CountHealth(battle, *caravan);
    DBG::Log("NUMBER SHIPMENTS: {0}", TagQuery::All(TagEnum::shipment).Count());
    for (const BattleMgr::EntityRef& shipment : TagQuery::All(TagEnum::shipment))
        if (shipment->HasTag(TagEnum::attackable)) CountHealth(battle, *shipment);
    // With a total of zero the damage percentage can't rise, so stars for damage are out of reach
    // in such a battle.
    if (battle.m_startingHP == 0) DBG::Log("Starting HP for battle is 0!", DBG::ERROR, DBG::System);
}

void GatherTacticsBrought(BattleState& battle, PlayerModel& attacker) {
    for (const auto& [tactic, count] : attacker.GetSpellInventory())
        if (count >= 1) battle.m_spellsBrought.Set(tactic, count);
    // Each tactic in the configuration gets an entry, also when none was brought. Counts that were
    // set above are kept.
    for (const auto& tactic : Main::gameConfig().combatTactics) battle.m_spellsBrought.GetOrAdd(tactic->name);
}

}  // namespace

void BattleMgr::GatherStartingStats() {
    BattleState& battle = State();
    PlayerModel &attacker = *GetAttackerModel(), &defender = *GetDefenderModel();
    // Tested before anything is gathered, so a war replay without its loot data fails to load with
    // no stock half taken.
    if (BattleSession::HasWarLoot() && Main::GetReplay()->data.GetWarLoot().IsNull()) {
        DBG::Log("WORLD WAR REPLAY: WORLD WAR DATA NOT FOUND", DBG::SEVERE);
        return BattleSession::FailLoad("the war has no such territory");
    }
    battle.m_startingRating = engine::RoundTowardZero(Main::psm()->rating);
    GatherGoals(battle);
    GatherDefenderLevels(battle, defender);
    // The map's resources must be in place before DistributeLoot runs below.
    if (Main::IsInSinglePlayerAttack()) SetUpCampaignBattle(battle, defender);
    GatherStartingHealth(battle);
    BattleSession::DistributeLoot();
    GatherTacticsBrought(battle, attacker);
    // Made of the attacker's id and the time without its fraction, so battles that one player
    // starts within the same whole unit of time would share an id.
    battle.m_battle_id =
        TextFormat::Format("{0}_{1}", attacker.id(), engine::RoundTowardZero<int64_t>(Main::getTime()));
    BattleScreens::OnStartingStatsGathered();
}

int32_t BattleMgr::GetStartingRating() {
    return State().m_startingRating;
}

int32_t BattleMgr::GetForestDefendersLevel() {
    return State().m_forestDefendersLevel;
}

int32_t BattleMgr::GetHighestGarrisonDefenderLevel() {
    return State().m_highestGarrisonDefenderLevel;
}

int32_t BattleMgr::GetUniqueUnitDefenderLevel() {
    return State().m_uniqueUnitDefenderLevel;
}

int32_t BattleMgr::GetHighestHeavyTankDefenderLevel() {
    return State().m_highestHeavyTankDefenderLevel;
}

int32_t BattleMgr::GetHighestMercIndustrialHeavyTankDefenderLevel() {
    return State().m_highestDefenderMercIndustrialHeavyTankDefenderLevel;
}

}  // namespace game
