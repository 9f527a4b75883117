#pragma once

#include "config/tags/TagEnum.h"

namespace game {

// By which of the player's stats, in percent, buying and upgrading get cheaper for what has a tag.
struct CostReduction {
    TagEnum tag;
    TagEnum stat;
    bool onlyNow = false;  // in the market: not in the price that is shown crossed out
};

// clang-format off
inline constexpr CostReduction COST_REDUCTIONS[] = {
    {TagEnum::defender_tower_archer, TagEnum::TECH_TOWER_UPGRADE_COST},
    {TagEnum::defender_tower_heavy, TagEnum::TECH_BALLISTA_UPGRADE_COST},
    {TagEnum::cannon, TagEnum::TECH_CANNON_UPGRADE_COST},
    {TagEnum::defender_tower_cavalry, TagEnum::TECH_DEFENDER_TOWER_CAVALRY_UPGRADE_COST},
    {TagEnum::defender_tower_soldier, TagEnum::TECH_DEFENDER_TOWER_SOLDIER_UPGRADE_COST},
    {TagEnum::food_mine, TagEnum::TECH_FARM_UPGRADE_COST},
    {TagEnum::food_storage, TagEnum::TECH_MILL_UPGRADE_COST},
    {TagEnum::wall, TagEnum::TECH_WALL_GATE_UPGRADE_COST},
    {TagEnum::caravan, TagEnum::TECH_CARAVAN_UPGRADE_COST},
    {TagEnum::gold_mine, TagEnum::TECH_MARKET_UPGRADE_COST},
    {TagEnum::tower_redoubt, TagEnum::TECH_REDOUBT_UPGRADE_COST},
    {TagEnum::tower_silo, TagEnum::TECH_MISSILE_SILO_UPGRADE_COST_BONUS},
    {TagEnum::trap, TagEnum::TECH_TRAP_UPGRADE_COST, true},
    {TagEnum::museum, TagEnum::TECH_MUSEUM_UPGRADE_COST, true},
};
// clang-format on

}  // namespace game
