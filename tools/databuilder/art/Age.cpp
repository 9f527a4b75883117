/*
 * Reads ages from a file of entries and returns them in the file's order, with names turned into
 * enum values.
 */
#include "art/Age.h"

namespace databuilder {

// A name's position becomes its RoofKind, so both lists need the same order: "mansard" is the
// fourth here and in the enum.
const std::vector<std::string_view> ROOF_NAMES{"age",  "hip",   "gable",       "mansard", "flat", "cone",
                                               "dome", "spire", "battlements", "parapet", "none"};

std::vector<Age> ReadAges(const std::string& file, Problems& problems) {
    std::vector<Age> ages;
    for (const auto& entry : ReadEntries(file, problems)) {
        entry.Allow({"wall", "trim", "roof-tint", "light", "roof-tint-part", "pitch", "rise", "walls", "windows",
                     "roof", "surface", "chimneys"});
        Age age;
        age.id = entry.Id();
        // Ages are numbered by position, from 1, so the fourth entry has to be the one that
        // IRON_AGE = 4 means.
        age.number = int(ages.size()) + 1;
        age.wall = entry.Colour("wall");
        age.trim = entry.Colour("trim");
        age.roofTint = entry.Colour("roof-tint");
        age.light = entry.Colour("light", Hex(0x4d6478));
        age.roofTintPart = entry.Number("roof-tint-part", 0, 1);
        age.pitch = entry.Number("pitch", 0.2, 2);
        age.rise = entry.Number("rise", 0.5, 2);
        // The cast takes the position in this list, as with the roofs, so a new kind needs the
        // same place here and in the enum.
        age.wallKind = WallKind(entry.Choice("walls", {"wattle", "mudbrick", "timber", "marble", "half-timber", "stone",
                                                       "plaster", "brick", "concrete", "panel", "glass"}));
        age.window = WindowKind(entry.Choice(
            "windows", {"hole", "slit", "arch", "shutter", "cross", "sash", "wide", "ribbon", "glass", "neon"}));
        age.roof = RoofKind(entry.Choice("roof", ROOF_NAMES));
        age.surface = Surface(entry.Choice("surface", {"plain", "rows", "seams", "thatch"}));
        // Anything above 0 gives chimneys; without the field there are none.
        age.chimneys = entry.Number("chimneys", 0, 1, 0) > 0;
        ages.push_back(age);
    }
    return ages;
}

}  // namespace databuilder
