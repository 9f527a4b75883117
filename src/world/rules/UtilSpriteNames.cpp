/*
 * Chooses the sprite names for loot, items, troops and tactics. GetSpriteName sorts a piece of
 * loot by its kind, GetItemIcon looks at what an item does, and both pass on to the functions for
 * units or tactics where these apply. Names of levelled units are put together from the display
 * level, a nation or art prefix, and the tag. Without a nation override the player's nation and
 * the current art set count, so one tag can give different names.
 */
#include "world/rules/UtilSpriteNames.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "liveops/inbox/MysteryBox.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/items/ItemHelperConfig.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game::Util {

namespace {

// Converted to capitals before the lookup, so the case of an override doesn't matter.
TagEnum NationNamed(const std::string& name) {
    return Tag::GetTagFromString(ToUpperLetters(name));
}

// An override that names no known nation gives an empty prefix, which both callers replace by "m".
std::string ArtPrefixOf(const std::string& nationOverride) {
    if (nationOverride.empty()) return NationConfig::GetArtSetPrefix();
    const NationConfig* nation = NationConfig::Get(NationNamed(nationOverride));
    return nation ? nation->artprefix : std::string();
}

std::string DefenderSpriteName(TagEnum defender, int displayLevel, const std::string& nationOverride) {
    constexpr std::string_view PREFIX = "defender_";
    std::string name = Tag::GetStringFromTag(defender);
    // "defender_" is dropped for all but defender_spec_ops: defender_infantry at display level 3
    // without an art prefix becomes "level_3_m_infantry".
    if (const size_t at = name.find(PREFIX); at != name.npos && defender != TagEnum::defender_spec_ops)
        name.erase(at, PREFIX.size());
    const std::string art = ArtPrefixOf(nationOverride);
    return "level_" + std::to_string(displayLevel) + "_" + (art.empty() ? "m" : art) + "_" + name;
}

// Troops that have a look of their own in a nation are named after it, the others after its set of pictures.
std::string TroopSpriteName(TagEnum troop, int troopLevel, int displayLevel, const std::string& nationOverride) {
    const PlayerModel* pm = Main::pm();
    // "default" marks a troop without a look of its own. It stays in place when the override's
    // nation has none for this troop and level, and then the art prefix is used instead.
    std::string nation = "default", art;
    if (nationOverride.empty()) {
        const TagEnum own = pm ? pm->GetNation() : TagEnum::DEFAULT;
        nation = ToLowerLetters(Tag::GetStringFromTag(TroopConfig::GetNationConfigLookup(troop, own, troopLevel)));
        art = ArtPrefixOf({});
    } else if (TroopConfig::HasNation(troop, NationNamed(nationOverride), troopLevel)) {
        nation = nationOverride;
    } else {
        art = ArtPrefixOf(nationOverride);
    }
    // A nation's own look wins, then the art prefix, then "m": an archer at display level 4 with
    // neither gives "level_4_m_archer".
    const std::string look = ToLowerLetters(nation) != "default" ? nation : art.empty() ? "m" : art;
    return ToLowerLetters("level_" + std::to_string(displayLevel) + "_" + look + "_" + Tag::GetStringFromTag(troop));
}

}  // namespace

std::string GetArtifactTokenSpriteName(std::string_view name) {
    // The digits are tried in rising order and may stand anywhere in the name, so a name with both
    // 4 and 2 gives token 2. Without any of them it is token 1.
    for (const char digit : {'2', '3', '4', '5'})
        if (name.find(digit) != name.npos) return std::string("artifact_token_") + digit;
    return "artifact_token_1";
}

