#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/rules/UtilUnlocks.h"

// How many of a kind stand in the city, and how many may.
namespace game {

namespace {

// A purchase made a moment ago counts, too: it joins the simulation with the next step.
int CountOf(TagEnum kind) {
    return Main::GetNumInSimulationAndQueue(kind);
}

struct OfferedHouse {
    TagEnum house, purchasedStat;
    int lastAge;       // the offer's house comes on top of the others up to this age
    int unlockedFrom;  // from this age on, ages unlock it as well
};
constexpr OfferedHouse OFFERED_HOUSES[] = {
    {TagEnum::starter_house, TagEnum::STAT_STARTER_PACK_PURCHASED, 8, 7},
    {TagEnum::starter_house2, TagEnum::STAT_ATOMIC_HOUSE_PURCHASED, 10, 9},
    {TagEnum::starter_house_digital, TagEnum::STAT_DIGITAL_HOUSE_PURCHASED, 13, 14},
};

}  // namespace

int MarketSlotController::GetNumberOnWorld(TagEnum kind) {
    return CountOf(kind) + Util::GetNumStandIns(kind) - Util::GetNumCountedApart(kind);
}

int MarketSlotController::MaxOf(TagEnum kind) {
    const PlayerModel* player = Main::pm();
    if (!player) return 0;
    if (kind == TagEnum::town_hall) return 1;
    if (kind == TagEnum::GoldMine2)
        return player->GetTotalStat(TagEnum::TECH_PURCHASE_GOLDMINE) + std::min(CountOf(TagEnum::GoldMine), 2);
    int max = player->GetTotalMaxStat(kind);
    if (kind == TagEnum::house)
        for (const OfferedHouse& offer : OFFERED_HOUSES)
            if (player->GetTotalStat(offer.purchasedStat) >= 1 && player->GetAge() <= offer.lastAge) ++max;
    return max;
}

MarketSlotController::Stock MarketSlotController::CountStock() const {
    Stock stock;
    stock.number = GetNumberOnWorld(m_type);
    stock.max = MaxOf(m_type);
    if (m_type == TagEnum::house && Main::pm())
        for (const OfferedHouse& offer : OFFERED_HOUSES)
            if (Main::pm()->GetAge() >= offer.unlockedFrom) stock.modifier += CountOf(offer.house);
    return stock;
}

int MarketSlotController::GetNumAvailableToBuild(TagEnum kind, std::string_view category) {
    const int number = GetNumberOnWorld(kind);
    const int max = Main::pm() ? Main::pm()->GetTotalMaxStat(kind) : 0;
    const bool isWonder = category == "wonders";
    if (isWonder && (number > 0 || HasWonderBeenBuiltForAge(Util::GetAgeRequirement(kind, 0, true)))) return 0;
    return max - number;
}

TagEnum MarketSlotController::WonderStatOfAge(int age) {
    return Tag::FindByParts({"AGE_", std::to_string(age), "_WONDER_BUILT"});
}

bool MarketSlotController::HasWonderBeenBuiltForAge(int age) {
    const TagEnum stat = WonderStatOfAge(age);
    return stat != TagEnum::NULL_TAG && Main::pm() && Main::pm()->GetTotalStat(stat) > 0;
}

}  // namespace game
