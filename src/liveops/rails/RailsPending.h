#pragma once

#include "engine/Pending.h"

// Stand-ins for guided steps of features that aren't built yet.
namespace game::RailsPending {

PENDING("offers: what they show after their guided steps");
inline void ShowStepUpPromoAfterRails() {}

}  // namespace game::RailsPending
