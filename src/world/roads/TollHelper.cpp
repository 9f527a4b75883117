/*
 * Makes each road a front for the toll of the whole network. The amounts come from TollMgr, so a
 * harvest through one road empties the toll of all, and the time of the last one is shared by all
 * roads. Starting an upgrade settles the toll first. The info rows show the present totals with
 * the bonuses behind them, and what the next level would add.
 */
#include "world/roads/TollHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/rules/UtilLootBonuses.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/roads/RoadMgr.h"
#include "world/roads/TollCollectorHelper.h"
#include "world/roads/TollMgr.h"
#include "world/upgrades/ExpandSelectionHelper.h"

namespace game {
namespace {

InfoBarData TollRow(const char* subtitle, std::string title, int current = 0, int max = 0) {
    return {.title = std::move(title),
            .subtitle = MiscMessageMgr::GetWithLoc(subtitle),
            .max = static_cast<float>(max),
            .current = static_cast<float>(current),
            .spriteId = "icon_action_gold"};
}

std::string TollPerHour(const std::string& amount) {
    return amount + " " + MiscMessageMgr::GetWithLoc("action_per_hour");
}

}  // namespace

// A valid time is left alone, because a reset would throw away what has accrued since. Roads that
// stand without a valid time are logged, then get one in the same way.
void TollHelper::SetCreationTime() {
    if (!ec.pm || ec.pm->ValidTollCollectTime()) return;
    if (const int roads = TagQuery::All(TagEnum::road).Count(); roads >= 1)
        DBG::Log("ValidTollCollectTime() false despite {0} roads, forced it!", roads);
    ec.pm->ResetTollCollectTime();
}

bool TollHelper::CanHarvest() const {
    return TollMgr::CanHarvest();
}

void TollHelper::DoHarvest(HarvestOptions) {
    TollMgr::TakeIntoStorage(true);
    // CanHarvest is false when less than 1 gold is left, but also when the owner can hold no more.
    // The collector goes in both cases.
    if (const auto collector = TagQuery::First(TagEnum::toll_collector); collector && !CanHarvest())
        TollCollectorHelper::Dismiss(*collector);
    m_harvestTime = Main::getTime();
    Main::SavePlayerState();
}

void TollHelper::OnStartUpgrade() {
    // Has to happen before RoadMgr reports the upgrade: from then on the available amount is 0 and
    // nothing would be taken. This harvest doesn't count for the resource event.
    TollMgr::TakeIntoStorage(false);
    Main::SavePlayerModel();
}

void TollHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.GetLevel() < 1 || RoadMgr::IsRoadNetworkUpgrading() || ExpandSelectionHelper::OfRun(ec)) return;
    ActionIconData icon = ActionIconData::Make("action_collect", "collectcoin");
    icon.action = [self = engine::Ref(&ec)] {
        if (auto* toll = self ? self->Get<TollHelper>() : nullptr) toll->CollectByIcon();
    };
    list.push_back(std::move(icon));
}

// Explains a refusal by its cause: nothing accrued, or no room for gold. A tap that comes too soon
// after a harvest is ignored without a message: after one at second 100 through any road, the
// icons work again from second 103.
void TollHelper::CollectByIcon() {
    if (!CanHarvest()) {
        const char* why = TollMgr::GetResourceAvailable() < 1 ? "harvest_nothing_collect" : "global_resource_limit";
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc(why, UIMarkup::GetResourceTextIcon(TagEnum::GOLD)));
    } else if (Main::getTime() - m_harvestTime >= HARVEST_DELAY) {
        DoHarvest({.single = true});
    }
}

void TollHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const int rate = TollMgr::GetAllTollRate(), earned = TollMgr::GetResourceAvailable();
    const int cap = TollMgr::GetAllMaxTollGold();
    // The maximum is at least 1 even when the rate is 0, and otherwise equals the rate.
    list.push_back(TollRow("action_sub_toll_rate", TollPerHour(NumericFormatter::ToDelimitedString(rate)), rate,
                           std::max(1, rate)));
    list.push_back(TollRow(
        "action_sub_earned",
        NumericFormatter::ToDelimitedString(earned) + " / " + NumericFormatter::ToDelimitedString(cap), earned, cap));
    list.push_back(TollRow("road_info_network",
                           "+" + NumericFormatter::ToPercentString(OwnerTotal(TagEnum::TOWN_HALL_TOLL_BONUS))));
    FillBonusRows(list);
}

