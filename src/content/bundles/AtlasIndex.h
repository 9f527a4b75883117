#pragma once

namespace game {

// In its bundle, the index of the atlas "land" is "land-pages.json". Clients that can't read pages with several
// textures look for "land.json". They don't find it, and keep the pictures that came with them.
inline constexpr const char* ATLAS_INDEX = "-pages";

}  // namespace game
