/*
 * Collects what a battle reports in each fixed step and turns it into a CSV table. Calls go to one
 * log shared by the whole program, as a column of cells for each data id; LogReplayInfo writes the
 * table out and empties it. The optional trace lives in the same log, but stays when the table
 * goes. ResetReplayCalls starts both anew.
 */
#include "services/devtools/ReplayTester.h"

#include <algorithm>
#include <bit>
#include <fstream>

#include "battle/replay/BattleTrace.h"
#include "battle/session/MainBattle.h"
#include "config/settings/ReplaySettings.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "server/requests/ServerAttacks.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

struct DeterminismLog {
    struct Column {
        std::vector<std::string> cells;
        int32_t lastStep = -1;
    };
    SmallerDictionary<std::string, Column> replayCalls;  // by data id
    std::optional<BattleTrace> trace;
};

DeterminismLog& TheDeterminismLog() {
    static DeterminismLog log;
    return log;
}

// Zero and minus zero are equal but differ in their bits, so both are made 0; other values keep
// their exact bits.
int32_t HashOfCoordinate(float value) {
    return value == 0 ? 0 : std::bit_cast<int32_t>(value);
}

std::string NameOfBattleLog() {
    const std::string id = std::to_string(Main::GetCurrentReplayId());
    return Main::IsInReplay() ? id + "_replay_log_" + std::to_string(Main::pm()->id()) + ".csv"
                              : id + "_battle_log.csv";
}

}  // namespace

void ReplayTester::ResetReplayCalls() {
    TheDeterminismLog().replayCalls.Clear();
    // Replaces a running trace by an empty one, and leaves a switched-off one off.
    EnableTrace(Trace() != nullptr);
}

void ReplayTester::RecordReplayCall(std::string_view id, std::string_view message) {
    DeterminismLog::Column& column = TheDeterminismLog().replayCalls.GetOrAdd(std::string(id));
    const int32_t step = Main::GetFixedUpdateCount();
    if (column.cells.empty()) column.cells.push_back("Data ID: " + std::string(id));
    // A step gets its "Frame" cell only before its first message: two messages in step 5 give
    // "Frame: 5" and then both messages.
    if (std::exchange(column.lastStep, step) != step) column.cells.push_back("Frame: " + std::to_string(step));
    column.cells.emplace_back(message);
}

void ReplayTester::RecordPositionHash() {
    uint32_t sum = 0;
    for (const TagEnum side : {TagEnum::player_troop, TagEnum::defender})
        for (const Main::EntityRef& unit : TagQuery::All(side)) {
            const engine::Vector3 place = unit->isobody->position();
            // Unsigned addition may wrap and doesn't depend on the order, so the same units in
            // another order give the same sum.
            sum += static_cast<uint32_t>(HashOfCoordinate(place.x) ^ (HashOfCoordinate(place.y) << 2) ^
                                         (HashOfCoordinate(place.z) >> 2));
        }
    RecordReplayCall("position_hash", std::to_string(static_cast<int32_t>(sum)));
}

std::string ReplayTester::GetTable() {
    const auto& columns = TheDeterminismLog().replayCalls;
    size_t rows = 0;
    for (const auto& [id, column] : columns) rows = std::max(rows, column.cells.size());
    std::string table;
    for (size_t row = 0; row < rows; ++row) {
        for (const auto& [id, column] : columns) {
            if (row < column.cells.size()) table += column.cells[row];
            table += ',';
        }
        table += '\n';
    }
    return table;
}

void ReplayTester::LogReplayInfo() {
    const std::string name = NameOfBattleLog();
    // The flush pushes the bytes out before the stream is tested, so that a failed write is
    // noticed as well as a failed opening.
    if (!GlobalVars::ReplayDebugWriteLocal)
        ServerHVMREST::LogReplayData(name, GetTable());
    else if (!(std::ofstream(name, std::ios::binary) << GetTable() << std::flush))
        DBG::Log("The battle log {0} can't be written", DBG::ERROR, DBG::Main, name);
    TheDeterminismLog().replayCalls.Clear();
}

void ReplayTester::EnableTrace(bool isOn) {
    TheDeterminismLog().trace = isOn ? std::optional(BattleTrace()) : std::nullopt;
}

// The pointer leads into the shared log; turning the trace off destroys what it points to.
BattleTrace* ReplayTester::Trace() {
    std::optional<BattleTrace>& trace = TheDeterminismLog().trace;
    return trace ? &*trace : nullptr;
}

void ReplayTester::RecordState() {
    if (BattleTrace* trace = Trace()) trace->RecordStep(Main::GetFixedUpdateCount());
}

}  // namespace game
