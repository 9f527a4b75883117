/*
 * Fills the info window for a tactic at a given level. SetSpell sets the texts, the traits and the
 * picture, and BuildSpellInfoBars puts in the figures, which TacticRows works out in its
 * constructor. That adds the rows of the tactic itself and then passes each effect of the level to
 * the method listed for its type in AddEffect. Bonuses come from SpellConfig and the player's
 * stats, so the figures are those the player gets, not just the configured ones.
 */
#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/armory/ResearchUtils.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

// The page of a tactic at one level.
namespace game {
namespace {

// A tactic's stat rows: its own, then those of each effect.
class TacticRows {
  public:
    // The rows are complete when the constructor returns. The config is kept by reference and must
    // outlive this object.
    TacticRows(const SpellConfig& tactic, int level) : m_tactic(tactic), m_level(level) {
        // Special deal troops and recursive casts get neither a build time nor a radius.
        if (tactic.particleName != TagEnum::spell_specialdealtroops && !tactic.recursiveCast) {
            AddBuildTime();
            AddRadius();
        }
        if (!tactic.capExempt) Add("tactics_space", std::to_string(tactic.popValue), "icon_troops_capacity");
        for (const SpellEffectConfig* effect : SpellConfig::GetEffects(tactic.name, level)) AddEffect(*effect);
    }

    InfoWinController::Rows rows;

  private:
    using Effect = SpellEffectConfig;

    static std::string Whole(auto number) { return NumericFormatter::ToDelimitedString(number); }
    // Takes a share, so 0.25 is shown as 25 percent. Amounts that are percentages already must go
    // to ToPercentString directly.
    static std::string Percent(float share) { return NumericFormatter::ToPercentString(share * 100); }
    // Raises an amount by a percentage: 200 with 15 gives (15 + 100) / 100 * 200 = 230. The sum is
    // a float before the division, or the fraction would be lost.
    static float Raise(int amount, int percent) {
        return (static_cast<float>(percent) + 100) / 100 * static_cast<float>(amount);
    }

    // Heals and the pulses of markers use this too, so the damage bonus raises them as well.
    float Damage(const Effect& effect) const {
        return Raise(effect.amount, SpellConfig::GetDamageBonus(m_tactic.name));
    }
    // For effects that call this, the amount is a time in seconds. Weakening and markers take
    // theirs from the duration field instead.
    float Seconds(const Effect& effect) const {
        return Raise(effect.amount, SpellConfig::GetDurationBonus(m_tactic.name, true));
    }
    // The rally has several similar effects, and only the first gets a row.
    bool MayTell(int& times) const { return times++ == 0 || m_tactic.name != TagEnum::trade_radial_rally; }

    void Add(std::string_view captionId, std::string value, std::string icon) {
        InfoWinController::AddInfoBar(rows, MiscMessageMgr::GetWithLoc(captionId), std::move(value), std::move(icon))
            .max = 1;
    }
    void AddDuration(float seconds) {
        Add("action_sub_duration", UIMarkup::GetRoundedTimeString(seconds), "icon_action_duration");
    }
    void AddFirstDuration(float seconds) {
        if (MayTell(m_numDurationsAdded)) AddDuration(seconds);
    }

    void AddBuildTime() {
        const double seconds = SpellMgr::GetBuildTime(m_tactic.name);
        const std::string time =
            seconds < 1 ? MiscMessageMgr::GetWithLoc("info_time_instant") : UIMarkup::GetTimeString(seconds);
        // The colour marks a boosted time, and also applies to the word for instant, which stands
        // for anything below one second.
        Add("action_sub_build_time",
            SpellMgr::HasBuildTimeBoost() ? Extensions::Colorized(time, UIMarkup::bonusColor) : time,
            "icon_action_build_time");
    }

    // A sweep for traps reaches farther with each level.
    int Radius() const {
        for (const Effect* effect : SpellConfig::GetEffects(m_tactic.name, m_level))
            if (effect->type == "reveal") return effect->radius;
        // Without a reveal effect at this level the tactic's own radius counts.
        return m_tactic.radius;
    }
    void AddRadius() {
        // A radius of 0 or 1 reads as a single target; numbers start at 2.
        if (Radius() >= 2) return Add("action_sub_radius", Whole(Radius()), "icon_action_radius");
        Add("action_sub_radius", MiscMessageMgr::GetWithLoc("action_single_target"), "icon_action_single_target");
    }

