#pragma once

#include <cstdint>
#include <string_view>

namespace game {

// The triggers of a conditional sale. The server sends the numbers.
enum class ConditionalID : int32_t {
    SalePurchased,
    PackagePurchased,
    SaleExpired,
    PackageExpired,
    BadBattle,
    BadBattleWar,
    Login,
    LastLogin,
    EventTier,
    ArtifactQuality,
    ArtifactModifierLevel,
    BuildingWall,
    MinCrownThreshold,
    BuildingUpgradeLength,
    ResearchUpgradeLength,
    QuestEventGoal,
    BuyCrowns,
    None
};

std::string_view ToText(ConditionalID condition);

}  // namespace game
