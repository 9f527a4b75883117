#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/JsonValue.h"

namespace game {

class IReplayCommand;
class PlayerModel;

// Everything needed to run a battle again on another device: both players, the city, the seed and the attacker's
// inputs. Times are counts of fixed steps since the battle's world was built. The format is in
// docs/protocol/attacks.md.
class ReplayData {
  public:
    static constexpr int32_t VERSION = 2;
    using Commands = std::vector<std::shared_ptr<IReplayCommand>>;

    ReplayData();

    // --- recording
    // Takes the records from which the live city was built, so that the replay builds it from the very same input.
    void SetInitialWorldObjects(JsonValue records);
    void SetAttackerModelSnapshot(JsonValue snapshot) { m_serializableAttackerModel = std::move(snapshot); }
    void SetDefenderModelSnapshot(JsonValue snapshot) { m_serializableDefenderModel = std::move(snapshot); }
    void SetAttackerMasteryData(JsonValue data) { m_serializableAttackerMasteryData = std::move(data); }
    void SetDefenderMasteryData(JsonValue data) { m_serializableDefenderMasteryData = std::move(data); }
    void SetAttackerMuseumData(JsonValue data) { m_serializableAttackerMuseumData = std::move(data); }
    void SetDefenderMuseumData(JsonValue data) { m_serializableDefenderMuseumData = std::move(data); }
    void SetDefenderLawData(JsonValue data) { m_serializableDefenderLaws = std::move(data); }
    void SetStartingRandomSeed(int32_t seed) { m_startingRandomSeed = seed; }
    void SetReplayId(int32_t id) { m_replayId = id; }
    void SetKindOfBattle(bool isWorldWar, bool isFriendlyChallenge);
    void SetWarLoot(JsonValue amounts) { m_warLoot = std::move(amounts); }
    void SetBattleStart(int32_t step, bool byCountdown);
    void AddCommand(std::shared_ptr<IReplayCommand> command, int32_t commandTime);  // also streams it to the server

    // --- draws of the battle stream, while GlobalVars::ReplayRecordRands is on
    void AddRandInt(int32_t value) { m_randInts.push_back(value); }
    void AddRandFloat(float value) { m_randFloats.push_back(value); }
    std::optional<int32_t> GetRandInt();  // the next one; none when all are used
    std::optional<float> GetRandFloat();
    const std::vector<int32_t>& GetRandInts() const { return m_randInts; }
    const std::vector<float>& GetRandFloats() const { return m_randFloats; }
    bool ValidateRandCalls(std::string& findings) const;

    // --- the record
    JsonValue GetSaveObject() const;
    std::string GetJson() const;
    // Fills a fresh record. False, logged, for one that is damaged, of an unknown version or without commands.
    bool DeserializeJsonString(std::string_view text);
    bool LoadObject(const JsonValue& record);

    const Commands& GetCommands() const { return m_commands; }
    const std::vector<int32_t>& GetCommandTimes() const { return m_commandTimes; }
    const JsonValue& GetWorldObjects() const { return m_savedWorldObjects; }  // entity records
    const JsonValue& GetAttackerModelSnapshot() const { return m_serializableAttackerModel; }
    const JsonValue& GetDefenderModelSnapshot() const { return m_serializableDefenderModel; }
    int32_t GetReplayId() const { return m_replayId; }
    double GetOriginalBattleStartTime() const { return m_originalBattleStartTime; }
    bool IsWorldWar() const { return m_isWorldWar; }
    bool IsFriendlyChallenge() const { return m_isFriendlyChallenge; }
    // What the territory's war offered when the battle began, by resource. Null in other battles and in older records.
    const JsonValue& GetWarLoot() const { return m_warLoot; }
    int32_t GetStartingRandomSeed() const { return m_startingRandomSeed; }
    int32_t GetStartingFixedUpdateCount() const { return m_startingFixedUpdateCount; }
    int32_t GetEndingFixedUpdateCount() const { return m_endingFixedUpdateCount; }
    // Whether the scouting countdown began the battle; none in older records.
    std::optional<bool> WasStartedByCountdown() const { return m_startedByCountdown; }
    bool HasBattleLog() const { return m_battleLog; }
    int32_t GetFrameOffset() const { return m_frameOffset; }

    std::shared_ptr<PlayerModel> attackerModel, defenderModel;  // on playback

  private:
    const char* Deserialize_v2(const JsonValue& record);  // these return what is wrong, or null
    const char* Deserialize_v0(const JsonValue& record);
    const char* LoadPlayers(const JsonValue& record);
    const char* LoadCommands(const JsonValue& record, bool isVersion2);
    void LoadRands(const JsonValue& endCommand);
    void LoadBattleLog(const JsonValue& endCommand);
    void ReportExhausted(const char* kind, size_t count);

    int32_t m_replayId = 0;
    JsonValue m_savedWorldObjects;
    Commands m_commands;
    std::vector<int32_t> m_commandTimes;  // one for each command
    double m_originalBattleStartTime = 0;
    bool m_isWorldWar = false, m_isFriendlyChallenge = false;
    JsonValue m_warLoot;
    JsonValue m_serializableAttackerModel, m_serializableDefenderModel;
    JsonValue m_serializableAttackerMasteryData, m_serializableDefenderMasteryData;
    JsonValue m_serializableAttackerMuseumData, m_serializableDefenderMuseumData, m_serializableDefenderLaws;
    int32_t m_startingRandomSeed = 0, m_startingFixedUpdateCount = 0, m_endingFixedUpdateCount = 0;
    std::optional<bool> m_startedByCountdown;

    std::vector<int32_t> m_randInts;
    std::vector<float> m_randFloats;
    size_t m_randIntCounter = 0, m_randFloatCounter = 0;
    bool m_reportedSplunkError = false;
    bool m_battleLog = false;
    int32_t m_frameOffset = 0;
    int32_t m_uniqueIdCounter = 0;
};

}  // namespace game
