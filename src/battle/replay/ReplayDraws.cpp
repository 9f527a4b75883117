/*
 * Connects the battle's random draws with the current replay: it stores each drawn number while
 * recording and supplies the stored ones on playback. The mode is worked out anew at every call
 * from the settings and Main, and the numbers and counters live in ReplayData, so the recorder has
 * no state of its own.
 */
#include "battle/replay/ReplayDraws.h"

#include <bit>

#include "battle/replay/BattleTrace.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/ReplaySettings.h"
#include "core/text/TextFormat.h"
#include "services/devtools/ReplayTester.h"

namespace game {
namespace {

class ReplayDrawRecorder final : public Util::BattleDrawRecorder {
  public:
    // Gives none when not playing back or when the recorded numbers are used up.
    std::optional<int32_t> TakeInt() override { return IsPlaying() ? Data().GetRandInt() : std::nullopt; }
    std::optional<float> TakeFloat() override { return IsPlaying() ? Data().GetRandFloat() : std::nullopt; }

    void OnDrawn(int32_t value) override {
        // On playback nothing is added, or the list would grow while it is being read.
        if (IsRecording()) Data().AddRandInt(value);
        Log("rand_battle_int", value);
    }
    void OnDrawn(float value) override {
        if (IsRecording()) Data().AddRandFloat(value);
        Log("rand_battle_float", value);
    }

  private:
    // Data() follows the replay pointer unchecked, so it may be called only after this has held.
    static bool IsOn() { return GlobalVars::ReplayRecordRands && Main::GetReplay(); }
    static bool IsPlaying() { return IsOn() && Main::IsInReplay(); }
    static bool IsRecording() { return IsOn() && !Main::IsInReplay(); }
    static ReplayData& Data() { return Main::GetReplay()->data; }

    static void Log(const char* id, auto value) {
        // The trace gets the exact bits, so floats that print alike still differ: 1.0f goes in as
        // 0x3F800000.
        if (BattleTrace* trace = ReplayTester::Trace()) trace->AddDraw(std::bit_cast<uint32_t>(value));
        if (BattleSession::IsLogging()) ReplayTester::RecordReplayCall(id, TextFormat::Format("{0}", value));
    }
};

}  // namespace

Util::BattleDrawRecorder& ReplayDraws() {
    static ReplayDrawRecorder recorder;
    return recorder;
}

}  // namespace game
