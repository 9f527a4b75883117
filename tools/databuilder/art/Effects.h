#pragma once
#include "art/Atlas.h"

namespace databuilder {

// Smoke, sparks, coins, projectiles, and the marks that the game lays on the ground.
std::vector<PictureGroup> EffectPictures();

}  // namespace databuilder
