/*
 * Judges whether a replay ended like the battle it repeats. The results are read from the static
 * state of BattleMgr, so the check has to run while that still holds the finished replay. Stars
 * and loot are compared first, and for a battle that completed properly also the step counts and,
 * if recorded, the random draws. The verdict picks one of two log lines, which are put together
 * from the same small helpers. The functions at the end log how long searches and battles took.
 */
#include "battle/replay/UtilReplayValidation.h"

#include "app/MainContext.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/ReplaySettings.h"
#include "core/io/UtilEncoding.h"
#include "core/log/UtilSplunk.h"
#include "player/PlayerModel.h"
#include "services/devtools/ReplayTester.h"

namespace game {
namespace {

// A log line of bracketed items.
class ValidationLine {
  public:
    explicit ValidationLine(const char* start) : text(start) {}
    // Each call appends one item with a space before it, so the start "A:" and an item "x: {0}"
    // with 5 give "A: [x: 5]".
    template <class... Values>
    void Add(const char* format, const Values&... values) {
        text += " [" + TextFormat::Format(format, values...) + "]";
    }

    std::string text;
};

// Lists the goods whose counts differ, as replay minus record: 3 looted against 5 on record gives
// -2. Goods that match are left out, so an empty text means agreement, and HasSameOutcome relies
// on that. The subtraction is done in 64 bits to keep it from overflowing.
std::string DifferingTradeGoods(const AttackHistoryData& record) {
    std::string text;
    for (const TagEnum good : BattleMgr::GetAvailableTradeGoods())
        if (const int64_t delta =
                int64_t{CountIn(BattleMgr::GetLootedCollectibles(), good)} - CountIn(record.tradeGoodsStolen, good))
            text += TextFormat::Format("[{0}: {1}] ", good, delta);
    return text;
}

// Damage and troop counts don't affect this verdict. They appear only among the deltas of a failed
// validation.
bool HasSameOutcome(const AttackHistoryData& record) {
    const PlayerModel& attacker = *BattleMgr::GetAttackerModel();
    return BattleMgr::GetVictoryCount() == record.starsWon && attacker.GetGoldLooted() == record.goldStolen &&
           attacker.GetFoodLooted() == record.foodStolen && attacker.GetOilLooted() == record.oilStolen &&
           DifferingTradeGoods(record).empty();
}

// Both ends must match: a replay of equal length that started at another step still counts as
// different.
bool HasSameSteps(const ReplayData& data) {
    return BattleMgr::GetStartingFixedUpdateCount() == data.GetStartingFixedUpdateCount() &&
           BattleMgr::GetEndingFixedUpdateCount() == data.GetEndingFixedUpdateCount();
}

void AddFighters(ValidationLine& line, const AttackHistoryData& record) {
    line.Add("attacker: {0}", record.attacker.id);
    line.Add("defender: {0}", record.attackee.id);
}

void AddAges(ValidationLine& line) {
    line.Add("attacker age: {0}", BattleMgr::GetAttackerModel()->GetAge());
    line.Add("defender age: {0}", BattleMgr::GetDefenderModel()->GetAge());
}

void AddReplayNames(ValidationLine& line, const AttackHistoryData& record) {
    // A record without an address is logged with an empty one, so the item stays in the line.
    line.Add("replayURL: {0}", Util::EscapeStringValue(record.replayUrl.value_or("")));
    line.Add("replayID: {0}", record.replayId);
}

void AddEnding(ValidationLine& line, const AttackHistoryData& record, const ReplayData& data) {
    line.Add("ending fixed update count: {0} vs {1}", BattleMgr::GetEndingFixedUpdateCount(),
             data.GetEndingFixedUpdateCount());
    line.Add("world war: {0}", record.isWorldWar);
}

// All differences are replay minus record, so a negative number means that the replay yielded
// less. Two stars against three on record are logged as -1. The recorded values stand in the first
// item, from which the replay's own can be worked out.
void AddDeltas(ValidationLine& line, const AttackHistoryData& record) {
    const PlayerModel& attacker = *BattleMgr::GetAttackerModel();
    const int64_t deployed = std::ssize(BattleMgr::GetDeployedTroops());
    int64_t tactics = 0;
    // The battle keeps a count for each tactic, whereas the record's side is the size of a
    // container. The counts are therefore summed first: 2 of one tactic and 1 of another are 3, to
    // be compared with that size.
    for (const auto& [tactic, count] : BattleMgr::GetSpellsUsed()) tactics += count;
    line.Add("AHD: stars: {0} gold: {1} food: {2} oil: {3} damage: {4}", record.starsWon, record.goldStolen,
             record.foodStolen, record.oilStolen, record.damage);
    line.Add("stars: {0}", int64_t{BattleMgr::GetVictoryCount()} - record.starsWon);
    line.Add("damage percent: {0}", int64_t{BattleMgr::GetDamagePercent()} - record.damage);
    line.Add("gold: {0}", int64_t{attacker.GetGoldLooted()} - record.goldStolen);
    line.Add("food: {0}", int64_t{attacker.GetFoodLooted()} - record.foodStolen);
    line.Add("oil: {0}", int64_t{attacker.GetOilLooted()} - record.oilStolen);
    // When the goods agree, this leaves an empty pair of brackets in the line.
    line.Add("{0}", DifferingTradeGoods(record));
    line.Add("troops_deployed: {0}", deployed - std::ssize(record.troopsUsed));
    line.Add("troops dead: {0}", int64_t{BattleMgr::GetTroopsKilled()} - record.troopsDestroyed);
    line.Add("num tactics diff: {0}", tactics - std::ssize(record.tacticsUsed));
    line.Add("total troops deployed: {0}", deployed);
}

std::string AgreementLine(const AttackHistoryData& record, const ReplayData& data) {
    ValidationLine line("Replay vs Attack History Validation success:");
    AddFighters(line, record);
    AddAges(line);
    line.Add("viewer: {0}", Main::pm()->id());
    AddReplayNames(line, record);
    AddEnding(line, record, data);
    line.Add("friendly challenge: {0}", data.IsFriendlyChallenge());
    return line.text;
}

std::string DisagreementLine(const AttackHistoryData& record, const ReplayData& data) {
    ValidationLine line("Replay vs Attack History Validation failed. Deltas:");
    AddDeltas(line, record);
    AddAges(line);
    AddFighters(line, record);
    line.Add("viewer: {0}", Main::pm()->id());
    line.Add("completedProperly: {0}", record.completedProperly);
    AddReplayNames(line, record);
    line.Add("starting fixed update count: {0} vs {1}", BattleMgr::GetStartingFixedUpdateCount(),
             data.GetStartingFixedUpdateCount());
    AddEnding(line, record, data);
    line.Add("soft resets: {0}", Main::Context().softResetCounter);
    line.Add("session battles: {0}", BattleMgr::SessionBattleCounter);
    line.Add("has battle log: {0}", data.HasBattleLog());
    line.Add("friendly challenge: {0}", data.IsFriendlyChallenge());
    return line.text;
}

}  // namespace

bool Util::ValidateReplayResultsByAttackHistory(const AttackHistoryData* record, std::string* output) {
    const BattleConfig* config = BattleMgr::GetBattleConfig();
    // Without a record or a replay there is nothing to compare. False then comes back without a
    // log line and output is untouched, so false alone doesn't prove a mismatch.
    if (!record || !config || !config->replay) return false;
    const ReplayData& data = config->replay->data;
    std::string drawFindings;
    bool agrees = HasSameOutcome(*record);
    // A battle that didn't complete properly is judged by its outcome alone.
    if (record->completedProperly) {
        // The &= doesn't short-circuit, so the draws are compared even if the outcome already
        // differs. That matters because the call gets drawFindings to fill, and the failure line
        // ends with it.
        if (GlobalVars::ReplayRecordRands) agrees &= data.ValidateRandCalls(drawFindings);
        agrees &= HasSameSteps(data);
    }
    const std::string line =
        agrees ? AgreementLine(*record, data) : DisagreementLine(*record, data) + "\n" + drawFindings;
    DBG::Log(line);
    ForceSplunkLog(line, true, DBG::INFO);
    // The details of the replay are logged only for a mismatch, and only while that logging is on.
    if (!agrees && Main::ShouldReplayLogData()) ReplayTester::LogReplayInfo();
    if (output) *output += line;
    return agrees;
}

void Util::WLogBattleStart(float searchTime) {
    // Silent during a replay, for which WLogReplayStart has the opposite guard. A caller can thus
    // call both and get one line.
    if (Main::IsInReplay()) return;
    DBG::Log("[seconds battle search: {0}] [obst: {1}]", DBG::WARN, DBG::Main, searchTime,
             Main::GetOriginalBattleStartTime());
}

void Util::WLogBattleEnd() {
    // The test for valid data has to come before the record is dereferenced below.
    if (Main::IsInReplay() || !BattleMgr::ValidBattleData()) return;
    DBG::Log("[seconds battle duration: {0}] [seconds battle ahd attack length: {1}]", DBG::WARN, DBG::Main,
             BattleMgr::GetBattleTimer(), BattleMgr::GetAttackHistoryData()->attackLength);
}

void Util::WLogReplayStart(float searchTime) {
    if (!Main::IsInReplay()) return;
    DBG::Log("[seconds replay search: {0}] [obst: {1}]", DBG::WARN, DBG::Main, searchTime,
             Main::GetOriginalBattleStartTime());
}

// Unlike WLogReplayStart, this doesn't check for a replay. If there is no record, the attack
// length is logged as 0.
void Util::WLogReplayEnd() {
    const auto& record = BattleMgr::Replay_Attack_History_Data();
    DBG::Log("[seconds replay battle duration: {0}] [seconds replay ahd attack length: {1}]", DBG::WARN, DBG::Main,
             BattleMgr::GetBattleTimer(), record ? record->attackLength : 0);
}

}  // namespace game
