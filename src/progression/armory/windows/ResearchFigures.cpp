/*
 * Builds the rows that compare a unit at one level with the same unit at another.
 * GetResearchFigures picks TacticFigures, TroopFigures or CoalitionFigures by the kind of unit,
 * and each reads both levels from the configs and adds rows through FigureRows, so the order of
 * the calls is the order on screen. Values already include the bonuses that the config functions
 * apply. A builder object serves for one list: Make moves the rows out at the end.
 */
#include "progression/armory/windows/ResearchFigures.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/BoostEffectConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"

namespace game {

namespace {

// Sets both how a value is written and how large a change must be to be shown.
enum class FigureForm { Whole, Percent, Time };

// Percent expects the number as it is read, 25 for 25%; shares such as 0.25 have to be multiplied
// before.
std::string WriteFigure(float value, FigureForm form) {
    if (form == FigureForm::Time) return UIMarkup::GetTimeString(value);
    return NumericFormatter::ToDelimitedString(value) +
           (form == FigureForm::Percent ? NumericFormatter::PercentSign() : "");
}

// Collects the rows. A change that would be read as zero isn't shown.
class FigureRows {
  public:
    std::vector<InfoBarData> rows;

    // The returned reference holds only until the next row is added, as the vector may then move
    // its rows.
    InfoBarData& AddText(std::string caption, std::string value, std::string icon) {
        InfoBarData& row = rows.emplace_back();
        row.subtitle = std::move(caption);
        row.title = std::move(value);
        row.spriteId = std::move(icon);
        // Stays at -1 for a row without a bar; AddBar puts a real maximum in its place.
        row.max = -1;
        return row;
    }
    // Writes the current value and, beside it, the change to the next one. From 100 to 112 the
    // change is written as 12; a time going from 30 to 25 gives a change of 5 with negativeChange
    // set.
    InfoBarData& Add(std::string caption, float now, float next, std::string icon,
                     FigureForm form = FigureForm::Whole) {
        InfoBarData& row = AddText(std::move(caption), WriteFigure(now, form), std::move(icon));
        // A whole number or percentage must change by at least 0.5 and a time by at least 1. From
        // 100 to 100.4 the row shows 100 and no change.
        const float change = next - now, least = form == FigureForm::Time ? 1.0f : 0.5f;
        if (std::abs(change) < least) return row;
        // The change is written without its sign, which negativeChange carries alone.
        row.changedAmount = WriteFigure(std::abs(change), form);
        row.negativeChange = change < 0;
        return row;
    }
    // Like Add, with a bar that reaches from the current value towards the best one, which callers
    // take from the unit's maximum level.
    void AddBar(std::string caption, float now, float next, float best, std::string icon) {
        InfoBarData& row = Add(std::move(caption), now, next, std::move(icon));
        row.current = now;
        row.max = best;
    }
};

std::string FigureName(std::string_view id) {
    return MiscMessageMgr::GetWithLoc(id);
}

// --- troops

class TroopFigures : FigureRows {
  public:
    TroopFigures(TagEnum troop, int32_t level, int32_t next) : m_troop(troop), m_level(level), m_next(next) {}

    // Adds the groups of rows in their order on screen. If either level has no config the list is
    // empty; the methods below rely on that and use both configs untested.
    std::vector<InfoBarData> Make() {
        m_config = TroopConfig::GetLevelConfig(m_troop, m_level);
        m_nextConfig = TroopConfig::GetLevelConfig(m_troop, m_next);
        if (!m_config || !m_nextConfig) return {};
        // Must be known before AddDamage and AddTraining, which take the ends of their bars from
        // it.
        m_bestLevel = TroopConfig::GetMaxLevel(m_troop);
        AddBar(FigureName("action_sub_hitpoints"), Health(m_level), Health(m_next),
               TroopConfig::GetMaxLevelMaxHealthWithBonuses(m_troop), "icon_action_hitpoints");
        if (!Is(TagEnum::cannot_attack)) AddDamage();
        AddDeployment();
        AddScan();
        AddRuns();
        AddTraining();
        // rows is a member and wouldn't be moved by a plain return, so the move is spelled out.
        // The object is spent afterwards.
        return std::move(rows);
    }

