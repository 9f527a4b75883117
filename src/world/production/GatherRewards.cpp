#include "world/production/GatherRewards.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/production/ResourceRows.h"

namespace game {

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
    const std::string gain = "+" + NumericFormatter::ToDelimitedString(PercentOf(amount, percent));
    list.push_back(Row(subtitle, Extensions::Colorized(gain, UIMarkup::bonusColor), sprite));
}

void GatherRewards::AddTradeGoodRow(std::vector<InfoBarData>& list, const EntityController& entity, TagEnum source) {
    const TagEnum good = Collectible::GetTradeGoodKey(entity);
    const int marbles = Collectible::GetTotalMarbles(source);
    if (good == TagEnum::NULL_TAG || marbles < 1) return;
    const float chance = static_cast<float>(Collectible::GetLuckyMarbles(source)) / static_cast<float>(marbles);
    list.push_back(Row("battle_available_trade_goods",
                       NumericFormatter::ToPercentString(engine::RoundTowardZero(chance * 100)),
                       ResourceRows::SpriteOf(good)));
}

void GatherRewards::RollTradeGood(EntityController& entity, bool ignoreCap, const EarnRecord& record) {
    const auto [good, count] = Collectible::CollectibleRoll(entity, ignoreCap);
    if (count < 1 || !entity.pm) return;
    EarnRecord found = Analytics::EarnOf(entity, {.action = record.action,
                                                  .category = record.category,
                                                  .classification = record.classification,
                                                  .currency = good,
                                                  .free_amount = count,
                                                  .base_amount = count,
                                                  .cap = entity.pm->GetTotalMaxStat(TagEnum::COLLECTIBLE)});
    found.objectLevel = record.objectLevel;
    Analytics::EarnEvent(found);
}

}  // namespace game
