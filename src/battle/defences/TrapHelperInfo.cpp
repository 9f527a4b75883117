/*
 * Turns a trap's stats into InfoBarData rows for two lists. FillInfoBarDataList shows the present
 * amounts; FillNextLevelDataList shows them against the highest level's amount, along with the
 * change the next level brings. Both take constant TrapRow entries, which pair a stat with its
 * text, sprite and formatter, and pass them with an amount to AddTrapRow or AddNextTrapRow. Rows
 * appear in the order of these calls. Ambushes and decoys need figures from a troop or from a
 * separate decoy entity, so they have methods of their own.
 */
#include "battle/army/TroopConfig.h"
#include "battle/defences/DefenceRules.h"
#include "battle/defences/TrapHelper.h"
#include "content/texts/MiscMessageMgr.h"
#include "presentation/display/EntityFactory.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"

// A trap's rows in the info and upgrade windows.
namespace game {

namespace {

// Formats the amount of a row.
using TrapAmountText = std::string (*)(int amount);
std::string AsNumber(int amount) {
    return Defence::Grouped(amount);
}
// The plus sign is part of the text. AddNextTrapRow compares a row's formatter with this function
// to keep the sign out of a change.
std::string AsGain(int percent) {
    return "+" + Defence::Percent(percent);
}
std::string AsTime(int seconds) {
    return UIMarkup::GetTimeString(seconds);
}
std::string AsRoundedTime(int seconds) {
    return UIMarkup::GetRoundedTimeString(seconds);
}

// AddTrapRow doesn't read stat: its caller looks up the amount. AddNextTrapRow needs it to find
// the highest and next amounts.
struct TrapRow {
    TagEnum stat;
    const char *textId, *sprite;
    TrapAmountText text;
};
constexpr TrapRow TRAP_DAMAGE_ROW{TagEnum::DAMAGE, "action_sub_damage", "icon_action_damage", AsNumber};
constexpr TrapRow TRAP_AMBUSH_ROW{TagEnum::AMBUSH, "action_sub_num_ambush", "icon_action_num_ambush", AsNumber};
constexpr TrapRow TRAP_SLOW_ROW{TagEnum::SLOW, "action_sub_slows", "icon_action_slows", Defence::Percent};
constexpr TrapRow TRAP_WEAKENING_ROW{TagEnum::DAMAGE_REDUCTION, "action_sub_damage_reduction", "icon_action_damage",
                                     Defence::Percent};
// The loops over this table ask for each stat whatever the kind of trap, and rows with an amount
// of 0 drop out. The order here is the order in both windows.
constexpr TrapRow TRAP_ALERT_ROWS[] = {
    {TagEnum::MOVEMENT_SPEED, "train_movement_speed", "icon_action_slows", AsGain},
    {TagEnum::ATTACK_SPEED, "action_sub_attack_speed_boost_reduction", "icon_action_damage", AsGain},
    {TagEnum::DURATION, "action_sub_boost_duration", "icon_action_duration", AsTime},
};
constexpr TrapRow DECOY_DURATION_ROW{TagEnum::DURATION, "action_sub_duration", "icon_action_duration", AsRoundedTime};
constexpr TrapRow DECOY_PULSE_ROW{TagEnum::PULSE_RATE, "action_sub_pulse", "icon_action_pulse", AsRoundedTime};
// Used for the next level only. The info list builds its health row by hand, with another text and
// sprite.
constexpr TrapRow DECOY_HEALTH_ROW{TagEnum::HEALTH, "action_sub_hitpoints", "icon_action_hitpoints", AsNumber};

// These two add nothing for an amount of 0.
void AddTrapRow(std::vector<InfoBarData>& list, const TrapRow& row, int amount, bool hasBar) {
    // With a bar, the amount is also passed as its own maximum, so 40 is shown as 40 of 40.
    // Without one the maximum is 0.
    if (amount > 0) list.push_back(Defence::Row(row.textId, row.text(amount), row.sprite, amount, hasBar ? amount : 0));
}

// The highest and next amounts come from `levels`, which need not be the entity that supplied the
// amount: AddNextDecoyRows mixes the two.
void AddNextTrapRow(std::vector<InfoBarData>& list, const TrapRow& row, int amount, const EntityController& levels) {
    if (amount <= 0) return;
    list.push_back(Defence::Row(row.textId, row.text(amount), row.sprite, amount, levels.GetMaxLevelAmount(row.stat)));
    // This is the step to the next level, not the new total: with 100 now and 120 next it is 20. A
    // step of 0 leaves the row without a change.
    const int next = levels.GetNextLevelAmount(row.stat);
    // The window writes the sign of a change.
    if (next > 0) list.back().changedAmount = row.text == AsGain ? Defence::Percent(next) : row.text(next);
}

}  // namespace

std::string TrapHelper::GetAmbusherName(int level) const {
    return TroopConfig::GetDisplayName(Config().defenderType, ec.GetNation(), level);
}

// The two unnamed flags have no effect here. Most rows depend on a stat being above 0 rather than
// on the kind of trap, so a new trap gets its rows from its configuration.
void TrapHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const bool isDecoy = ec.HasTag(TagEnum::trap_decoy);
    AddTrapRow(list, TRAP_DAMAGE_ROW, GetDamage(), true);
    AddAmbushRows(list);
    AddTrapRow(list, TRAP_SLOW_ROW, GetSlow(), true);
    AddTrapRow(list, TRAP_WEAKENING_ROW, GetDamageReduction(), true);
    if (!isDecoy)  // it has a row of its own for the duration
        for (const TrapRow& row : TRAP_ALERT_ROWS) AddTrapRow(list, row, Stat(row.stat), false);
    if (GetRange() > 0)
        list.push_back(
            Defence::Row("cannon_info_range", Defence::Grouped(GetRange()), "icon_action_range", GetRange(), 0));
    if (const float reach = GetDamageRange(); reach > 0)
        list.push_back(Defence::Row("damage_range", Defence::Colored(UIMarkup::yellowColor, Defence::Grouped(reach)),
                                    "icon_action_range", reach, 0));
    // The angle itself isn't shown: any angle above 0 gives the same text.
    if (Config().arcAngle > 0)
        list.push_back(Defence::Row("cannon_info_damage_type", MiscMessageMgr::GetWithLoc("cone_damage"),
                                    "icon_action_favorite_target", 1, 0));
    if (!isDecoy) return;
    // These amounts are read from the trap itself, while AddNextDecoyRows reads the present ones
    // from a decoy it creates.
    for (const TrapRow& row : {DECOY_PULSE_ROW, DECOY_DURATION_ROW})
        AddTrapRow(list, row, ec.GetCurrentLevelAmount(row.stat), false);
    const float health = ec.GetHealth();
    list.push_back(Defence::Row("action_sub_decoy_health", Defence::Grouped(health), "statHealth", health, health));
}