    void AddEffect(const Effect& effect) {
        // A new effect type needs an entry here to be shown. A type that isn't listed adds no row,
        // such as reveal, which only Radius reads.
        static constexpr std::pair<std::string_view, void (TacticRows::*)(const Effect&)> KINDS[] = {
            {"summon", &TacticRows::AddSummon},
            {"lockdown", &TacticRows::AddLockdown},
            {"halt_defender_production", &TacticRows::AddLockdown},
            {"protection", &TacticRows::AddProtection},
            {"heal", &TacticRows::AddHeal},
            {"damage", &TacticRows::AddDamage},
            {"convert", &TacticRows::AddConvert},
            {"invulnerable", &TacticRows::AddEmpower},
            {"empower", &TacticRows::AddEmpower},
            {"speed_boost", &TacticRows::AddSpeedBoost},
            {"weaken", &TacticRows::AddWeakening},
            {"spell_marker", &TacticRows::AddMarker},
            {"missile_launch", &TacticRows::AddMissiles},
            {"event_missile_launch", &TacticRows::AddMissiles},
        };
        for (const auto& [type, add] : KINDS)
            if (type == effect.type) (this->*add)(effect);
    }

    void AddSummon(const Effect& effect) {
        // Without a list of troops the effect names just a troop type and one amount for it.
        if (effect.summonedTroopKeys.empty())
            return Add("action_sub_summons", Whole(effect.amount) + " " + Tag::GetTagDescription(effect.troopType),
                       "icon_action_summons");
        // The four lists belong together by index. The shortest sets the count, so 3 keys with 2
        // amounts give at most 2 rows and no read past an end.
        const size_t count = std::min({effect.summonedTroopKeys.size(), effect.summonedTroopAmounts.size(),
                                       effect.summonedTroopLevels.size(), effect.summonedTroopNations.size()});
        for (size_t i = 0; i < count; ++i) {
            const TagEnum troop = effect.summonedTroopKeys[i];
            if (!Util::IsTroop(troop)) continue;
            const std::string name =
                TroopConfig::GetDisplayName(troop, effect.summonedTroopNations[i], effect.summonedTroopLevels[i]);
            Add("action_sub_summons", Whole(effect.summonedTroopAmounts[i]) + " " + name, "icon_action_summons");
        }
    }

    void AddLockdown(const Effect& effect) { AddDuration(Seconds(effect)); }

    void AddProtection(const Effect& effect) {
        Add("action_sub_protection", Percent(effect.damageBonus), "icon_action_protection");
        AddFirstDuration(Seconds(effect));
    }

    void AddHeal(const Effect& effect) { Add("action_sub_heals", Whole(Damage(effect)), "icon_action_heals"); }

    void AddDamage(const Effect& effect) {
        Add("action_sub_damage", Whole(Damage(effect)), "icon_action_damage");
        // The extra row shows the whole damage against the favoured target: 100 with a multiplier
        // of 1.5 reads as 150. It needs both a multiplier above 0 and a target.
        if (effect.damageMultiplierAmount > 0 && effect.damageMultiplierTarget != TagEnum::NULL_TAG)
            Add(effect.GetDamageMultiplierDesc(), Whole(Damage(effect) * effect.damageMultiplierAmount),
                "icon_action_damage");
    }

    void AddConvert(const Effect& effect) {
        // The bonus is a flat number, not a percentage: 2 and an amount of 3 make 5. The sum is
        // taken in 64 bits so that it can't overflow.
        const int64_t converted = int64_t{SpellConfig::GetConvertBonus(m_tactic.name)} + effect.amount;
        Add("action_sub_convert", std::to_string(converted), "icon_action_summons");
        Add("action_sub_attack_speed_reduction", Percent(effect.attackSpeedBonus), "icon_action_damage");
        Add("action_sub_takes_damage", Percent(effect.damageBonus), "icon_action_damage");
    }

    void AddEmpower(const Effect& effect) {
        Add("action_sub_damage_boost", Percent(effect.damageBonus), "icon_action_damage");
        // The value is a factor, and 1 means no change, so it gets no row. 0.8 gives 1 - 0.8 =
        // 0.2, shown as 20 percent.
        if (effect.attackSpeedBonus != 1)
            Add("action_sub_attack_speed_boost_reduction", Percent(1 - effect.attackSpeedBonus), "icon_action_damage");
        AddFirstDuration(Seconds(effect));
    }

    void AddSpeedBoost(const Effect& effect) {
        AddFirstDuration(Seconds(effect));
        // The speed is a factor as well, and only the part above 1 is the gain: 1.5 with a
        // multiplier of 2 gives 2 * 0.5 = 1, or 100 percent.
        const float gain = SpellConfig::GetAssaultRallyBonusMultiplier(m_tactic.name) * (effect.speedBonus - 1);
        if (MayTell(m_numSpeedBoostsAdded)) Add("action_sub_boost_speed", Percent(gain), "icon_action_duration");
    }

