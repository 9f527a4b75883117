/*
 * Turns a troop's level config and the bonuses on it into rows appended to the caller's list.
 * BuildAdditionalTroopNodeInfoBars settles level and nation, makes a short-lived TroopInfoBars and
 * runs its steps, and the order of these calls is the order of the rows. The steps share the
 * object's members and decide for themselves whether they have anything to show. Most of them run
 * through AddGroup, which puts the extra lines of the troop's definition around them.
 */
#include "ui/info/TroopInfoBars.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/training/UtilTraining.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "player/PlayerModel.h"
#include "ui/info/InfoWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// Oil is the fallback: a resource other than food and gold gets its icon too.
const char* GetTrainingCostIcon(TagEnum resource) {
    if (resource == TagEnum::FOOD) return "icon_action_food";
    return resource == TagEnum::GOLD ? "icon_action_gold" : "icon_action_oil";
}

}  // namespace

// Rows, node and level config are held by reference, so the object must not outlive them. Both
// places that create one use it within a single call.
TroopInfoBars::TroopInfoBars(Rows& rows, const TroopConfig& node, int level, TagEnum nation,
                             const TroopLevelConfig& config)
    : m_rows(rows), m_node(node), m_config(config), m_type(node.entityId), m_nation(nation), m_level(level) {}

// An override of 7 gives 7, while 0 or -1 gives the level that the player has for this troop.
int TroopInfoBars::ChooseLevel(TagEnum type, int levelOverride) {
    return levelOverride >= 1 ? levelOverride : Main::pm()->GetTroopLevel(type);
}

TagEnum TroopInfoBars::ChooseNation(TagEnum nationOverride) {
    return nationOverride != TagEnum::NULL_TAG ? nationOverride : Main::pm()->GetNation();
}

void TroopInfoBars::BuildAdditionalTroopNodeInfoBars(Rows& rows, const TroopConfig& node, int levelOverride,
                                                     TagEnum nationOverride) {
    const int level = ChooseLevel(node.entityId, levelOverride);
    const auto config = TroopConfig::GetLevelConfig(node.entityId, level);
    // This comes before any row is added, so an unknown level leaves the list untouched.
    if (!config) return;
    TroopInfoBars bars(rows, node, level, ChooseNation(nationOverride), *config);
    bars.AddGroup(Group::health, &TroopInfoBars::AddHealth);
    bars.AddAttacks();
    bars.HelpBuildTroopNodeInfoBars();
}

void TroopInfoBars::HelpBuildTroopNodeInfoBars() {
    if (ShouldDisplayGeneralAbilityInfoWin(m_node)) BuildGeneralAbilityInfoBars();
    AddGroup(Group::deployed_units, &TroopInfoBars::AddDeployment);
    // Scan rows have no group, so no extra lines can be placed around them.
    AddScan();
    AddGroup(Group::attack_period, &TroopInfoBars::AddAttackPeriod);
    AddGroup(Group::air_unit, &TroopInfoBars::AddAirRuns);
    AddGroup(Group::cost, &TroopInfoBars::AddCost);
    // The whole groups are skipped here, so mercenaries and generals don't get the extra lines of
    // space and training time either. Mercenaries still show a cost, whereas AddCost itself turns
    // generals away.
    if (m_node.type != TagEnum::mercenary && m_node.type != TagEnum::general) {
        AddGroup(Group::space, &TroopInfoBars::AddSpace);
        AddGroup(Group::training_time, &TroopInfoBars::AddTrainingTime);
    }
    AddGroup(Group::aura, &TroopInfoBars::AddAura);
    // The name is overloaded. The parameter type of AddGroup selects the member without arguments,
    // not the static function.
    AddGroup(Group::war_cast_on_attack, &TroopInfoBars::AddWarDeployment);
    // The bottom group has no figures of its own. AddExtraLines ignores the sorting for it, so
    // this one call adds all its lines, and a second call would repeat them.
    AddExtraLines(Group::bottom, Sorting::after);
}

// --- rows

InfoBarData& TroopInfoBars::Add(std::string_view captionId, std::string value, std::string icon) {
    // The result refers to the new row. Use it before adding another, because a growing vector can
    // move its elements.
    return InfoWinController::AddInfoBar(m_rows, MiscMessageMgr::GetWithLoc(captionId), std::move(value),
                                         std::move(icon));
}

// The text shows only the current value. Both numbers are also stored in the row, where callers
// pass a max of 0 if they have no best value.
void TroopInfoBars::AddBar(std::string_view captionId, float current, float max, std::string icon) {
    InfoBarData& row = Add(captionId, NumericFormatter::ToDelimitedString(current), std::move(icon));
    row.current = current;
    row.max = max;
}

void TroopInfoBars::AddAttackName(Rows& rows, std::string_view attackName) {
    rows.emplace_back().title = Extensions::Colorized(attackName, UIMarkup::beigeBodyColor);
}