  private:
    bool Is(TagEnum tag) const { return TroopConfig::HasTag(m_troop, tag); }
    bool IsGeneral() const { return TroopConfig::GetType(m_troop) == TagEnum::general; }
    float Health(int32_t level) const {
        return TroopConfig::GetMaxHealthWithBonusesAtHome(m_troop, level, TagEnum::NULL_TAG);
    }

    // Damage per second, or per hit for units that hit only once.
    float Damage(int32_t level, TagEnum target = TagEnum::NULL_TAG) const {
        // Adds the flat bonus to the damage, multiplies by the bonus against the target if one is
        // given, then divides by the time between attacks. With 90 + 10 damage, a multiplier of 3
        // and an attack each 0.8 s that is 300 / 0.8 = 375.
        const auto config = TroopConfig::GetLevelConfig(m_troop, level);
        const TagEnum nation = Main::pm()->GetNation();
        float damage = TroopConfig::GetDamageWithBonuses(m_troop, level) +
                       static_cast<float>(TroopConfig::GetFlatDamageBonus(m_troop, nation, level));
        if (target != TagEnum::NULL_TAG)
            damage *= TroopConfig::GetDamageMultiplierWithBonusesForTarget(m_troop, level, target, config.get());
        // Here the damage isn't divided, so the figure is for one hit. Rounding down comes last,
        // after the multiplier, so no fraction is lost earlier.
        if (m_troop == TagEnum::commando || TroopConfig::IsHybrid(m_troop, nation, level)) return std::floor(damage);
        const float period = TroopConfig::GetAttackSpeedWithBonuses(m_troop, level);
        // A period of 0 gives 0 instead of a division by zero.
        return period > 0 ? std::floor(damage / period) : 0;
    }

    // Adds the general figure first, under another caption and icon for healers, and then one bar
    // for each target that the troop is strong against.
    void AddDamage() {
        const bool heals = Is(TagEnum::healer);
        AddBar(FigureName(heals ? "action_sub_dps_heal" : "action_sub_dps"), Damage(m_level), Damage(m_next),
               Damage(m_bestLevel), heals ? "icon_action_heals" : "icon_action_dps");
        if (heals || m_troop == TagEnum::rangedsiege) return;
        // The targets are those of the next level, so one that is new there gets a row too; its
        // current value comes from the same calculation at the current level.
        for (const DamageMultiplierConfig& favoured : m_nextConfig->DamageMultipliers)
            AddBar(FigureName(Util::GetDamageBonusTargetTextId(favoured.Target)), Damage(m_level, favoured.Target),
                   Damage(m_next, favoured.Target), Damage(m_bestLevel, favoured.Target), "icon_action_dps");
    }

    // Covers troops that deploy units and others with a cooldown of their own. The cooldown that
    // lets the latter in is read at the current level only.
    void AddDeployment() {
        const bool deploys = Is(TagEnum::deploys_units);
        if (!deploys && m_config->deployCooldownInSeconds <= 0) return;
        const PlayerModel& player = *Main::pm();
        // A first deployment with its own delay gets a separate row, and the regular cooldown is
        // then captioned as the additional one. With a delay of 0 there is just the regular row.
        const float first = TroopConfig::GetFirstDeployInSecondsWithBonuses(player, m_troop, m_level);
        if (deploys && first > 0)
            Add(FigureName("action_sub_first_deployment_cooldown"), first,
                TroopConfig::GetFirstDeployInSecondsWithBonuses(player, m_troop, m_next), "icon_action_train_time",
                FigureForm::Time);
        Add(FigureName(deploys && first > 0 ? "action_sub_additional_deployment_cooldown"
                                            : "action_sub_deployment_cooldown"),
            TroopConfig::GetDeployCooldownInSecondsWithBonuses(player, m_troop, m_level),
            TroopConfig::GetDeployCooldownInSecondsWithBonuses(player, m_troop, m_next), "icon_action_train_time",
            FigureForm::Time);
        if (deploys) AddDeployedUnit();
    }

