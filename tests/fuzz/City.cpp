#include "core/io/UtilJson.h"
#include "fuzz/JsonMutation.h"
#include "support/BattleStage.h"

// Reads any bytes as the entity records of an opponent's city, and attacks it for some seconds.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    tests::BattleStage stage;
    stage.map.Set("entities", game::Util::JsonDeserialize(std::string(reinterpret_cast<const char*>(data), size)));
    if (!stage.Begin()) return 0;
    stage.Drop(game::TagEnum::soldier, {-4, 0}, 1, 3);
    stage.Run(5);
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t mostSize, unsigned seed) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    return StoreInput(JsonMutation(seed).Change(text), data, size, mostSize);
}
