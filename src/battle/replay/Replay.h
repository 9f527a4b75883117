#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "battle/replay/ReplayData.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "server/PlayerID.h"

namespace game {

struct ReplaySummary {
    std::string attackerName, defenderName;
    SmallerDictionary<std::string, int32_t> troopsExpended;
    SmallerDictionary<TagEnum, int32_t> resourceDelta;
    int32_t trophyDelta = 0, percentDamage = 0, starsWon = 0;

    JsonValue GetSaveObject() const;
    void LoadObject(const JsonValue& save);
};

// The handle of one recorded battle. Main records into it during an attack; on playback it runs each command at the
// step at which it was given.
class Replay : public std::enable_shared_from_this<Replay> {
  public:
    static constexpr int32_t REPLAY_VERSION = 4;

    void CreateUniqueId();
    int32_t GetUniqueId() const { return m_replayId; }
    JsonValue GetSaveObject() const;
    void LoadObject(const JsonValue& save);

    // Downloads the record unless it has been read already. False: it didn't come or can't be read.
    void InitializeForPlayback(std::function<void(bool isLoaded)> onComplete);
    void StartPlayback();
    void Tick(int32_t count);
    bool HasAttackStarted() const { return m_hasAttackStarted; }
    bool IsFriendlyChallenge() const { return data.IsFriendlyChallenge(); }

    static double GetCommandTimeInSeconds(int32_t time);
    double GetFirstCommandTimeInSeconds() const { return GetCommandTimeInSeconds(m_firstCommandTime); }
    double GetLastCommandTimeInSeconds() const { return GetCommandTimeInSeconds(m_lastCommandTime); }

    double timeCreated = 0;
    PlayerID attacker, defender;
    int32_t startingRandomSeed = 0;
    ReplaySummary summary;
    ReplayData data;
    std::optional<std::string> m_replayUrl;

  private:
    void LoadDataBlob(std::function<void(bool isLoaded)> onComplete);

    int32_t m_replayId = 0;
    int32_t m_version = REPLAY_VERSION - 1;
    bool m_isInPlayback = false, m_hasAttackStarted = false;
    size_t m_lastIdx = 0;  // index of the next command to run
    int32_t m_firstCommandTime = 0, m_lastCommandTime = 0;
};

}  // namespace game
