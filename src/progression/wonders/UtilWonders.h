#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "ui/info/InfoBarData.h"

namespace game {

class PlayerModel;

namespace Util {

// What a wonder's powers give to its owner, as rows of a window. isWonderReplace also lists the wonder's storage, for
// the choice of a replacement.
std::vector<InfoBarData> FillWonderInfo(const PlayerModel& wonderOwner, TagEnum wonderId, bool isWonderReplace);

bool IsPreAtomicAgeWonder(TagEnum wonder);  // of the first four eras

// Percent by which the upgrades of buildings end sooner, thanks to the houses near a wonder of the home city.
int32_t GetBurjAlArabHouseBonus();

}  // namespace Util
}  // namespace game
