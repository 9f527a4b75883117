/*
 * Turns each GUITAR_PICK entry of the included list into one enumerator.
 */
#pragma once

#include "ui/overlays/GuitarPick.h"

namespace game {

enum class GuitarPick::Icon : int32_t {
#define GUITAR_PICK(icon, templateName) icon,
#include "ui/overlays/GuitarPicks.inc"
};

}  // namespace game
