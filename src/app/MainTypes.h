/*
 * Defines the play modes, the download gates, the depth values and the names of the collision
 * layers. There is no state here, and the constants are inline so that several source files can
 * include them without clashing definitions. Depths run from 840 for the background down to -200.
 * Forest and objects share 400, so these two values alone don't tell which stands behind the
 * other. The numbered object offsets don't follow their numbers: offset 4 at 392.2 lies between
 * offset 1 at 390 and offset 2 at 393.
 */
#pragma once

#include <cstdint>

namespace game {

// The current play mode.
enum class GamePlayState : int32_t {
    // The numbers are written out, so a mode added in between doesn't shift the others.
    Home = 0,
    Attack_Multi_Player = 1,
    Attack_Single_Player = 2,  // a campaign map
    Home_Defense = 3,
    Visit = 4,
    Replay = 5,
    Attack_Friendly_Battle = 6,
};
const char* ToText(GamePlayState state);

// Downloads that wait for the player's consent.
enum class DownloadGate : int32_t { install = 0, off_rails = 1, preload = 2, event_loc = 3 };

// Layers by which sprites and effects stand behind each other: the higher, the further away.
inline constexpr float Z_BACKGROUNDLAYER = 840, Z_TERRAIN_LAYER = 820, Z_OUTERWORLD_LAYER = 800,
                       Z_DECORATION_SPLAT_LAYER = 780, Z_BUILDING_SPLAT_LAYER = 760, Z_NO_TROOPS_ZONE_LAYER = 600,
                       Z_OBJECT_SPLAT_LAYER = 520, Z_TOP_SPLAT_LAYER = 500, Z_FOOTPRINT_LAYER = 460,
                       Z_SHADOW_LAYER = 450, Z_DUST_LAYER = 440, Z_OBJECT_SUB1_LAYER = 420, Z_OBJECT_SUB2_LAYER = 405,
                       Z_OBJECT_SUB3_LAYER = 403, Z_FOREST_LAYER = 400, Z_OBJECT_LAYER = 400,
                       Z_OBJECT_LAYER_OFFSET1 = 390, Z_OBJECT_LAYER_OFFSET2 = 393, Z_OBJECT_LAYER_OFFSET3 = 396,
                       Z_OBJECT_LAYER_OFFSET4 = 392.2f, Z_OBJECT_ADDON01_LAYER = 370, Z_OBJECT_ADDON02_LAYER = 330,
                       Z_PROJECTILES_LAYER = 300, Z_AIR_SHADOW_LAYER = 200, Z_BUBBLE_TEXT_LAYER = 100,
                       Z_PARTICLES_LAYER = 0, Z_AIR_OBJECT_LAYER = -40, Z_AIR_OBJECT_PARTICLES_LAYER = -60,
                       Z_GLOBAL_MESSAGE_LAYER = -80, Z_HAS_BATTLE_DEBUG_LAYER = -200;
// Multiplied by this, a distance of 100 becomes a depth of 1.
inline constexpr float Z_DEPTH_SORT_OFFSET_MULTIPLIER = 0.01f;

// Engine layers for picking and placing.
inline constexpr const char* COLLISION_LAYER_UNITS = "collision_layer_units";
inline constexpr const char* COLLISION_LAYER_BUILDINGS = "collision_layer_buildings";
inline constexpr const char* COLLISION_LAYER_PLAY_AREA = "collision_layer_play_area";
inline constexpr const char* COLLISION_LAYER_SPAWN_AREA = "collision_layer_spawn_area";
inline constexpr const char* COLLISION_LAYER_GROUND = "collision_layer_ground";
inline constexpr const char* COLLISION_UI_TEMPLATES = "ui_templates";
inline constexpr const char* COLLISION_LAYER_IGNORE_RAYCAST = "Ignore Raycast";
inline constexpr const char* COLLISION_LAYER_NO_TROOPS_ZONE = "collision_layer_no_troops_zone";

}  // namespace game
