#pragma once

#include "engine/Pending.h"

// Stand-ins for guided steps of features that aren't built yet.
namespace game::RailsPending {

<<<<<<< HEAD
PENDING("offers: what they show after their guided steps");
inline void ShowStepUpPromoAfterRails() {}
=======
PENDING("world war: guided steps move its camera, select its bases and hide its windows");
inline void ZoomOutWarMap() {}
inline void FocusWarBase(std::string_view /*self, ally, enemy, recommended or spyTarget*/) {}
inline void ClearWarBaseSelection() {}
inline void HideWorldWarWins() {}
>>>>>>> promos

}  // namespace game::RailsPending
