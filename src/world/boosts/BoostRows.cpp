//INC

namespace game {
namespace {

std::string DescribeBoostAmount(const BoostHelperConfig& boost, const BoostEffectConfig& effect, int32_t amount) {
    const std::string number = std::to_string(amount) + (effect.isPercent ? "%" : "");
    switch (effect.type) {
        case TagEnum::boost_forest_defenders:
            if (!Main::pm() || !Util::HasTankDefenders(*Main::pm())) return "+" + number;
            return "+" + std::to_string(amount - GlobalVars::GetDefenderBlessingTankReduction());
        case TagEnum::boost_attack_healing: return std::to_string(amount / boost.rateInSecs);
        case TagEnum::boost_town_center_instant_upgrade:
            return effect.amount == 1 ? MiscMessageMgr::GetWithLoc("info_time_instant") : "";
        case TagEnum::boost_troop_spell_capacity: return "+" + std::to_string(amount);
        case TagEnum::event_boost_turkey_spawn_rate:
            return MiscMessageMgr::GetWithLoc(effect.effectDesc, effect.min, effect.max);
        case TagEnum::event_boost_wolf_spawn_rate:
            return MiscMessageMgr::GetWithLoc(effect.effectDesc, effect.min / 60, effect.max / 60);
        case TagEnum::event_boost_turkey_max:
        case TagEnum::event_boost_wolf_max: return number;
        case TagEnum::boost_upgrade_cost_reduction_no_level_1:
        case TagEnum::TECH_UPGRADE_COST_REDUCTION:
        case TagEnum::TECH_AGE_COST_REDUCTION: return "-" + number;
        default: return "+" + number;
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

InfoBarData BoostRows::OfUses(std::string_view captionId, int32_t used, int32_t limit) {
    return {.title = std::to_string(used) + " / " + std::to_string(limit),
            .subtitle = MiscMessageMgr::GetWithLoc(captionId),
            .max = static_cast<float>(limit),
            .current = static_cast<float>(used),
            .spriteId = "icon_action_defense_uses"};
}

InfoBarData BoostRows::OfDuration(std::string_view captionId, std::string time) {
    return {.title = std::move(time),
            .subtitle = MiscMessageMgr::GetWithLoc(captionId),
            .max = 1,
            .current = 1,
            .spriteId = "icon_action_duration"};
}

}  // namespace game
