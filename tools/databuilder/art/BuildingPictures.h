#pragma once
#include <vector>

#include "art/Atlas.h"
#include "art/Buildings.h"

namespace databuilder {

// Every picture of a building in an age: idle, work, full and damaged.
// Names: house_05, house_05_l2, mill_05_work_0…, farm_05_full, house_05_damaged.
PictureGroup BuildingPictures(const Building& building, const Age& age, const Emblems& emblems);
// The first of them: the building as it stands.
Drawing StandingBuilding(const Building& building, const Age& age, const Emblems& emblems);
// Foundations with scaffolding, in three stages, for each size of footprint: construction_3x3_0.
PictureGroup ConstructionPictures(const std::vector<Building>& buildings);

}  // namespace databuilder
