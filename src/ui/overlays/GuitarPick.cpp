/*
 * Turns the name of a pick's icon into its value by comparing it, case included, with the entries
 * of GuitarPicks.inc.
 */
#include "ui/overlays/GuitarPickIcons.h"

namespace game {

bool FromText(std::string_view text, GuitarPick::Icon& icon) {
// Each entry becomes one test. The comma operator assigns the icon first and then returns true,
// and without a match the icon keeps its value.
#define GUITAR_PICK(name, templateName) \
    if (text == #name) return icon = GuitarPick::Icon::name, true;
#include "ui/overlays/GuitarPicks.inc"
    return false;
}

}  // namespace game
