/*
 * Builds entities from a stored reply and answers questions about the simulation, the battle and
 * the player's progress. Loading runs from GetEntitiesFromJSONData through GetEntityArray, which
 * unpacks the records, to AddFromRecord, which creates one entity per usable record. The yes-or-no
 * questions about progress mostly go through HasReached, which reads a total stat of the player at
 * Main::pm. Nothing is cached here, so each call reflects the current state.
 */
#include "world/grid/UtilWorldQueries.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMgr.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/EntityFactory.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"

namespace game::Util {

namespace {

void AddFromRecord(const JsonValue& record, PlayerModel& pm, EntityRefs& entities) {
    const std::string id = record["entityId"].ToText();
    const TagEnum kind = Tag::GetTagFromString(id);
    // An unknown id costs only its own record: it is logged and the loop of the caller goes on.
    if (kind == TagEnum::NULL_TAG)
        return DBG::Log("Tried to load {0} but was not found in tagenum", DBG::WARN, DBG::World, id);
    // The factory may return null, and such a record is left out. The list can therefore be
    // shorter than the array, and positions in the two need not match.
    if (EntityController* entity = EntityFactory::CreateEntityByConfig(kind, pm, &record))
        entities.emplace_back(entity);
}

bool HasReached(TagEnum stat) {
    const PlayerModel* pm = Main::pm();
    // Without a player model the answer is false, the same as for a stat of 0.
    return pm && pm->GetTotalStat(stat) > 0;
}

bool IsSamePlayer(const PlayerModel* pm, const PlayerModel* other) {
    // Compares ids, not addresses, so two models of one player are equal. Null matches nothing,
    // not even another null.
    return pm && other && pm->id() == other->id();
}

int HighestStat(TagEnum buildings, TagEnum stat) {
    // Starting from 1 makes this the lowest result, also when there is no such building or its
    // stat is 0.
    int highest = 1;
    for (const auto& entity : TagQuery::All(buildings)) highest = std::max(highest, entity->GetStats().Get(stat));
    return highest;
}

}  // namespace

EntityRefs GetEntitiesFromEntityArray(const JsonValue& entityArray, PlayerModel& pm) {
    EntityRefs entities;
    for (const JsonValue& record : entityArray.Items()) AddFromRecord(record, pm, entities);
    return entities;
}

EntityRefs GetEntitiesFromJSONData(const JsonValue& reply, PlayerModel& pm) {
    return GetEntitiesFromEntityArray(GetEntityArray(reply, pm.id()), pm);
}

JsonValue GetEntityArray(const JsonValue& reply, int64_t player) {
    // The data and each record in it may be either text that holds JSON or a value that is already
    // parsed. Text is parsed, anything else is passed on unchanged. The player id only serves the
    // error log.
    const auto unpack = [player](const JsonValue& value) {
        const std::string* text = value.AsText();
        return text ? JsonDeserializeWithPlayerErrorLogging(*text, player) : value;
    };
    const JsonValue objects = unpack(reply["data"]);
    JsonValue records = JsonValue::MakeList();
    // Turns an object keyed by id into a plain list. The keys are dropped, so whatever is needed
    // later must be in the records themselves.
    for (const auto& [id, record] : objects.Entries()) records.Append(unpack(record));
    return records;
}

EntityRefs GetUpgradingEntities() {
    EntityRefs upgrading;
    for (const auto& entity : Main::GetObjectsInSimulation())
        if (entity && entity->IsUpgrading()) upgrading.push_back(entity);
    return upgrading;
}

EntityController* GetCurrentWorldTownHall() {
    return TagQuery::First(TagEnum::town_hall).Get();
}

EntityController* FindBattleEntity(int battleId) {
    // -1 stands for no battle id. Without this line the search would return the first entity that
    // carries -1 itself.
    if (battleId == -1) return nullptr;
    // Defenders cast tactics too, so the deployed units aren't enough.
    for (const auto& entity : Main::GetObjectsInSimulation())
        if (entity && entity->battleId == battleId) return entity.Get();
    return nullptr;
}

bool IsPlayerModelTheAttacker(const PlayerModel* pm) {
    // False when there is no attacker model, since IsSamePlayer rejects null.
    return IsSamePlayer(pm, BattleMgr::GetAttackerModel());
}

bool IsPlayerModelTheDefender(const PlayerModel* pm) {
    return IsSamePlayer(pm, BattleMgr::GetDefenderModel());
}

bool ShouldShowOil(bool checkGameState) {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    // A world war counts only while visiting; the other three situations count by themselves.
    const bool isAttackersView = (BattleMgr::IsWorldWar() && Main::IsVisiting()) ||
                                 Main::IsInMultiplayerPlayerAttack() || Main::IsInReplay() ||
                                 Main::IsInFriendlyBattle();
    // In the attacker's view the attacker's stat decides, even if it is 0. Without an attacker
    // model, or when checkGameState is false, the home player's stat is used.
    if (checkGameState && isAttackersView && attacker) return attacker->GetTotalStat(TagEnum::STAT_SHOULD_SHOW_OIL) > 0;
    return HasReached(TagEnum::STAT_SHOULD_SHOW_OIL);
}

// --- what the home player has reached

bool HasCompletedMuseumFtue() {
    return HasReached(TagEnum::STAT_FTUE_MUSEUM);
}
bool HasActiveMuseum() {
    return HasReached(TagEnum::STAT_HAS_ACTIVE_MUSEUM);
}
bool HasActiveEmbassy() {
    return HasReached(TagEnum::STAT_HAS_ACTIVE_EMBASSY);
}
bool HasActiveWarAcademy() {
    return HasReached(TagEnum::STAT_HAS_ACTIVE_WAR_ACADEMY);
}
bool HasActiveVilla() {
    return HasReached(TagEnum::STAT_HAS_ACTIVE_VILLA);
}
bool HasActiveArchive() {
    return HasReached(TagEnum::STAT_HAS_ACTIVE_ARCHIVE);
}
bool HasInstantTownCenterUpgrade() {
    return HasReached(TagEnum::boost_town_center_instant_upgrade);
}
bool HasSeenWorldWarParticipantFtue() {
    // Either of the two introductions is enough.
    return HasReached(TagEnum::STAT_FTUE_WORLD_WAR_INTRO) || HasReached(TagEnum::STAT_FTUE_WORLD_WAR_BATTLE_DAY);
}
bool HasTankDefenders(const PlayerModel& pm) {
    return pm.GetTotalStat(TagEnum::STAT_FOREST_TANK_DEFENDERS) > 0;
}

int GetMuseumCapOffset() {
    constexpr int HELD_BACK = 5, LEVEL = 2;
    // The finished introduction settles it before the museum is looked up. Otherwise a museum of
    // level 1 or none at all gives 5, and level 2 or higher gives 0.
    if (HasCompletedMuseumFtue()) return 0;
    const auto museum = TagQuery::First(TagEnum::museum);
    return museum && museum->GetLevel() >= LEVEL ? 0 : HELD_BACK;
}

// --- defenders

int GetHighestGarrisonDefenderLevel() {
    return HighestStat(TagEnum::defender_tower_soldier, TagEnum::defender_soldier_level);
}
int GetHighestForestDefenderLevel() {
    // The forest defenders are read from the cavalry towers and their cavalry stat, so the tags
    // differ from the function's name.
    return HighestStat(TagEnum::defender_tower_cavalry, TagEnum::defender_cavalry_level);
}
int GetHighestHeavyTankDefenderLevel() {
    return HighestStat(TagEnum::defender_tower_elite, TagEnum::defender_heavytank_level);
}
int GetHighestMercIndustrialHeavyTankDefenderLevel() {
    return HighestStat(TagEnum::mercenary_camp, TagEnum::defender_merc_industrial_heavytank_level);
}

int GetHighestUniqueUnitDefenderLevel() {
    // Without a player model the DEFAULT nation is used, so there is still a level to return.
    return GetUniqueDefenderLevel(Main::pm() ? Main::pm()->GetNation() : TagEnum::DEFAULT);
}

int GetUniqueDefenderLevel(TagEnum nation) {
    const TagEnum defender = NationConfig::GetUniqueDefender(nation);
    const auto post = TagQuery::First(TagEnum::command_post);
    // Without a command post the level is fixed by the kind of defender: 1 for the unique cavalry,
    // 3 for the others.
    if (!post) return defender == TagEnum::defender_unique_cavalry ? 1 : 3;
    // The stat's tag is looked up by name, the defender's text followed by "_level". A new unique
    // defender therefore needs a tag named in this way. A stat below 1 is raised to 1.
    return std::max(1, post->GetStats().Get(Tag::FindByParts({ToText(defender), "_level"})));
}

}  // namespace game::Util
