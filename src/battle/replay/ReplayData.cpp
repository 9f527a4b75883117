/*
 * Collects a battle while it is fought, writes it as one JSON record and rebuilds it from such a
 * record for playback. During recording the setters and AddCommand fill it, and commands are
 * streamed to the server once SetBattleStart has been called. On loading, LoadObject picks a
 * reader by version; the readers return a fault text or null, and a fault leaves no commands to
 * play. Recorded random numbers are appended in order and handed out again through two counters,
 * one for ints and one for floats.
 */
#include "battle/replay/ReplayData.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/replay/ReplayCommands.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ReplaySettings.h"
#include "core/io/JsonText.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAttacks.h"

namespace game {
namespace {

// Checked before the loop in LoadCommands, so it also bounds the search through the ids already
// read.
constexpr int MOST_REPLAY_COMMANDS = 20'000;
constexpr int32_t LATEST_COMMAND_TIME = 200'000;  // steps; more than seven hours
// A time in milliseconds by mistake, such as 1.7e12, is far above this and is refused.
constexpr double LATEST_BATTLE_START = 1e11;      // seconds since 1970

// The error text is dropped. Callers notice a failed parse by checking that they got the map or
// list they need.
JsonValue ParseReplayJson(std::string_view text) {
    JsonValue value;
    std::string error;
    ReadJson(text, value, error);
    return value;
}

}  // namespace

// Both models exist from the start because loading uses them without a null check.
ReplayData::ReplayData()
    : attackerModel(std::make_shared<PlayerModel>()), defenderModel(std::make_shared<PlayerModel>()) {}

// Also takes the battle's start time from Main, so that must be set before this call.
void ReplayData::SetInitialWorldObjects(JsonValue records) {
    m_savedWorldObjects = std::move(records);
    m_originalBattleStartTime = Main::GetOriginalBattleStartTime();
}

void ReplayData::SetKindOfBattle(bool isWorldWar, bool isFriendlyChallenge) {
    m_isWorldWar = isWorldWar;
    m_isFriendlyChallenge = isFriendlyChallenge;
}

// Giving m_startedByCountdown a value, even false, is what makes AddCommand start streaming.
void ReplayData::SetBattleStart(int32_t step, bool byCountdown) {
    m_startingFixedUpdateCount = step;
    m_startedByCountdown = byCountdown;
}

// Until the battle has begun the server knows nothing of it: those commands go with the report of its start. The end
// command is streamed by the battle session.
void ReplayData::AddCommand(std::shared_ptr<IReplayCommand> command, int32_t commandTime) {
    // The id is set before anything is sent, so the streamed command and the saved one carry the
    // same id.
    command->id = m_uniqueIdCounter++;
    m_commands.push_back(command);
    m_commandTimes.push_back(commandTime);
    if (m_startedByCountdown.has_value() && command->GetCommandType() != EndBattleCommand::TYPE)
        ServerHVMREST::AHDAddReplayCommand(BattleMgr::GetAttackerModel()->id(), BattleMgr::GetUniqueId(), *command,
                                           commandTime);
}

// Hands the numbers out in the order of recording. A single extra or missing draw shifts all later
// ones.
std::optional<int32_t> ReplayData::GetRandInt() {
    if (m_randIntCounter < m_randInts.size()) return m_randInts[m_randIntCounter++];
    ReportExhausted("int", m_randInts.size());
    return std::nullopt;
}

std::optional<float> ReplayData::GetRandFloat() {
    if (m_randFloatCounter < m_randFloats.size()) return m_randFloats[m_randFloatCounter++];
    ReportExhausted("float", m_randFloats.size());
    return std::nullopt;
}

void ReplayData::ReportExhausted(const char* kind, size_t count) {
    // A record without draws of this kind is no error and leaves the flag unset. Otherwise the
    // flag is shared by ints and floats, so one replay logs this once at most.
    if (count == 0 || std::exchange(m_reportedSplunkError, true)) return;
    // All recorded numbers have been used, so both counts in the message are the same.
    DBG::Log("REPLAY: Too many rand {0} requests! Calls: {1} Num Rands: {1}", DBG::SEVERE, DBG::Main, kind, count);
}

// Finds only numbers left over: with 5 ints recorded and 3 taken, it reports too few int calls.
// Draws beyond the end are ReportExhausted's concern.
bool ReplayData::ValidateRandCalls(std::string& findings) const {
    findings.clear();
    if (m_randFloatCounter < m_randFloats.size()) findings += "Too few rand float calls\n";
    if (m_randIntCounter < m_randInts.size()) findings += "Too few rand int calls\n";
    return findings.empty();
}

JsonValue ReplayData::GetSaveObject() const {
    JsonValue::List commands;
    for (const auto& command : m_commands) commands.push_back(command->GetSaveObject());
    // The city is stored as JSON text under m_serializedInitialWorldObjects, while worldObjects,
    // where version 0 kept it, stays empty. The step of the end isn't stored, since loading takes
    // it from the last command.
    JsonValue record = JsonValue::MakeMap({
        {"v", VERSION},
        {"worldObjects", JsonValue::MakeList()},
        {"m_serializedInitialWorldObjects", Util::JsonSerialize(m_savedWorldObjects)},
        {"commands", std::move(commands)},
        {"commandTimes", JsonValue::List(m_commandTimes.begin(), m_commandTimes.end())},
        {"m_serializableAttackerModel", m_serializableAttackerModel},
        {"m_serializableDefenderModel", m_serializableDefenderModel},
        {"m_serializableAttackerMasteryData", m_serializableAttackerMasteryData},
        {"m_serializableDefenderMasteryData", m_serializableDefenderMasteryData},
        {"m_serializableAttackerMuseumData", m_serializableAttackerMuseumData},
        {"m_serializableDefenderMuseumData", m_serializableDefenderMuseumData},
        {"m_replayStartTime", m_originalBattleStartTime},
        {"m_originalBattleStartTime", m_originalBattleStartTime},
        {"m_startingRandomSeed", m_startingRandomSeed},
        {"m_startingFixedUpdateCount", m_startingFixedUpdateCount},
        {"m_replayId", m_replayId},
        {"isFriendlyChallenge", m_isFriendlyChallenge},
        {"isWar", m_isWorldWar},
        {"startedByCountdown", m_startedByCountdown.value_or(false)},
    });
    // Laws and war loot are written only when there are some, so a reader must expect both keys to
    // be absent.
    if (!m_serializableDefenderLaws.IsNull()) record.Set("m_serializableDefenderLaws", m_serializableDefenderLaws);
    if (!m_warLoot.IsNull()) record.Set("warLoot", m_warLoot);
    return record;
}

std::string ReplayData::GetJson() const {
    return Util::JsonSerialize(GetSaveObject());
}

bool ReplayData::DeserializeJsonString(std::string_view text) {
    return LoadObject(ParseReplayJson(text));
}

bool ReplayData::LoadObject(const JsonValue& record) {
    // The order matters: the map test comes before any key is read, and a record without "v"
    // counts as version 0. A "v" other than VERSION is refused.
    const char* fault = !record.IsMap()                  ? "it is no JSON map"
                        : !record.Has("v")               ? Deserialize_v0(record)
                        : record["v"].ToInt() == VERSION ? Deserialize_v2(record)
                                                         : "its version is unknown";
    if (!fault) return true;
    DBG::Log("The replay can't be read: {0}", DBG::ERROR, DBG::Main, fault);
    // Other fields keep what was read before the fault, but without commands there is nothing to
    // run.
    m_commands.clear();
    m_commandTimes.clear();
    return false;
}

// Keeps the raw snapshots beside the loaded models, so that they can be handed out or saved again.
// Mastery and museum data are applied after the defender has been loaded.
const char* ReplayData::LoadPlayers(const JsonValue& record) {
    m_serializableDefenderModel = record["m_serializableDefenderModel"];
    m_serializableAttackerModel = record["m_serializableAttackerModel"];
    if (!defenderModel->LoadData(m_serializableDefenderModel)) return "its defender is missing or damaged";
    if (!attackerModel->LoadData(m_serializableAttackerModel)) return "its attacker is missing or damaged";
    // The higher age decides: with a maximum of 8, players of ages 5 and 9 make the record
    // unreadable.
    if (std::max(attackerModel->GetAge(), defenderModel->GetAge()) > GlobalVars::GetMaximumAllowedAge())
        return "a player is of an unknown age";
    m_serializableDefenderMasteryData = record["m_serializableDefenderMasteryData"];
    m_serializableDefenderMuseumData = record["m_serializableDefenderMuseumData"];
    defenderModel->PrepMasteryDataForReplay(m_serializableDefenderMasteryData);
    defenderModel->PrepMuseumDataForReplay(m_serializableDefenderMuseumData);
    return nullptr;
}

const char* ReplayData::Deserialize_v2(const JsonValue& record) {
    if (const char* fault = LoadPlayers(record)) return fault;
    m_serializableDefenderLaws = record["m_serializableDefenderLaws"];
    defenderModel->PrepLawDataForReplay(m_serializableDefenderLaws);
    // The city is text inside the record and so needs a second parse.
    m_savedWorldObjects = ParseReplayJson(record["m_serializedInitialWorldObjects"].ToText());
    if (!m_savedWorldObjects.IsList()) return "its city is missing or damaged";
    m_originalBattleStartTime = record["m_originalBattleStartTime"].ToDouble();
    if (!(std::abs(m_originalBattleStartTime) < LATEST_BATTLE_START)) return "its time is impossible";

    SetKindOfBattle(record["isWar"].ToBool(), record["isFriendlyChallenge"].ToBool());
    m_warLoot = record["warLoot"];
    m_startingRandomSeed = record["m_startingRandomSeed"].ToInt();
    m_startingFixedUpdateCount = record["m_startingFixedUpdateCount"].ToInt();
    // Read as an optional, unlike the flags above, so that a record without the key gives none
    // instead of false.
    m_startedByCountdown = record["startedByCountdown"].To<bool>();
    m_replayId = record["m_replayId"].ToInt();
    if (const char* fault = LoadCommands(record, true)) return fault;
    // LoadCommands reports a fault for an empty list, so there is a last time here.
    m_endingFixedUpdateCount = m_commandTimes.back();
    return nullptr;
}

// Seed, start step, start time, war loot and recorded draws aren't read from this format and keep
// their initial values.
const char* ReplayData::Deserialize_v0(const JsonValue& record) {
    if (const char* fault = LoadPlayers(record)) return fault;
    m_savedWorldObjects = record["worldObjects"];
    return m_savedWorldObjects.IsList() ? LoadCommands(record, false) : "its city is missing or damaged";
}

const char* ReplayData::LoadCommands(const JsonValue& record, bool isVersion2) {
    const JsonValue &saves = record["commands"], &times = record["commandTimes"];
    if (saves.Count() > MOST_REPLAY_COMMANDS) return "it has too many commands";
    std::vector<int32_t> idsRead;
    // Stops at the shorter list, so a command without a time, or a time without a command, is
    // ignored.
    for (int i = 0; i < std::min(saves.Count(), times.Count()); ++i) {
        const JsonValue& save = saves[i];
        const std::shared_ptr<IReplayCommand> command = IReplayCommand::Create(save["type"].ToText());
        // An unknown type is skipped together with its time, so m_commands and m_commandTimes keep
        // matching indexes.
        if (!command) continue;
        const bool isEnd = command->GetCommandType() == EndBattleCommand::TYPE;
        command->id = save["id"].ToInt();
        // The first command with an id wins: of the ids 0, 1, 1, 2 the second 1 is dropped with
        // its time. The end command is exempt, as are commands saved without an id.
        if (isVersion2 && !isEnd && save.Has("id")) {
            if (std::ranges::count(idsRead, command->id)) {
                DBG::Log("Tried to add duplicate replay command", DBG::WARN);
                continue;
            }
            idsRead.push_back(command->id);
        }
        // A missing time becomes -1 and fails the range check, instead of passing as step 0.
        const int32_t time = times[i].ToInt(-1);
        if (time < 0 || time > LATEST_COMMAND_TIME) return "a command has an impossible time";
        if (!command->LoadObject(save)) return "a command is damaged";
        if (isVersion2 && isEnd) {
            if (GlobalVars::ReplayRecordRands) LoadRands(save);
            LoadBattleLog(save);
        }
        // The command gets a plain pointer, so attackerModel must not be replaced while the
        // commands may still run.
        command->SetPlayerModel(attackerModel.get());
        m_commands.push_back(command);
        m_commandTimes.push_back(time);
    }
    return m_commands.empty() ? "it has no commands" : nullptr;
}

// Appends to the lists in file order, which is the order in which GetRandInt and GetRandFloat give
// the values back.
void ReplayData::LoadRands(const JsonValue& endCommand) {
    for (const JsonValue& value : endCommand["ints"].Items()) AddRandInt(value.ToInt());
    for (const JsonValue& value : endCommand["floats"].Items()) AddRandFloat(value.ToFloat());
}

// A missing value leaves the field as it was.
void ReplayData::LoadBattleLog(const JsonValue& endCommand) {
    m_battleLog = endCommand["battle_log"].ToBool(m_battleLog);
    m_frameOffset = endCommand["frameOffset"].ToInt(m_frameOffset);
}

}  // namespace game
