/*
 * Saves and loads a replay's handle, fetches its commands and plays them back step by step. The
 * handle holds the names, ids, seed and summary, while the commands lie in data and may have to be
 * fetched. InitializeForPlayback must report success before StartPlayback, which reads the command
 * times, and Tick then runs the commands as their times come up. Playback ends in Tick, by going
 * home or by ending the replay.
 */
#include "battle/replay/Replay.h"

#include "battle/replay/ReplayCommands.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/random/UtilRandom.h"
#include "core/text/TextFormat.h"
#include "server/requests/ServerAttacks.h"

namespace game {
namespace {

void ReadReplayNames(const JsonValue& save, std::string& attacker, std::string& defender) {
    attacker = Util::RetrieveUserGeneratedData(save, "attackerName64", "attackerName");
    defender = Util::RetrieveUserGeneratedData(save, "defenderName64", "defenderName");
}

}  // namespace

JsonValue ReplaySummary::GetSaveObject() const {
    JsonValue expended = JsonValue::MakeMap();
    for (const auto& [kind, count] : troopsExpended) expended.Set(kind, count);
    return JsonValue::MakeMap({{"attackerName", attackerName},
                               {"defenderName", defenderName},
                               {"troopsExpended", std::move(expended)},
                               {"resourceDelta", Util::Convert2FastSerializableDictionary(resourceDelta)},
                               {"trophyDelta", trophyDelta},
                               {"percentDamage", percentDamage},
                               {"starsWon", starsWon}});
}

void ReplaySummary::LoadObject(const JsonValue& save) {
    ReadReplayNames(save, attackerName, defenderName);
    trophyDelta = save["trophyDelta"].ToInt();
    percentDamage = save["percentDamage"].ToInt();
    starsWon = save["starsWon"].ToInt();
}

// Positive, because 0 and -1 stand for no replay.
void Replay::CreateUniqueId() {
    // The salt tells apart battles with the same names and time.
    const float salt = Util::RandomFloatBetween(0, 1);
    const std::string text = TextFormat::Format("{0}{1}{2}{3}", attacker.name, defender.name, timeCreated, salt);
    // The remainder lies between 0 and 2147483646, so it fits the cast, and adding 1 gives 1 to
    // 2147483647 without overflow.
    m_replayId = 1 + static_cast<int32_t>(std::hash<std::string>()(text) % INT32_MAX);
    // data needs the id as well, because StartPlayback takes m_replayId from there.
    data.SetReplayId(m_replayId);
}

// The names go out as Base64 under their own keys and the plain keys stay empty; ReadReplayNames
// passes both keys when reading.
JsonValue Replay::GetSaveObject() const {
    return JsonValue::MakeMap({{"m_replayId", m_replayId},
                               {"attackerName", ""},
                               {"attackerName64", Util::Base64Encode(attacker.name)},
                               {"defenderName", ""},
                               {"defenderName64", Util::Base64Encode(defender.name)},
                               {"timeCreated", timeCreated},
                               {"summary", summary.GetSaveObject()},
                               {"VER", REPLAY_VERSION},
                               {"attackerId", attacker.id},
                               {"defenderId", defender.id},
                               {"replayUrl", m_replayUrl ? JsonValue(*m_replayUrl) : JsonValue()},
                               {"startingRandomSeed", startingRandomSeed}});
}

void Replay::LoadObject(const JsonValue& save) {
    m_replayId = save["m_replayId"].ToInt();
    ReadReplayNames(save, attacker.name, defender.name);
    timeCreated = save["timeCreated"].ToDouble();
    startingRandomSeed = save["startingRandomSeed"].ToInt(startingRandomSeed);
    summary.LoadObject(save["summary"]);
    // Handles grew by version: without VER, or with 1, the ids and the url keep their values; 2
    // adds the ids and 3 the url.
    if (!save.Has("VER")) return;
    m_version = save["VER"].ToInt();
    if (m_version < 2) return;
    attacker.id = save["attackerId"].ToInt(-1);
    defender.id = save["defenderId"].ToInt(-1);
    if (m_version >= 3 && save["replayUrl"].IsText()) m_replayUrl = save["replayUrl"].ToText();
}

// onComplete is called before this returns when the commands are already there, and otherwise when
// the server's reply is handled, so callers can't rely on either order.
void Replay::InitializeForPlayback(std::function<void(bool)> onComplete) {
    if (data.GetCommands().empty())
        LoadDataBlob(std::move(onComplete));
    else
        onComplete(true);
}

void Replay::LoadDataBlob(std::function<void(bool)> onComplete) {
    // The captured pointer keeps the replay alive until the reply comes, which requires that a
    // shared_ptr already owns it. An empty reply counts as a failure.
    ServerHVMREST::GetReplayDataBlob(m_replayUrl.value_or(""), [self = shared_from_this(), onComplete](const std::string& json) {
        onComplete(!json.empty() && self->data.DeserializeJsonString(json));
    });
}

void Replay::StartPlayback() {
    const std::vector<int32_t>& times = data.GetCommandTimes();
    // Without commands playback doesn't start, and front() and back() below aren't called on an
    // empty list.
    m_isInPlayback = !times.empty();
    m_replayId = data.GetReplayId();
    m_lastIdx = 0;
    m_firstCommandTime = m_isInPlayback ? times.front() : 0;
    m_lastCommandTime = m_isInPlayback ? times.back() : 0;
}

void Replay::Tick(int32_t count) {
    if (!m_isInPlayback) return;
    const std::vector<int32_t>& times = data.GetCommandTimes();
    if (times.size() < 2) {  // the attacker did nothing but end the battle
        m_isInPlayback = false;
        return Main::GoHomeFromBattle();
    }
    // Expects ascending times and a call for each count. With times 5, 5 and 9, Tick(5) runs two
    // commands and Tick(9) the third; a jump from 5 to 10 would pass the third without running it.
    // The battle's state is tested before each command, so those after the end of the battle don't
    // run.
    for (; m_lastIdx < times.size() && times[m_lastIdx] <= count && !BattleMgr::IsFinishingBattle(); ++m_lastIdx) {
        if (times[m_lastIdx] < count) continue;
        m_hasAttackStarted = true;
        data.GetCommands()[m_lastIdx]->Execute();
    }
    // At the time of the last command itself playback goes on; the end comes at a later count.
    if (count <= m_lastCommandTime) return;
    m_isInPlayback = false;  // the record has no end command
    BattleMgr::EndReplay();
}

double Replay::GetCommandTimeInSeconds(int32_t time) {
    // Dividing by 1000.0 keeps the fraction of a second that a division of whole numbers would
    // drop.
    return time * (Main::FIXED_UPDATE_TIME_MS / 1000.0);
}

}  // namespace game
