#pragma once

#include <cstdint>

namespace game {

// The events that a running attack reports, as "eventType". If the battle is cut off, the server makes its record from
// them.
enum class AttackEvent : int32_t {
    GoldStolen,
    FoodStolen,
    OilStolen,
    TroopUsed,
    TacticUsed,
    Damage,
    Star,
    TroopDestroyed,
    Refund,
    TradeGoodsStolen,
    BonusNationalTradeGood,
    TroopTacticUsed,
    ReplayCommand,
};

}  // namespace game
