/*
 * Puts together the sprite of a turret from two independent answers: FacingOfTurret gives the
 * ending of the frame's name and whether it is mirrored, and NamesOfTurret gives the path and a
 * pattern for the name. GetRotatingShooterSpriteConfig fills the ending into the pattern and
 * caches the result. Only a cannon that attacks becomes an animated sprite; the rest are fixed
 * frames.
 */
#include "battle/defences/RotatingShooterHelperConfig.h"
#include "core/text/TextFormat.h"
#include "presentation/sprites/SpriteLookups.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

// The rotating top of a shooting building: a frame for each direction, and a clip for a cannon that fires.
namespace game {

namespace {

// The suffix goes into the "{0}" of TurretNames::frames.
struct TurretFacing {
    std::string_view suffix;
    bool mirrored = false;
};

// There are frames for the western half of the circle, and firing clips for two directions. The rest is mirrored.
TurretFacing FacingOfTurret(TagEnum direction, bool fires) {
    // Each direction has one answer for turning and one for firing, and they may be mirrored
    // differently. For ne the turning frame is 3NW mirrored, but the firing clip is NE as it is.
    struct Row {
        TagEnum direction;
        TurretFacing turning, firing;
    };
    using enum TagEnum;
    // clang-format off
    static constexpr Row ROWS[] = {
        {n, {"1N"}, {"NE", true}},    {s, {"9S"}, {"SE", true}},
        {nw_n, {"2"}, {"NE", true}},  {n_ne, {"2", true}, {"NE"}},
        {nw, {"3NW"}, {"NE", true}},  {ne, {"3NW", true}, {"NE"}},
        {w_nw, {"4"}, {"NE", true}},  {ne_e, {"4", true}, {"NE"}},
        {w, {"5W"}, {"SE", true}},    {e, {"5W", true}, {"NE"}},
        {w_sw, {"6"}, {"SE", true}},  {e_se, {"6", true}, {"SE"}},
        {sw, {"7SW"}, {"SE", true}},  {se, {"7SW", true}, {"SE"}},
        {s_sw, {"8"}, {"SE", true}},  {se_s, {"8", true}, {"SE"}}};
    // clang-format on
    for (const Row& row : ROWS)
        if (row.direction == direction) return fires ? row.firing : row.turning;
    // A direction outside the table gives an empty suffix and no mirroring, so the name ends where
    // the direction would stand.
    return {};
}

// Both parts are needed to find a frame: the folder goes into the path, the age into the name, as
// in "Ballista_3m_".
struct TurretArt {
    std::string_view folder;
    int age;
};

TurretArt ArtOfTurret(TagEnum kind, int level) {
    struct Row {
        TurretArt ordinary, heavy, air;
    };
    // The rows don't carry their level and are found by position, so adding or removing one in the
    // middle changes the look of the levels after it.
    static constexpr Row LEVELS[] = {
        {{"military_extras", 3}, {"military_extras", 3}, {"military", 6}},
        {{"military_extras", 3}, {"military_extras", 3}, {"military", 6}},
        {{"military_extras", 3}, {"military_extras", 5}, {"military", 6}},
        {{"military_extras", 5}, {"military_extras", 5}, {"military_rotation_2", 10}},
        {{"military_extras", 5}, {"8", 6}, {"military_rotation_2", 10}},
        {{"military_extras", 6}, {"8", 6}, {"military_rotation_2", 10}},
        {{"military_extras", 6}, {"military_rotation_2", 10}, {"military_5_noteamcolor", 11}},
        {{"military_rotation_1", 10}, {"military_rotation_2", 10}, {"military_5_noteamcolor", 11}},
        {{"military_rotation_1", 10}, {"military_7_teamcolor", 11}, {"military_9_noteamcolor", 12}},
        {{"military_6_noteamcolor", 11}, {"military_7_teamcolor", 11}, {"military_9_noteamcolor", 12}},
        {{"military_9_noteamcolor", 12}, {"military_10_teamcolor", 12}, {"military_12_noteamcolor", 13}},
        {{"military_11_noteamcolor", 13}, {"military_11_noteamcolor", 13}, {"military_11_noteamcolor", 13}},
    };
    const Row* row = FindArtOfLevel(LEVELS, level);
    // A level without a row gets the plain art of the first row, even for heavy and air towers.
    if (!row) return LEVELS[0].ordinary;
    return kind == TagEnum::defender_tower_heavy ? row->heavy : kind == TagEnum::tower_air ? row->air : row->ordinary;
}

// Its path, and the name of its frames with "{0}" for the direction.
struct TurretNames {
    std::string path, frames;
};

TurretNames BuiltInTurretNames(TagEnum kind, int level, TagEnum action, bool fires) {
    const bool isAir = kind == TagEnum::tower_air;
    const char* name = kind == TagEnum::cannon ? "Catapult" : isAir ? "Air_Defense" : "Ballista";
    // An air defence has no frames for firing and keeps its turning ones in an attack. A ballista
    // does use "Fire", but as a fixed frame from the collection, since fires is true only for
    // cannons.
    const char* verb = action == TagEnum::attack ? (isAir ? "Rotate" : "Fire")
                       : action == TagEnum::idle ? "Rotate"
                                                 : "";
    const TurretArt art = ArtOfTurret(kind, level);
    // The "{0}" is added after formatting, so that it survives for the direction. A cannon with
    // the first row's art that fires towards ne gets "Catapult_3m_Fire_{0}" in
    // Buildings/military_extras/animation, which later becomes "Catapult_3m_Fire_NE".
    return {TextFormat::Format("Buildings/{0}/{1}", art.folder, fires ? "animation" : "collection"),
            TextFormat::Format("{0}_{1}m_{2}_", name, art.age, verb) + "{0}"};
}

TurretNames NamesOfTurret(TagEnum kind, int level, TagEnum action, bool fires,
                          const RotatingShooterHelperConfig* shooter) {
    // These two kinds come before the configured display and look the same at every level and in
    // every action.
    if (kind == TagEnum::event_dozari_large)
        return {"Buildings/event_dozari_large/collection", "dozari_large_rotate_{0}"};
    if (kind == TagEnum::event_fortified_strongpoint)
        return {"Buildings/event_fortified_strongpoint/collection", "event_fortified_strongpoint_cannon_{0}"};
    // The shooter may be null, and it may have no display for this level. Both cases lead to the
    // built-in names.
    if (const RotatingShooterDisplayConfig* own = shooter ? shooter->FindDisplay(level) : nullptr)
        return {fires ? own->Path + "_firing" : own->Path, own->Animation};  // clips and frames can't share a pool
    return BuiltInTurretNames(kind, level, action, fires);
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetRotatingShooterSpriteConfig(const EntityController& entity, int level, TagEnum action,
                                                            TagEnum rotation) {
    return GetRotatingShooterSpriteConfig(entity.entityId, level, action, rotation,
                                          entity.c->rotatingShooterHelperConfig.Get());
}

ConfigMgr::Config ConfigMgr::GetRotatingShooterSpriteConfig(TagEnum kind, int level, TagEnum action, TagEnum rotation,
                                                            const RotatingShooterHelperConfig* shooter) {
    // The shooter isn't part of the key, so a kind must always come with the same one; otherwise
    // the first answer is reused for the others.
    return KnownSprites().m_rotatingShooterImageConfigs.FindOrBuild({kind, LevelAsTag(level), action, rotation}, [&] {
        const bool isCannon = kind == TagEnum::cannon, fires = isCannon && action == TagEnum::attack;
        // The cannon's art for these levels faces the other way, which the comparison below makes
        // up for.
        const bool isDrawnMirrored = isCannon && level >= 4 && level <= 12;
        const TurretFacing facing = FacingOfTurret(rotation, fires);
        const TurretNames names = NamesOfTurret(kind, level, action, fires, shooter);
        // Two mirrorings cancel out. A cannon that turns to ne needs 3NW mirrored: at level 3 it
        // is flipped (true != false), at level 5 it is not (true != true).
        return std::make_shared<const SpriteConfig>(
            SpriteConfig{fires ? SpriteType::Animated : SpriteType::Fixed, names.path,
                         TextFormat::Format(names.frames, facing.suffix), facing.mirrored != isDrawnMirrored});
    });
}

}  // namespace game