    void AddWeakening(const Effect& effect) {
        // The amount is a percentage already, so Percent would make it a hundred times too large.
        // For walls it is multiplied: 20 with a factor of 1.5 gives 30.
        const auto amount = static_cast<float>(effect.amount);
        Add("action_sub_weakened_damage", NumericFormatter::ToPercentString(amount), "icon_action_damage");
        Add("action_sub_weakened_damage_wall", NumericFormatter::ToPercentString(effect.amountBonusVsWalls * amount),
            "icon_action_damage");
        AddDuration(static_cast<float>(effect.duration));
    }

    void AddMarker(const Effect& effect) {
        if (effect.markerType == TagEnum::heal) {
            Add("action_sub_heals", NumericFormatter::ToPercentString(Damage(effect)), "icon_action_heals");
        } else if (effect.markerType == TagEnum::dot) {
            Add("action_sub_damage", NumericFormatter::ToPercentString(Damage(effect)), "icon_action_damage");
        } else if (effect.markerType == TagEnum::trade_decoy) {
            Add("action_sub_decoy_amount", Whole(effect.amount), "icon_action_wave_size");
            // The health depends on the tactic's level, not on the effect.
            Add("action_sub_decoy_health", Whole(SpellConfig::GetTotalDecoyHealthAmountWithBonus(m_level)),
                "statHealth");
        } else {
            // Any other marker leaves here, before the duration and the pulse, and so adds no rows
            // at all.
            return;
        }
        // The bonus is looked up by the marker's type, not by the tactic's name as in Seconds.
        AddFirstDuration(Raise(effect.duration, SpellConfig::GetDurationBonus(effect.markerType, false)));
        Add("action_sub_pulse", UIMarkup::GetTimeString(effect.pulse), "icon_action_pulse");
    }

    void AddMissiles(const Effect& effect) {
        const PlayerModel& player = *Main::pm();
        const bool isOfEvent = effect.type == "event_missile_launch";
        // Missiles of an event get no bonus from the player's silo and have a count of their own.
        // For the others, 500 with a bonus of 20 gives 600.
        const int bonus = isOfEvent ? 0 : player.GetTotalStat(TagEnum::TECH_OFFENSIVE_MISSILE_SILO_DAMAGE_BONUS);
        Add("action_sub_damage", Whole(Raise(effect.amount, bonus)), "icon_action_damage");
        Add("cannon_info_damage_type", MiscMessageMgr::GetWithLoc("cannon_info_damage_type_area"),
            "icon_action_disp_spells");
        Add("action_sub_num_missiles",
            Whole(player.GetTotalStat(isOfEvent ? TagEnum::EVENT_NUM_MISSILES : TagEnum::NUM_MISSILES)),
            "icon_action_missile");
    }

    const SpellConfig& m_tactic;
    int m_level;
    // Two counters, because a speed boost tells its duration first. With a shared one the rally's
    // first speed row would already count as a repeat and be dropped.
    int m_numDurationsAdded = 0, m_numSpeedBoostsAdded = 0;
};

}  // namespace

void InfoWinController::SetSpell(TagEnum spellType, int spellLevel) {
    const SpellConfig* tactic = Util::GetSpellConfig(spellType);
    // Checked before anything is reset, as all that follows reads the config.
    if (!tactic) return Close();
    m_entityType = spellType;
    ResetInfoWindow();
    SetTitle(tactic->GetDisplayName());
    descriptionLabel->SetText(tactic->GetDescription());
    ShowTrait(*tacticStrengthTitle, "info_strength_title", *tacticStrengthDesc, tactic->GetDamageBonusDesc());
    ShowTrait(*tacticWeaknessTitle, "info_weakness_title", *tacticWeaknessDesc, tactic->GetWeaknessDesc());
    ShowIcon(Util::GetSpellSpriteName(spellType, spellLevel));
    BuildSpellInfoBars(*tactic, spellLevel);
    // Research is offered only on the page of the level the player has now; the same tactic opened
    // at another level shows no button.
    if (Util::IsWarAcademyTactic(spellType) && spellLevel == Main::pm()->GetSpellLevel(spellType) &&
        ResearchUtils::IsResearchAvailableForUnit(spellType, true, true))
        EnableUpgradeButton(spellType);
}

void InfoWinController::BuildSpellInfoBars(const SpellConfig& tactic, int spellLevel) {
    ResetInfoBars();
    // The tactic's list has no row template of its own and copies duoInfoBar. The temporary
    // TacticRows lives until the call ends, which keeps the span of its rows valid.
    BuildInfoBars(*tacticStatTopPanel, *tacticInfoBarGrid, *duoInfoBar, TacticRows(tactic, spellLevel).rows);
}

}  // namespace game
