/*
 * Checks that settings are found by name, and that loot shrinks with a lead in age but never below
 * a twentieth.
 */
#include "features/GlobalSettings.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "features/attacks/BattleRules.h"

namespace gameserver {
namespace {

TEST(GlobalSettingsTest, ANameThatIsMissingIsAnErrorAndNot0) {
    EXPECT_EQ(GlobalSettings::Number("NUM_AGES"), 16);
    EXPECT_EQ(GlobalSettings::Text("VideoRewardSpeedUpItem"), "archive_speedup_video!1");
    EXPECT_THROW(GlobalSettings::Number("NUM_EONS"), std::runtime_error);
}

TEST(GlobalSettingsTest, BeyondTheTableAnAttackersLeadLeavesAsMuchLootAsInTheGame) {
    const BattleRules& rules = BattleRules::Get();
    const auto loot = [&](int64_t lead) {
        // Dividing by the loot at equal ages leaves only the effect of the lead. As whole numbers
        // the quotient would be 0.
        return static_cast<double>(rules.LootOf("GOLD", 10'000, 3, 3 + lead)) /
               static_cast<double>(rules.LootOf("GOLD", 10'000, 3, 3));
    };
    EXPECT_NEAR(loot(4), 0.1, 0.001);
    EXPECT_NEAR(loot(5), 0.05, 0.001);
    // 3 and 13 make 16, the number of ages above, so this is the greatest lead from age 3.
    EXPECT_NEAR(loot(13), 0.05, 0.001);
}

}  // namespace
}  // namespace gameserver
