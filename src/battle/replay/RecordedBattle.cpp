#include "battle/replay/RecordedBattle.h"

#include "battle/replay/Replay.h"
#include "battle/session/MainBattle.h"
#include "core/io/UtilJson.h"
#include "services/devtools/ReplayTester.h"

namespace game {

RecordedBattle RecordedBattle::OfCurrentBattle() {
    const Replay& replay = *Main::GetReplay();
    return {replay.GetSaveObject(), Util::JsonDeserialize(replay.data.GetJson()), *ReplayTester::Trace()};
}

std::optional<RecordedBattle> RecordedBattle::FromText(const std::string& text) {
    const JsonValue file = Util::JsonDeserialize(text);
    RecordedBattle battle{file["handle"], file["replay"], {}};
    return battle.trace.LoadObject(file["trace"]) ? std::optional(std::move(battle)) : std::nullopt;
}

std::string RecordedBattle::ToText() const {
    return Util::JsonSerialize(JsonValue::MakeMap({{"handle", handle}, {"replay", record}, {"trace", trace.GetSaveObject()}}));
}

std::shared_ptr<Replay> RecordedBattle::MakeReplay() const {
    const auto replay = std::make_shared<Replay>();
    replay->LoadObject(handle);
    return replay->data.LoadObject(record) ? replay : nullptr;
}

}  // namespace game
