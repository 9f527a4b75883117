/*
 * Draws marbles from a bag without putting them back, and saves and restores its counts. A draw
 * only raises the removed counters, so what is left is total minus removed, and an empty bag stays
 * empty until RefillBag is called.
 */
#include "progression/collections/MarbleBag.h"

#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"

namespace game {

bool MarbleBag::CheckForLuckymarble() {
    const int32_t luckyLeft = numLuckyMarbles - numLuckyMarblesRemoved;
    const int32_t left = numTotalMarbles - numTotalMarblesRemoved;
    bool isLucky = luckyLeft > 0;
    // The chance is that of the full bag, and isn't adjusted to what is left. The exact number of
    // lucky draws comes from the limits: with 2 lucky of 10, after 8 plain draws 2 < 2 is false,
    // so both remaining draws are lucky without a roll.
    if (isLucky && luckyLeft < left) {
        const float chance = static_cast<float>(numLuckyMarbles) / static_cast<float>(numTotalMarbles);
        isLucky = Util::RandomFloatBetween(0, 1) <= chance;
    }
    if (isLucky) ++numLuckyMarblesRemoved;
    ++numTotalMarblesRemoved;
    return isLucky;
}

JsonValue MarbleBag::GetSaveData() const {
    return JsonValue::MakeMap({{"numLuckyMarbles", numLuckyMarbles},
                               {"numTotalMarbles", numTotalMarbles},
                               {"numTotalMarblesRemoved", numTotalMarblesRemoved},
                               {"numLuckyMarblesRemoved", numLuckyMarblesRemoved}});
}

void MarbleBag::LoadData(const JsonValue& save) {
    if (!save.Has("numLuckyMarbles")) return DBG::Log("Failed to load null MarbleBagData", DBG::ERROR, DBG::Player);
    numLuckyMarbles = save["numLuckyMarbles"].ToInt();
    numTotalMarbles = save["numTotalMarbles"].ToInt(1);
    numTotalMarblesRemoved = save["numTotalMarblesRemoved"].ToInt();
    numLuckyMarblesRemoved = save["numLuckyMarblesRemoved"].ToInt();
}

}  // namespace game