    // Compares the unit that the troop deploys. Both its kind and its level can depend on the
    // troop's level, so the helpers below look them up anew for each level they are asked about.
    void AddDeployedUnit() {
        const auto unitAt = [this](int32_t level) { return TroopConfig::GetDeployedUnitName(m_troop, level); };
        const auto levelAt = [this](int32_t level) { return TroopConfig::GetDeployedUnitLevel(m_troop, level); };
        const auto countAt = [this](int32_t level) {
            return static_cast<float>(TroopConfig::HomeCallOnly_GetNumUnitsDeployedPerUseWithBonuses(m_troop, level));
        };
        // Both levels must deploy a troop; otherwise there is nothing to compare, and the lookups
        // below would be made for something else.
        if (!Util::IsTroop(unitAt(m_level)) || !Util::IsTroop(unitAt(m_next))) return;
        const auto healthAt = [&](int32_t level) {
            return TroopConfig::GetMaxHealthWithBonusesAtHome(unitAt(level), levelAt(level), TagEnum::NULL_TAG);
        };
        const auto damageAt = [&](int32_t level) {
            const auto config = TroopConfig::GetLevelConfig(unitAt(level), levelAt(level));
            const float period = TroopConfig::GetAttackSpeed(unitAt(level), levelAt(level));
            // Without a config or an attack period the damage counts as 0, which also keeps the
            // division below possible.
            if (!config || period <= 0) return 0.0f;
            return std::floor(TroopConfig::GetDamageWithBonuses(*config, unitAt(level), m_troop) / period);
        };
        // The captions name the unit as it is at the next level, even where the value beside them
        // is the current one.
        const std::string name = TroopConfig::GetDisplayName(unitAt(m_next), levelAt(m_next));
        Add(MiscMessageMgr::GetWithLoc("action_sub_troop_per_deployment", name), countAt(m_level), countAt(m_next),
            "icon_action_wave_size");
        Add(MiscMessageMgr::GetWithLoc("action_sub_deployed_troop_dps", name), damageAt(m_level), damageAt(m_next),
            "icon_action_dps");
        Add(MiscMessageMgr::GetWithLoc("action_sub_deployed_troop_health", name), healthAt(m_level), healthAt(m_next),
            "icon_action_hitpoints");
    }

    // For a troop whose scan weakens targets for the rest of the army.
    void AddScan() {
        // Gives the first effect of the spell that the troop casts, if it weakens; later effects
        // aren't looked at. The test for an empty list has to stand before front(), which is
        // undefined on one.
        const auto find = [](const TroopLevelConfig& config) -> const SpellEffectConfig* {
            const auto effects = SpellConfig::GetEffects(config.castSpell, config.spellLevel);
            return config.spellLevel < 1 || effects.empty() || effects.front()->type != "weaken" ? nullptr
                                                                                                 : effects.front();
        };
        const SpellEffectConfig *now = find(*m_config), *next = find(*m_nextConfig);
        // A scan that exists at one of the two levels only isn't shown, as there is nothing to set
        // it against.
        if (!now || !next) return;
        const auto amount = [](const SpellEffectConfig& scan) { return static_cast<float>(scan.amount); };
        Add(FigureName("action_sub_scan_damage_bonus"), amount(*now), amount(*next), "icon_action_dps",
            FigureForm::Percent);
        // The figure against walls is the normal one times a factor: an amount of 20 with a factor
        // of 3 reads 60%. Both parts are taken from the same level, so either can cause the
        // change.
        Add(FigureName("action_sub_scan_damage_vs_walls_bonus"), now->amountBonusVsWalls * amount(*now),
            next->amountBonusVsWalls * amount(*next), "icon_action_dps", FigureForm::Percent);
        Add(FigureName("action_sub_scan_duration"), static_cast<float>(now->duration),
            static_cast<float>(next->duration), "icon_action_train_time", FigureForm::Time);
        // The radius belongs to the spell and not to its level, so this row has no change.
        AddText(FigureName("action_sub_scan_radius"), std::to_string(Util::GetSpellConfig(m_config->castSpell)->radius),
                "icon_action_range");
    }

