/*
 * Builds the title, caption and icon of info rows about a boost. A standing boost passes in its
 * own amounts, uses and time, while OfKind works these out from the config for a kind that isn't
 * built yet and applies the home player's bonuses on request. Both go through the same row
 * builders, so their rows look alike.
 */
#include "world/boosts/BoostRows.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/BoostEffectConfig.h"
#include "world/boosts/BoostHelper.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/UtilBoosts.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

std::string DescribeBoostAmount(const BoostHelperConfig& boost, const BoostEffectConfig& effect, int32_t amount) {
    const std::string number = std::to_string(amount) + (effect.isPercent ? NumericFormatter::PercentSign() : "");
    switch (effect.type) {
        case TagEnum::boost_forest_defenders:
            // For a home player with tank defenders the reduction is taken off and the percent
            // sign left out: 10 with a reduction of 4 reads "+6".
            if (!Main::pm() || !Util::HasTankDefenders(*Main::pm())) return "+" + number;
            return "+" + std::to_string(amount - GlobalVars::GetDefenderBlessingTankReduction());
        case TagEnum::boost_attack_healing:
            // Whole-number division: 10 over 4 seconds reads "2". OfEffect has already rejected a
            // period below 1, so the divisor isn't zero.
            return std::to_string(amount / boost.rateInSecs);
        case TagEnum::boost_town_center_instant_upgrade:
            // Looks at the configured amount, not the passed one, and leaves the title empty for
            // values other than 1.
            return effect.amount == 1 ? MiscMessageMgr::GetWithLoc("info_time_instant") : "";
        case TagEnum::boost_troop_spell_capacity:
            return "+" + std::to_string(amount);
        case TagEnum::event_boost_turkey_spawn_rate:
            return MiscMessageMgr::GetWithLoc(effect.effectDesc, effect.min, effect.max);
        case TagEnum::event_boost_wolf_spawn_rate:
            // Scaled down by 60: 120 and 300 are shown as 2 and 5.
            return MiscMessageMgr::GetWithLoc(effect.effectDesc, effect.min / 60, effect.max / 60);
        case TagEnum::event_boost_turkey_max:
        case TagEnum::event_boost_wolf_max:
            return number;
        case TagEnum::boost_upgrade_cost_reduction_no_level_1:
        case TagEnum::TECH_UPGRADE_COST_REDUCTION:
        case TagEnum::TECH_AGE_COST_REDUCTION:
            return "-" + number;
        default:
            return "+" + number;
    }
}

}  // namespace

std::optional<InfoBarData> BoostRows::OfEffect(const BoostHelperConfig& boost, const BoostEffectConfig& effect,
                                               int32_t amount) {
    if (!effect.shouldShow || (effect.type == TagEnum::boost_attack_healing && boost.rateInSecs < 1)) return {};
    return InfoBarData{.title = DescribeBoostAmount(boost, effect, amount),
                       .subtitle = MiscMessageMgr::GetWithLoc(effect.effectTitle),
                       .max = 1,
                       .spriteId = effect.effectSpriteID};
}

std::vector<InfoBarData> BoostRows::OfKind(TagEnum kind, int32_t level, bool withBonuses, int32_t (*check)(int32_t)) {
    std::vector<InfoBarData> rows;
    const BoostHelperConfig* boost = BoostHelperConfig::Get(kind);
    if (!boost) return rows;
    // A null pm turns the bonuses off from here on. The age still counts, as GetAmountOfAge gets
    // the home player in that case.
    const PlayerModel* pm =
        withBonuses && !Util::KindHasTag(kind, TagEnum::ignore_blessing_library_tech) ? Main::pm() : nullptr;
    for (const BoostEffectConfig& effect : boost->GetEffects(level)) {
        const int32_t amount = pm ? Util::GetBlessedAmount(*pm, effect) : effect.GetAmountOfAge(Main::pm());
        if (auto row = OfEffect(*boost, effect, check ? check(amount) : amount)) rows.push_back(*row);
    }

    // Event blessings and rows without bonuses get neither the use multiplier nor the longer
    // duration.
    const bool isOfEvent = Util::IsEventBlessing(kind), lastsLonger = pm && !isOfEvent;
    const auto multiplier = engine::SaturatingCast<int32_t>(lastsLonger ? BoostHelper::GetUsesMultiplier() : 1);
    // OfUses with 1 of 1 supplies the caption, the icon and a full bar; its title is then replaced
    // by the plain number. 3 uses with a multiplier of 2 read "6".
    for (const auto& [captionId, uses] : {std::pair("action_sub_defense_uses", boost->GetMaxDefenseUses(level)),
                                          std::pair("action_sub_attack_uses", boost->GetMaxAttackUses(level))})
        if (uses > 0) rows.emplace_back(OfUses(captionId, 1, 1)).title = std::to_string(uses * multiplier);

    // A missing duration of -1 counts as 0. 1440 minutes with a bonus of 25 become 1800, while an
    // event blessing gets the default minutes on top, unscaled.
    double minutes = std::max(0.0, boost->GetDuration(level));
    if (lastsLonger) minutes = minutes * (100 + Util::GetBoostBlessingDuration(*pm)) / 100;
    if (isOfEvent) minutes += static_cast<double>(boost->defaultDuration);
    if (minutes > 0) rows.push_back(OfDuration("action_sub_duration", UIMarkup::GetTimeString(minutes * 60)));
    return rows;
}

InfoBarData BoostRows::OfUses(std::string_view captionId, int32_t used, int32_t limit) {
    return {.title = std::to_string(used) + " / " + std::to_string(limit),
            .subtitle = MiscMessageMgr::GetWithLoc(captionId),
            .max = static_cast<float>(limit),
            .current = static_cast<float>(used),
            .spriteId = "icon_action_defense_uses"};
}

// The current value equals the maximum, so the bar is full and only the title tells the time.
InfoBarData BoostRows::OfDuration(std::string_view captionId, std::string time) {
    return {.title = std::move(time),
            .subtitle = MiscMessageMgr::GetWithLoc(captionId),
            .max = 1,
            .current = 1,
            .spriteId = "icon_action_duration"};
}

}  // namespace game
