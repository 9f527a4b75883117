#pragma once
#include <string>
#include <vector>

#include "art/Atlas.h"
#include "art/Buildings.h"
#include "build/Entry.h"

namespace databuilder {

struct TurretPictures {
    std::vector<PictureGroup> turning;  // frames such as flak_1N … flak_9S: one half of the circle
    std::vector<PictureGroup> firing;   // clips such as catapult_NE and catapult_SE
};

TurretPictures DrawTurrets(const std::string& file, Problems& problems);
// The picture of a new building for windows: with the turret that is `on` it, if there is one.
Drawing WithFirstTurret(const Drawing& picture, const Building& building, const Age& age, const std::string& file,
                        Problems& problems);

}  // namespace databuilder