    // Adds a row for each kind of run that the troop has at the next level. Runs that it only
    // gains there show 0 now and the full number as the change.
    void AddRuns() {
        const auto add = [this](const char* caption, int32_t now, int32_t next) {
            if (next > 0)
                Add(FigureName(caption), static_cast<float>(now), static_cast<float>(next), "icon_action_dps");
        };
        if (!m_config->hideInfowinStrafingRuns)
            add("action_sub_strafing_runs", m_config->strafingRuns, m_nextConfig->strafingRuns);
        add("action_sub_bombing_runs", m_config->bombingRuns, m_nextConfig->bombingRuns);
    }

    // Adds the range and what training takes. Aircraft get no range, and generals nothing but the
    // range, as the return comes before cost, housing and time.
    void AddTraining() {
        if (!TroopConfig::IsAir(m_troop)) AddRange();
        if (IsGeneral()) return;
        // The resource of the next level picks the icon for both. What is neither food nor gold is
        // shown as oil.
        const TagEnum pays = m_nextConfig->buildCostType;
        // The row depends on the next level's cost, so a troop that is free there has none,
        // whatever it costs now.
        if (m_nextConfig->buildCostAmount > 0)
            AddBar(FigureName("action_sub_training_cost"), static_cast<float>(m_config->buildCostAmount),
                   static_cast<float>(m_nextConfig->buildCostAmount),
                   static_cast<float>(TroopConfig::GetBuildCostAmount(m_troop, m_bestLevel)),
                   pays == TagEnum::FOOD   ? "icon_action_food"
                   : pays == TagEnum::GOLD ? "icon_action_gold"
                                           : "icon_action_oil");
        Add(FigureName(TroopConfig::IsAir(m_troop) ? "action_sub_air_housing_space" : "action_sub_housing_space"),
            static_cast<float>(TroopConfig::GetQueueCost(m_troop, m_level)),
            static_cast<float>(TroopConfig::GetQueueCost(m_troop, m_next)), "icon_action_housing_space");
        Add(FigureName("action_sub_train_time"), static_cast<float>(TroopConfig::GetBuildTime(m_troop, m_level)),
            static_cast<float>(TroopConfig::GetBuildTime(m_troop, m_next)), "icon_action_train_time", FigureForm::Time);
    }

    // Writes the range as text, or the word for melee in its place, which then has no change.
    void AddRange() {
        const float now = TroopConfig::GetAttackRadiusWithBonuses(m_troop, m_level);
        const float next = TroopConfig::GetAttackRadiusWithBonuses(m_troop, m_next);
        const bool isMelee = m_nextConfig->isMeleeRangeDescription;
        InfoBarData& row =
            AddText(FigureName("action_sub_range"),
                    isMelee ? FigureName("train_melee") : TextFormat::Format("{0}", now), "icon_action_range");
        // Set by hand because Add would drop a change below 0.5: from 4 to 4.25 the row shows
        // 0.25. Only an increase is shown.
        if (!isMelee && next > now) row.changedAmount = TextFormat::Format("{0}", next - now);
    }

    TagEnum m_troop;
    // m_bestLevel is a placeholder until Make reads the real one.
    int32_t m_level, m_next, m_bestLevel = 1;
    std::shared_ptr<const TroopLevelConfig> m_config, m_nextConfig;
};

// --- tactics

class TacticFigures : FigureRows {
  public:
    using Effect = SpellEffectConfig;
    TacticFigures(TagEnum tactic, int32_t level, int32_t next) : m_tactic(tactic), m_level(level), m_next(next) {}

