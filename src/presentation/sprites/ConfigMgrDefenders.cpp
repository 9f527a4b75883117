/*
 * Chooses the pictures of units that defend a city. The form that takes an entity sorts them: a
 * nation's own defenders go through the art configuration, the interceptor through the aircraft
 * form, and the rest to the form by kind, which keeps its answers in KnownSprites. For those,
 * DefenderArt first tries the table of kinds with a single look and then the rules by level and
 * art set. Spawned vehicles have a table of their own.
 */
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "presentation/display/Display.h"
#include "presentation/sprites/ArtConfig.h"
#include "presentation/sprites/SpriteLookups.h"
#include "world/entity/EntityController.h"

// The units that buildings send out.
namespace game {

namespace {

// Lists kinds whose look depends on neither level nor art set. Null is the normal answer for the
// others and sends DefenderArt on to its switch, so a kind added here no longer reaches a case
// there. Kinds may share a folder, as defender_toa and event_defender_toa do.
const UnitArt* FindDefenderOfOneLook(TagEnum kind) {
    using enum TagEnum;
    static constexpr UnitArt ROWS[] = {
        {ftue_barbarian_melee, "1b_clubber"},
        {barbarian_melee, "1b_clubber"},
        {barbarian_ranged, "1b_rockchucker"},
        {defender_archer, "3m_ranged"},
        {defender_siege, "4m_rangedsiege"},
        {event_defender_pirate, "event_pirate"},
        {event_defender_shieldmaiden, "event_shieldmaiden"},
        {event_defender_jaguar_warrior, "event_jaguar_warrior"},
        {event_defender_yumi_samurai, "event_yumi_samurai"},
        {event_defender_retiarius_gladiator, "event_gladiator"},
        {event_defender_assassin, "event_assassin"},
        {event_defender_camel_cataphract, "event_cataphractcamel"},
        {event_defender_janissary, "event_janissary"},
        {event_defender_celtic_chariot, "event_celticchariot"},
        {event_defender_atomic_attack_heli, "10m_helicopter"},
        {event_defender_executioner, "event_executioner"},
        {event_defender_char_2c, "event_char_2c"},
        {event_defender_T28_super_heavy_tank, "event_t28"},
        {event_defender_mil_mi24, "event_mil_mi_24"},
        {event_defender_super_cobra, "event_ah_1"},
        {event_defender_ka25, "event_applehelicopter"},
        {defender_chariot_archer, "coalition_chariotarchers"},
        {event_defender_chariot_archer, "coalition_chariotarchers"},
        {defender_toa, "coalition_maori"},
        {event_defender_toa, "coalition_maori"},
        {defender_urumi, "coalition_urumi"},
        {event_defender_urumi, "coalition_urumi"},
        {defender_t34, "coalition_t34"},
        {event_defender_t34, "coalition_t34"},
        {defender_md_500_defender, "event_m500"},
        {defender_spec_ops, "event_specops"},
        {defender_merc_industrial_heavytank, "Merc_8_flammpanzer"},
        {merc_defender_hittite, "merc_2_soldier"},
        {merc_defender_nubian, "merc_2_ranged"},
        {defender_elephant, "merc_elephant"},
    };
    return FindArtOfKind(ROWS, kind);
}

std::string_view DefenderArtLetter(TagEnum artSet) {
    using enum TagEnum;
    return artSet == DEFAULT || artSet == MED ? "m" : artSet == NEURO ? "n" : artSet == ASIA ? "a" : "";
}

// Tanks replace horses from level 8 on. Below that the folder's number is the level plus 2, and
// art sets differ only up to level 5.
std::string DefendingCavalryArt(int level, TagEnum artSet) {
    constexpr int FIRST_FOR_ALL = 6, FIRST_TANK = 8;
    static constexpr std::string_view TANKS[] = {"9m_cavalry_2", "10m_cavalry", "11m_cavalry",
                                                 "12m_cavalry",  "13m_cavalry", "14m_calvary"};
    // The shift makes level 8 the first entry and level 13 the sixth and last. Lower levels give 0
    // or less, find no tank and go on to the names below.
    if (const std::string_view* tank = FindArtOfLevel(TANKS, level - FIRST_TANK + 1)) return std::string(*tank);
    // ASIA borrows the second animation of the n folder: level 3 gives "5n_cavalry/animation2".
    if (level < FIRST_FOR_ALL && artSet == TagEnum::ASIA)
        return TextFormat::Format("{0}n_cavalry/animation2", level + 2);
    // With MED, level 3 gives "5m_cavalry"; level 6 gives "8m_cavalry" for any art set.
    return TextFormat::Format("{0}{1}_cavalry", level + 2, level < FIRST_FOR_ALL ? DefenderArtLetter(artSet) : "m");
}

std::string_view DefendingHeavyTankArt(int level) {
    static constexpr std::string_view TANKS[] = {
        "8m_heavytank",    "8m_heavytank/animation2", "9m_heavytank",    "9m_heavytank/animation2",
        "10m_heavytank_2", "12m_heavytank",           "12m_heavytank_2", "13m_heavytank"};
    const std::string_view* tank = FindArtOfLevel(TANKS, level);
    // A level outside the table quietly shows the first tank, whereas the machine gun below logs
    // it and shows its last entry.
    return tank ? *tank : TANKS[0];
}

std::string_view DefendingMachineGunArt(int level) {
    static constexpr std::string_view GUNS[] = {"7m_machinegun",  "7m_machinegun/animation2", "8m_machinegun",
                                                "9m_machinegun",  "9m_machinegun/animation2", "10m_machinegun_2",
                                                "12m_machinegun", "12m_machinegun_2",         "13m_machinegunner"};
    // Returning here keeps the log for levels that have no entry, such as 10 with these nine guns.
    if (const std::string_view* gun = FindArtOfLevel(GUNS, level)) return *gun;
    DBG::Log("[ConfigMgr] No case added to handle sprite config for {0} (level {1})!", DBG::ERROR, DBG::System,
             TagEnum::defender_machinegun, level);
    return GUNS[std::size(GUNS) - 1];
}

std::string DefenderArt(TagEnum kind, int level, TagEnum artSet) {
    // Must come before the switch, whose default would give these kinds the folder "_".
    if (const UnitArt* row = FindDefenderOfOneLook(kind)) return std::string(row->art);
    switch (kind) {
        case TagEnum::defender_soldier:
            // Here the number is the level itself. Levels 1 and 2 have only the m pictures; from 3
            // on the art set counts, so NEURO at level 4 gives "4n_soldier".
            return TextFormat::Format("{0}{1}_soldier", level, level < 3 ? "m" : DefenderArtLetter(artSet));
        case TagEnum::defender_cavalry:
            return DefendingCavalryArt(level, artSet);
        case TagEnum::defender_rangedcav:
            // Only two looks: level 1 gives 3, and from level 2 on the cap holds it at 4.
            return TextFormat::Format("{0}m_cavalry/animation2", std::min(level + 2, 4));
        case TagEnum::defender_heavytank:
            return std::string(DefendingHeavyTankArt(level));
        case TagEnum::defender_machinegun:
            return std::string(DefendingMachineGunArt(level));
        case TagEnum::defender_bazooka:
            // Level 1 gives "11m_bazooka". There is no table or cap, so each level in use needs a
            // folder of that name.
            return TextFormat::Format("{0}m_bazooka", level + 10);
        default:
            return "_";  // a folder that doesn't exist, so that the failed lookup is logged
    }
}

// The troop that a nation's own defender looks like; NULL_TAG for any other kind.
TagEnum TroopOfUniqueDefender(TagEnum kind) {
    using enum TagEnum;
    return kind == defender_unique_soldier   ? soldier
           : kind == defender_unique_archer  ? archer
           : kind == defender_unique_cavalry ? cavalry
                                             : NULL_TAG;
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetDefenderSpriteConfig(const EntityController& entity, TagEnum action) {
    const TagEnum kind = entity.entityId, direction = FacingOf(entity);
    // These take the nation and not the art set, so they must branch off before the general form
    // below.
    if (TroopOfUniqueDefender(kind) != TagEnum::NULL_TAG)
        return GetUniqueDefenderSpriteConfig(kind, entity.GetLevel(), entity.GetNation(), action, direction);
    // The bank direction comes from the display, so the entity must have one. It is in no key
    // here, and the aircraft form builds a new sprite with each call.
    if (kind == TagEnum::defender_interceptor)
        return GetAircraftSpriteConfig(UnitPath("gci_interceptor"), action, direction, entity.display->bankDirection);
    return GetDefenderSpriteConfig(kind, entity.GetLevel(), entity.GetArtset(), action, direction);
}

ConfigMgr::Config ConfigMgr::GetDefenderSpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action,
                                                     TagEnum direction) {
    // The key holds all five values that the builder reads; a builder that came to depend on
    // anything else would need it here too.
    return KnownSprites().m_defenderSpriteConfigs.FindOrBuild(
        {kind, LevelAsTag(level), artSet, action, direction}, [&] {
            // GetSpawnedAFV doesn't store its answer, but through this path it is kept under the
            // key above. The art set makes no difference to it.
            if (kind == TagEnum::spawned_afv) return GetSpawnedAFV(level, action, direction);
            return ActionSprite(UnitPath(DefenderArt(kind, level, artSet)), action, direction);
        });
}

ConfigMgr::Config ConfigMgr::GetUniqueDefenderSpriteConfig(TagEnum kind, int level, TagEnum nation, TagEnum action,
                                                           TagEnum direction) {
    const TagEnum troop = TroopOfUniqueDefender(kind);
    // Null tells the caller that the kind isn't one of the three that borrow a troop's pictures.
    if (troop == TagEnum::NULL_TAG) return nullptr;
    // The nation takes the place of the art set, so one without a path of its own gets the MED
    // pictures of the troop.
    return ArtConfig::Current().SetupSpriteConfig(level, troop, nation, action, direction);
}

ConfigMgr::Config ConfigMgr::GetSpawnedAFV(int level, TagEnum action, TagEnum direction) {
    static constexpr std::string_view VEHICLES[] = {"11m_afv", "12m_afv", "13m_afv"};
    // Levels above 3 keep the last vehicle: 5 becomes 3 and shows "13m_afv". Low levels aren't
    // raised.
    const std::string_view* art = FindArtOfLevel(VEHICLES, std::min<int>(level, std::size(VEHICLES)));
    // Without art no path is made up: ActionSprite receives an empty optional instead of a folder
    // name.
    return ActionSprite(art ? std::optional(UnitPath(*art)) : std::nullopt, action, direction, {TagEnum::salute});
}

}  // namespace game
