/*
 * Turns the configured yield and times of a gatherable into the figures that hold for its owner.
 * Percentages from technologies, artifacts, blessings and wonders are added up first and applied
 * once, so they do not compound. GetTechAmount(), GetArtifactAmount() and GetBoostAmount() work on
 * a base passed in, which lets a caller split one yield into its shares, whereas GetRewardAmount()
 * takes a base of its own.
 */
#include <algorithm>

#include "liveops/quests/QuestMgr.h"
#include "world/boosts/BoostsInRange.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/production/GatherRewards.h"
#include "world/production/GatherableHelper.h"

// The yield and the duration of a gathering.
namespace game {

int GatherableHelper::GetTechPercent() const {
    // For a mine with 5 general, 10 gold mine and 15 gathering percent this is 30; a fruit tree
    // bonus adds nothing there.
    return OwnerTotal(TagEnum::HUNTING_AND_GATHERING_BONUS) + StatOf(IsFruit(), TagEnum::TECH_FRUIT_TREE_BONUS) +
           StatOf(IsMine(), TagEnum::TECH_GOLD_MINE_BONUS) +
           StatOf(IsFruit() || IsMine(), TagEnum::TECH_GATHERING_RESOURCE_BONUS);
}

int GatherableHelper::GetArtifactPercent() const {
    return StatOf(IsFruit(), TagEnum::artifactMod_IncreasedResources_FoodTree) +
           StatOf(IsMine(), TagEnum::artifactMod_IncreasedResources_GoldMine);
}

int GatherableHelper::GetBlessingPercent() const {
    return StatOf(ec.UsesBlessingBonus(), TagEnum::boost_hunting_gathering);
}

int GatherableHelper::GetWonderPercent(TagEnum boost) const {
    return ec.UsesWonderBonus() ? BoostsInRange::GetAmount(ec, boost) : 0;
}

float GatherableHelper::GetGatherTime() const {
    const int percent = 100 - GetBlessingPercent() - GetWonderPercent(TagEnum::boost_gather_collect_time) -
                        StatOf(IsFruit() || IsMine(), TagEnum::TECH_GATHERING_TIME_BONUS);
    // With 35 percent of reductions, 200 seconds become 130. The floor of one second also catches
    // reductions of 100 percent or more.
    return std::max(1.0f, static_cast<float>(percent) * static_cast<float>(Config().gatherTime) / 100);
}

double GatherableHelper::GetRegenTime() const {
    const int percent = 100 - GetWonderPercent(TagEnum::boost_gather_regen_time);
    // The cast comes before the division, since 75 / 100 in whole numbers would be 0. At 75
    // percent, 400 seconds become 300, while 12 would become 9 and are raised to 10.
    return std::max(10.0f, static_cast<float>(percent) / 100 * static_cast<float>(Config().regenTime));
}

int GatherableHelper::GetBaseAmount() const {
    return Util::AddRewardVariance(Config().amount);
}

int GatherableHelper::GetTechAmount(int baseAmount) const {
    return GatherRewards::PercentOf(baseAmount, GetTechPercent() + GatherRewards::GetEconomicProsperityBonus(ec));
}

int GatherableHelper::GetArtifactAmount(int baseAmount) const {
    return GatherRewards::PercentOf(baseAmount, GetArtifactPercent());
}

int GatherableHelper::GetBoostAmount(int baseAmount) const {
    const int blessing = GetBlessingPercent();
    // Calling this has a side effect: the blessing's part, without the wonder's, is added to a
    // lifetime statistic. Call it once per harvest, not to show a number.
    if (blessing > 0)
        QuestMgr::AddLifetimeStat(TagEnum::hunter_gather_boost_collected,
                                  GatherRewards::PercentOf(baseAmount, blessing));
    return GatherRewards::PercentOf(baseAmount, blessing + GetWonderPercent(TagEnum::boost_gather_amount));
}

int GatherableHelper::GetRewardAmount() const {
    return GatherRewards::PercentOf(GetBaseAmount(), 100 + GetTechPercent() + GetArtifactPercent() +
                                                         GetBlessingPercent() +
                                                         GetWonderPercent(TagEnum::boost_gather_amount));
}

bool GatherableHelper::HasBonus() const {
    return GetTechPercent() + GetArtifactPercent() + GetBlessingPercent() > 0;
}

}  // namespace game
