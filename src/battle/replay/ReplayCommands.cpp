/*
 * Turns the attacker's inputs into JSON records and back, and runs them again on playback. Create
 * picks a class by the record's type text, LoadObject fills it and can refuse what can't be
 * played, and Execute hands the input to the battle. Troop and army drops also need SetPlayerModel
 * before Execute, since they deploy for that player. Selecting and moving share the input
 * arbitrator's selection, so these commands depend on the order in which they run.
 */
#include "battle/replay/ReplayCommands.h"

#include <fmt/format.h>

#include <cmath>

#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopConfig.h"
#include "battle/replay/Replay.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/input/GameInputArbitrator.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

// A tap may land beside the map, but never this far from it.
constexpr float FARTHEST_COMMAND = 1000;

// Reads places saved as numbers (troops, moves) and as text (spells, army drops). The place stays
// untouched unless both coordinates pass. The comparisons are negated so that NaN, which compares
// false with everything, is refused too: 1000 passes, 1000.5 and NaN don't.
bool ReadCommandPlace(const JsonValue& save, const char* xKey, const char* yKey, engine::Vector3& place) {
    const std::optional<float> x = save[xKey].To<float>(), y = save[yKey].To<float>();
    if (!x || !y || !(std::abs(*x) <= FARTHEST_COMMAND) || !(std::abs(*y) <= FARTHEST_COMMAND)) return false;
    place = {*x, *y};
    return true;
}

// Writes enough digits to read the same number back.
void WritePlaceAsText(JsonValue& save, engine::Vector3 place) {
    save.Set("posX", fmt::format("{}", place.x));
    save.Set("posY", fmt::format("{}", place.y));
}

// Spell casts and the end command store their flags as these capitalised words, not as JSON
// booleans.
const char* FlagText(bool flag) {
    return flag ? "True" : "False";
}

template <class... Commands>
std::shared_ptr<IReplayCommand> CreateOneOf(std::string_view type) {
    // The fold compares the type with each class's TYPE and constructs only the one that matches.
    // Without a match the pointer stays null.
    std::shared_ptr<IReplayCommand> command;
    ((type == Commands::TYPE ? void(command = std::make_shared<Commands>()) : void()), ...);
    return command;
}

}  // namespace

// A new command class has to be listed here, or LoadCommands skips its records as unknown.
std::shared_ptr<IReplayCommand> IReplayCommand::Create(std::string_view type) {
    return CreateOneOf<TroopRequestReplayCommand, SpellCastReplayCommand, SelectObjectReplayCommand,
                       SelectedObjectMoveReplayCommand, DropDonatedTroopsReplayCommand, DropMercenariesReplayCommand,
                       EndBattleCommand>(type);
}

// The type lets Create find the class again; the id lets LoadCommands drop a command that was
// recorded twice.
JsonValue IReplayCommand::BeginSaveObject() const {
    return JsonValue::MakeMap({{"type", GetCommandType()}, {"id", id}});
}

// Carries no id, so LoadCommands doesn't check troop requests for duplicates.
JsonValue TroopRequestReplayCommand::GetSaveObject() const {
    return JsonValue::MakeMap(
        {{"type", TYPE}, {"troopModel", troopModel.GetSaveObject()}, {"posX", position.x}, {"posY", position.y}});
}

bool TroopRequestReplayCommand::LoadObject(const JsonValue& save) {
    if (!troopModel.LoadObject(save["troopModel"]) || !ReadCommandPlace(save, "posX", "posY", position)) return false;
    // Only donated troops are told apart, because Execute needs that for its request. Any other
    // source, or none, becomes UNKNOWN.
    troopModel.source = save["troopModel"]["troopSource"] == JsonValue("DONATED") ? TroopModel::TroopSource::DONATED
                                                                                  : TroopModel::TroopSource::UNKNOWN;
    // With a highest level of 5 for this troop type, levels 1 to 5 pass, while 0 and 6 make the
    // whole record unreadable.
    return troopModel.level >= 1 && troopModel.level <= TroopConfig::GetMaxLevel(troopModel.troopType) &&
           troopModel.numOffset >= 0;
}

void TroopRequestReplayCommand::Execute() {
    if (!m_playerModel) return DBG::Log("Null pm: ", DBG::SEVERE);
    // The request lives only until Execute returns, so its address is good just for the call
    // below. It holds its own copy of the model.
    const TroopRequest request{.model = std::make_shared<TroopModel>(troopModel),
                               .position = position,
                               .isDonated = troopModel.source == TroopModel::TroopSource::DONATED};
    if (EntityController* unit = Main::DeployTroopByModel(troopModel, position, *m_playerModel))
        BattleMgr::OnTroopDeployed(*unit, &request, troopModel.numOffset, troopModel.targetUniqueId,
                                   troopModel.masterBattleId);
}

// The caster is kept as its battle id, since a pointer would mean nothing in a saved record. -1
// stands for a cast without a caster.
SpellCastReplayCommand::SpellCastReplayCommand(const SpellCastConfig& cast)
    : m_castSpellConfig{cast.spell, cast.position, nullptr, cast.ignoreCooldown},
      m_casterId(cast.caster ? cast.caster->battleId : -1) {}

