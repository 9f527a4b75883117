/*
 * Builds the rows that describe a tower, one list for its present state and one for its next
 * level. Both lists stay empty when the owner lacks the required tech. A silo shows damage and
 * interval as separate rows, while other towers show damage per second and get no rows when that
 * figure, or its gain in the next-level list, is below 1. Range and damage type close both lists.
 */
#include "battle/defences/CannonHelper.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextFormat.h"
#include "core/text/TextNumbers.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"

// A tower's rows in the info and upgrade windows.
namespace game {

// Only boost buildings and power plants colour the text. Research raises the number but leaves its
// colour alone.
std::string CannonHelper::Boosted(const std::string& text) const {
    return GetBoostBonus() > 0 ? Defence::Colored(UIMarkup::bonusColor, text) : text;
}

InfoBarData CannonHelper::MissileDamageRow() const {
    const float damage = GetDamage();
    return Defence::Row("action_sub_damage", Boosted(Defence::Grouped(damage)), "icon_action_dps", damage, damage);
}

InfoBarData CannonHelper::MissileIntervalRow() const {
    const float period = GetFireRateWithBonus();
    return Defence::Row("action_sub_attack_speed",
                        Boosted(NumberToText(period) + MiscMessageMgr::GetWithLoc("time_second")),
                        "icon_action_duration", period, period);
}

InfoBarData CannonHelper::RangeRow() const {
    return Defence::Row("cannon_info_range", NumberToText(GetRange()), "icon_action_radius", GetRange(), 0);
}

InfoBarData CannonHelper::DamageTypeRow() const {
    const char* type =
        Stat(TagEnum::SPLASH_RADIUS) < 1 ? "cannon_info_damage_type_single" : "cannon_info_damage_type_area";
    return Defence::Row("cannon_info_damage_type", MiscMessageMgr::GetWithLoc(type), "icon_action_favorite_target", 0,
                        0);
}

void CannonHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (!HasMetRequirements()) return;
    // The town hall's gun has the colour of its range circle. A boost's colour comes later in the text, and wins.
    const auto add = [&](InfoBarData row) {
        if (ec.HasTag(TagEnum::town_hall)) row.title.insert(0, UIMarkup::yellowColor);
        list.push_back(std::move(row));
    };
    if (ec.entityId == TagEnum::tower_silo) {
        add(MissileDamageRow());
        add(MissileIntervalRow());
    } else {
        const float period = GetFireRateWithBonus();
        // Cut to a whole number: 25 damage every 2 seconds shows as 12. A period of 0 gives 0 and
        // avoids the division.
        const int dps = period > 0 ? engine::RoundTowardZero(GetDamage() / period) : 0;
        if (dps < 1) return;
        add(Defence::Row("action_sub_dps", Boosted(Defence::Grouped(dps)), "icon_action_dps", dps, dps));
    }
    add(RangeRow());
    add(DamageTypeRow());
}

void CannonHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (!HasMetRequirements()) return;
    const int next = ec.GetNextLevelAmount(TagEnum::DAMAGE);
    const auto highest = static_cast<float>(ec.GetMaxLevelAmount(TagEnum::DAMAGE));
    if (ec.entityId == TagEnum::tower_silo) {
        // The row is finished before the next push_back, which may move the list's storage and
        // leave this reference dangling.
        InfoBarData& row = list.emplace_back(MissileDamageRow());
        row.max = highest;
        row.changedAmount = Defence::Grouped(next);
        list.push_back(MissileIntervalRow());
    } else {
        const float period = GetFireRateWithBonus(), damage = GetDamage();
        const auto perSecond = [period](float amount) {
            return period > 0 ? engine::RoundTowardZero(amount / period) : 0;
        };
        // The gain is the difference of two rounded figures, so that it fits the numbers shown.
        // With a period of 2, damage 25 and an increase of 4, 12 becomes 14 and the gain is 2.
        const int dps = perSecond(damage), gain = perSecond(damage + static_cast<float>(next)) - dps;
        if (gain < 1) return;
        list.push_back(
            Defence::Row("action_sub_dps", Defence::Grouped(dps), "icon_action_dps", dps, perSecond(highest)));
        list.back().changedAmount = Defence::Grouped(gain);
    }
    list.push_back(RangeRow());
    // Must come before the damage type row is added, because it changes the last row of the list.
    if (const int further = ec.GetNextLevelAmount(TagEnum::RANGE); further > 0)
        list.back().changedAmount = std::to_string(further);
    list.push_back(DamageTypeRow());
}

}  // namespace game