    // Compares each effect with the last one of the same type at the current level. Effects that are new at the next
    // level are compared with themselves.
    std::vector<InfoBarData> Make() {
        const auto before = SpellConfig::GetEffects(m_tactic, m_level);
        for (const Effect* effect : SpellConfig::GetEffects(m_tactic, m_next)) {
            if (effect->skipInInfoWins) continue;
            // Starting from the effect itself makes the difference 0 if no match is found, so Add
            // shows the value without a change.
            const Effect* now = effect;
            for (const Effect* old : before)
                if (!old->skipInInfoWins && old->type == effect->type) now = old;
            AddEffect(*now, *effect);
        }
        return std::move(rows);
    }

  private:
    // Raises an amount by a percentage: 200 with a bonus of 15 gives 200 * 115 / 100 = 230. A
    // bonus of 0 leaves it as it is.
    float Raised(int32_t amount, int32_t percent) const {
        return static_cast<float>(amount) * (static_cast<float>(percent) + 100) / 100;
    }
    void AddScaled(const char* caption, const char* icon, const Effect& now, const Effect& next,
                   FigureForm form = FigureForm::Whole) {
        // The same bonus applies to both levels, so it raises the change along with the value: 100
        // to 120 at 50% reads 150 and 30.
        const int32_t bonus = SpellConfig::GetDamageBonus(m_tactic);
        Add(FigureName(caption), Raised(now.amount, bonus), Raised(next.amount, bonus), icon, form);
    }
    // Takes fractions of 1 and shows percent: 0.25 to 0.3 reads 25% with a change of 5%. A change
    // below half a percentage point isn't shown.
    void AddShare(const char* caption, const char* icon, float now, float next) {
        Add(FigureName(caption), now * 100, next * 100, icon, FigureForm::Percent);
    }
    // The rally has several like effects, and only the first gets a row.
    bool MayTell(int32_t& times) const { return times++ == 0 || m_tactic != TagEnum::trade_radial_rally; }
    void AddDuration(int32_t now, int32_t next) {
        // Durations and speed boosts have separate counters, so the rally still gets one row of
        // each kind. For other tactics the counter goes up but holds nothing back.
        if (!MayTell(m_durations)) return;
        const int32_t bonus = SpellConfig::GetDurationBonus(m_tactic, false);
        Add(FigureName("action_sub_duration"), Raised(now, bonus), Raised(next, bonus), "icon_action_duration",
            FigureForm::Time);
    }

