/*
 * Turns a factory's numbers into labelled rows, for its present level and for the next one.
 * FillInfoBarDataList lists what the building does now, while FillNextLevelDataList sets the
 * present values beside what an upgrade changes. Both draw on the same label helpers and on the
 * getters that also steer the waves in battle. Rows are only appended, so the order of the calls
 * is the order in the list.
 */
#include "battle/army/TroopConfig.h"
#include "battle/defences/DefenderFactoryHelper.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilNames.h"

// A spawner's rows in the info and upgrade windows.
namespace game {

namespace {

// Takes the building's level, not the defenders': a cavalry tower gets the tank wording from level
// 7 on, but not yet at 6.
bool SendsTanks(const EntityController& spawner, int level) {
    return spawner.HasTag(TagEnum::defender_tower_cavalry) &&
           level >= DefenderFactoryHelper::STABLE_LEVEL_FOR_TANK_DEFENDERS;
}

}  // namespace

// Citizen homes and town halls show no rows until the owner has a bonus that gives them defenders;
// for a town hall either of the two will do. A wave size of 0 hides the rows as well.
bool DefenderFactoryHelper::HasRows() const {
    if (ec.HasTag(TagEnum::citizen_home) && OwnerTotal(TagEnum::TECH_CITIZEN_HOME_DEFENDERS) <= 0) return false;
    if (ec.HasTag(TagEnum::town_hall) && OwnerTotal(TagEnum::BONUS_DEFENDERS) <= 0 &&
        OwnerTotal(TagEnum::BONUS_DEFENDERS_PER_AGE) <= 0)
        return false;
    return ec.IsConstructed() && !IsClosedParliament() && DefenderWaveSize() > 0;
}

// The level is passed in so that the upgrade rows can name the defender of a level not reached
// yet.
std::string DefenderFactoryHelper::GetDefenderName(int level) const {
    return TroopConfig::GetDisplayName(GetDefenderType(), ec.GetNation(), level);
}

// Tanks are tested first, so their wording wins over both other texts.
const char* DefenderFactoryHelper::WaveTextId(int level) const {
    return SendsTanks(ec, level) ? "action_sub_tank_wave_size"
           : Config().continous  ? "action_sub_wave_size"
                                 : "action_sub_single_wave";
}

const char* DefenderFactoryHelper::MaximumTextId(int level) const {
    return SendsTanks(ec, level) ? "action_sub_max_tank_defenders" : "action_sub_max_defenders";
}

InfoBarData DefenderFactoryHelper::DelayRow() const {
    // A single wave has only one delay, so its label doesn't call it the initial one.
    return Defence::Row(Config().continous ? "action_sub_initial_delay" : "action_sub_delay",
                        UIMarkup::GetTimeString(GetInitialDelay()), "icon_action_initial_delay");
}

void DefenderFactoryHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (!HasRows()) return;
    const bool isContinuous = Config().continous;
    const int level = GetDefenderLevel();
    list.push_back(Defence::Row("action_sub_defender_type", GetDefenderName(level), "icon_action_defender_type"));
    // Only this wonder lists the fighting values of its defenders. A missing level config drops
    // those rows and leaves the others.
    if (ec.entityId == TagEnum::wonder_burj_al_arab)
        if (const auto config = TroopConfig::GetLevelConfig(GetDefenderType(), level))
            AddDefenderInfoBarData(list, GetDefenderType(), *config, level);
    list.push_back(Defence::Row(isContinuous ? WaveTextId(ec.GetLevel()) : "action_sub_single_wave",
                                Defence::Grouped(DefenderWaveSize()), "icon_action_wave_size"));
    if (isContinuous)
        list.push_back(
            Defence::Row(MaximumTextId(ec.GetLevel()), Defence::Grouped(MaxDefenders()), "icon_action_max_defenders"));
    // SimTick returns before summing up the boosts at a peaceful home, so it is done here, ahead
    // of the delays below.
    CalculateBoostAmount();
    if (GetInitialDelay() > 0) list.push_back(DelayRow());
    if (isContinuous)
        list.push_back(Defence::Row("action_sub_creation_interval", UIMarkup::GetTimeString(GetSpawnInterval()),
                                    "icon_action_creation_interval"));
}

// If the amount will shrink, the row shows the new amount instead of the change.
InfoBarData DefenderFactoryHelper::NextAmountRow(const char* textId, const char* sprite, int amount,
                                                 TagEnum stat) const {
    // An amount of 3 with a change of 2 keeps the title 3 and adds 2 as the change; 6 with a
    // change of -2 gets the coloured title 4. With no change the row stays plain. The bar keeps
    // the present amount in all three cases.
    InfoBarData row = Defence::Row(textId, std::to_string(amount), sprite, amount, ec.GetMaxLevelAmount(stat));
    const int change = ec.GetNextLevelAmount(stat);
    if (change > 0) row.changedAmount = std::to_string(change);
    if (change < 0) row.title = Defence::Colored(UIMarkup::upgradeColor, std::to_string(amount + change));
    return row;
}

void DefenderFactoryHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const bool isTownHall = ec.HasTag(TagEnum::town_hall);
    if ((isTownHall && OwnerTotal(TagEnum::BONUS_DEFENDERS) < 1) || IsClosedParliament()) return;
    const int level = GetDefenderLevel(), gain = ec.GetNextLevelAmount(GetDefenderLevelName());
    const int nextLevel = ec.GetLevel() + 1;
    // With a gain, the row names the defender as it will be after the upgrade: level 3 with a gain
    // of 1 shows the name for level 4, while the bar still stands at 3.
    list.push_back(Defence::Row(
        "action_sub_defender_type",
        gain > 0 ? Defence::Colored(UIMarkup::upgradeColor, GetDefenderName(level + gain)) : GetDefenderName(level),
        "icon_action_defender_type", level, ec.GetMaxLevelAmount(GetDefenderLevelName())));
    // The label takes the level after the upgrade, so a cavalry tower going from 6 to 7 already
    // reads as sending tanks.
    list.push_back(
        NextAmountRow(WaveTextId(nextLevel), "icon_action_wave_size", DefenderWaveSize(), GetNumDefendersTag()));
    if (Config().continous)
        list.push_back(
            NextAmountRow(MaximumTextId(nextLevel), "icon_action_max_defenders", MaxDefenders(), GetMaxDefendersTag()));
    list.push_back(DelayRow());
    // A single wave has no interval between waves; town halls end here too.
    if (!Config().continous || isTownHall) return;

    CalculateBoostAmount();
    const float interval = GetSpawnInterval();
    const float longest = Config().spawnInterval + static_cast<float>(ec.GetMaxLevelAmount(GetSpawnIntervalTag()));
    // The reference stays valid because nothing more is added to the list after it is taken.
    InfoBarData& row = list.emplace_back(Defence::Row("action_sub_creation_interval", UIMarkup::GetTimeString(interval),
                                                      "icon_action_creation_interval", interval, longest));
    // The stat is the time that the next level saves, so a positive value is marked as a decrease:
    // 5 appears as a cut of five seconds.
    if (const int saved = ec.GetNextLevelAmount(GetSpawnIntervalTag()); saved > 0) {
        row.negativeChange = true;
        row.changedAmount = UIMarkup::GetTimeString(saved);
    }
}

void DefenderFactoryHelper::AddDefenderInfoBarData(std::vector<InfoBarData>& list, TagEnum type,
                                                   const TroopLevelConfig& levelConfig, int troopLevel) const {
    const TagEnum kind = GetDefenderType();
    // Row looks up the label without a name, so the subtitle is set again with the defender's name
    // filled in.
    const auto addNamedRow = [&](const char* textId, std::string title, const char* sprite) {
        InfoBarData& row = list.emplace_back(Defence::Row(textId, std::move(title), sprite, 0, 0));
        row.subtitle = MiscMessageMgr::GetWithLoc(textId, Util::GetDisplayName(kind));
    };
    // A period of 0 gives 0 instead of a division by zero. The fraction is cut off: 25 damage
    // every 1.5 s gives 16.
    const auto perSecond = [](float damage, float period) {
        return period > 0 ? engine::RoundTowardZero(damage / period) : 0;
    };
    const float damage = TroopConfig::GetDamageWithBonuses(levelConfig, kind, type);
    addNamedRow("action_sub_deployed_troop_dps",
                Defence::Grouped(perSecond(damage, TroopConfig::GetAttackSpeedWithBonuses(kind, troopLevel))),
                "icon_action_dps");
    // Rounds twice: the damage per second is cut to a whole number, then its product with
    // infoWinDpsMultiply goes to the nearest one, halves to the even side. Damage 25 with a
    // multiplier of 2 and a period of 1.5 gives 33; times 0.5 that is 16.5, shown as 16.
    for (const auto& [target, multiplier] : levelConfig.DamageMultipliers) {
        const int dps = perSecond(damage * multiplier, TroopConfig::GetAttackSpeedWithBonuses(levelConfig, kind));
        const int shown = engine::RoundHalfEven(levelConfig.infoWinDpsMultiply * static_cast<float>(dps));
        list.push_back(
            Defence::Row(Util::GetDamageBonusTargetTextId(target), Defence::Grouped(shown), "icon_action_dps", 0, 0));
    }
    // Read at GetDefenderLevel, the same level that FillInfoBarDataList passes as troopLevel, so
    // that health and damage describe the same defender.
    const float health = TroopConfig::GetMaxHealthWithBonusesAtHome(type, GetDefenderLevel(), TagEnum::NULL_TAG);
    addNamedRow("action_sub_deployed_troop_health", NumericFormatter::ToDelimitedString(health),
                "icon_action_hitpoints");
}

}  // namespace game
