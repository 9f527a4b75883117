/*
 * Finds sprites for three groups of units, each with its own cache in KnownSprites(). A lookup
 * first packs what the picture depends on into a question, and chooses the art only if the cache
 * has no answer. Barracks troops and aircraft try the art configuration first and then fall back
 * to event art, while generals are found by the name of their folder. The overloads for an entity
 * read its state and facing and hand them on, except for aircraft, which have just that one.
 */
#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "core/text/TextFormat.h"
#include "presentation/display/Display.h"
#include "presentation/sprites/ArtConfig.h"
#include "presentation/sprites/SpriteLookups.h"
#include "world/entity/EntityController.h"

// Troops of the barracks, aircraft and generals.
namespace game {

namespace {

// The entry of the art configuration that shows a troop on the ground; NULL_TAG for one that has none.
TagEnum ArtEntryOfTroop(TagEnum kind) {
    using enum TagEnum;
    // A garrisoned troop borrows the entry of the ordinary one, so garrisoned_barbarian_ranged is
    // shown as archer. These kinds are missing from the list below and would otherwise end as
    // NULL_TAG.
    if (IsOneOf(kind, {garrisoned_archer, garrisoned_barbarian_ranged})) return archer;
    if (kind == garrisoned_machinegun) return machinegun;
    if (kind == event_defender_atomic_attack_heli) return attack_heli;
    const bool hasOwn = IsOneOf(
        kind, {soldier, supplywagon, paratrooper, rangedsiege, cavalry, rangedcav, archer, batteringram, machinegun,
               commando, bazooka, lightsiege, heavytank, armoredcar, apc, mrl, afv, attack_heli, support_heli});
    // NULL_TAG sends GetBarracksTroopSpriteConfig on to the event troops. A new kind with an entry
    // in the art configuration must be listed above to be drawn from it.
    return hasOwn ? kind : NULL_TAG;
}

TagEnum ArtEntryOfAircraft(TagEnum kind) {
    using enum TagEnum;
    if (kind == event_scout) return scout;
    return IsOneOf(kind, {fighter, bomber, transport, scout}) ? kind : NULL_TAG;
}

const UnitArt* FindEventAircraft(TagEnum kind) {
    using enum TagEnum;
    // Several kinds may share a folder, but a kind needs a row of its own to be found. Ordinary
    // aircraft don't belong here, because ArtEntryOfAircraft is asked first.
    static constexpr UnitArt AIRCRAFT[] = {
        {event_b15_bomber, "event_ddaybomber"},
        {event_b17_bomber, "event_ddaybomber"},
        {event_transport, "event_cargoplane"},
        {event_transport_merc, "event_cargoplane"},
        {special_deal_event_transport_merc, "event_cargoplane"},
        {event_night_witch, "10m_plane/animation2"},
        {event_night_witch_merc, "10m_plane/animation2"},
        {event_b45_tornado, "event_b45"},
        {event_b45_tornado_merc, "event_b45"},
        {event_p40_warhawk, "event_curtisp40warhawk"},
        {event_p51_redtail, "event_p51"},
        {event_c130_transport, "11m_transportplane"},
        {event_vickers_virginia, "event_vickersvirginiabomber"},
        {event_nighthawk, "event_f117"},
        {event_sepecat, "event_sepecat"},
        {event_fa18_hornet, "event_fa18"},
        {event_atomic_fighter, "10m_plane"},
        {event_atomic_bomber, "10m_bomber"},
        {event_atomic_transport, "10m_transportplane"},
        {event_information_fighter, "14m_plane"},
        {event_information_bomber, "14m_bomber"},
        {expedition_zero, "9m_plane_2/animation2"},
        {event_kestrane_fighter, "9m_plane_2/animation3"},
        {event_lorimar_bomber, "event_lorimar_bomber"},
        {event_lirien_scout, "event_lirien_scout"},
    };
    return FindArtOfKind(AIRCRAFT, kind);
}

std::string_view ArtNameOfGeneral(TagEnum kind, TagEnum action) {
    using enum TagEnum;
    static constexpr UnitArt ROWS[] = {
        {general_torvald, "torvald"},       {general_maelis, "maelis"},        {general_haldor, "haldor"},
        {general_ysenne, "ysenne"},         {general_dorrin, "dorrin"},        {general_veshta, "veshta"},
        {general_quillon, "quillon"},       {general_mongol, "mongol"},        {general_ramora, "ramora"},
        {general_ondrek, "ondrek"},         {general_sarrik, "sarrik"},        {general_orvane, "orvane"},
        {general_kavrel, "kavrel"},         {general_petra, "petra"},          {event_general_arvik, "arvik"},
        {event_general_bellora, "bellora"}, {event_general_cassun, "cassun"},  {event_general_drevane, "drevane"},
        {event_general_istrel, "istrel"},   {event_berrigan_archer, "maelis"}, {event_corvane_raider, "haldor"},
        {event_elvaro_swordsman, "elvaro"}, {event_farrick_gunner, "farrick"}, {event_hestrin_sniper, "hestrin"},
        {event_jorund_berserker, "jorund"}, {event_kelmar_sapper, "kelmar"},   {event_mordane_tank, "mordane"},
        {event_norvik_marine, "norvik"},
    };
    // This must stand before the search, since the table also has a row for this kind and would
    // answer "norvik" for the jump too.
    if (kind == event_norvik_marine && action == jump) return "norvik_parachute";  // before he is on the ground
    const UnitArt* row = FindArtOfKind(ROWS, kind);
    // A kind without a row has an empty name, so its folder becomes "g_" or "g__tank".
    return row ? row->art : "";
}

}  // namespace

// --- barracks

ConfigMgr::Config ConfigMgr::GetBarracksTroopSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetBarracksTroopSpriteConfig(entity.entityId, entity.GetLevel(), entity.GetArtset(), action,
                                        FacingOf(entity), entity.display->displayMode);
}