void TollHelper::FillBonusRows(std::vector<InfoBarData>& list) const {
    const TollMgr::Boosts boosts = TollMgr::GetBoosts();
    const auto townHall = TagQuery::First(TagEnum::town_hall);
    // Wonders are taken out of the TOLL_BONUS total below, so that they don't show up twice: a
    // total of 50 with 20 from wonders gives a tech row of 30.
    const int wonders = boosts.wonders + (townHall ? townHall->GetWonderRoadBonus(true) : 0);
    const struct {
        const char *subtitle, *sprite;
        int percent, max;
    } bonuses[] = {
        {"wonder_bonus", "icon_action_time_bonus", wonders, 0},
        {"tech_bonus", "icon_action_gold", OwnerTotal(TagEnum::TOLL_BONUS) - wonders, 1},
        {"blessing_bonus", "icon_action_gold", boosts.blessings, 0},
        {"event_pass_bonus", "icon_action_gold", boosts.eventPass, 0},
        {"alliance_bonus", "icon_action_gold", OwnerTotal(TagEnum::alliance_perk_road_bonus), 1},
    };
    for (const auto& [subtitle, sprite, percent, max] : bonuses) {
        // Bonuses of zero or less get no row.
        if (percent < 1) continue;
        const std::string title =
            Extensions::Colorized("+" + NumericFormatter::ToPercentString(percent), UIMarkup::bonusColor);
        list.emplace_back(TollRow(subtitle, title, 0, max)).spriteId = sprite;
    }
    if (!ec.pm) return;
    int health = ec.pm->GetTotalMaxStat(TagEnum::ROAD_HEALTH_BONUS) +
                 ec.pm->GetTotalMaxStat(TagEnum::TECH_ROAD_HEALTH_BONUS_FLAT);
    // The percentage applies to the sum of both flat bonuses, and the division drops the fraction:
    // 250 with 15 percent gives 250 + 37 = 287. A negative percentage counts as 0.
    health += health * std::max(0, OwnerTotal(TagEnum::TECH_ROAD_HEALTH_BONUS)) / 100;
    if (health >= 1)
        list.emplace_back(TollRow("tc_health_bonus", "+" + std::to_string(health))).spriteId = "statHealth";
}

void TollHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const int rate = TollMgr::GetAllTollRate(), moreRate = GetAllNextLevelAmount(TagEnum::GOLD_RATE);
    const std::string rateText = NumericFormatter::ToDelimitedString(rate);
    // The unit is written once: after the increase if there is one, else after the present rate.
    list.push_back(TollRow("action_sub_toll_rate", moreRate >= 1 ? rateText : TollPerHour(rateText), rate,
                           GetAllMaxLevelAmount(TagEnum::GOLD_RATE)));
    if (moreRate >= 1) list.back().changedAmount = TollPerHour(NumericFormatter::ToDelimitedString(moreRate));

    const int cap = TollMgr::GetAllMaxTollGold(), moreCap = GetAllNextLevelAmount(TagEnum::TOLL_GOLD);
    list.push_back(TollRow("action_sub_capacity", NumericFormatter::ToDelimitedString(cap), cap,
                           GetAllMaxLevelAmount(TagEnum::TOLL_GOLD)));
    if (moreCap > 0) list.back().changedAmount = NumericFormatter::ToDelimitedString(moreCap);
}

// Asks each road for its own maximum, whereas the totals in TollMgr multiply the value of one road
// by the number of roads.
int TollHelper::GetAllMaxLevelAmount(TagEnum key) {
    int sum = 0;
    for (const auto& road : TagQuery::All(TagEnum::road)) sum += road->GetMaxLevelAmount(key);
    return sum;
}

// Boosts in the city don't count here, only the player's stats.
int TollHelper::GetAllNextLevelAmount(TagEnum key) const {
    const float factor = static_cast<float>((ec.pm ? Util::GetTollBonus(*ec.pm) : 0) + 100) / 100;
    // Rounded for one road before it is multiplied: a bonus of 25 percent on 10 gives 12.5, cut to
    // 12, so 8 roads add 96 and not 100.
    return engine::RoundTowardZero(factor * static_cast<float>(ec.GetNextLevelAmount(key))) *
           TagQuery::All(TagEnum::road).Count();
}

REGISTER_HELPER(TollHelper, TollHelperConfig);

}  // namespace game
