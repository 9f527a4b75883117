/*
 * Finds the pictures of the boats by level and keeps the finished sprites in KnownSprites, in a
 * separate store for each kind of boat. The forms that take an entity read its level and facing
 * and pass them on. The forms that take a level look up their key and supply a builder for the
 * case that nothing is stored yet. Direction is part of the key, though the builders draw se
 * whatever it is.
 */
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "presentation/sprites/SpriteLookups.h"
#include "world/entity/EntityController.h"

// Boats are drawn from one side only, wherever they go.
namespace game {

namespace {

// N comes from the array itself, so a table can gain levels without a change here. The sort only
// serves the log message.
template <size_t N>
ConfigMgr::Config BuildBoat(const std::string_view (&boats)[N], std::string_view sort, int level, TagEnum action) {
    const std::string_view* art = FindArtOfLevel(boats, level);
    if (!art) DBG::Log("Art for {0} boat level: {1} not found", DBG::ERROR, DBG::System, sort, level);
    // A level without art is logged, and the bare prefix goes on in place of a folder name.
    return ActionSprite(UnitPath(art ? *art : "league_boat_"), action, TagEnum::se);
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetLeagueBoatSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetLeagueBoatSpriteConfig(entity.GetLevel(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetLeagueBoatSpriteConfig(int level, TagEnum action, TagEnum direction) {
    // The first entry belongs to level 1, so level 5 shows "league_boat_3_5/animation2". The level
    // isn't capped: 7 is past the six entries and ends in the log.
    static constexpr std::string_view BOATS[] = {
        "league_boat_1_2", "league_boat_1_2/animation2", "league_boat_3_5",
        "league_boat_4_6", "league_boat_3_5/animation2", "league_boat_4_6/animation2"};
    // The builder captures level and action by reference, so it must not outlive this call.
    return KnownSprites().m_leagueBoatSpriteConfigs.FindOrBuild(
        {LevelAsTag(level), action, direction}, [&] { return BuildBoat(BOATS, "league", level, action); });
}

ConfigMgr::Config ConfigMgr::GetTurtleShipSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetTurtleShipSpriteConfig(entity.GetLevel(), action, FacingOf(entity));
}

// All levels look the same. The level is still part of the key, so each one has an entry of its
// own.
ConfigMgr::Config ConfigMgr::GetTurtleShipSpriteConfig(int level, TagEnum action, TagEnum direction) {
    return KnownSprites().m_turtleShipSpriteConfigs.FindOrBuild({LevelAsTag(level), action, direction}, [&] {
        return ActionSprite(UnitPath("g_kavrel_turtle_ship"), action, TagEnum::se);
    });
}

ConfigMgr::Config ConfigMgr::GetExpeditionBoatSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetExpeditionBoatSpriteConfig(entity.GetLevel(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetExpeditionBoatSpriteConfig(int level, TagEnum action, TagEnum direction) {
    // Levels 1 and 2 share a picture on purpose of the table: the index is the level, so removing
    // the repeated entry would shift all later levels down by one.
    static constexpr std::string_view BOATS[] = {"league_boat_1_2",
                                                 "league_boat_1_2",
                                                 "league_boat_1_2/animation2",
                                                 "league_boat_3_5",
                                                 "league_boat_4_6",
                                                 "league_boat_3_5/animation2",
                                                 "league_boat_4_6/animation2",
                                                 "expedition_boat_modern",
                                                 "expedition_boat_lvl9",
                                                 "expedition_boat_lvl10"};
    return KnownSprites().m_expeditionBoatSpriteConfigs.FindOrBuild({LevelAsTag(level), action, direction}, [&] {
        // Levels above the table keep the last boat: 12 becomes 10 and shows
        // "expedition_boat_lvl10". The type is spelled out because std::size gives a size_t, which
        // std::min can't compare with an int. Only the upper end is capped.
        return BuildBoat(BOATS, "expedition", std::min<int>(level, std::size(BOATS)), action);
    });
}

ConfigMgr::Config ConfigMgr::GetCrownPassBoatSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetCrownPassBoatSpriteConfig(entity.GetLevel(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetCrownPassBoatSpriteConfig(int level, TagEnum action, TagEnum direction) {
    // Level 2 is a second look from the folder of level 1, and from 3 to 5 each level has its own
    // folder. As with the league boat, no cap applies, so level 6 is logged under "crown pass".
    static constexpr std::string_view BOATS[] = {"royal_treasure_boat_01", "royal_treasure_boat_01/animation2",
                                                 "royal_treasure_boat_03", "royal_treasure_boat_04",
                                                 "royal_treasure_boat_05"};
    return KnownSprites().m_royalTreasureBoatSpriteConfigs.FindOrBuild(
        {LevelAsTag(level), action, direction}, [&] { return BuildBoat(BOATS, "crown pass", level, action); });
}

}  // namespace game