ConfigMgr::Config ConfigMgr::GetBarracksTroopSpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action,
                                                          TagEnum direction, TagEnum displayMode) {
    // The display mode is part of the question because event_super_stallion changes its folder
    // with it. Without it, the mode asked for first would decide the picture for the others.
    const SpriteCache::Question question{kind, LevelAsTag(level), artSet, action, direction, displayMode};
    return KnownSprites().m_troopSpriteConfigs.FindOrBuild(question, [&] {
        const TagEnum entry = ArtEntryOfTroop(kind);
        if (entry == TagEnum::NULL_TAG) return GetEventTroopSpriteConfig(kind, level, action, direction, displayMode);
        // The art of soldiers is counted one lower than their level: a soldier of level 3 asks for
        // art level 2, a cavalry of level 3 for 3. The question above keeps the real level.
        const int artLevel = kind == TagEnum::soldier ? level - 1 : level;
        return ArtConfig::Current().SetupSpriteConfig(artLevel, entry, artSet, action, direction);
    });
}

// --- aircraft

ConfigMgr::Config ConfigMgr::GetAirBarracksTroopSpriteConfig(const EntityController& entity, TagEnum action) {
    const int level = entity.GetLevel();
    const TagEnum kind = entity.entityId, artSet = entity.GetArtset(), direction = FacingOf(entity);
    const TagEnum bank = entity.display->bankDirection;
    // The bank direction belongs to the question because both ways of building below depend on it.
    const SpriteCache::Question question{action, artSet, direction, kind, bank, LevelAsTag(level)};
    // There are two caches, one for the peaceful home and one for elsewhere, chosen anew at each
    // call. The place isn't part of the question, so with a single cache a sprite made in one
    // place would be shown in the other. The return type is written out because the branches
    // return different types, nullptr among them.
    return KnownSprites().m_airTroopSpriteConfigs[Main::IsAtPeacefulHome()].FindOrBuild(question, [&]() -> Config {
        if (const TagEnum entry = ArtEntryOfAircraft(kind); entry != TagEnum::NULL_TAG)
            return ArtConfig::Current().SetupAirSpriteConfig(level, entry, artSet, action, direction, bank);
        const UnitArt* aircraft = FindEventAircraft(kind);
        // An aircraft that neither source knows gets null, so callers have to expect it.
        return aircraft ? GetAircraftSpriteConfig(UnitPath(aircraft->art), action, direction, bank) : nullptr;
    });
}

// --- generals

ConfigMgr::Config ConfigMgr::GetGeneralSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetGeneralSpriteConfig(entity.entityId, entity.GetLevel(), entity.GetArtset(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetGeneralSpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action,
                                                    TagEnum direction) {
    // The level matters only for whether the general is a tank. Callers of the next overload
    // decide that themselves.
    return GetGeneralSpriteConfig(kind, TroopConfig::IsTankGeneral(kind, level), level, artSet, action, direction);
}

// The level has no name because it isn't read; isTank already holds what it decides.
ConfigMgr::Config ConfigMgr::GetGeneralSpriteConfig(TagEnum kind, bool isTank, int, TagEnum artSet, TagEnum action,
                                                    TagEnum direction) {
    // The look takes the level's place in the key: 2 for a tank, 1 for a general on foot. Levels 4
    // and 5 of a general on foot thus share one entry.
    const SpriteCache::Question question{kind, LevelAsTag(isTank ? 2 : 1), artSet, action, direction};
    return KnownSprites().m_generalSpriteConfigs.FindOrBuild(question, [&] {
        // The folder of general_torvald is g_torvald on foot and g_torvald_tank as a tank. The
        // action is passed along for event_norvik_marine, whose jump on foot is in
        // g_norvik_parachute.
        const std::string folder = TextFormat::Format(isTank ? "g_{0}_tank" : "g_{0}", ArtNameOfGeneral(kind, action));
        return ActionSprite(UnitPath(folder), action, direction, {TagEnum::jump, TagEnum::idle_castle});
    });
}

}  // namespace game
