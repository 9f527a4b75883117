/*
 * Builds the info rows that describe what a wonder does for its owner. FillWonderInfo walks the
 * powers in the wonder's configuration, IsShown drops those that don't belong in the list, and a
 * short-lived WonderBonusRow turns each remaining one into text. The kind of bonus picks the
 * format, and for stats the name of the key decides further. Rows for a treaty follow at the end.
 */
#include "progression/wonders/UtilWonders.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/CitySettings.h"
#include "config/tags/TagConfig.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "progression/wonders/TreatyHelper.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

using Rows = std::vector<InfoBarData>;

// The search is case-sensitive, which is why IsAboutDefenders tries three spellings and the
// callers below have to match the exact case of a key.
bool NameHas(TagEnum tag, std::string_view part) {
    return ToText(tag).find(part) != std::string::npos;
}

bool IsAboutDefenders(TagEnum tag) {
    return NameHas(tag, "defender") || NameHas(tag, "DEFENDER") || NameHas(tag, "Defender");
}

// Texts of one power.
class WonderBonusRow {
  public:
    // Keeps references to the power and the owner, so a row must not outlive them. The amount with
    // technologies is computed once here and used by the formats below.
    WonderBonusRow(const WonderBonus& power, const PlayerModel& owner)
        : m_bonus(power), m_owner(owner), m_amount(power.GetAmountWithTechModifier(owner)) {}

    void AddTo(Rows& rows) const {
        const std::string description = LocMgr::Get(m_bonus.descriptionID);
        const SpellConfig* tactic =
            m_bonus.bonusType == TagEnum::wonder_spell ? SpellConfig::Get(m_bonus.key) : nullptr;
        // A tactic with a radius gets a range row ahead of its main row. An override text
        // suppresses it, as does a radius below 1.
        if (tactic && tactic->radius >= 1 && !HasOverride())
            rows.push_back({.title = std::to_string(tactic->radius),
                            .subtitle = MiscMessageMgr::GetWithLoc("action_sub_range"),
                            .spriteId = m_bonus.infoSprite});
        const std::string color(m_owner.GetTotalStat(m_bonus.techBonusType) >= 1 ? UIMarkup::bonusColor : "");
        std::string title = HasOverride() ? LocMgr::Get(m_bonus.infoTextOverrideID) : color + Value();
        if (m_bonus.HasTechModifier(m_owner)) title += UIMarkup::endMarkup;
        rows.push_back({.title = std::move(title), .subtitle = Describe(description), .spriteId = m_bonus.infoSprite});
    }

  private:
    bool HasOverride() const { return m_bonus.infoTextOverrideID != LocID::NONE; }
    std::string Plain() const { return std::to_string(m_amount); }
    std::string Grouped() const { return NumericFormatter::ToDelimitedString(m_amount); }
    std::string Time() const { return UIMarkup::GetTimeString(m_amount); }

    // Some descriptions name a second figure.
    std::string Describe(const std::string& description) const {
        // A chest's description takes a time: its own cooldownOverride if that is positive,
        // otherwise the global process time.
        if (m_bonus.bonusType == TagEnum::wonder_chest)
            return TextFormat::Format(
                description,
                UIMarkup::GetTimeString(m_bonus.cooldownOverride > 0 ? m_bonus.cooldownOverride
                                                                     : GlobalVars::WONDER_BONUS_PROCESS_TIME));
        if (m_bonus.bonusType == TagEnum::wonder_temp_bonus)
            return TextFormat::Format(description, NumberToText(m_bonus.bonusMultiplier));
        return description;
    }

    std::string Value() const {
        switch (m_bonus.bonusType) {
            case TagEnum::wonder_harvest:
            case TagEnum::wonder_road_bonus:
            case TagEnum::wonder_treaty_bonus:
                return "+" + NumericFormatter::ToPercentString(m_amount);
            case TagEnum::wonder_storage:
            case TagEnum::wonder_hire_troop:
                return "+" + Grouped();
            case TagEnum::wonder_resource_generation:
                // rewardMax is treated as exclusive, so a reward from 100 to 501 reads as 100-500.
                // A fixed reward shows the amount with a plus.
                return m_bonus.HasRandomReward() ? NumericFormatter::ToDelimitedString(m_bonus.rewardMin) + "-" +
                                                       NumericFormatter::ToDelimitedString(m_bonus.rewardMax - 1)
                                                 : "+" + Grouped();
            case TagEnum::wonder_stat:
                return StatValue();
            case TagEnum::wonder_player_stat:
                return PlayerStatValue();
            case TagEnum::wonder_reset_wonder_powers:
            case TagEnum::wonder_temp_bonus:
                return Time();
            default:
                return Plain();
        }
    }

