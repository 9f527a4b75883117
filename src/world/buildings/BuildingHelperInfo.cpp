/*
 * Fills the rows on health and unit bonuses in a building's info and upgrade windows.
 * FillInfoBarDataList finds the health bonus anew before it shows the current figures, while
 * FillNextLevelDataList relies on the bonus found last. Both append to the caller's list and share
 * the helpers above them, which leave out bonuses that aren't positive.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/BuildingHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/TagQuery.h"

// The health rows of a building's windows.
namespace game {

namespace {

// The maximum is a parameter because the callers scale the bar differently: by the present maximum
// or by that of the highest level.
InfoBarData HitPointsRow(const EntityController& building, float max) {
    InfoBarData row;
    row.max = max;
    row.current = building.GetHealth();
    row.subtitle = MiscMessageMgr::GetWithLoc("action_sub_hitpoints");
    row.title = NumericFormatter::ToDelimitedString(engine::RoundTowardZero(row.current));
    row.spriteId = "icon_action_hitpoints";
    return row;
}

void AddPercentRow(std::vector<InfoBarData>& list, int percent, const char* sprite, const char* subtitle) {
    if (percent <= 0) return;
    InfoBarData& row = list.emplace_back();
    row.title = "+" + NumericFormatter::ToPercentString(percent);
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.spriteId = sprite;
}

// The bonuses that factories and airstrips give their units, and the wonder bonus on their attack.
struct TroopBonusRows {
    // The attack stat has two uses: it gives the building's own bonus and is the key looked up
    // among the wonder's bonuses.
    TagEnum building, health, attack, wonder;
    const char *healthText, *attackText, *wonderText;
};
constexpr TroopBonusRows TROOP_BONUS_ROWS[] = {
    {TagEnum::oil_barracks, TagEnum::FACTORY_TROOP_HEALTH_BONUS, TagEnum::FACTORY_TROOP_ATTACK_BONUS,
     TagEnum::wonder_brandenberg_gate, "action_sub_factory_health_bonus", "action_sub_factory_attack_bonus",
     "action_sub_brandenburg_gate_attack_bonus"},
    {TagEnum::air_barracks, TagEnum::AIRSTRIP_TROOP_HEALTH_BONUS, TagEnum::AIRSTRIP_TROOP_ATTACK_BONUS,
     TagEnum::wonder_statue_of_liberty, "action_sub_airstrip_health_bonus", "action_sub_airstrip_attack_bonus",
     "action_sub_statue_liberty_attack_bonus"},
};

// Returns the amount of the wonder's last passive bonus to this stat; 0 until the wonder is finished.
int GetWonderStatBonus(TagEnum kind, TagEnum stat, const PlayerModel* owner) {
    const EntityController::Ref wonder = TagQuery::First(kind);
    if (!owner || !wonder || !wonder->IsConstructed()) return 0;
    // A later bonus for the same stat replaces an earlier one: 5 followed by 8 gives 8, not 13.
    return AskFirst<WonderHelper>(*wonder, 0, [stat, owner](auto& helper) {
        int amount = 0;
        if (const auto* bonuses = helper.Config().wonderBonuses.Find(TagEnum::wonder_player_stat))
            for (const auto& bonus : *bonuses)
                if (bonus.key == stat) amount = bonus.GetAmountWithTechModifier(*owner);
        return amount;
    });
}

void AddTroopBonusRows(std::vector<InfoBarData>& list, const EntityController& building, bool ofNextLevel) {
    const auto amount = [&](TagEnum stat) {
        return ofNextLevel ? building.GetNextLevelAmount(stat) : building.GetCurrentLevelAmount(stat);
    };
    for (const TroopBonusRows& rows : TROOP_BONUS_ROWS) {
        if (!building.HasTag(rows.building)) continue;
        AddPercentRow(list, amount(rows.health), "icon_action_hitpoints", rows.healthText);
        AddPercentRow(list, amount(rows.attack), "icon_action_dps", rows.attackText);
        // The wonder's bonus doesn't depend on this building's level, so it has no place among the
        // gains of the next one.
        if (ofNextLevel) continue;
        AddPercentRow(list, GetWonderStatBonus(rows.wonder, rows.attack, building.pm), "icon_action_dps",
                      rows.wonderText);
    }
}

bool ShowsHealth(const EntityController& building) {
    return !building.HasTag(TagEnum::road) && !building.HasTag(TagEnum::trap);
}

}  // namespace

void BuildingHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    FindHealthBonus();
    // Needs the fresh bonus from the line above. If 1000 hit points were full and the bonus rises
    // to 110 percent, the maximum is now 1100 and an unharmed building would look damaged. In
    // battle the difference is real damage and stays.
    if (Main::IsAtPeacefulHome() && m_health != GetMaxHitPoints()) ec.FillHealth();
    if (ShowsHealth(ec)) {
        list.push_back(HitPointsRow(ec, ec.GetMaxHealth()));
        if (isBoosted) list.back().title = Extensions::Colorized(list.back().title, UIMarkup::bonusColor);
    }
    AddTroopBonusRows(list, ec, false);
}

void BuildingHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (ShowsHealth(ec)) {
        const int highest = ec.GetMaxLevelAmount(TagEnum::HEALTH), next = ec.GetNextLevelAmount(TagEnum::HEALTH);
        // The bar reaches to the health of the highest level, so it shows how far the building can
        // still grow. Where the levels give no health, the present maximum serves instead.
        list.push_back(HitPointsRow(ec, highest > 0 ? static_cast<float>(highest) : ec.GetMaxHealth()));
        // A next level without a health amount shows no gain.
        if (next > 0) list.back().changedAmount = NumericFormatter::ToDelimitedString(next);
    }
    AddTroopBonusRows(list, ec, true);
}

}  // namespace game
