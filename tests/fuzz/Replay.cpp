/*
 * Hands the input to the stage as a replay's record and plays it briefly, while the mutator
 * changes records as JSON values.
 */
#include "app/Main.h"
#include "core/io/UtilJson.h"
#include "fuzz/JsonMutation.h"
#include "support/BattleStage.h"

// Reads any bytes as a replay's record, and watches its first seconds.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    tests::BattleStage stage;
    const game::JsonValue record = game::Util::JsonDeserialize(std::string(reinterpret_cast<const char*>(data), size));
    // A refused record ends the run here. An accepted one plays until the game is back home or the
    // limit is reached.
    if (stage.StartReplay({{}, record, {}})) stage.RunUntil(&game::Main::IsAtPeacefulHome, 5);
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t mostSize, unsigned seed) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    return StoreInput(JsonMutation(seed).Change(text), data, size, mostSize);
}