    std::string StatValue() const {
        const TagEnum key = m_bonus.key;
        // The order of these tests matters, since a key may fit several. A boost counts as a
        // reduction if its name has time but not harvest: a key with boost and time gets a minus,
        // and one that also has harvest gets a plus.
        if (NameHas(key, "boost") || key == TagEnum::SLOW)
            return (NameHas(key, "time") && !NameHas(key, "harvest") ? "-" : "+") +
                   NumericFormatter::ToPercentString(m_amount);
        if (key == TagEnum::wonder_heal) return Grouped();
        // Shows the name of the troop instead of a number, for the home player's nation and
        // highest garrison level. Without a home player, the key falls through to the plain
        // amount.
        if (NameHas(key, "defender_") && Main::pm())
            return TroopConfig::GetDisplayName(key, Main::pm()->GetNation(), Util::GetHighestGarrisonDefenderLevel());
        if (key == TagEnum::wonder_battle_pulse) return Time();
        const std::string white(UIMarkup::white);
        if (key == TagEnum::upgrade_time_per_house_bonus)
            return white + "-" + NumericFormatter::ToPercentString(m_amount);
        if (key != TagEnum::burj_total_upgrade_time_bonus) return Plain();
        // This key shows the bonus reached so far, not the configured amount. The minus appears
        // only above zero, so that nothing reached yet doesn't read as minus zero.
        const int32_t reached = Util::GetBurjAlArabHouseBonus();
        return white + (reached > 0 ? "-" : "") + NumericFormatter::ToPercentString(reached);
    }

    std::string PlayerStatValue() const {
        const TagEnum key = m_bonus.key;
        if (key == TagEnum::COLLECTIBLES) return "+" + Plain();
        const bool isMultiplier = ToText(key).ends_with("MULTIPLIER") || ToText(key).ends_with("multiplier");
        // Discounts and times are tested before multipliers, so a key that has time in its name
        // and ends in multiplier gets a minus and not an x.
        const char* sign = NameHas(key, "DISCOUNT") || NameHas(key, "time") ? "-" : isMultiplier ? "x" : "+";
        return sign + Grouped() + (m_bonus.isPercent ? NumericFormatter::PercentSign() : "");
    }

    const WonderBonus& m_bonus;
    const PlayerModel& m_owner;
    int32_t m_amount;
};

// A RANGE key or a missing description hides a power in both modes. With isWonderReplace
// everything else is shown; without it, storage powers are left out, and so are the defender
// powers of a wonder tagged wonder_colosseum.
bool IsShown(const WonderBonus& power, const EntityConfig& wonder, bool isWonderReplace) {
    if (power.key == TagEnum::RANGE || power.descriptionID == LocID::NONE) return false;
    if (isWonderReplace) return true;
    return power.bonusType != TagEnum::wonder_storage &&
           !(wonder.HasTag(TagEnum::wonder_colosseum) && IsAboutDefenders(power.key));
}

}  // namespace

std::vector<InfoBarData> Util::FillWonderInfo(const PlayerModel& wonderOwner, TagEnum wonderId, bool isWonderReplace) {
    Rows rows;
    const EntityConfig* wonder = EntityConfig::Get(wonderId);
    // An unknown id, or an entity without wonder powers, gives an empty list. This also skips the
    // treaty rows, so a kind that has only a treaty gets none here.
    if (!wonder || !wonder->wonderHelperConfig) return rows;
    for (const auto& [kind, powers] : wonder->wonderHelperConfig->wonderBonuses)
        for (const WonderBonus& power : powers)
            if (IsShown(power, *wonder, isWonderReplace)) WonderBonusRow(power, wonderOwner).AddTo(rows);
    if (wonder->treatyHelperConfig) TreatyHelper::AddRows(rows, *wonder, wonderOwner);
    return rows;
}

// Goes by the four era tags on the entity's configuration. An unknown id counts as not early, so
// the cooldown calculations subtract no hours for it.
bool Util::IsPreAtomicAgeWonder(TagEnum wonder) {
    const EntityConfig* config = EntityConfig::Get(wonder);
    constexpr TagEnum ERAS[] = {TagEnum::wonder_bronze, TagEnum::wonder_classical, TagEnum::wonder_gunpowder,
                                TagEnum::wonder_industrial};
    return config && std::ranges::any_of(ERAS, [config](TagEnum era) { return config->HasTag(era); });
}

int32_t Util::GetBurjAlArabHouseBonus() {
    return WonderHelper::GetBurjAlArabHouseBonus();
}

}  // namespace game