JsonValue SpellCastReplayCommand::GetSaveObject() const {
    JsonValue save = BeginSaveObject();
    WritePlaceAsText(save, m_castSpellConfig.position);
    save.Set("spell", ToText(m_castSpellConfig.spell));
    save.Set("casterId", std::to_string(m_casterId));
    save.Set("ignoreCooldown", FlagText(m_castSpellConfig.ignoreCooldown));
    return save;
}

bool SpellCastReplayCommand::LoadObject(const JsonValue& save) {
    m_castSpellConfig.spell = Tag::GetTagFromString(save["spell"].ToText(), true);
    m_castSpellConfig.ignoreCooldown = save["ignoreCooldown"].ToBool();
    m_casterId = save["casterId"].ToInt(-1);
    // A spell tag without a configuration is refused here, before it can reach Execute.
    return SpellConfig::Get(m_castSpellConfig.spell) &&
           ReadCommandPlace(save, "posX", "posY", m_castSpellConfig.position);
}

void SpellCastReplayCommand::Execute() {
    // The caster is looked up at the moment of the cast and put into a copy, so the command itself
    // never holds a pointer to an entity.
    SpellCastConfig cast = m_castSpellConfig;
    cast.caster = Util::FindBattleEntity(m_casterId);
    Main::InternalCastQueuedSpellNow(cast);
}

JsonValue SelectObjectReplayCommand::GetSaveObject() const {
    JsonValue save = BeginSaveObject();
    save.Set("deployedTroopCount", deployedTroopCount);
    return save;
}

bool SelectObjectReplayCommand::LoadObject(const JsonValue& save) {
    deployedTroopCount = save["deployedTroopCount"].ToInt();
    return save.Has("deployedTroopCount");
}

// The unit is found by its place in the order of deployment, so playback must have deployed the
// same units before. If it is missing, the selection is logged and skipped and the replay goes on.
void SelectObjectReplayCommand::Execute() {
    if (EntityController* unit = BattleMgr::GetDeployedTroopByCount(deployedTroopCount))
        GameInputArbitrator::DoSelect(*unit, false);
    else
        DBG::Log("The replay selects unit {0}, which isn't there", DBG::WARN, DBG::Main, deployedTroopCount);
}

JsonValue SelectedObjectMoveReplayCommand::GetSaveObject() const {
    JsonValue save = BeginSaveObject();
    save.Set("movePositionX", movePosition.x);
    save.Set("movePositionY", movePosition.y);
    return save;
}

bool SelectedObjectMoveReplayCommand::LoadObject(const JsonValue& save) {
    return ReadCommandPlace(save, "movePositionX", "movePositionY", movePosition);
}

// The record names no unit: the move goes to whatever is selected at this step, and does nothing
// without a selection.
void SelectedObjectMoveReplayCommand::Execute() {
    if (GameInputArbitrator::SelectedObject()) GameInputArbitrator::MoveSelected(movePosition);
}

JsonValue DropArmyReplayCommand::GetSaveObject() const {
    JsonValue save = BeginSaveObject();
    WritePlaceAsText(save, m_pos);
    return save;
}

// The marker and the start reason aren't in the record, as the subclass chosen by the type sets
// both.
bool DropArmyReplayCommand::LoadObject(const JsonValue& save) {
    return ReadCommandPlace(save, "posX", "posY", m_pos);
}

void DropArmyReplayCommand::Execute() {
    if (!m_playerModel) return DBG::Log("Null pm: ", DBG::SEVERE);
    if (EntityController* marker = EntityFactory::CreateEntityByConfig(m_marker, *m_playerModel)) {
        // Placed before it joins the simulation, so that it doesn't enter at some other position.
        marker->ForcePosition(m_pos);
        Main::AddToSimulation(marker);
    }
    // Signalled even if no marker could be created, so the battle doesn't depend on it to start.
    BattleMgr::SignalBattleStart(m_reason);
}

// Takes the draws as they stand at this call; draws made later are not in the result. Without a
// current replay both lists are empty.
JsonValue EndBattleCommand::GetSaveObject() const {
    JsonValue save = BeginSaveObject();
    const Replay* replay = Main::GetReplay();
    save.Set("ints", replay ? JsonValue::List(replay->data.GetRandInts().begin(), replay->data.GetRandInts().end())
                            : JsonValue::List());
    save.Set("floats", replay
                           ? JsonValue::List(replay->data.GetRandFloats().begin(), replay->data.GetRandFloats().end())
                           : JsonValue::List());
    save.Set("battle_log", FlagText(m_battleLog));
    save.Set("frameOffset", std::to_string(m_frameOffset));
    return save;
}

// Needs none of its fields: ReplayData has already taken the draws, the log flag and the frame
// offset from the save object while loading.
void EndBattleCommand::Execute() {
    BattleMgr::EndReplay();
}

}  // namespace game
