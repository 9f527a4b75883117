/*
 * Finds the art of a mercenary by its kind and builds the sprite for an action and direction. The
 * table is asked first, then the ending of the kind's name, and a kind that fits neither looks
 * like 2m_soldier, so there is a folder for every kind. The overload for an entity only gathers
 * its values; the other one does the work and keeps results in m_mercenarySpriteConfigs.
 */
#include "config/tags/Tag.h"
#include "presentation/sprites/SpriteLookups.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

// The elephants of events have a kind for each age, event_merc_AGE_SORT, and one look for all of them.
std::string_view ArtOfEventElephant(std::string_view kindName) {
    // The beginning and the ending must both fit, and the age between them is not looked at. So
    // event_merc_AGE_elephantsiege gives merc_elephantmortar whatever AGE is, and a new age needs
    // no row.
    static constexpr std::pair<std::string_view, std::string_view> SORTS[] = {
        {"_elephantarcher", "merc_elephantarcher"},
        {"_april_fools_elephants", "event_elephantarcher"},
        {"_elephantsiege", "merc_elephantmortar"}};
    for (const auto& [ending, art] : SORTS)
        if (kindName.starts_with("event_merc_") && kindName.ends_with(ending)) return art;
    // An empty view tells ArtOfMercenary to use its fallback.
    return {};
}

std::string_view ArtOfMercenary(TagEnum kind) {
    using enum TagEnum;
    static constexpr UnitArt ROWS[] = {
        {merc_bronze_soldier, "merc_2_soldier"},
        {merc_bronze_archer, "merc_2_ranged"},
        {merc_bronze_rangedcav, "merc_2_cav/animation2"},
        {merc_iron_archer, "merc_3_ranged"},
        {merc_iron_cavalry, "merc_3_cav"},
        {merc_classical_soldier, "merc_4_soldier"},
        {merc_classical_warelephant, "merc_elephant"},
        {merc_classical_rangedcav, "merc_3_cav/animation2"},
        {merc_medieval_archer, "merc_5_ranged"},
        {merc_medieval_cavalry, "merc_5_cav"},
        {merc_gunpowder_soldier, "merc_6_soldier"},
        {merc_gunpowder_warelephant, "merc_6_elephant"},
        {merc_gunpowder_rangedcav, "merc_5_cav/animation2"},
        {merc_enlightenment_archer, "merc_7_ranged"},
        {merc_enlightenment_cavalry, "merc_7_cav"},
        {merc_industrial_soldier, "merc_8_soldier"},
        {merc_industrial_rangedcav, "merc_8_rangedcav"},
        {merc_industrial_heavytank, "Merc_8_flammpanzer"},
        {merc_global_archer, "Merc_9_ranged"},
        {merc_global_cavalry, "merc_9_hetzer"},
        {merc_atomic_soldier, "merc_10_freedomfighter"},
        {merc_atomic_rangedcav, "merc_10_armoredcar"},
        {merc_atomic_heavytank, "merc_10_tankdestroyer"},
        {merc_coldwar_archer, "merc_11_irishpeacekeeper"},
        {merc_coldwar_cavalry, "merc_11_t62"},
        {merc_space_soldier, "merc_12_soldier"},
        {merc_space_rangedcav, "merc_12_rangedcav"},
        {merc_space_heavytank, "merc_12_heavytank"},
        {merc_digital_archer, "13_merc_ranged"},
        {merc_digital_cavalry, "13_merc_tank"},
        {merc_information_soldier, "14merc_soldier"},
        {merc_information_rangedcav, "14merc_multiplerocketlauncher"},
        {merc_information_cavalry, "14merc_cavalry"},
        {merc_information_heavytank, "14merc_cavalry"},
        {barbarian_melee_attacker, "1b_clubber"},
        {barbarian_ranged_attacker, "1b_rockchucker"},
    };
    if (const UnitArt* row = FindArtOfKind(ROWS, kind)) return row->art;
    // The result views a literal of SORTS, not the kind's name, so it stays valid after the name
    // is gone.
    const std::string_view art = ArtOfEventElephant(Tag::GetStringFromTag(kind));
    return art.empty() ? "2m_soldier" : art;
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetMercenarySpriteConfig(const EntityController& entity, TagEnum action) {
    return GetMercenarySpriteConfig(entity.entityId, entity.GetLevel(), entity.GetArtset(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetMercenarySpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action,
                                                      TagEnum direction) {
    // Level and art set belong to the key although the builder reads neither. Two levels of one
    // mercenary therefore have separate entries that look the same.
    return KnownSprites().m_mercenarySpriteConfigs.FindOrBuild(
        {kind, LevelAsTag(level), artSet, action, direction}, [&] {
            const std::string path = UnitPath(ArtOfMercenary(kind));
            // This elephant dies in a clip without a direction. The others pass no such list and
            // get the default of ActionSprite.
            return kind == TagEnum::merc_gunpowder_warelephant ? ActionSprite(path, action, direction, {TagEnum::die})
                                                               : ActionSprite(path, action, direction);
        });
}

}  // namespace game
