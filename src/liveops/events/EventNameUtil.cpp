/*
 * Builds the names of goal stats and boosts from their tags. For a stat, the prefix table decides
 * whether the name ends in an entity. If it does, the entity is cut out, its display name is
 * looked up, and both go into the text of the prefix; otherwise the stat's whole name is the text
 * id. Finding the prefix and cutting out the entity must ignore the same war suffix, or they would
 * disagree on where the entity's name ends.
 */
#include "liveops/events/EventNameUtil.h"

#include <algorithm>
#include <initializer_list>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/EventGoalConfig.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/BoostEffectConfig.h"
#include "world/entity/EntityConfig.h"

namespace game {
namespace {

// The stat prefixes end in an underscore because they serve twice: to match stats, and with
// POSTFIX_FORMAT as text ids, so that "event_kill_" becomes "event_kill_format".
constexpr std::string_view PREFIX_TRAIN_TROOP = "event_train_", PREFIX_DONATE_TROOP = "event_donate_",
                           PREFIX_HIRE_MERC = "event_hire_", PREFIX_KILL_ENTITY = "event_kill_",
                           PREFIX_PLACE_BLESSING = "event_place_blessing_", PREFIX_WIN_BATTLE = "event_win_battle_",
                           PREFIX_XP_MOD = "xpmod_", POSTFIX_FORMAT = "format",
                           MESSAGE_ID_TRAIN_EVENT_TROOP = "event_train_event_troop_", SUFFIX_WW = "_ww";

// A prefix of stats that end in an entity's name, and the exceptions that have the prefix but name no entity.
struct EntityStats {
    std::string_view prefix;
    std::initializer_list<TagEnum> generic;
};
// Without the exceptions, "event_train_troops" would be read as a unit called "troops". The search
// ends at the first prefix that fits, so no prefix here may begin with another.
const EntityStats ENTITY_SPECIFIC_STATS[] = {
    {PREFIX_TRAIN_TROOP, {TagEnum::event_train_troops, TagEnum::event_train_unique_troops}},
    {PREFIX_DONATE_TROOP, {TagEnum::event_donate_troop}},
    {PREFIX_HIRE_MERC, {TagEnum::event_hire_mercs}},
    {PREFIX_KILL_ENTITY,
     {TagEnum::event_kill_animal, TagEnum::event_kill_defender, TagEnum::event_kill_defender_archers_machine_guns,
      TagEnum::event_kill_defender_bonus_heavy}},
    {PREFIX_PLACE_BLESSING, {}},
    {PREFIX_WIN_BATTLE, {TagEnum::event_win_battle_troop}},
};

constexpr TagEnum HIDE_AMOUNT_BOOST_TYPES[] = {TagEnum::boost_freeunderfifteen,
                                               TagEnum::boost_town_center_instant_upgrade};

// Turns "event_train_soldier_ww" into "event_train_soldier". The cut is at the last "_ww"; a name
// without one, or with it only at the start, comes back whole. The result is a view into the
// argument and must not outlive it.
std::string_view WithoutWarSuffix(std::string_view stat) {
    const size_t suffix = stat.rfind(SUFFIX_WW);
    return suffix == stat.npos || suffix == 0 ? stat : stat.substr(0, suffix);
}

std::string NameOfEntity(TagEnum entity, std::string_view prefix) {
    // Blessings take their name from the entity config, the other kinds from the troop config.
    if (prefix == PREFIX_PLACE_BLESSING) {
        const EntityConfig* config = EntityConfig::Get(entity);
        return config ? config->GetDisplayName() : std::string();
    }
    const PlayerModel* player = Main::pm();
    // Hired and killed units are named at level 1 and without the player's nation, as is any troop
    // while there is no player.
    if (!player || prefix == PREFIX_HIRE_MERC || prefix == PREFIX_KILL_ENTITY)
        return TroopConfig::GetDisplayName(entity, TagEnum::DEFAULT, 1);
    // Donated troops have a level of their own, which may differ from the one the player trains.
    const int32_t level =
        prefix == PREFIX_DONATE_TROOP ? player->GetDonateLevel(entity) : player->GetTroopLevel(entity);
    return TroopConfig::GetDisplayName(entity, player->GetNation(), level);
}

std::string FormatGoalName(const std::string& id, const EventGoalConfig* xpModConfig, const std::string& entity,
                           const std::string& building) {
    // The amount comes first for XP modifiers, which moves the entity to {1} and the building to
    // {2}. In the texts of plain goals they are {0} and {1}.
    if (xpModConfig)
        return MiscMessageMgr::GetWithLoc(std::string(PREFIX_XP_MOD) + id,
                                          NumericFormatter::ToDelimitedString(xpModConfig->amountNeeded), entity,
                                          building);
    return entity.empty() ? MiscMessageMgr::GetWithLoc(id) : MiscMessageMgr::GetWithLoc(id, entity, building);
}

}  // namespace

std::string EventNameUtil::GetNameForGoalWithStat(TagEnum stat, const EventGoalConfig* xpModConfig) {
    // A stat that the caller gives wins over the one in the config.
    if (stat == TagEnum::NULL_TAG && xpModConfig) stat = xpModConfig->stat;
    if (stat == TagEnum::NULL_TAG) {
        DBG::Log("Cannot retrieve display name for a NULL stat. Returning an empty string.", DBG::ERROR);
        return {};
    }
    const std::string& name = Tag::GetStringFromTag(stat);
    const std::string_view prefix = GetSpecificEntityStatPrefix(name);
    // Here the full name is the text id, including a "_ww" at its end.
    if (prefix.empty()) return FormatGoalName(name, xpModConfig, {}, {});
    const TagEnum entity = GetEntityIdFromStat(name, prefix);
    if (entity == TagEnum::NULL_TAG) {
        DBG::Log("Unable to get display name for goal stat \"{0}\"", DBG::ERROR, DBG::Main, name);
        return {};
    }
    const std::string building = prefix == PREFIX_TRAIN_TROOP ? GetTrainingBuildingNameForTroop(entity) : std::string();
    // A unit with the barracks tag uses "event_train_format", and one with the event_troop tag
    // uses "event_train_event_troop_format". A unit without an entity config or without any
    // building tag has an empty building name as well and takes the second text.
    const bool isOfEvent = prefix == PREFIX_TRAIN_TROOP && building.empty();
    const std::string id = std::string(isOfEvent ? MESSAGE_ID_TRAIN_EVENT_TROOP : prefix) + std::string(POSTFIX_FORMAT);
    return FormatGoalName(id, xpModConfig, NameOfEntity(entity, prefix), building);
}

std::string_view EventNameUtil::GetSpecificEntityStatPrefix(std::string_view stat) {
    stat = WithoutWarSuffix(stat);
    for (const auto& [prefix, generic] : ENTITY_SPECIFIC_STATS) {
        if (!stat.starts_with(prefix)) continue;
        // The tag is looked up without the war suffix, so "event_train_troops_ww" counts as an
        // exception too. The returned prefix views a constant and stays valid.
        return std::ranges::count(generic, Tag::GetTagFromString(stat, true)) > 0 ? std::string_view() : prefix;
    }
    return {};
}

TagEnum EventNameUtil::GetEntityIdFromStat(std::string_view stat, std::string_view prefix) {
    if (prefix.empty() || !stat.starts_with(prefix)) {
        DBG::Log("Unable to extract entity ID from stat \"{0}\" with prefix \"{1}\"", DBG::ERROR, DBG::Main, stat,
                 prefix);
        return TagEnum::NULL_TAG;
    }
    // From "event_kill_soldier_ww" and "event_kill_" this leaves "soldier". The prefix has to fit
    // the name without its suffix, as one from GetSpecificEntityStatPrefix does.
    const std::string_view id = WithoutWarSuffix(stat).substr(prefix.size());
    const TagEnum entity = Tag::GetTagFromString(id, true);
    if (entity == TagEnum::NULL_TAG)
        DBG::Log("Could not find tag for entity ID \"{0}\" (extracted from stat \"{1}\")", DBG::ERROR, DBG::Main, id,
                 stat);
    return entity;
}

std::string EventNameUtil::GetTrainingBuildingNameForTroop(TagEnum troop) {
    const EntityConfig* config = EntityConfig::Get(troop);
    std::string name;
    if (!config) return name;
    for (const TagEnum tag : config->tagConfig->tags) {
        // This tag wins wherever it stands in the list, even after a building was found. Among the
        // building tags, the last one decides.
        if (tag == TagEnum::event_troop) return {};
        if (tag == TagEnum::barracks_troop) name = MiscMessageMgr::GetWithLoc("barracks_postfix");
        if (tag == TagEnum::oil_barracks_troop) name = MiscMessageMgr::GetWithLoc("factory_postfix");
        if (tag == TagEnum::air_barracks_troop) name = MiscMessageMgr::GetWithLoc("airstrip_postfix");
    }
    return name;
}

std::string EventNameUtil::GetBoostDisplayName(const BoostEffectConfig& boost) {
    if (boost.type == TagEnum::NULL_TAG) {
        DBG::Log("Unable to retrieve boost description: type of provided boostConfig was NULL.", DBG::ERROR);
        return {};
    }
    const std::string& type = Tag::GetStringFromTag(boost.type);
    const std::string name = MiscMessageMgr::GetWithLoc(type);
    // A missing text is only logged; the empty name is still returned.
    if (name.empty())
        DBG::Log("Unable to retrieve boost description: none found for boost of type \"{0}\"", DBG::ERROR, DBG::Main,
                 type);
    return name;
}

std::string EventNameUtil::GetBoostAmountDisplayName(const BoostEffectConfig& boost) {
    // Both bounds must be above 0 to make a range. The single amount isn't shown then, nor for the
    // types listed above.
    const bool isRange = boost.min > 0 && boost.max > 0;
    if (isRange || std::ranges::count(HIDE_AMOUNT_BOOST_TYPES, boost.type) > 0) return {};
    return Extensions::Colorized(
        std::to_string(boost.amount) + (boost.isPercent ? NumericFormatter::PercentSign() : ""),
        UIMarkup::darkGreenColor);
}

std::string EventNameUtil::GetDescriptionForBoost(const BoostEffectConfig& boost) {
    // The two spaces stay at the end when the amount is hidden.
    return GetBoostDisplayName(boost) + "  " + GetBoostAmountDisplayName(boost);
}

}  // namespace game
