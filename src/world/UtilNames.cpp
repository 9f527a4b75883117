/*
 * Finds the texts and icon names that the interface shows for a kind, an inventory key, a player
 * or an info row. Most lookups first sort a kind with the tests of UtilItemKinds, then take its
 * text from its EntityConfig, from UIMarkup for currencies, or from MiscMessageMgr by message id.
 * Where no test fits, these lookups return an empty string, while the two for damage targets and
 * harvest icons fall back to a general entry.
 */
#include "world/UtilNames.h"

#include <cctype>
#include <span>

#include "app/Main.h"
#include "config/Tag.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "core/SmallerDictionary.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "ui/InfoBarData.h"
#include "ui/UIMarkup.h"
#include "world/EntityConfig.h"
#include "world/UtilItemKinds.h"

namespace game::Util {

namespace {

struct TextOfTag {
    TagEnum tag;
    const char* text;
};

// Scans in order, so the first entry for a tag wins. The fallback may be null, which GetHelpInfo
// uses to tell that a tag has no text.
const char* FindText(std::span<const TextOfTag> table, TagEnum tag, const char* otherwise) {
    for (const TextOfTag& entry : table)
        if (entry.tag == tag) return entry.text;
    return otherwise;
}

std::string DisplayNameOf(TagEnum key) {
    const EntityConfig* config = EntityConfig::Get(key);
    return config ? config->GetDisplayName() : std::string();
}

std::string DescriptionOf(TagEnum key) {
    const EntityConfig* config = EntityConfig::Get(key);
    return config ? config->GetDescription(nullptr) : std::string();
}

// Wider than IsResource: rubies and museum currencies are named through UIMarkup too.
bool IsCurrency(TagEnum key) {
    return IsResource(key) || key == TagEnum::RUBIES || IsMuseumCurrency(key);
}

PENDING("names and descriptions of troops, tactics, trade goods, technologies and consumables");

}  // namespace

// A kind without a config is logged as an error, yet the call still returns, with an empty name.
std::string GetDisplayName(TagEnum item) {
    if (!EntityConfig::Get(item)) DBG::Log("WTF: {0}", DBG::ERROR, DBG::World, item);
    return DisplayNameOf(item);
}

std::string GetDescription(TagEnum item) {
    return DescriptionOf(item);
}

PENDING("what an item does: the troop that it brings, the building that it raises");
std::string GetItemDisplayName(TagEnum key, bool, int) {
    return DisplayNameOf(key);
}
std::string GetItemIcon(TagEnum, const std::string& keyString) {
    return keyString;
}

std::string GetItemDescription(TagEnum key) {
    return DescriptionOf(key);
}

std::string GetSaleItemDisplayName(TagEnum key) {
    if (IsCurrency(key)) return UIMarkup::GetResourceTextName(key);
    // A blessing that is also an event building doesn't pass by the blessing test; it needs one of
    // the others to get a name.
    if (IsItem(key) || (IsBlessing(key) && !IsEventBuilding(key)) || IsPlaceableObject(key) || IsTravelingMerchant(key))
        return DisplayNameOf(key);
    PENDING("EntityConfig::GetAltDisplayName, by which coalitions go");
    return IsCoalition(key) ? DisplayNameOf(key) : std::string();
}

// The key stays text until the technology test is done, because IsLibraryTech works on text and
// not on a tag. Resources and trade goods answer with icon markup in place of a name.
std::string GetInventoryItemDisplayName(const std::string& key) {
    if (IsLibraryTech(key)) return MiscMessageMgr::GetWithLoc("inventory_technologies");
    const TagEnum kind = Tag::GetTagFromString(key, true);
    if (IsResource(kind) || IsCollectible(kind)) return UIMarkup::GetResourceTextIcon(kind);
    if (IsPlaceableObject(kind) || IsBlessing(kind)) return DisplayNameOf(kind);
    return IsItem(kind) ? GetItemDisplayName(kind, false, 1) : std::string();
}

// Unlike the name lookup, this one accepts coalitions and has no test for trade goods.
std::string GetInventoryItemDescription(const std::string& key, int) {
    if (IsLibraryTech(key)) return MiscMessageMgr::GetWithLoc("inventory_technologies");
    const TagEnum kind = Tag::GetTagFromString(key, true);
    if (IsResource(kind)) return UIMarkup::GetResourceTextIcon(kind);
    if (IsPlaceableObject(kind) || IsBlessing(kind) || IsCoalition(kind)) return DescriptionOf(kind);
    return IsItem(kind) ? GetItemDescription(kind) : std::string();
}

// The first test that holds wins, so order matters for a kind that fits several: an event building
// that is also a blessing gets the event building text.
std::string GetMysteryBoxDescription(TagEnum tag) {
    const char* id = IsTroopSpell(tag)      ? "mystery_box_troop_tactic_description"
                     : IsEventBuilding(tag) ? "mystery_box_event_building_description"
                     : IsBlessing(tag)      ? "mystery_box_blessing_description"
                     : IsCollectible(tag)   ? "mystery_box_trade_good_description"
                     : IsMercContract(tag)  ? "mystery_box_mercenary_contract_description"
                     : IsSpell(tag)         ? "mystery_box_war_academy_tactic_description"
                                            : nullptr;
    return id ? MiscMessageMgr::GetWithLoc(id) : std::string();
}

std::string GetHelpInfo(TagEnum key) {
    static constexpr TextOfTag HELP[] = {
        {TagEnum::GOLD, "hud_gold_help"},
        {TagEnum::FOOD, "hud_food_help"},
        {TagEnum::OIL, "hud_oil_help"},
        {TagEnum::GEMS, "hud_crowns_help"},
        {TagEnum::RUBIES, "hud_rubies_help"},
        {TagEnum::vip_points, "hud_vip_points_help"},
        {TagEnum::ARTIFACT_SUPPLIES, "hud_artifact_supplies_help"},
        {TagEnum::ARTIFACT_UNLOCK1, "hud_artifact_unlock1_help"},
        {TagEnum::ARTIFACT_UNLOCK2, "hud_artifact_unlock2_help"},
        {TagEnum::ARTIFACT_LEVELUP1, "hud_artifact_levelup1_help"},
    };
    const char* id = FindText(HELP, key, nullptr);
    return id ? MiscMessageMgr::GetWithLoc(id) : std::string();
}

// Returns a message id, not the text, and never null. Targets may share an id: defensive and
// vulnerable_to_commandos both give action_sub_dps_building.
const char* GetDamageBonusTargetTextId(TagEnum damageBonusTarget) {
    static constexpr TextOfTag TARGETS[] = {
        {TagEnum::building, "action_sub_dps_all_buildings"},
        {TagEnum::wall, "action_sub_dps_wall"},
        {TagEnum::town_hall, "action_sub_dps_town_hall"},
        {TagEnum::defender_infantry, "action_sub_dps_infantry"},
        {TagEnum::general, "action_sub_dps_generals"},
        {TagEnum::soldier, "action_sub_dps_soldier"},
        {TagEnum::commando, "action_sub_dps_unit_commando"},
        {TagEnum::defender_heavytank, "action_sub_dps_unit_heavy_tanks"},
        {TagEnum::resource, "action_sub_dps_resource"},
        {TagEnum::defensive, "action_sub_dps_building"},
        {TagEnum::vulnerable_to_commandos, "action_sub_dps_building"},
        {TagEnum::vulnerable_to_heavytanks, "action_sub_dps_tanks"},
        {TagEnum::vulnerable_to_bazookas, "action_sub_dps_buildings_tanks"},
        {TagEnum::vulnerable_to_armoredcars, "action_sub_dps_resource_infantry"},
        {TagEnum::vulnerable_to_camels, "action_sub_dps_cavalry"},
        {TagEnum::resistant_to_aircraft, "action_sub_dps_air_resistant"},
    };
    return FindText(TARGETS, damageBonusTarget, "action_sub_dps_unit");
}

const char* GetInfoWinHarvestIcon(TagEnum item) {
    static constexpr TextOfTag ICONS[] = {
        {TagEnum::COALITION, "icon_action_chest"},    {TagEnum::COLLECTIBLE, "icon_action_chest"},
        {TagEnum::COLLECTIBLES, "icon_action_chest"}, {TagEnum::GOLD, "icon_action_gold"},
        {TagEnum::FOOD, "icon_action_food"},          {TagEnum::OIL, "icon_action_oil"},
    };
    return FindText(ICONS, item, "icon_action_dps");
}

// Replaces what follows the last underscore with 1, so names ending in _3 and _12 both lead to the
// tag ending in _1. Answers are cached for the life of the program, which spares the text work on
// later calls.
TagEnum GetTroopSpellName(TagEnum spell) {
    static SmallerDictionary<TagEnum, TagEnum> m_cachedTroopSpellNames;
    if (const TagEnum* known = m_cachedTroopSpellNames.Find(spell)) return *known;
    const std::string& name = Tag::GetStringFromTag(spell);
    const size_t end = name.rfind('_');
    const std::string first = (end == std::string::npos ? std::string() : name.substr(0, end + 1)) + "1";
    return m_cachedTroopSpellNames.Set(spell, Tag::GetTagFromString(first));
}

// The player's own name becomes "you" before the capital is applied, so with shouldCapitalize it
// reads "You". Without a player model no name is replaced.
std::string GetFormattedPlayerName(const std::string& name, bool shouldCapitalize) {
    const PlayerModel* pm = Main::pm();
    std::string shown = pm && name == pm->GetPlayerName() ? "you" : name;
    // toupper is undefined for negative values other than EOF, which a plain char may hold for
    // non-ASCII bytes; hence the cast to unsigned char.
    if (shouldCapitalize && !shown.empty())
        shown[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(shown[0])));
    return shown;
}

std::string InfoBarDataToString(const InfoBarData& info) {
    std::string subtitle = info.subtitle;
    // Drops a closing colon only if it is the first one in the subtitle. This must come before the
    // comparison below: "Hitpoints:" with 40 of 100 then matches and gives "Hitpoints: 40 / 100",
    // and other rows don't get a doubled colon.
    if (!subtitle.empty() && subtitle.find(':') == subtitle.size() - 1) subtitle.pop_back();
    if (subtitle == "Hitpoints") return TextFormat::Format("{0}: {1} / {2}", subtitle, info.current, info.max);
    return subtitle + ": " + info.title;
}

}  // namespace game::Util