std::string GetItemIcon(TagEnum key, const std::string& keyString) {
    const EntityConfig* config = EntityConfig::Get(key);
    const ItemHelperConfig* item = config ? config->itemHelperConfig.Get() : nullptr;
    const ItemEffect* effect = item ? item->SingleEffect() : nullptr;
    // Without a single effect to go by, the key itself serves as the sprite name.
    if (!effect) return keyString;
    switch (effect->tag) {
        case TagEnum::spawn_troop: {
            const PlayerModel* pm = Main::pm();
            // The picture follows the level that the player's troop has now, or level 1 while no
            // player is loaded.
            return GetUnitSpriteName(effect->extra, pm ? pm->GetTroopLevel(effect->extra) : 1);
        }
        case TagEnum::spawn_mercenary:
        case TagEnum::upgrade_building:
            return Tag::GetStringFromTag(effect->extra);
        case TagEnum::random_artifact:
            return GetArtifactTokenSpriteName(keyString);
        default:
            return keyString;
    }
}

std::string GetSpriteName(const LootItem& loot) {
    // Tested first because the sprite of a mystery box is in its payload, not in its key. A
    // payload that yields no box falls back to a default one.
    if (IsMysteryBox(loot.key)) return MysteryBox::GetFromPayload(loot.extraData).value_or(MysteryBox()).sprite;
    const TagEnum kind = Tag::GetTagFromString(loot.key);
    // Loot shows a tactic as at level 1, whatever level the loot has.
    if (SpellConfig::Get(kind)) return GetSpellSpriteName(kind, 1);
    if (IsResource(kind) || IsCollectible(kind) || IsMuseumCurrency(loot.key) || kind == TagEnum::RUBIES)
        return UIMarkup::GetResourceXmlId(kind);
    if (EntityConfig::Get(kind)) return WinMgr::GetInventoryIcon(Tag::GetStringFromTag(kind), 1);
    return IsConsumable(kind) ? WinMgr::GetInventoryIcon(loot.key, loot.level) : std::string();
}

std::string GetUnitSpriteName(TagEnum troop, int troopLevel, const std::string& nationOverride) {
    const TagEnum type = TroopConfig::GetType(troop);
    // Stands before the fixed names, so a mercenary above its highest level gets the unknown
    // picture too. Defenders are exempt from the limit.
    if (troop == TagEnum::unknown_army || (troopLevel > TroopConfig::GetMaxLevel(troop) && type != TagEnum::defender))
        return "event_summon_unknown_army";
    const std::string& name = Tag::GetStringFromTag(troop);
    // These kinds have one picture for all levels, named after the tag.
    if (type == TagEnum::mercenary || type == TagEnum::bonus_troop || type == TagEnum::ctw_defender ||
        IsEventTroop(troop))
        return name;
    if (type == TagEnum::general) return TroopConfig::IsTankGeneral(troop, troopLevel) ? name + "_tank" : name;
    const auto level = TroopConfig::GetLevelConfig(troop, troopLevel);
    // The picture follows the display level of the config, which needn't equal the troop level;
    // the troop level stands in if there is no config for it.
    const int displayLevel = level ? level->displayLevel : troopLevel;
    return type == TagEnum::defender ? DefenderSpriteName(troop, displayLevel, nationOverride)
                                     : TroopSpriteName(troop, troopLevel, displayLevel, nationOverride);
}

std::string GetSpellSpriteName(TagEnum spellKey, int level) {
    const std::string& name = Tag::GetStringFromTag(spellKey);
    const SpellConfig* spell = SpellConfig::Get(spellKey);
    if (!spell) return name;
    // With an altSpriteLevel of 5, level 5 gives the "_2" picture and level 4 goes on below. A
    // value under 1 turns this off.
    if (spell->altSpriteLevel >= 1 && level >= spell->altSpriteLevel) return name + "_2";
    // Only an alternate tactic that summons troops borrows the picture of its first level; if that
    // has no tag, it keeps its own name and a warning is logged.
    if (!spell->alternate || !spell->summonTroops) return name;
    const TagEnum base = GetTroopSpellName(spellKey);
    if (base != TagEnum::NULL_TAG) return Tag::GetStringFromTag(base);
    DBG::LogNonShipbuild("[GetSpellSpriteName] Unable to find troop spell name for spell '" + name +
                             "'. Using original spell name for sprite.",
                         DBG::WARN);
    return name;
}

}  // namespace game::Util
