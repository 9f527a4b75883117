#pragma once

#include <string_view>

// What guided sequences do on the war's map.
namespace game::WarGuideSteps {

void ZoomOutWarMap();
// self, ally, enemy, recommended or spyTarget. Without such a base nothing happens.
void FocusWarBase(std::string_view target);
void ClearWarBaseSelection();

}  // namespace game::WarGuideSteps
