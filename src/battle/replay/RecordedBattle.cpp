/*
 * Bundles a replay's handle, its record and the trace of the live battle into one JSON text, and
 * makes a playable Replay from it again. OfCurrentBattle and ToText lead to the text, FromText and
 * MakeReplay lead back.
 */
#include "battle/replay/RecordedBattle.h"

#include <utility>

#include "app/MainContext.h"
#include "battle/replay/Replay.h"
#include "battle/session/MainBattle.h"
#include "core/io/UtilJson.h"
#include "services/devtools/ReplayTester.h"

namespace game {

RecordedBattle RecordedBattle::OfCurrentBattle() {
    // Both the current replay and the tester's trace are dereferenced unchecked, so they must
    // exist.
    const Replay& replay = *Main::GetReplay();
    return {replay.GetSaveObject(), Util::JsonDeserialize(replay.data.GetJson()), *ReplayTester::Trace()};
}

std::optional<RecordedBattle> RecordedBattle::FromText(const std::string& text) {
    const JsonValue file = Util::JsonDeserialize(text);
    RecordedBattle battle{file["handle"], file["replay"], {}};
    // The trace alone decides here; a bad record shows up later, in MakeReplay.
    return battle.trace.LoadObject(file["trace"]) ? std::optional(std::move(battle)) : std::nullopt;
}

std::string RecordedBattle::ToText() const {
    return Util::JsonSerialize(
        JsonValue::MakeMap({{"handle", handle}, {"replay", record}, {"trace", trace.GetSaveObject()}}));
}

std::shared_ptr<Replay> RecordedBattle::MakeReplay() const {
    const auto replay = std::make_shared<Replay>();
    replay->LoadObject(handle);
    // The game reads a record once its replay is on. Only then are the troops read that allies gave for a war.
    const Main::GamePlayState state = std::exchange(Main::Context().currentPlayState, Main::GamePlayState::Replay);
    const bool isRead = replay->data.LoadObject(record);
    // Put back before the result is looked at, so a failed read doesn't leave the game in the
    // Replay state.
    Main::Context().currentPlayState = state;
    return isRead ? replay : nullptr;
}

}  // namespace game