    // Chooses the rows by the type of the next effect; the current one has the same type, as Make
    // pairs them. A type that isn't named here adds no row.
    void AddEffect(const Effect& now, const Effect& next) {
        const std::string& type = next.type;
        if (type == "summon") {
            InfoBarData& row = Add(FigureName("action_sub_summons"), static_cast<float>(now.amount),
                                   static_cast<float>(next.amount), "icon_action_summons");
            // The unit's description follows the number in the value, while the change stays a
            // bare number.
            row.title += " " + Tag::GetTagDescription(next.troopType);
        } else if (type == "lockdown" || type == "halt_defender_production" || type == "invulnerable") {
            // For these types amount is the duration itself. So it is for protection, speed_boost
            // and empower, whose strength is in other fields, whereas markers and weakening have a
            // field for the duration.
            AddDuration(now.amount, next.amount);
        } else if (type == "protection") {
            AddShare("action_sub_protection", "icon_action_protection", now.damageBonus, next.damageBonus);
            AddDuration(now.amount, next.amount);
        } else if (type == "heal") {
            AddScaled("action_sub_heals", "icon_action_heals", now, next);
        } else if (type == "damage") {
            AddScaled("action_sub_damage", "icon_action_damage", now, next);
        } else if (type == "convert") {
            // This bonus is a number of units that is added, not a percentage: a bonus of 2 turns
            // 5 into 7. It is the same on both sides and so doesn't affect the change.
            const auto bonus = static_cast<float>(SpellConfig::GetConvertBonus(m_tactic));
            Add(FigureName("action_sub_convert"), bonus + static_cast<float>(now.amount),
                bonus + static_cast<float>(next.amount), "icon_action_summons");
            AddShare("action_sub_attack_speed_reduction", "icon_action_damage", now.attackSpeedBonus,
                     next.attackSpeedBonus);
            AddShare("action_sub_takes_damage", "icon_action_damage", now.damageBonus, next.damageBonus);
        } else if (type == "speed_boost") {
            AddDuration(now.amount, next.amount);
            // speedBonus is a factor in which 1 means no boost, so 1 is taken off before the
            // multiplier applies: 1.3 with a multiplier of 1.5 gives 0.45 and reads 45%.
            const float factor = SpellConfig::GetAssaultRallyBonusMultiplier(m_tactic);
            if (MayTell(m_speedBoosts))
                AddShare("action_sub_boost_speed", "icon_action_duration", factor * (now.speedBonus - 1),
                         factor * (next.speedBonus - 1));
        } else if (type == "empower") {
            AddDuration(now.amount, next.amount);
            AddShare("action_sub_damage", "icon_action_damage", now.damageBonus, next.damageBonus);
            // The current level alone decides whether this row appears; at exactly 1 it is left
            // out.
            if (now.attackSpeedBonus != 1)
                AddShare("action_sub_attack_speed", "icon_action_damage", now.attackSpeedBonus, next.attackSpeedBonus);
        } else if (type == "weaken") {
            AddWeakening(now, next);
        } else if (type == "reveal") {
            Add(FigureName("action_sub_radius"), static_cast<float>(now.radius), static_cast<float>(next.radius),
                "icon_action_radius");
        } else if (type == "spell_marker") {
            AddMarker(now, next);
        }
    }

    // Uses the configured values as they are. The duration goes straight to Add and not through
    // AddDuration, so the duration bonus isn't counted in.
    void AddWeakening(const Effect& now, const Effect& next) {
        const auto amount = [](const Effect& effect) { return static_cast<float>(effect.amount); };
        Add(FigureName("action_sub_weakened_damage"), amount(now), amount(next), "icon_action_damage",
            FigureForm::Percent);
        // The wall factor multiplies the amount, as for a troop's scan.
        Add(FigureName("action_sub_weakened_damage_wall"), now.amountBonusVsWalls * amount(now),
            next.amountBonusVsWalls * amount(next), "icon_action_damage", FigureForm::Percent);
        Add(FigureName("action_sub_duration"), static_cast<float>(now.duration), static_cast<float>(next.duration),
            "icon_action_duration", FigureForm::Time);
    }

    // Adds what the marker does and then how long it lasts. Healing and damage are percentages
    // here, unlike the plain effects of these kinds, which show whole numbers.
    void AddMarker(const Effect& now, const Effect& next) {
        if (next.markerType == TagEnum::heal) {
            AddScaled("action_sub_heals", "icon_action_heals", now, next, FigureForm::Percent);
        } else if (next.markerType == TagEnum::dot) {
            AddScaled("action_sub_damage", "icon_action_damage", now, next, FigureForm::Percent);
        } else if (next.markerType == TagEnum::trade_decoy) {
            Add(FigureName("action_sub_decoy_amount"), static_cast<float>(now.amount), static_cast<float>(next.amount),
                "icon_action_wave_size");
            // The health of the decoys is looked up by the tactic's level and not read from the
            // effects, so this row needs m_level and m_next.
            Add(FigureName("action_sub_decoy_health"),
                static_cast<float>(SpellConfig::GetTotalDecoyHealthAmountWithBonus(m_level)),
                static_cast<float>(SpellConfig::GetTotalDecoyHealthAmountWithBonus(m_next)), "statHealth");
        } else {
            // Leaves before the duration, so an unknown kind of marker gets no row at all.
            return;
        }
        AddDuration(now.duration, next.duration);
    }

