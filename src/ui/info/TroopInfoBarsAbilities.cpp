/*
 * Reads the spell configs behind a troop and turns their effects into rows. Effects are told apart
 * by their type string, and a type that isn't handled here adds nothing. A general's ability uses
 * the player's level of that ability, while the other rows go by the troop's level. Trade goods
 * and war deployment can also be added on their own through static functions, the latter by way of
 * a temporary TroopInfoBars.
 */
#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "progression/museum/UtilArtifacts.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/TroopInfoBars.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilItemKinds.h"

// A troop's abilities besides attacking: a general's ability, the units that it brings, the tactics that it casts.
namespace game {
namespace {

// Only the first effect counts: if a tactic has an empower effect followed by a weaken effect,
// asking for weaken gives null. The list holds pointers, so the result doesn't point into the
// local list itself.
const SpellEffectConfig* FindFirstEffect(TagEnum tactic, int level, std::string_view type) {
    const auto effects = SpellConfig::GetEffects(tactic, level);
    return !effects.empty() && effects.front()->type == type ? effects.front() : nullptr;
}

// One general has to learn what the others can do from the start.
bool HasGeneralLearnt(const TroopConfig& general, TagEnum stat) {
    return general.entityId != TagEnum::general_kavrel || Main::pm()->GetTotalStat(stat) >= 1;
}

// Rows whose captions begin with the ability's name.
struct AbilityRows {
    TroopInfoBars::Rows& rows;
    std::string name;
    // Counts the summon effects across calls, so each ability needs its own AbilityRows.
    size_t summons = 0;

