/*
 * Presents a generator to the player: a collect icon, a banner when nothing can be collected, and
 * info rows for its capacity, rate and bonuses. The numbers are worked out at the time of the
 * call, so the lists must be filled again to stay current. Rows are appended to the caller's list,
 * and some get their sprite through list.back(), which has to follow the matching push_back
 * directly.
 */
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/production/HarvestHelper.h"
#include "world/production/ResourceRows.h"
#include "world/upgrades/UpgradeHelper.h"

// A generator's actions and info rows.
namespace game {

void HarvestHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    // Neither an upgrading generator nor one of level 0 offers the icon.
    if (ec.IsUpgrading() || ec.GetLevel() == 0) return;
    const TagEnum resource = GetHarvestResourceType();
    ActionIconData icon = ActionIconData::Make("action_collect", resource == TagEnum::GOLD   ? "collectcoin"
                                                                 : resource == TagEnum::FOOD ? "collectfood"
                                                                 : resource == TagEnum::OIL  ? "collectoil"
                                                                                             : "collect");
    // The icon can be tapped long after the list was filled, so the action holds a Ref instead of
    // this helper and looks the helper up again. If either is gone, the tap does nothing.
    icon.action = [self = engine::Ref(&ec)] {
        if (auto* helper = self ? self->Get<HarvestHelper>() : nullptr) helper->CollectByIcon();
    };
    list.push_back(std::move(icon));
}

void HarvestHelper::CollectByIcon() {
    if (CanHarvest()) return DoHarvest({});
    // Less than one whole unit waiting means there is nothing to collect. With more than that, the
    // resource limit is given as the reason.
    const char* message = GetHarvestResourceAvailable() < 1 ? "harvest_nothing_collect" : "global_resource_limit";
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message, UIMarkup::GetResourceTextIcon(GetHarvestResourceType())));
}

void HarvestHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const std::string sprite = ResourceRows::SpriteOf(GetHarvestResourceType());
    list.push_back(
        ResourceRows::Capacity("action_sub_storage_capacity", GetHarvestResourceAvailable(), GetMaxResourceAmount()));
    list.back().spriteId = "icon_action_storage_capacity";

    InfoBarData rate;
    rate.subtitle = MiscMessageMgr::GetWithLoc("action_sub_production_rate");
    rate.current = GetMaxResourceRate();
    rate.title =
        NumericFormatter::ToDelimitedString(rate.current) + " " + MiscMessageMgr::GetWithLoc("action_per_hour");
    rate.max = 1;
    rate.spriteId = sprite;
    list.push_back(std::move(rate));

    const Bonuses bonuses = GetBonuses();
    const BoostsInRange& boosts = GetBoostHarvestAmounts();
    // GetMaxResourceRate already includes the tech, law, VIP and artifact percentages, so these
    // rows break the rate down and add nothing to it. They appear in this order, and those at zero
    // or below are left out.
    const std::pair<const char*, int> rows[] = {
        {"tech_bonus", bonuses.tech},         {"law_bonus", bonuses.law},         {"vip_bonus", bonuses.vip},
        {"blessing_bonus", boosts.boost},     {"event_pass_bonus", boosts.funky}, {"wonder_bonus", boosts.wonder},
        {"artifact_bonus", bonuses.artifact},
    };
    for (const auto& [subtitle, percent] : rows) {
        if (percent <= 0) continue;
        list.push_back(ResourceRows::Bonus(subtitle, percent));
        list.back().spriteId = sprite;
    }
}

void HarvestHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    // An entity without an upgrade helper gets no rows here.
    if (!upgrade) return;
    // The stat key selects the upgrade amounts for the next and the highest level, while the
    // current value is passed in because it already includes the owner's bonuses.
    const auto add = [&](const char* subtitle, TagEnum stat, int current, const std::string& unit) {
        list.push_back(ResourceRows::NextLevel(subtitle, current, upgrade->GetMaxLevelAmount(stat),
                                               upgrade->GetNextLevelAmount(stat), unit));
        list.back().spriteId = ResourceRows::SpriteOf(GetHarvestResourceType());
    };
    add("action_sub_storage_capacity", Config().maxResourceKey, GetMaxResourceAmount(), {});
    // The row takes whole numbers, so the fraction of the rate is dropped.
    add("action_sub_production_rate", Config().resourceRate, engine::RoundTowardZero(GetMaxResourceRate()),
        " " + MiscMessageMgr::GetWithLoc("action_per_hour"));
}

}  // namespace game
