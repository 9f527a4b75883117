/*
 * Holds the parts of gathering that don't depend on a particular cycle: rows for the info window,
 * the bonus from nearby buildings, the number above an entity and the roll for a trade good. The
 * functions are static and keep nothing between calls. They work on the entity, amounts and lists
 * they are given, and the building bonus also reads the home player's totals.
 */
#include "world/production/GatherRewards.h"

#include "app/Main.h"
#include "battle/combat/UtilTargets.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/production/ResourceRows.h"

namespace game {

// One matching building in range is enough, and several don't add up: with a bonus of 10 and three
// such buildings around, the result is still 10. A source that is neither a tree nor a mine gets
// 0.
int GatherRewards::GetEconomicProsperityBonus(const EntityController& source) {
    const bool isTree = source.IsFruitTree(), isMine = source.IsGoldMine() || source.HasTag(TagEnum::mine);
    if ((!isTree && !isMine) || !Main::pm()) return 0;
    const int bonus =
        Main::pm()->GetTotalStat(isTree ? TagEnum::TECH_FRUIT_TREE_MILL_BONUS : TagEnum::TECH_GOLD_MINE_MARKET_BONUS);
    // Without the technology the search through the buildings can be spared.
    if (bonus <= 0) return 0;
    // The range is that of the building, not of the tree or mine.
    for (const auto& store : TagQuery::All(isTree ? TagEnum::food_store : TagEnum::gold_mine))
        if (store && Util::AttackerRangeCheck(source, *store, store->GetRange())) return bonus;
    return 0;
}

// Resources other than these three give an empty name, not a null pointer.
const char* GatherRewards::SpriteOf(TagEnum resource) {
    return resource == TagEnum::GOLD   ? "icon_action_reward_coin"
           : resource == TagEnum::FOOD ? "icon_action_reward_food"
           : resource == TagEnum::GEMS ? "icon_action_reward_gems"
                                       : "";
}

InfoBarData GatherRewards::Row(const char* subtitle, std::string title, std::string sprite) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = std::move(title);
    row.spriteId = std::move(sprite);
    return row;
}

void GatherRewards::AddBonusRow(std::vector<InfoBarData>& list, const char* subtitle, int amount, int percent,
                                const char* sprite) {
    if (percent <= 0) return;
    // PercentOf drops the fraction: 25 percent of 150 is 37.5 and shows as +37.
    const std::string gain = "+" + NumericFormatter::ToDelimitedString(PercentOf(amount, percent));
    list.push_back(Row(subtitle, Extensions::Colorized(gain, UIMarkup::bonusColor), sprite));
}

void GatherRewards::AddTradeGoodRow(std::vector<InfoBarData>& list, const EntityController& entity, TagEnum source) {
    const TagEnum good = Collectible::GetTradeGoodKey(entity);
    const int marbles = Collectible::GetTotalMarbles(source);
    // Besides leaving out an empty row, this keeps the division below from dividing by zero.
    if (good == TagEnum::NULL_TAG || marbles < 1) return;
    const float chance = static_cast<float>(Collectible::GetLuckyMarbles(source)) / static_cast<float>(marbles);
    // The chance is cut, not rounded up: 1 lucky marble of 8 is 0.125, which becomes 12 percent.
    list.push_back(Row("battle_available_trade_goods",
                       NumericFormatter::ToPercentString(engine::RoundTowardZero(chance * 100)),
                       ResourceRows::SpriteOf(good)));
}

void GatherRewards::ShowAmount(EntityController& entity, TagEnum resource, int amount, bool hasBonus) {
    const std::string number = NumericFormatter::ToDelimitedString(amount);
    entity.AddBubbleText((hasBonus ? Extensions::Colorized(number, UIMarkup::bonusColor) : number) +
                         UIMarkup::GetResourceTextIcon(resource));
}

void GatherRewards::RollTradeGood(EntityController& entity, bool ignoreCap, const EarnRecord& record) {
    const auto [good, count] = Collectible::CollectibleRoll(entity, ignoreCap);
    // When the roll finds nothing there is no event to report.
    if (count < 1 || !entity.pm) return;
    // The action and its categories come from the gathering, but currency and amounts describe the
    // trade good. Free and base amount are equal, as no bonus is counted in.
    EarnRecord found = Analytics::EarnOf(entity, {.action = record.action,
                                                  .category = record.category,
                                                  .classification = record.classification,
                                                  .currency = good,
                                                  .free_amount = count,
                                                  .base_amount = count,
                                                  .cap = entity.pm->GetTotalMaxStat(TagEnum::COLLECTIBLE)});
    // Set after EarnOf, so that the level from the gathering holds whatever EarnOf filled in.
    found.objectLevel = record.objectLevel;
    Analytics::EarnEvent(found);
}

}  // namespace game
