/*
 * Turns tags and inventory keys into the names, descriptions, text ids and icon names that windows
 * show. Most functions run a chain of tests on the kind of a tag, and the first match decides, so
 * the order of the tests is part of the result. The texts come from the configs of entities,
 * troops, tactics, trade goods and techs, or from MiscMessageMgr by id. Inventory keys are strings
 * because they can carry more than a tag, so some are taken apart before the lookup. The only
 * state kept between calls is the cache in GetTroopSpellName.
 */
#include "world/rules/UtilNames.h"

#include <span>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "core/text/UtilTextFilters.h"
#include "player/PlayerModel.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/library/TechConfig.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/items/Consumable.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/ItemHelperConfig.h"
#include "world/rules/UtilItemKinds.h"

namespace game::Util {

namespace {

struct TextOfTag {
    TagEnum tag;
    const char* text;
};

// Searches from the front, so the first entry for a tag wins. A null `otherwise` lets the caller
// tell a miss from a hit, as GetHelpInfo does.
const char* FindText(std::span<const TextOfTag> table, TagEnum tag, const char* otherwise) {
    for (const TextOfTag& entry : table)
        if (entry.tag == tag) return entry.text;
    return otherwise;
}

// A tag without an entity config gives an empty string, so callers need no check of their own.
std::string DisplayNameOf(TagEnum key) {
    const EntityConfig* config = EntityConfig::Get(key);
    return config ? config->GetDisplayName() : std::string();
}

std::string DescriptionOf(TagEnum key) {
    const EntityConfig* config = EntityConfig::Get(key);
    return config ? config->GetDescription(nullptr) : std::string();
}

bool IsCurrency(TagEnum key) {
    return IsResource(key) || key == TagEnum::RUBIES || IsMuseumCurrency(key);
}

// Null stands for a tag without a config, a config without an item part and an item without
// effects alike, so callers test just the pointer. With `onlySingle`, SingleEffect() chooses;
// otherwise the first effect counts, however many follow.
const ItemEffect* FirstEffectOf(TagEnum key, bool onlySingle) {
    const EntityConfig* config = EntityConfig::Get(key);
    const ItemHelperConfig* item = config ? config->itemHelperConfig.Get() : nullptr;
    if (!item || item->effects.empty()) return nullptr;
    return onlySingle ? item->SingleEffect() : &item->effects[0];
}

// Texts of items that bring a troop have a place for its name.
std::string WithTroopName(std::string text, TagEnum key) {
    const ItemEffect* effect = FirstEffectOf(key, true);
    // Both conditions are needed: the effect's `extra` is a troop only for spawn_troop, and a text
    // without "{0}" has to come back unchanged, because GetItemDisplayName compares the two to see
    // whether a name was filled in.
    const bool isAboutTroop = effect && effect->tag == TagEnum::spawn_troop && text.find("{0}") != std::string::npos;
    return isAboutTroop ? TextFormat::Format(text, TroopConfig::GetDisplayName(effect->extra)) : text;
}

// Takes the whole key, since the unit is found by cutting the key's suffix. A unit that isn't a
// troop is named as a tactic.
std::string UpgradeName(const std::string& key) {
    const TagEnum unit = GetUpgradedUnit(key);
    return MiscMessageMgr::GetWithLoc(
        "inventory_upgrades", IsTroop(unit) ? TroopConfig::GetDisplayName(unit) : SpellMgr::GetDisplayName(unit));
}

// Call this only for tags that IsSpell accepts: the config of a tactic without troops is used
// without a null test. Troop tactics have their text built from the summon effect instead, and
// give an empty one if that effect names no troop.
std::string TacticDescription(TagEnum spell) {
    if (!IsTroopSpell(spell)) return SpellConfig::Get(spell)->GetDescription();
    const SpellEffectConfig* summons = SpellConfig::GetSummonTroopEffect(spell);
    if (!summons || summons->summonedTroopKeys.empty()) return {};
    // The lists beside the troop keys may be empty. Then one troop, the DEFAULT nation and level 1
    // are assumed. Only the first summoned troop is named.
    const auto first = [](const auto& list, auto otherwise) { return list.empty() ? otherwise : list[0]; };
    const int amount = first(summons->summonedTroopAmounts, 1);
    return MiscMessageMgr::GetWithLoc(
        summons->summonedTroopAmounts.size() >= 2 ? "inventory_troop_spell_plural" : "inventory_troop_spell", amount,
        TroopConfig::GetDisplayName(summons->summonedTroopKeys[0],
                                    first(summons->summonedTroopNations, TagEnum::DEFAULT),
                                    first(summons->summonedTroopLevels, 1)));
}

}  // namespace

// Unlike DisplayNameOf, this logs an error for a tag without an entity config; the result is empty
// in both cases.
std::string GetDisplayName(TagEnum item, int forceLevel) {
    const EntityConfig* config = EntityConfig::Get(item);
    if (config) return config->GetDisplayName(forceLevel);
    DBG::Log("WTF: {0}", DBG::ERROR, DBG::World, item);
    return {};
}

std::string GetDescription(TagEnum item) {
    return DescriptionOf(item);
}

std::string GetItemDisplayName(TagEnum key, bool showLevel, int level) {
    const std::string name = DisplayNameOf(key);
    std::string full = WithTroopName(name, key);
    const ItemEffect* effect = FirstEffectOf(key, false);
    // An unchanged name means that no troop was filled in, so the level label can't end up behind
    // a troop's name. The first effect decides here even if the item has several: with
    // upgrade_building in front and level 3, the label for 3 follows after a space.
    if (full == name && showLevel && effect && effect->tag == TagEnum::upgrade_building)
        full += " " + MiscMessageMgr::GetWithLoc("inventory_level_label", level);
    return full;
}

std::string GetItemDescription(TagEnum key) {
    return WithTroopName(DescriptionOf(key), key);
}

std::string GetSaleItemDisplayName(TagEnum key) {
    if (IsCurrency(key)) return UIMarkup::GetResourceTextName(key);
    if (IsItem(key)) return DisplayNameOf(key);
    if (const CollectibleConfig* good = CollectibleConfig::Get(key)) return good->GetDisplayName();
    // A blessing that is also an event building isn't named here unless it is placeable; the tests
    // below get their turn with it.
    if ((IsBlessing(key) && !IsEventBuilding(key)) || IsPlaceableObject(key)) return DisplayNameOf(key);
    // Techs are looked up by the text of the tag, not by the tag itself.
    if (const TechConfig* tech = TechConfig::TryGet(Tag::GetStringFromTag(key))) return tech->GetDisplayName();
    if (IsTroop(key)) return TroopConfig::GetDisplayName(key);
    if (IsSpell(key)) return SpellMgr::GetDisplayName(key);
    if (IsCoalition(key)) return EntityConfig::Get(key)->GetAltDisplayName();
    return IsTravelingMerchant(key) ? DisplayNameOf(key) : std::string();
}

std::string GetInventoryItemDisplayName(const std::string& key) {
    // Techs and archive items are sorted out by the string before the tag lookup below. An archive
    // key holds a name and a level, and only the name part is turned into a tag.
    if (IsLibraryTech(key)) return MiscMessageMgr::GetWithLoc("inventory_technologies");
    if (IsArchiveItem(key)) {
        std::string name;
        const int level = ParseInventoryKey(key, name);
        return Consumable{Tag::GetTagFromString(name), level}.GetDisplayName();
    }
    // `true` allows a key that has no tag, like MAY_BE_MISSING in GetTroopSpellName.
    const TagEnum kind = Tag::GetTagFromString(key, true);
    if (IsResource(kind) || IsCollectible(kind)) return UIMarkup::GetResourceTextIcon(kind);
    if (IsPlaceableObject(kind) || IsBlessing(kind)) return DisplayNameOf(kind);
    if (IsItem(kind)) return GetItemDisplayName(kind, false, 1);
    if (IsTroop(kind)) return TroopConfig::GetDisplayName(kind);
    if (IsSpell(kind)) return SpellMgr::GetDisplayName(kind);
    // The string is handed on instead of the tag because the upgraded unit has to be cut out of
    // it.
    return IsBlacksmithUpgrade(kind) ? UpgradeName(key) : std::string();
}

// Follows the order of GetInventoryItemDisplayName, with coalitions and consumables added at the
// end. The key isn't split into name and level here: a consumable's level comes in as
// `consumableLevel`, which nothing but the last step reads.
std::string GetInventoryItemDescription(const std::string& key, int consumableLevel) {
    if (IsLibraryTech(key)) return MiscMessageMgr::GetWithLoc("inventory_technologies");
    const TagEnum kind = Tag::GetTagFromString(key, true);
    if (IsResource(kind)) return UIMarkup::GetResourceTextIcon(kind);
    if (const CollectibleConfig* good = CollectibleConfig::Get(kind))
        return MiscMessageMgr::GetWithLoc("trade_item_helper_desc", UIMarkup::GetResourceTextIcon(kind),
                                          good->GetDescription());
    if (IsPlaceableObject(kind) || IsBlessing(kind)) return DescriptionOf(kind);
    if (IsItem(kind)) return GetItemDescription(kind);
    if (IsTroop(kind)) return TroopConfig::GetDescription(kind);
    if (IsSpell(kind)) return TacticDescription(kind);
    if (IsBlacksmithUpgrade(kind)) return UpgradeName(key);
    if (IsCoalition(kind)) return DescriptionOf(kind);
    const ConsumableConfig* consumable = ConsumableConfig::Get(kind);
    return consumable ? consumable->GetLevelDescription(consumableLevel) : std::string();
}

// Both cuts are applied to each key, so the caller needn't know which suffix it has:
// "archer_level" loses its end in the inner call, "archer_unlocked" in the outer one. The result
// is the tag of "archer" either way.
TagEnum GetUpgradedUnit(std::string_view key) {
    return Tag::GetTagFromString(WithoutPart(WithoutPart(key, "_level"), "_unlocked"), true);
}

std::string GetMysteryBoxDescription(TagEnum tag) {
    // Narrow kinds stand before wide ones. A troop tactic is a tactic too and an event building
    // can be a blessing, so swapping either pair would show the general text for the special kind.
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
        {TagEnum::quest_event_reward_points, "hud_quest_event_reward_points_help"},
        {TagEnum::ARTIFACT_SUPPLIES, "hud_artifact_supplies_help"},
        {TagEnum::ARTIFACT_UNLOCK1, "hud_artifact_unlock1_help"},
        {TagEnum::ARTIFACT_UNLOCK2, "hud_artifact_unlock2_help"},
        {TagEnum::ARTIFACT_LEVELUP1, "hud_artifact_levelup1_help"},
    };
    // The table goes first; trade goods have no entry in it and get their name and description
    // joined by a space. Anything else gives an empty string.
    if (const char* id = FindText(HELP, key, nullptr)) return MiscMessageMgr::GetWithLoc(id);
    const CollectibleConfig* good = CollectibleConfig::Get(key);
    return good ? good->GetDisplayName() + " " + good->GetDescription() : std::string();
}

