#pragma once
#include <string>
#include <vector>

#include "art/Age.h"
#include "art/Drawing.h"
#include "art/Emblems.h"
#include "art/Props.h"

namespace databuilder {

enum class PartKind { Block, Round, Colonnade, Field, Patch, Prop };
enum class PatchKind { Earth, Paving, Sand, Water, Grass, Planks, Quay };

// One thing of which a building is made, from the back to the front.
struct Part {
    PartKind kind = PartKind::Block;
    P3 at;
    double width = 1, depth = 1, height = 0.7, sign = 0;
    std::string emblem;
    RoofKind roof = RoofKind::Age;
    bool doorLeft = false, doorRight = false, windows = true, chimney = false, banners = false;
    Rgb colour;
    PatchKind patch = PatchKind::Earth;
    const PropKind* prop = nullptr;
    int firstAge = 1, lastAge = 99;
    std::string when;  // the only state that shows it; empty: all
};

struct Building {
    std::string id;
    int cellsX = 1, cellsY = 1;
    Rgb colour;
    int firstAge = 1, lastAge = 1;
    int workFrames = 0;
    int stages = 0;    // in which a monument is built
    std::string page;  // kinds that name the same share a texture
    bool full = false, damaged = true, yard = true;
    std::vector<Part> parts;
};

struct BuildingState {
    std::string name;  // "", "work", "full", "damaged", or "site": without what comes last, such as trees
    double phase = 0;
};

std::vector<Building> ReadBuildings(const std::string& file, size_t ageCount, const Emblems& emblems,
                                    Problems& problems);
// The picture's origin is the centre of the footprint on the ground.
Drawing DrawBuilding(const Building& building, const Age& age, const BuildingState& state, const Emblems& emblems);

// Its ruin after a battle: low enough for troops to walk over.
void DrawRuin(const Iso& iso, const Building& building, const Age& age);

}  // namespace databuilder
