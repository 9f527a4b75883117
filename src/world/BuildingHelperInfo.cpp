/*
 * Builds the rows that describe a building's hit points and the bonuses it gives to troops. The
 * lists for the present and the next level share the same row builders; they differ in the maximum
 * and in the function that supplies the amounts.
 */
#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "engine/Pending.h"
#include "ui/InfoBarData.h"
#include "ui/UIMarkup.h"
#include "world/BuildingHelper.h"
#include "world/EntityController.h"

// The health rows of a building's windows.
namespace game {

namespace {

// The caller passes the maximum, because the next-level list measures present health against the
// highest level instead of the present one.
InfoBarData HitPointsRow(const EntityController& building, float max) {
    InfoBarData row;
    row.max = max;
    row.current = building.GetHealth();
    row.subtitle = MiscMessageMgr::GetWithLoc("action_sub_hitpoints");
    row.title = NumericFormatter::ToDelimitedString(engine::RoundTowardZero(row.current));
    row.spriteId = "icon_action_hitpoints";
    return row;
}

// What factories and airstrips add to the units that they make.
struct TroopBonusRow {
    TagEnum building, stat;
    const char *sprite, *subtitle;
};
constexpr TroopBonusRow TROOP_BONUS_ROWS[] = {
    {TagEnum::oil_barracks, TagEnum::FACTORY_TROOP_HEALTH_BONUS, "icon_action_hitpoints",
     "action_sub_factory_health_bonus"},
    {TagEnum::oil_barracks, TagEnum::FACTORY_TROOP_ATTACK_BONUS, "icon_action_dps", "action_sub_factory_attack_bonus"},
    {TagEnum::air_barracks, TagEnum::AIRSTRIP_TROOP_HEALTH_BONUS, "icon_action_hitpoints",
     "action_sub_airstrip_health_bonus"},
    {TagEnum::air_barracks, TagEnum::AIRSTRIP_TROOP_ATTACK_BONUS, "icon_action_dps",
     "action_sub_airstrip_attack_bonus"},
};

// By their amounts at the present or the next level.
template <class GetAmount>
void AddTroopBonusRows(std::vector<InfoBarData>& list, const EntityController& building, const GetAmount& getAmount) {
    for (const TroopBonusRow& row : TROOP_BONUS_ROWS) {
        // A building without the row's tag counts as 0 percent, so one test drops both foreign
        // rows and bonuses that are not there at this level.
        const int percent = building.HasTag(row.building) ? getAmount(row.stat) : 0;
        if (percent <= 0) continue;
        InfoBarData data;
        data.title = "+" + NumericFormatter::ToDelimitedString(percent) + "%";
        data.subtitle = MiscMessageMgr::GetWithLoc(row.subtitle);
        data.spriteId = row.sprite;
        list.push_back(std::move(data));
    }
}

bool ShowsHealth(const EntityController& building) {
    return !building.HasTag(TagEnum::road) && !building.HasTag(TagEnum::trap);
}

}  // namespace

void BuildingHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    FindHealthBonus();
    // At home a damaged building is filled up before its row is made, so the row shows the health
    // after filling. The bonus is looked up first because the maximum depends on it.
    if (Main::IsAtPeacefulHome() && !IsAtFullHealth()) ec.FillHealth();
    if (ShowsHealth(ec)) {
        list.push_back(HitPointsRow(ec, ec.GetMaxHealth()));
        // The markup encloses the title of the row just pushed, so this must stay directly behind
        // the push_back.
        if (isBoosted) list.back().title.insert(0, UIMarkup::bonusColor).append(UIMarkup::endMarkup);
    }
    AddTroopBonusRows(list, ec, [this](TagEnum stat) { return ec.GetCurrentLevelAmount(stat); });
    PENDING("wonders: what the Brandenburg Gate and the Statue of Liberty add for these troops");
}

void BuildingHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (ShowsHealth(ec)) {
        const int highest = ec.GetMaxLevelAmount(TagEnum::HEALTH), next = ec.GetNextLevelAmount(TagEnum::HEALTH);
        // A highest amount of 0 means that the levels give no health figure; the present maximum
        // then serves as the bar's end. Likewise, a next amount of 0 leaves changedAmount unset.
        list.push_back(HitPointsRow(ec, highest > 0 ? static_cast<float>(highest) : ec.GetMaxHealth()));
        if (next > 0) list.back().changedAmount = NumericFormatter::ToDelimitedString(next);
    }
    AddTroopBonusRows(list, ec, [this](TagEnum stat) { return ec.GetNextLevelAmount(stat); });
}

}  // namespace game