// Gives a text id that the caller still has to look up. It is never null: targets outside the
// table share the general unit text.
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
    // Whatever isn't a resource, coalition or collectible gets the damage icon, so the result is
    // never null.
    return FindText(ICONS, item, "icon_action_dps");
}

// Replaces what follows the last underscore by "1": for a tag named "summon_archer_3", `end` is
// 13, the first 14 characters "summon_archer_" stay, and "summon_archer_1" is looked up. The
// answer is cached for each tactic, a failed lookup included, so the string work is done once.
// Callers must expect NULL_TAG.
TagEnum GetTroopSpellName(TagEnum spell) {
    static SmallerDictionary<TagEnum, TagEnum> m_cachedTroopSpellNames;
    if (const TagEnum* known = m_cachedTroopSpellNames.Find(spell)) return *known;
    const std::string& name = Tag::GetStringFromTag(spell);
    const size_t end = name.rfind('_');
    const std::string first = (end == std::string::npos ? std::string() : name.substr(0, end + 1)) + "1";
    constexpr bool MAY_BE_MISSING = true;  // a wonder's tactics have no levels
    return m_cachedTroopSpellNames.Set(spell, Tag::GetTagFromString(first, MAY_BE_MISSING));
}

// The levels of an event troop tactic share the sounds of the first one; other tactics use their
// own tag.
TagEnum GetAudioTag(TagEnum spell) {
    return IsEventTroopSpell(spell) ? GetTroopSpellName(spell) : spell;
}