void TroopInfoBars::AddExtraLines(Group group, Sorting sorting) {
    const EntityConfig* kind = EntityConfig::Get(m_type);
    if (!kind || !kind->extraXMLConfig) return;
    // The level must match exactly: a line defined for level 5 is not shown at level 6.
    for (const ExtraXmlLine& line : kind->extraXMLConfig->lines)
        if (line.level == m_level && line.groupType == group && (group == Group::bottom || line.sortingType == sorting))
            InfoWinController::AddInfoBar(m_rows, line.GetTitle(), line.GetBody(), line.iconId);
}

// The extra lines don't depend on what addRows does. A troop without multi_attack gets no rows
// from AddAttackPeriod, but lines defined for that group still appear.
void TroopInfoBars::AddGroup(Group group, void (TroopInfoBars::*addRows)()) {
    AddExtraLines(group, Sorting::before);
    (this->*addRows)();
    AddExtraLines(group, Sorting::after);
}

bool TroopInfoBars::Is(TagEnum tag) const {
    return TroopConfig::HasTag(m_type, tag);
}

// --- groups

void TroopInfoBars::AddHealth() {
    AddBar("action_sub_hitpoints",
           TroopConfig::GetMaxHealthWithBonusesAtHome(m_type, m_nation, m_level, TagEnum::NULL_TAG),
           TroopConfig::GetMaxLevelMaxHealthWithBonusesAtHome(m_type, m_nation), "icon_action_hitpoints");
}

void TroopInfoBars::AddAttackPeriod() {
    if (!Is(TagEnum::multi_attack)) return;
    Add("action_sub_attack_number",
        NumericFormatter::ToDelimitedString(TroopConfig::GetMultiAttackCountWithBonuses(m_config, m_type)),
        "icon_action_dps");
    Add("action_sub_attack_speed", UIMarkup::GetTimeString(TroopConfig::GetAttackSpeedWithBonuses(m_config, m_type)),
        "icon_action_build_time");
}

void TroopInfoBars::AddAirRuns() {
    // The config can hide the strafing runs even if there are some. Bombing runs have no such
    // switch.
    if (m_config.strafingRuns >= 1 && !m_config.hideInfowinStrafingRuns)
        Add("action_sub_strafing_runs", NumericFormatter::ToDelimitedString(m_config.strafingRuns), "icon_action_dps");
    if (m_config.bombingRuns >= 1)
        Add("action_sub_bombing_runs", NumericFormatter::ToDelimitedString(m_config.bombingRuns), "icon_action_dps");
}

void TroopInfoBars::AddCost() {
    // A cost below 1 counts as no cost, and no row is added.
    if (m_config.buildCostAmount < 1 || m_node.type == TagEnum::general) return;
    const auto best = TroopConfig::GetLevelConfig(m_type, m_node.maxLevel);
    // The cost at the highest level serves as the maximum, or 0 if that level has no config.
    AddBar("action_sub_training_cost", static_cast<float>(m_config.buildCostAmount),
           best ? static_cast<float>(best->buildCostAmount) : 0, GetTrainingCostIcon(m_config.buildCostType));
}

void TroopInfoBars::AddSpace() {
    const int space = TroopConfig::GetQueueCost(m_type, m_level);
    if (space < 1) return;
    Add(TroopConfig::IsAir(m_type) ? "action_sub_air_housing_space" : "action_sub_housing_space", std::to_string(space),
        "icon_action_housing_space");
}

void TroopInfoBars::AddTrainingTime() {
    const double seconds = Util::GetBuildTime(m_type, m_level);
    if (seconds <= 0) return;
    const std::string time = UIMarkup::GetTimeString(seconds);
    // A boost changes only the colour here. The time is shown as GetBuildTime returned it.
    Add("action_sub_train_time",
        HasTroopBuildTimeBoost(m_type) ? Extensions::Colorized(time, UIMarkup::bonusColor) : time,
        "icon_action_train_time");
}

// One living boost with a positive amount is enough. Air troops look at two kinds of boost and
// other troops at one, so a boost to air training doesn't colour the time of a ground troop.
bool TroopInfoBars::HasTroopBuildTimeBoost(TagEnum troopType) {
    const bool isAir = TroopConfig::IsAir(troopType);
    return std::ranges::any_of(TagQuery::AllAlive(TagEnum::boost), [isAir](const auto& boost) {
        if (!isAir) return boost->GetBoostAmount(TagEnum::boost_unit_training_time) > 0;
        return boost->GetBoostAmount(TagEnum::boost_air_unit_training_time) > 0 ||
               boost->GetBoostAmount(TagEnum::boost_time_limited_air_training_time) > 0;
    });
}

void TroopInfoBars::AddAura() {
    if (!Is(TagEnum::has_troop_aura)) return;
    // Only an aura that buffs damage has a percentage to show, 15 being followed by the percent
    // sign. The range row comes for each kind of aura.
    if (TroopConfig::GetAuraEffectType(m_type, m_nation, m_level) == TagEnum::troop_aura_type_buff_damage)
        Add("aura_damage_boost",
            TextFormat::Format("{0}{1}", TroopConfig::GetAuraBuffAmountPercentage(m_type, m_nation, m_level),
                               NumericFormatter::PercentSign()),
            "icon_action_boost_amount");
    Add("aura_range", TextFormat::Format("{0}", TroopConfig::GetAuraRadius(m_type, m_nation, m_level)),
        "icon_action_range");
}

}  // namespace game
