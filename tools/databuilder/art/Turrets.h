#pragma once
#include <string>
#include <vector>

#include "art/Atlas.h"
#include "build/Entry.h"

namespace databuilder {

struct TurretPictures {
    std::vector<PictureGroup> turning;  // frames such as flak_1N … flak_9S: one half of the circle
    std::vector<PictureGroup> firing;   // clips such as catapult_NE and catapult_SE
};

TurretPictures DrawTurrets(const std::string& file, Problems& problems);

}  // namespace databuilder
