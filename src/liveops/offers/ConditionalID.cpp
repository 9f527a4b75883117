/*
 * Turns a trigger into its text by using its number as the index into a table.
 */
#include "liveops/offers/ConditionalID.h"

#include <iterator>

namespace game {

std::string_view ToText(ConditionalID condition) {
    // The order must match the enum's, entry for entry: a trigger inserted in the middle there
    // needs its name at the same place here.
    static constexpr std::string_view NAMES[] = {"SalePurchased",
                                                 "PackagePurchased",
                                                 "SaleExpired",
                                                 "PackageExpired",
                                                 "BadBattle",
                                                 "BadBattleWar",
                                                 "Login",
                                                 "LastLogin",
                                                 "EventTier",
                                                 "ArtifactQuality",
                                                 "ArtifactModifierLevel",
                                                 "BuildingWall",
                                                 "MinCrownThreshold",
                                                 "BuildingUpgradeLength",
                                                 "ResearchUpgradeLength",
                                                 "QuestEventGoal",
                                                 "BuyCrowns",
                                                 "None"};
    // Stops the build when a name is missing or left over; two swapped names would still pass.
    static_assert(std::size(NAMES) == static_cast<size_t>(ConditionalID::None) + 1);
    // The index isn't checked, so a number from outside has to be tested against 0 to None before
    // it is cast to the enum.
    return NAMES[static_cast<size_t>(condition)];
}

}  // namespace game
