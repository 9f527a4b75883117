#pragma once

#include <cstdint>

namespace game {

// The events that a running attack reports, as "eventType". The server makes the record of a battle that is cut off
// from them.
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