// An air ambush is described by its aircraft, whatever GetAmbush() returns. Other traps name the
// troop and its number, and get no row without an ambush.
void TrapHelper::AddAmbushRows(std::vector<InfoBarData>& list) const {
    const TagEnum kind = Config().defenderType;
    if (ec.entityId == TagEnum::trap_ambush_air) {
        const float damage = TroopConfig::GetDamageWithBonuses(kind, GetAmbusherLevel());
        const float range = TroopConfig::GetAttackRadiusWithBonuses(kind, ec.GetNation(), GetAmbusherLevel());
        list.push_back(
            Defence::Row("action_sub_aircraft_damage", Defence::Grouped(damage), "icon_action_damage", damage, damage));
        list.push_back(
            Defence::Row("action_sub_aircraft_range", Defence::Grouped(range), "icon_action_range", range, range));
        list.push_back(Defence::Row("action_sub_aircraft_damage_type",
                                    MiscMessageMgr::GetWithLoc("action_sub_aircraft_damage_type_single_splash"),
                                    "icon_action_favorite_target", 0, 0));
    } else if (GetAmbush() > 0) {
        list.push_back(
            Defence::Row("action_sub_ambush_type", GetAmbusherName(GetAmbusherLevel()), "icon_action_ambush_type"));
        AddTrapRow(list, TRAP_AMBUSH_ROW, GetAmbush(), true);
    }
}