    void Add(std::string_view captionId, std::string value, std::string icon) {
        InfoWinController::AddInfoBar(rows, name + ": " + MiscMessageMgr::GetWithLoc(captionId), std::move(value),
                                      std::move(icon));
    }
    // The nth summon effect shows its nth troop, or its first if it has fewer.
    void AddSummon(const SpellEffectConfig& effect) {
        // With two troops in each effect, three summon effects in a row use the indexes 0, 1 and
        // 0. The count rises even if no row follows.
        const size_t index = summons < effect.summonedTroopKeys.size() ? summons : 0;
        ++summons;
        // Keys and amounts are separate lists that may differ in length. Without an entry in both
        // there is no row, which also covers empty lists.
        if (index >= effect.summonedTroopKeys.size() || index >= effect.summonedTroopAmounts.size()) return;
        Add("action_sub_troops_summoned",
            TroopConfig::GetDisplayName(effect.summonedTroopKeys[index]) + " x " +
                std::to_string(effect.summonedTroopAmounts[index]),
            "icon_action_wave_size");
    }
    void AddEmpower(const SpellEffectConfig& effect) {
        // The bonus is a factor, where 1 means no change and gets no row. A factor of 0.75 shows
        // 25 percent, and one above 1 shows a negative figure.
        if (effect.attackSpeedBonus != 1)
            Add("action_sub_as_bonus", NumericFormatter::ToPercentString((1 - effect.attackSpeedBonus) * 100),
                "icon_action_dps");
        // For this effect the amount is a time, whereas AddScan reads the amount as a percentage
        // and has a separate duration.
        Add("action_sub_duration", UIMarkup::GetTimeString(effect.amount), "icon_action_duration");
        Add("action_sub_effect_radius", std::to_string(effect.radius), "icon_action_range");
    }
};

}  // namespace

bool TroopInfoBars::ShouldDisplayGeneralAbilityInfoWin(const TroopConfig& troopConfig) {
    return troopConfig.generalAbility != TagEnum::NULL_TAG && HasGeneralLearnt(troopConfig, TagEnum::TECH_KAVREL_SKILL);
}

void TroopInfoBars::BuildGeneralAbilityInfoBars() {
    const SpellConfig* ability = Util::GetSpellConfig(m_node.generalAbility);
    if (!ability) return;
    AbilityRows named{m_rows, ability->GetDisplayName()};
    Add("action_sub_active_ability", named.name, "icon_action_dps");
    // The level shown for the general plays no part here, so a level override leaves these rows as
    // they are.
    for (const SpellEffectConfig* effect :
         SpellConfig::GetEffects(ability->name, Main::pm()->GetSpellLevel(ability->name))) {
        if (effect->type == "summon" || effect->type == "summon_troops_only_forced") named.AddSummon(*effect);
        if (effect->type == "empower") named.AddEmpower(*effect);
    }
    // The cooldown depends on another technology than the ability, so the ability can be listed
    // without it.
    if (ability->cooldown > 0 && HasGeneralLearnt(m_node, TagEnum::TECH_LEADER_KAVREL))
        named.Add("market_treaty_on_cooldown", UIMarkup::GetTimeString(ability->cooldown), "icon_action_duration");
}

void TroopInfoBars::AddDeployment() {
    const bool deploys = Is(TagEnum::deploys_units);
    // A troop without the tag still gets the plain cooldown row if its config has a positive
    // cooldown, but no first deployment and no unit.
    if (!deploys && m_config.deployCooldownInSeconds <= 0) return;
    const PlayerModel& player = *Main::pm();
    const float first = deploys ? TroopConfig::GetFirstDeployInSecondsWithBonuses(player, m_type, m_level) : 0;
    if (first > 0)
        Add("action_sub_first_deployment_cooldown", UIMarkup::GetTimeString(first), "icon_action_train_time");
    // The repeated cooldown is called additional only when a row for the first one stands above
    // it.
    Add(first > 0 ? "action_sub_additional_deployment_cooldown" : "action_sub_deployment_cooldown",
        UIMarkup::GetTimeString(TroopConfig::GetDeployCooldownInSecondsWithBonuses(player, m_type, m_level)),
        "icon_action_train_time");
    if (deploys) AddDeployedUnit(TroopConfig::GetDeployedUnitName(m_type, m_nation, m_level));
}

// The unit has a level of its own, derived from the level of the troop that brings it. A unit that
// is no troop, or has no config at that level, adds no rows.
void TroopInfoBars::AddDeployedUnit(TagEnum unit) {
    const int level = TroopConfig::GetDeployedUnitLevel(m_type, m_nation, m_level);
    const auto config = Util::IsTroop(unit) ? TroopConfig::GetLevelConfig(unit, level) : nullptr;
    if (!config) return;
    const std::string name = TroopConfig::GetDisplayName(unit, level);
    // These captions contain the unit's name, which the member Add can't pass on.
    const auto add = [&](std::string_view captionId, auto value, const char* icon) {
        InfoWinController::AddInfoBar(m_rows, MiscMessageMgr::GetWithLoc(captionId, name),
                                      NumericFormatter::ToDelimitedString(value), icon);
    };
    const float period = TroopConfig::GetAttackSpeed(unit, level);
    add("action_sub_troop_per_deployment",
        TroopConfig::HomeCallOnly_GetNumUnitsDeployedPerUseWithBonuses(m_type, m_nation, m_level),
        "icon_action_wave_size");
    // The fraction is dropped: 50 damage every 1.5 seconds shows as 33. A period of 0 gives 0
    // instead of a division by zero.
    add("action_sub_deployed_troop_dps",
        period > 0 ? engine::RoundTowardZero(TroopConfig::GetDamageWithBonuses(*config, unit, m_type) / period) : 0,
        "icon_action_dps");
    add("action_sub_deployed_troop_health", TroopConfig::GetMaxHealthWithBonusesAtHome(unit, level, m_type),
        "icon_action_hitpoints");
}

void TroopInfoBars::AddScan() {
    // The spell level is checked first, so a troop that casts nothing never looks up a tactic.
    const SpellEffectConfig* scan =
        m_config.spellLevel >= 1 ? FindFirstEffect(m_config.castSpell, m_config.spellLevel, "weaken") : nullptr;
    if (!scan) return;
    const auto amount = static_cast<float>(scan->amount);
    const auto research = static_cast<float>(Main::pm()->GetTotalStat(TagEnum::TECH_SCOUT_SCAN_DAMAGE_BONUS));
    // Research adds percentage points and doesn't multiply: an amount of 20 with 5 from research
    // shows 25.
    Add("action_sub_scan_damage_bonus",
        TextFormat::Format("{0}{1}", research + amount, NumericFormatter::PercentSign()), "icon_action_dps");
    // The wall bonus multiplies the amount and then loses its fraction, so 1.5 times 25 shows as
    // 37.
    Add("action_sub_scan_damage_vs_walls_bonus",
        NumericFormatter::ToPercentString(engine::RoundTowardZero(scan->amountBonusVsWalls * amount)),
        "icon_action_dps");
    Add("action_sub_scan_duration", UIMarkup::GetTimeString(scan->duration), "icon_action_train_time");
    Add("action_sub_scan_radius", std::to_string(Util::GetSpellConfig(m_config.castSpell)->radius),
        "icon_action_range");
}

void TroopInfoBars::AddTradeGoodBonus(Rows& rows, TagEnum troop, const TroopLevelConfig& config,
                                      const TroopLevelConfig* before) {
    if (troop != TagEnum::general_orvane) return;
    const auto add = [&rows](std::string_view captionId, std::string text, const char* icon, bool hasGrown = false) {
        if (hasGrown) text = Extensions::Colorized(text, UIMarkup::greenColor);
        InfoWinController::AddInfoBar(rows, MiscMessageMgr::GetWithLoc(captionId), std::move(text), icon).max = -1;
    };
    const auto say = [](std::string_view id, auto value) {
        return MiscMessageMgr::GetWithLoc(id, NumericFormatter::ToDelimitedString(value));
    };
    add("info_fast_reactivate_title", MiscMessageMgr::GetWithLoc("info_fast_reactivate_desc"), "icon_action_duration");
    // Only a strict rise is coloured: from 10 to 12 is a gain, from 12 to 12 is not. Without an
    // earlier config nothing is coloured.
    add("bonus_chance_ntg", say("info_orvane_ntgs_percent_desc_format", config.bonusNtgPercent), "icon_action_chest",
        before && config.bonusNtgPercent > before->bonusNtgPercent);
    add("bonus_maximum_ntg", say("info_orvane_ntgs_cap_desc_format", config.bonusNtgCapPerBattle),
        "icon_action_trade_good_cost", before && config.bonusNtgCapPerBattle > before->bonusNtgCapPerBattle);
}

// Unlike BuildAdditionalTroopNodeInfoBars, this takes the level as given, with no fallback to the
// player's. The nation is always the player's.
void TroopInfoBars::AddWarDeployment(Rows& rows, TagEnum troop, int level) {
    const auto node = TroopConfig::Get(troop);
    const auto config = TroopConfig::GetLevelConfig(troop, level);
    if (node && config) TroopInfoBars(rows, *node, level, ChooseNation(TagEnum::NULL_TAG), *config).AddWarDeployment();
}

// With the right artifact, a troop that falls in a war leaves others of the player's age behind.
void TroopInfoBars::AddWarDeployment() {
    constexpr int AGES_BEFORE_WARS = 4;
    const TagEnum tactic = TroopConfig::GetCastOnDeathSpell(m_type, m_nation, m_level);
    const TagEnum requirement = TroopConfig::GetCastOnDeathSpellRequirement(m_type, m_nation, m_level);
    // A troop without a requirement gets no row at all; it isn't treated as free of conditions.
    if (requirement == TagEnum::NULL_TAG || Util::GetActiveModifierMaxLevel(requirement) < 1) return;
    const SpellEffectConfig* artifact = FindFirstEffect(tactic, 1, "artifact_summon");
    if (!artifact) return;
    // Each age has a tactic of its own, found by its name. At age 5 the suffix is _level_1, at age
    // 7 it is _level_3.
    const std::string ofAge = ToText(tactic) + "_level_" + std::to_string(Main::pm()->GetAge() - AGES_BEFORE_WARS);
    const SpellEffectConfig* summon = FindFirstEffect(Tag::GetTagFromString(ofAge, true), 1, "summon");
    if (!summon || summon->summonedTroopKeys.empty()) return;
    // The two tactics share the work: the first names the modifier whose highest active level is
    // the number shown, and the one for the age names the troop. A modifier at level 3 shows 3
    // before the troop's name.
    Add("war_on_death_deployment",
        TextFormat::Format("{0} {1}", Util::GetActiveModifierMaxLevel(artifact->artifactModifier),
                           TroopConfig::GetDisplayName(summon->summonedTroopKeys.front())),
        "icon_action_summons");
}

}  // namespace game
