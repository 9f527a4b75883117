#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "ui/info/InfoBarData.h"

namespace game {

class PlayerModel;

namespace Util {

PENDING("wonders: their bonuses, as rows of a window");
inline std::vector<InfoBarData> FillWonderInfo(const PlayerModel&, TagEnum, bool /*isWonderReplace*/) {
    return {};
}

}  // namespace Util
}  // namespace game
