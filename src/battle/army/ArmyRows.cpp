/*
 * Builds the rows that describe army buildings: texts, capacities, the VIP training bonus and the
 * expertise of troop kinds. The list functions append to the caller's list and leave it as it was
 * when there is nothing to show. Both expertise lists walk the same table, so kinds appear in the
 * same order in either.
 */
#include "battle/army/ArmyRows.h"

#include "battle/army/TroopConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/store/VipBonusConfig.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/production/ResourceRows.h"

namespace game::ArmyRows {
namespace {

// The order here is the order of the rows. Kinds that TroopConfig doesn't validate are skipped by
// both lists.
constexpr TagEnum EXPERTISE_KINDS[] = {
    TagEnum::soldier,     TagEnum::archer,      TagEnum::rangedcav,  TagEnum::cavalry,     TagEnum::batteringram,
    TagEnum::rangedsiege, TagEnum::supplywagon, TagEnum::lightsiege, TagEnum::attack_heli, TagEnum::afv};

InfoBarData ExpertiseRow(TagEnum kind) {
    // Supply wagons get a text about healing, though their first number is still read through the
    // damage tag.
    const char* subtitle = kind == TagEnum::supplywagon ? "expertise_healing_hitpoints" : "expertise_damage_hitpoints";
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle, TroopConfig::GetDisplayName(kind));
    row.spriteId = EXPERTISE_ICON;
    return row;
}

}  // namespace

InfoBarData Text(const char* subtitle, std::string title, const char* icon) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = std::move(title);
    row.spriteId = icon;
    return row;
}

InfoBarData Capacity(const char* subtitle, int used, int capacity, const char* icon) {
    InfoBarData row = ResourceRows::Capacity(subtitle, used, capacity);
    row.spriteId = icon;
    return row;
}

void AddVipTrainingTime(std::vector<InfoBarData>& list, TagEnum vipBonus) {
    // The fraction is cut off before the test: 0.9 becomes 0 and adds no row, while 12.7 is shown
    // as 12.
    const int32_t percent = engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(vipBonus));
    if (percent < 1) return;
    // The bonus is a positive number that shortens the time, so the minus sign is added by hand.
    const std::string amount = "-" + NumericFormatter::ToPercentString(percent);
    list.push_back(
        Text("training_time_bonus", Extensions::Colorized(amount, UIMarkup::bonusColor), "icon_action_time_bonus"));
}

void AddExpertise(std::vector<InfoBarData>& list, const EntityController& building) {
    for (const TagEnum kind : EXPERTISE_KINDS) {
        if (!TroopConfig::ValidateType(kind)) continue;
        const int32_t damage = building.OwnerTotal(TroopConfig::GetExpertiseDamageTag(kind));
        const int32_t health = building.OwnerTotal(TroopConfig::GetExpertiseHPTag(kind));
        // One of the two values is enough for a row, and the other is then shown as it is: 5 and 0
        // give "+5 / +0".
        if (damage < 1 && health < 1) continue;
        list.push_back(ExpertiseRow(kind));
        list.back().title = "+" + std::to_string(damage) + " / +" + std::to_string(health);
    }
}

void AddNextExpertise(std::vector<InfoBarData>& list, const EntityController& building) {
    for (const TagEnum kind : EXPERTISE_KINDS) {
        if (!TroopConfig::ValidateType(kind)) continue;
        const TagEnum damage = TroopConfig::GetExpertiseDamageTag(kind), health = TroopConfig::GetExpertiseHPTag(kind);
        // The gain decides, not the present value. A kind at 0 that gains 5 gets a row, and one at
        // 20 that gains nothing gets none.
        if (building.GetNextLevelAmount(damage) < 1 && building.GetNextLevelAmount(health) < 1) continue;
        InfoBarData row = ExpertiseRow(kind);
        row.dualStat = true;
        // The numeric field carries the damage total alone; health appears just in the second pair
        // of texts.
        row.current = static_cast<float>(building.OwnerTotal(damage));
        row.title = std::to_string(building.OwnerTotal(damage));
        row.title2 = std::to_string(building.OwnerTotal(health));
        row.changedAmount = std::to_string(building.GetNextLevelAmount(damage));
        row.changedAmount2 = std::to_string(building.GetNextLevelAmount(health));
        list.push_back(std::move(row));
    }
}

}  // namespace game::ArmyRows