// Follows the order of FillInfoBarDataList but leaves out range, damage range and cone. A decoy
// returns before the alert rows, because their duration would repeat the one in its own rows.
void TrapHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    AddNextTrapRow(list, TRAP_DAMAGE_ROW, GetDamage(), ec);
    AddNextAmbushRows(list);
    AddNextTrapRow(list, TRAP_SLOW_ROW, GetSlow(), ec);
    AddNextTrapRow(list, TRAP_WEAKENING_ROW, GetDamageReduction(), ec);
    if (ec.HasTag(TagEnum::trap_decoy)) return AddNextDecoyRows(list);
    for (const TrapRow& row : TRAP_ALERT_ROWS) AddNextTrapRow(list, row, Stat(row.stat), ec);
}

void TrapHelper::AddNextAmbushRows(std::vector<InfoBarData>& list) const {
    // The next amount is a step here too: level 3 with a step of 1 gives 4. With a step of 0 both
    // levels are equal and the troop's name gets no change.
    const int level = GetAmbusherLevel(), nextLevel = level + ec.GetNextLevelAmount(TagEnum::DEFENDER_LEVEL);
    const int highest = ec.GetMaxLevelAmount(TagEnum::DEFENDER_LEVEL);
    if (ec.entityId == TagEnum::trap_ambush_air) {
        // Levels below 1 are priced as level 1, so a trap whose defender level is 0 still shows a
        // damage.
        const auto damageAt = [this](int of) {
            return TroopConfig::GetDamageWithBonuses(Config().defenderType, std::max(of, 1));
        };
        list.push_back(Defence::Row("action_sub_aircraft_damage", Defence::Grouped(damageAt(level)),
                                    "icon_action_damage", damageAt(level), damageAt(highest)));
        // Unlike the other rows, the change is worked out here, since the stat holds troop levels
        // and not damage: 100 at this level and 120 at the next give 20.
        if (damageAt(nextLevel) > 0)
            list.back().changedAmount = Defence::Grouped(damageAt(nextLevel) - damageAt(level));
    } else if (GetAmbush() > 0) {
        // The reference points into the list and may dangle once another row is added, so this row
        // must be finished before AddNextTrapRow runs.
        InfoBarData& row = list.emplace_back(
            Defence::Row("action_sub_ambush_type", GetAmbusherName(level), "icon_action_ambush_type", level, highest));
        // The change is a troop's name instead of a number, so the row's flags are set along with
        // it.
        if (nextLevel != level) {
            row.negativeChange = row.changedAmountOnly = true;
            row.changedAmount = GetAmbusherName(nextLevel);
        }
        AddNextTrapRow(list, TRAP_AMBUSH_ROW, GetAmbush(), ec);
    }
}

// Creates a decoy just to read its stats. Whoever adds a return after the null check must dismiss
// the decoy first.
void TrapHelper::AddNextDecoyRows(std::vector<InfoBarData>& list) const {
    EntityController* decoy = CreateDecoy(TagEnum::defender_decoy);
    if (!decoy) return;
    AddNextTrapRow(list, DECOY_DURATION_ROW, decoy->GetCurrentLevelAmount(TagEnum::DURATION), ec);
    // The pulse row appears only if the next level changes it, whereas duration and health are
    // shown even without a change.
    if (ec.GetNextLevelAmount(TagEnum::PULSE_RATE) > 0)
        AddNextTrapRow(list, DECOY_PULSE_ROW, decoy->GetCurrentLevelAmount(TagEnum::PULSE_RATE), ec);
    // Health takes its highest and next amounts from the decoy as well, not from the trap as the
    // two rows above do.
    AddNextTrapRow(list, DECOY_HEALTH_ROW, decoy->GetCurrentLevelAmount(TagEnum::HEALTH), *decoy);
    EntityFactory::DismissObject(*decoy);
}

}  // namespace game