    TagEnum m_tactic;
    // The counters start at 0 for each object and run through the whole list, which is another
    // reason to call Make only once.
    int32_t m_level, m_next, m_durations = 0, m_speedBoosts = 0;
};

// --- coalitions

// The trade goods that the embassy charges for the coalition increase with its level.
void AddTradeGoodPrices(FigureRows& figures, TagEnum coalition, int32_t level, int32_t next) {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    const auto* trade = embassy ? embassy->Get<TradeHelper>() : nullptr;
    const RecipeConfig* recipe = trade ? trade->GetRecipe(Util::GetCoalitionRecipeName(coalition)) : nullptr;
    // Without an embassy, its TradeHelper or a recipe for the coalition there are no prices, and
    // the other rows stand alone.
    if (!recipe) return;
    // Goods are matched by tag, so one that is charged at only one of the two levels gets no row.
    // The tag also makes up the ids of caption and icon, which must exist for each good.
    for (const DeltaConfig& now : recipe->GetInputs(level))
        for (const DeltaConfig& later : recipe->GetInputs(next))
            if (now.tag == later.tag)
                figures.Add(FigureName(ToText(now.tag) + "_cost_title"), static_cast<float>(now.GetAmount()),
                            static_cast<float>(later.GetAmount()), "icon_action_" + ToText(now.tag));
}

// Adds the effects, then the troops, then the prices in trade goods.
std::vector<InfoBarData> CoalitionFigures(TagEnum kind, const CoalitionHelperConfig& coalition, int32_t level,
                                          int32_t next) {
    FigureRows figures;
    // Pairs the effects of both levels by type, in the order of the next level. An effect that is
    // new there finds no partner and gets no row, unlike a new effect of a tactic.
    for (const BoostEffectConfig& later : coalition.GetEffects(next))
        for (const BoostEffectConfig& now : coalition.GetEffects(level))
            if (later.shouldShow && now.type == later.type)
                figures.Add(FigureName(later.effectTitle),
                            static_cast<float>(now.GetCoalitionBoostedAmount(*Main::pm())),
                            static_cast<float>(later.GetCoalitionBoostedAmount(*Main::pm())), later.effectSpriteID,
                            now.isPercent ? FigureForm::Percent : FigureForm::Whole);
    // Each troop that both levels share gives two rows, one for its number and one for its level.
    // Here the order is that of the current level.
    for (const CoalitionTroopConfig& now : coalition.GetCoalitionTroops(level))
        for (const CoalitionTroopConfig& later : coalition.GetCoalitionTroops(next)) {
            if (now.type != later.type) continue;
            // The name is the one at the troop's current level.
            const std::string name = TroopConfig::GetDisplayName(now.type, now.level);
            figures.Add(MiscMessageMgr::GetWithLoc("coalition_troop_amount_title", name),
                        static_cast<float>(now.amount), static_cast<float>(later.amount), "icon_action_wave_size");
            figures.Add(MiscMessageMgr::GetWithLoc("coalition_troop_level_title", name), static_cast<float>(now.level),
                        static_cast<float>(later.level), "icon_action_boost_amount");
        }
    AddTradeGoodPrices(figures, kind, level, next);
    // rows is part of a local object and not a local itself, so only the explicit move avoids a
    // copy.
    return std::move(figures.rows);
}

}  // namespace

// Expects the current level first and the one to compare it with second; equal levels give rows
// without changes. A unit that is no tactic, troop or known coalition gives an empty list.
std::vector<InfoBarData> GetResearchFigures(TagEnum unit, int32_t level, int32_t next) {
    if (Util::GetSpellConfig(unit)) return TacticFigures(unit, level, next).Make();
    if (Util::IsTroop(unit)) return TroopFigures(unit, level, next).Make();
    const CoalitionHelperConfig* coalition = CoalitionHelperConfig::Get(unit);
    return coalition ? CoalitionFigures(unit, *coalition, level, next) : std::vector<InfoBarData>();
}

}  // namespace game
