/*
 * Picks the sprite for an event troop by asking several sources in a fixed order: kinds with a
 * builder of their own, then decoys, then the table of event art, and last the included list of
 * paths. The first source that knows the kind wins, and a kind unknown to them gets null. Nothing
 * is cached here. GetBarracksTroopSpriteConfig calls GetEventTroopSpriteConfig from inside its own
 * cached lookup, for kinds that have no entry in the art configuration.
 */
#include "config/tags/Tag.h"
#include "presentation/sprites/SpriteLookups.h"

// Troops of events, expeditions and coalitions, paratroopers and decoys.
namespace game {

namespace {

const UnitArt* FindStaticAnimationPath(TagEnum kind) {
    using enum TagEnum;
    // The rows are pasted in by the preprocessor, so the included file must hold nothing but
    // initializers of UnitArt.
    static constexpr UnitArt PATHS[] = {
#include "presentation/sprites/StaticAnimationPaths.inc"
    };
    return FindArtOfKind(PATHS, kind);
}

// These take priority over the paths above. Each entry names up to two actions that are drawn without a direction.
struct EventTroopArt {
    TagEnum kind;
    std::string_view art;
    // The second default copies the first, not salute. A row that names neither action gets salute
    // twice, while one that names only jump gets jump twice, so its salute is drawn with a
    // direction again. Rows that want both must name both, as event_paratrooper_car does.
    TagEnum withoutDirection = TagEnum::salute, alsoWithoutDirection = withoutDirection;
};

const EventTroopArt* FindEventTroopArt(TagEnum kind) {
    using enum TagEnum;
    static constexpr EventTroopArt ROWS[] = {
        {event_mortar, "9m_mortar"},
        {event_machinegun, "9m_machinegun"},
        {event_heavytank, "9m_heavytank"},
        {event_ninja, "merc_ninja"},
        {event_white_ninja, "event_ninja_white"},
        {event_tomahawk, "merc_tomahawk_thrower"},
        {event_pathfinder, "event_pathfinder"},
        {event_voltigeur, "event_voltigeur"},
        {event_flamethrower, "event_flamethrower"},
        {event_flammpanzer, "Merc_8_flammpanzer"},
        {event_pirate, "event_pirate"},
        {event_defender_pirate, "event_pirate"},
        {event_jaguar_warrior, "event_jaguar_warrior"},
        {event_defender_jaguar_warrior, "event_jaguar_warrior"},
        {event_shieldmaiden, "event_shieldmaiden"},
        {event_defender_shieldmaiden, "event_shieldmaiden"},
        {event_impi, "event_impi"},
        {event_assassin, "event_assassin"},
        {event_defender_assassin, "event_assassin"},
        {event_camel_cataphract, "event_cataphractcamel"},
        {event_defender_camel_cataphract, "event_cataphractcamel"},
        {event_janissary, "event_janissary"},
        {event_defender_janissary, "event_janissary"},
        {event_yumi_samurai, "event_yumi_samurai"},
        {event_defender_yumi_samurai, "event_yumi_samurai"},
        {event_doppelsoldner, "event_zweihander"},
        {event_retiarius_gladiator, "event_gladiator"},
        {event_defender_retiarius_gladiator, "event_gladiator"},
        {event_mongol_orlok, "event_mongolorlok"},
        {expedition_greek_fire_thrower, "expedition_greekflamethrower"},
        {expedition_sepoy, "expedition_sepoy"},
        {event_paratrooper_car, "event_armoredcar", jump, salute},
        {event_paratrooper_sheridan_tank, "event_light_tank", jump, salute},
        {event_korean_war_paratrooper, "event_koreanwarriflemen/animation2", jump, salute},
        {event_soviet_paratrooper, "event_sovietparatrooper", jump},
        {event_marine_paratrooper, "event_marineparatrooper", jump},
        {event_super_stallion_paratrooper, "12m_transportplane/animation2", jump},
        {event_humvee, "event_superstallion_3/animation2", jump},
        {event_super_stallion_humvee, "event_superstallion_3/animation2", jump},
    };
    return FindArtOfKind(ROWS, kind);
}

// These kinds are refused by GetEventTroopSpriteConfig even if the included list has a path for
// them. GetStaticAnimationPathSpriteConfig doesn't ask this and would still use such a path.
bool IsOnlyDefender(TagEnum kind) {
    using enum TagEnum;
    return IsOneOf(kind, {event_defender_executioner, event_defender_char_2c, event_defender_mil_mi24,
                          event_defender_super_cobra, event_defender_ka25});
}

// Troops of the barracks whose pictures are those of aircraft or generals.
bool IsDrawnElsewhere(TagEnum kind) {
    using enum TagEnum;
    // This is asked only for kinds that the included list lacks. A yes gives them a config without
    // a path instead of null.
    return IsOneOf(kind, {event_information_fighter, event_information_bomber, event_general_arvik,
                          event_general_bellora, event_general_cassun, event_general_drevane, event_general_istrel,
                          event_berrigan_archer, event_corvane_raider, event_elvaro_swordsman, event_farrick_gunner,
                          event_hestrin_sniper, event_jorund_berserker, event_kelmar_sapper, event_mordane_tank});
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetEventTroopSpriteConfig(TagEnum kind, int level, TagEnum action, TagEnum direction,
                                                       TagEnum displayMode) {
    if (IsOneOf(kind, {TagEnum::event_bazooka, TagEnum::garrisoned_bazooka}))
        return GetEventBazookaSpriteConfig(level, action, direction);
    if (kind == TagEnum::event_super_stallion) return GetSuperStallionSpriteConfig(action, direction, displayMode);
    if (kind == TagEnum::event_rabbit_warrior) return GetEventRabbitWarriorSpriteConfig(action, direction);
    // Null means here that the kind is no decoy, so the search goes on.
    if (Config decoy = GetDecoyTroopSpriteConfig(kind, action)) return decoy;
    if (const EventTroopArt* troop = FindEventTroopArt(kind))
        return ActionSprite(UnitPath(troop->art), action, direction,
                            {troop->withoutDirection, troop->alsoWithoutDirection});
    // The list decides which question counts: a listed kind is known unless it is only a defender,
    // and an unlisted one is known only if it is drawn elsewhere. Testing both for each kind would
    // refuse listed troops that aren't drawn elsewhere.
    const bool isKnown = FindStaticAnimationPath(kind) ? !IsOnlyDefender(kind) : IsDrawnElsewhere(kind);
    return isKnown ? GetStaticAnimationPathSpriteConfig(kind, action, direction) : nullptr;
}

ConfigMgr::Config ConfigMgr::GetStaticAnimationPathSpriteConfig(TagEnum kind, TagEnum action, TagEnum direction) {
    // The row is searched again because this method can be called without the checks above.
    // Without a row ActionSprite gets an empty optional, and std::optional is spelled out so that
    // both branches have one type.
    const UnitArt* row = FindStaticAnimationPath(kind);
    return ActionSprite(row ? std::optional(UnitPath(row->art)) : std::nullopt, action, direction, {TagEnum::salute});
}

ConfigMgr::Config ConfigMgr::GetEventBazookaSpriteConfig(int level, TagEnum action, TagEnum direction) {
    // Only level 2 has the second look; a level 1 or level 3 bazooka takes the plain folder.
    return ActionSprite(UnitPath(level == 2 ? "9m_bazooka/animation2" : "9m_bazooka"), action, direction,
                        {TagEnum::salute});
}

ConfigMgr::Config ConfigMgr::GetSuperStallionSpriteConfig(TagEnum action, TagEnum direction, TagEnum displayMode) {
    // A display mode other than display_mode_a, NULL_TAG included, takes the second folder.
    const bool isFirst = displayMode == TagEnum::display_mode_a;
    return ActionSprite(UnitPath(isFirst ? "event_superstallion/animation1" : "event_superstallion_2"), action,
                        direction);
}

// A decoy looks the same from every side.
ConfigMgr::Config ConfigMgr::GetDecoyTroopSpriteConfig(TagEnum kind, TagEnum action) {
    static constexpr UnitArt DECOYS[] = {{TagEnum::decoy_tank, "decoy_tactic"},
                                         {TagEnum::decoy_soldier, "decoy_tactic/animation2"},
                                         {TagEnum::decoy_assassin, "decoy_tactic/animation3"}};
    const UnitArt* decoy = FindArtOfKind(DECOYS, kind);
    // The clip is named by the action alone, so the direction isn't needed. Null for other kinds
    // is what lets GetEventTroopSpriteConfig try its next source.
    return decoy ? ClipSprite(UnitPath(decoy->art), Tag::GetStringFromTag(action)) : nullptr;
}

// It is the wild rabbit, which has no pictures of a fight.
ConfigMgr::Config ConfigMgr::GetEventRabbitWarriorSpriteConfig(TagEnum action, TagEnum direction) {
    // This config is made without a path, just to learn the clip's name and whether it is flipped.
    // An attack is asked for as idle, so the rabbit stands still while it fights.
    const Config rabbit =
        ActionSprite({}, action == TagEnum::attack ? TagEnum::idle : action, direction, {TagEnum::die});
    // The name gets the prefix that the rabbit has among the animals. The flip must be handed on,
    // since ClipSprite makes a new config and mirrored directions would otherwise face the wrong
    // way.
    return ClipSprite(UnitPath("animals"), "Rabbit_" + *rabbit->Animation, rabbit->ShouldFlipHorizontal);
}

}  // namespace game