std::string GetFormattedPlayerName(const std::string& name, bool shouldCapitalize) {
    const PlayerModel* pm = Main::pm();
    // The home player is recognised by name alone. Without a player model the name is shown as it
    // is.
    const std::string shown = pm && name == pm->GetPlayerName() ? "you" : name;
    // Capitalizing comes before escaping, so that it works on the first letter of the name and not
    // on an escape sequence.
    return UIMarkup::Escape(shouldCapitalize ? Capitalized(shown) : shown);
}

std::string InfoBarDataToString(const InfoBarData& info) {
    std::string subtitle = info.subtitle;
    // A colon is cut only if it is the last character and the first colon: "Damage:" becomes
    // "Damage", while "a:b:" stays. The test for empty must come first: for an empty string size()
    // - 1 wraps around to npos, which is also what find() returns, and pop_back() would then run
    // on an empty string.
    if (!subtitle.empty() && subtitle.find(':') == subtitle.size() - 1) subtitle.pop_back();
    // Compared after the cut, so "Hitpoints" and "Hitpoints:" both get the form with current and
    // maximum.
    if (subtitle == "Hitpoints") return TextFormat::Format("{0}: {1} / {2}", subtitle, info.current, info.max);
    return subtitle + ": " + info.title;
}

}  // namespace game::Util
